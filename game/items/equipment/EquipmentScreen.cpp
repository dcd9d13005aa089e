#include "game/items/equipment/EquipmentScreen.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/equipment/EquipmentAnswers.h"
#include "game/items/equipment/WornLook.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/PlaceSlots.h"
#include "game/ui/Connecting.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

FIELDS(EquipmentScreen, BenchScreen, equipmentSlotList, swordsmanMale, swordsmanFemale, backButton, equipmentDetailHold,
       playerNameLevelLabel, DetailsButton, EquipmentButton, CostumeButton)
CALLS(EquipmentScreen, OnEquipmentButtonClick, OnCostumeButtonClick, OnDetailsButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static Ref<InventorySystemScreen> Bag() { return Manager().Open<InventorySystemScreen>("InventorySystemPanel"); }
static bool IsInFight() {
    return GameInformation::SceneName == "Forest" || GameInformation::SceneName == "CooperativeForest";
}

bool EquipmentScreen::ShowsOtherPlayer() { return ViewedPlayer::otherPlayerInfoClicked && !IsInFight(); }

void EquipmentScreen::OnCreated() {
    for (auto& slot : equipmentSlotList)
        slot->SetClickEvent([slot] {
            if (slot->thing && !ShowsOtherPlayer()) {
                SoundManager::PlayButtonTapSFX();
                InventorySystemScreen::Select(slot->thing);
            }
        });
}

void EquipmentScreen::Show() {
    BenchScreen::Show();
    if (ShowsOtherPlayer()) {
        EquipmentDataHandlerVer2::Instance().ResetOtherPlayerEquipmentHandlers();
        StartTask(LoadOtherPlayer());
    }
}

Task EquipmentScreen::LoadOtherPlayer() {
    int number = ParseInt(ViewedPlayer::otherPlayerPetName);  // this field holds the account's number
    int gender = ParseInt(ViewedPlayer::otherPlayerPetGender);
    if (!co_await Connecting::CoverIfSlow(
            OtherPlayerEquipment::EquipmentItemRest({}, number, gender, ViewedPlayer::otherPlayerName)))
        co_return;
    ViewedPlayer::isLoading = false;
    // If the player was chosen in a ranking list, his gender is known only from this answer.
    gender = ParseInt(ViewedPlayer::otherPlayerPetGender);
    UIScreenManager::Redraw();  // the answer also had the companions
    // Nobody waits for these values: only the button "Details" needs them.
    co_await OtherPlayerEquipment::LoadStats(number, gender, ViewedPlayer::otherPlayerName);
    UIScreenManager::Redraw();
}

void EquipmentScreen::OnBack() {
    ViewedPlayer::otherPlayerInfoClicked = false;
    BenchScreen::OnBack();
}

void EquipmentScreen::OnDestroyed() {
    BenchScreen::OnDestroyed();
    if (UIScreenManager::isInstance())
        for (const char* sheet : {"PlayerDetailsPanel", "OtherPlayerDetailsPanel"}) Manager().ForceHide(sheet);
}

// --- Drawing

void EquipmentScreen::Redraw() {
    auto bag = Bag();
    if (bag) isCostumeView = bag->Tab() == ItemSlot::Costume;
    // The companions' panel has its own back button, which closes this panel too.
    backButton->SetActive(!bag && !Manager().IsVisible("CompanionPVEEquipPanel"));
    for (auto& place : equipmentPlaces)
        if ((place.kind == ItemSlot::Costume) == isCostumeView) DrawPlace(place);
    MarkChosenButton({EquipmentButton, CostumeButton}, isCostumeView);
    CostumeButton->interactable = GameInformation::SceneName != "Forest";
    DetailsButton->interactable = !ShowsOtherPlayer() || OtherPlayerGameStatsInfo::otherPlayerMaxHp > 0;
    std::string ownNameAndLevel =
        GameInformation::FinalUsername + " (" + Localization::Level(GameInformation::PlayerLevel) + ")";
    playerNameLevelLabel->text = ShowsOtherPlayer() ? ViewedPlayer::otherPlayerName : ownNameAndLevel;
    DrawFigure();
}

void EquipmentScreen::DrawPlace(const EquipmentPlace& place) {
    // What an empty slot shows, in the order of `EquipmentPlace::view`.
    static constexpr const char *gearSigns[] = {"icon_Sword", "icon_Shirt",    "icon_Trousers", "icon_Gloves",
                                                "icon_Shoes", "icon_Necklace", "icon_Ring",     "icon_Ring"},
                                *costumeSigns[] = {"icon_Sword", "icon_Shirt", "icon_Trousers", "icon_Follower",
                                                   "icon_Crown", "icon_Hat",   "icon_Wing",     "icon_Star"};
    auto& worn = EquipmentDataHandlerVer2::Instance().*(ShowsOtherPlayer() ? place.other : place.own);
    for (auto& slot : equipmentSlotList) {
        if (slot->place != place.view) continue;
        const char* sign = isCostumeView ? costumeSigns[place.view] : gearSigns[place.view];
        slot->emptyImage->sprite = Sprites::Find("renewuiresource", sign);
        slot->Show(worn.Worn());
    }
}

void EquipmentScreen::DrawFigure() {
    Outfit look = WornOutfit(ShowsOtherPlayer());
    look.title.clear();  // a title hangs high above the head, where the name stands here
    swordsmanMale->node->SetActive(look.gender == 0 && !ViewedPlayer::isLoading);
    swordsmanFemale->node->SetActive(look.gender != 0 && !ViewedPlayer::isLoading);
    if (shownOutfit == look.Text()) return;
    shownOutfit = look.Text();
    look.Wear(look.gender ? swordsmanFemale : swordsmanMale);
}

// --- Buttons

void EquipmentScreen::SetCostumeView(bool showCostumes) {
    using namespace GameInformation;
    if (showCostumes == isCostumeView) return;  // otherwise the bag would turn back to its first page
    if ((Tutorialing && !showCostumes) || Manager().IsVisible("ItemDetailWindowPanel")) return;
    isCostumeView = showCostumes;
    needsRedraw = true;
    if (auto bag = Bag()) bag->OpenTab(showCostumes ? ItemSlot::Costume : ItemSlot::Weapon);
}

void EquipmentScreen::OnDetailsButtonClick() {
    SoundManager::PlayButtonTapSFX();
    const char* sheet = ShowsOtherPlayer() ? "OtherPlayerDetailsPanel" : "PlayerDetailsPanel";
    if (Manager().IsVisible(sheet))
        Manager().ForceHide(sheet);
    else
        Manager().Show(sheet);
}
