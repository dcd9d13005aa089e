#include "game/items/companions/CompanionPVEEquipScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/WornLook.h"
#include "game/items/slots/PlaceSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionPVEEquipScreen, BenchScreen, petSpawner, topButtons, backButton, noPetEquippedWindow, who, field,
       PlayerName, petNameLevelLabel, skillName, skillDescriptionLabel, damageValueLabel, hpValueLabel, defValuveLabel,
       critRateValueLabel, critDamageMultiplierValueLabel, skillIconSprite, petGradeList, Male, Female,
       petEquipmentSlotList, positionButtons, marks, guildButtons)
CALLS(CompanionPVEEquipScreen, OnPositionButtonClick, OnTopButtonClick, OnGuildTopButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static List<PetEquipmentSlotData>& Team() {
    auto& all = PetPVEEquipmentDataHandler::Instance();
    return ViewedPlayer::who ? all.petOtherEquipSlotArray : all.petEquipSlotArray;
}
static bool IsOccupied(const PetEquipmentSlotData& slot) {
    return slot.petEquipmentSlotStatus == PetEquipmentSlotData::SlotStatus::EQUIPPED;
}

static int PositionOf(const PetItem& pet) { return std::clamp(pet.petPositionIndex, 1, 4) - 1; }  // from 0

void CompanionPVEEquipScreen::OnCreated() {
    slot1PositionButton = positionButtons[0];
    for (auto& slot : petEquipmentSlotList)
        slot->SetClickEvent([this, slot] {
            if (!slot->thing) return;
            SoundManager::PlayButtonTapSFX();
            if (!ViewedPlayer::who) return Leave(slot->thing.Id());
            shown = slot->thing.Id();
            if (auto equipment = Manager().GetActiveScreen("EquipmentPanel")) equipment->node->SetActive(false);
            OpenWith("CompanionDetailPanel", slot->thing);
        });
}

void CompanionPVEEquipScreen::Show() {
    BenchScreen::Show();
    node->Get<Image>()->SetEnabled(false);  // the background; callers that show no list beside it switch it on
    if (CompanionTeam::savedLineUp.empty()) CompanionTeam::savedLineUp = CompanionTeam::LineUpText();
}

// --- Joining and leaving the team

static bool IsInTeam(int companion) {
    return std::ranges::any_of(Team(),
                               [&](auto& slot) { return IsOccupied(slot) && slot.petItemData->itemID == companion; });
}

// Remembers the tap. Returns true if it is the second one of a double tap.
bool CompanionPVEEquipScreen::IsDoubleTap(int companion) {
    constexpr double longestPause = .5;
    double now = Time::RealSecondsSinceStart();
    if (tapped == companion && now < lastTapTime + longestPause) return true;
    tapped = companion;
    lastTapTime = now;
    return false;
}

void CompanionPVEEquipScreen::Join(int companion) {
    bool hasRoom = CompanionTeam::Join(companion);
    if (!hasRoom) {
        DynamicErrorScreen::Say("Pet Equipment Slot is full.");
        return;
    }
    SoundManager::PlaySFX("SkillEquip");
    shown = companion;
    UIScreenManager::Redraw();
}

// A tap on a companion in the list takes it into the team, or out of it.
bool CompanionPVEEquipScreen::Take(const Thing& thing) {
    bool isOwnTeam = !ViewedPlayer::who;
    if (!thing.petItemData || !isOwnTeam) return false;  // the tap is not for this panel

    int companion = thing.Id();
    if (IsDoubleTap(companion)) return true;  // the second tap would undo the first one
    if (IsInTeam(companion))
        Leave(companion);
    else
        Join(companion);
    return true;
}

void CompanionPVEEquipScreen::Leave(int itemID) {
    SoundManager::PlaySFX("SkillEquip");
    CompanionTeam::Leave(itemID, CompanionTeam::Gap::Keep);
    UIScreenManager::Redraw();
}

void CompanionPVEEquipScreen::OnPositionButtonClick(int place) {
    if (!IsOccupied(Team()[place])) return;
    SoundManager::PlayButtonTapSFX();
    if (ViewedPlayer::who) return;
    CompanionTeam::NextPosition(*Team()[place].petItemData);
    UIScreenManager::Redraw();
}

// --- Drawing

void CompanionPVEEquipScreen::Redraw() {
    bool isOwnTeam = !ViewedPlayer::who, isInFight = GameInformation::SceneName == "Forest";
    PlayerName->text = ViewedPlayer::otherPlayerName;
    PlayerName->node->SetActive(!isOwnTeam);
    field->Find("You")->SetActive(isOwnTeam);
    if (isOwnTeam) DrawOwnFigure();
    bool isBesideEquipment = !isOwnTeam && !Manager().IsVisible("CompanionInventoryPanel");
    backButton->GetInChildren<Text>()->text = Localization::Localize(isBesideEquipment ? "Equipment" : "Companions");
    topButtons->SetActive(isOwnTeam && !isInFight);
    DrawGuildButtons();
    auto selected = DrawTeam();
    noPetEquippedWindow->Get<Text>()->text =
        Localization::Localize(isOwnTeam ? "Tap a companion to bring it along." : "No companions on this team.");
    noPetEquippedWindow->SetActive(!selected && !ViewedPlayer::isLoading);
    who->SetActive(bool(selected));
    ShowSelectedCompanion(selected ? *selected : PetItem());
}

void CompanionPVEEquipScreen::DrawGuildButtons() {  // for a guild's officer who looks at a member
    constexpr int master = 1, subMaster = 2;
    int ownRank = ViewedPlayer::otherPlayerSetGuildMember ? int(GameInformation::GuildGrade) : 0;
    guildButtons->SetActive(ownRank == master || ownRank == subMaster);
    // A sub-master can only exile members, with the last button.
    for (int i = 0; i < 3; i++) guildButtons->Child(i)->SetActive(ownRank == master);
}

Shared<PetItem> CompanionPVEEquipScreen::DrawTeam() {
    Shared<PetItem> selected;
    for (int place = 0; place < petEquipmentSlotList.Count(); place++) {
        bool isTaken = place < Team().Count() && IsOccupied(Team()[place]);
        auto pet = isTaken ? Team()[place].petItemData : Shared<PetItem>();
        DrawPlace(place, pet);
        if (pet && (!selected || pet->itemID == shown)) selected = pet;
    }
    PlaceMarks();
    return selected;
}

void CompanionPVEEquipScreen::DrawPlace(int place, const Shared<PetItem>& pet) {
    static constexpr const char* positions[] = {"Front 1", "Front 2", "Back 1", "Back 2"};
    bool isOwnTeam = !ViewedPlayer::who;
    auto& slot = petEquipmentSlotList[place];
    auto& positionButton = positionButtons[place];
    slot->Show(Thing::Of(pet));
    slot->emptyImage->node->SetActive(isOwnTeam);
    // If the buttons for a guild's officer are shown, they take the room of the position buttons.
    positionButton->node->SetActive(pet && !guildButtons->IsActiveIgnoringParents());
    positionButton->interactable = isOwnTeam;
    marks[place]->node->SetActive(bool(pet));
    if (!pet) return;
    positionButton->node->GetInChildren<Text>(true)->text = Localization::Localize(positions[PositionOf(*pet)]);
    marks[place]->sprite = Sprites::Find("peticonbundle", pet->petName);
}

// Puts the companions' pictures where they stand on the meadow. If two share a position, the second one stands before
// the first.
void CompanionPVEEquipScreen::PlaceMarks() {
    constexpr float columns[] = {206, 104, -104, -206}, ground = -15;  // `columns`: by position, the front first
    Ref<Image> standing[4];
    for (int i = 0; i < std::min(marks.Count(), Team().Count()); i++) {
        if (!IsOccupied(Team()[i])) continue;
        int position = PositionOf(*Team()[i].petItemData);
        constexpr float beside = 32, behind = 10;
        if (auto first = standing[position])
            first->node->SetAnchoredPosition({columns[position] - beside, ground + behind});
        standing[position] = marks[i];
        marks[i]->node->SetAnchoredPosition({columns[position], ground});
    }
}

void CompanionPVEEquipScreen::ShowSelectedCompanion(const PetItem& pet) {
    shown = pet.itemID;
    constexpr bool isColored = true;
    auto big = [](double value) { return GameFormulas::DetailWindowDamageViewType(value, isColored); };
    CompanionFigure::Show(*petSpawner, pet.petName);
    petNameLevelLabel->text = Localization::Localize(pet.petName);
    CompanionFigure::ShowStars(petGradeList, int(pet.petGrade));
    damageValueLabel->text = big(pet.AttackMin()) + " - " + big(pet.AttackMax());
    hpValueLabel->text = big(pet.MaxHP());
    defValuveLabel->text = big(pet.Defense());
    critRateValueLabel->text = Format("{0:0.##}%", pet.CritRate());
    critDamageMultiplierValueLabel->text = Format("{0:0.##}%", pet.CritDamage() + CompanionFigure::basicCritDamage);
    skillName->text = Localization::Localize(pet.petSkillName);
    skillDescriptionLabel->text = CompanionFigure::SkillText(pet.petName);
    skillIconSprite->sprite = Sprites::Find("petskill1bundle", pet.petSkillName);
}

void CompanionPVEEquipScreen::DrawOwnFigure() {
    constexpr bool ofOtherPlayer = false;
    Outfit look = WornOutfit(ofOtherPlayer);
    // Title and aura would hide the companions beside the figure.
    look.title.clear();
    look.aura.clear();
    Male->node->SetActive(look.gender == 0);
    Female->node->SetActive(look.gender != 0);
    if (shownOutfit == look.Text()) return;
    shownOutfit = look.Text();
    look.Wear(look.gender ? Female : Male);
}

// --- Closing, and the ways to other panels

void CompanionPVEEquipScreen::OnDestroyed() {
    BenchScreen::OnDestroyed();
    CompanionTeam::Save();
}

void CompanionPVEEquipScreen::OnTopButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Manager().ForceHide(ScreenName());
    OpenWith("CompanionDetailPanel", Thing::Find(ItemSlot::Companion, shown));
}

void CompanionPVEEquipScreen::OnBack() {
    for (const char* beside : {"CompanionInventoryPanel", "EquipmentPanel"}) Manager().ForceHide(beside);
    ViewedPlayer::End();
    BenchScreen::OnBack();
}

void CompanionPVEEquipScreen::OnGuildTopButtonClick(int index) {
    static constexpr const char* actions[] = {"Mandate", "appointment", "demotion", "exile"};
    SoundManager::PlayButtonTapSFX();
    if (!Manager().IsVisible("GuildSettingPanel") || index < 0 || index >= int(std::size(actions))) return;
    DynamicYesNoConfirmationScreen::Ask(
        Format(Localization::Localize("{0}\n Do you want to{1}"), ViewedPlayer::otherPlayerName,
               Localization::Localize(actions[index])),
        [index] {
            int account = ToIntOr0(ViewedPlayer::otherPlayerPetName);  // this field holds the account's number
            int gender = ToIntOr0(ViewedPlayer::otherPlayerPetGender);
            Manager().CallScreen("GuildSettingPanel", "ChangeMemberGrade",
                                 {index, account, gender, ViewedPlayer::otherPlayerGuildGrade});
        });
}
