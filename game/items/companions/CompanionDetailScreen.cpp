#include "game/items/companions/CompanionDetailScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Companions.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Save.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/companions/CompanionInventoryScreen.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/detail/ItemDetailWindowScreen.h"
#include "game/items/inventory/InventoryBundleSellScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/PlaceSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionDetailScreen, BenchScreen, petSpawner, topButtons, buttons, backButton, hint, Skill, EquipmentDetailObj,
       typeImage, skillIconSprite, petNameLabel, levelLabel, strengthenLevelValueLabel, skillNameLabel,
       skillDescriptionLabel, petGradeIconList, statNames, statValues, accessorySlots, strengthenButton, evolveButton,
       sellButton, TeamTab, statsGround)
CALLS(CompanionDetailScreen, OnStrengthenButtonClick, OnEvolveButtonClick, OnSellButtonClick, OnButtonOrganization,
      OnEquipOrganizeButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static bool IsBagOpen() { return Manager().IsVisible("InventorySystemPanel"); }

// --- Which companion is shown

// Returns the first companion on the list's open page or, if that page is empty, the last companion before it.
static Shared<PetItem> FirstOnOpenPage(const PetInventoryDataHandler& companions) {
    auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel");
    Shared<PetItem> nearest;
    for (auto& pet : companions.petInventorySlotArray) {
        if (!pet->itemID) continue;
        nearest = pet;
        const bool isOnOpenPage = !list || pet->slotIndex >= list->FirstIndexOnPage();
        if (isOnOpenPage) break;
    }
    return nearest;
}

Shared<PetItem> CompanionDetailScreen::Selected() {
    auto& all = PetInventoryDataHandler::Shown();
    if (selected) {
        if (auto pet = all.Find(selected)) return pet;
        if (ViewedPlayer::who)
            for (auto& slot : PetPVEEquipmentDataHandler::Instance().petOtherEquipSlotArray)
                if (slot.petItemData->itemID == selected) return slot.petItemData;
    }
    return FirstOnOpenPage(all);
}

void CompanionDetailScreen::OnCreated() {
    for (auto& slot : accessorySlots)
        slot->SetClickEvent([this, slot] {
            if (busy || ViewedPlayer::who) return;
            if (!slot->thing) return OnEquipOrganizeButtonClick();
            SoundManager::PlayButtonTapSFX();
            OpenWith("CompanionAccessoryItemDetailPanel", slot->thing);
        });
}

bool CompanionDetailScreen::Take(const Thing& thing) {
    if (!thing.petItemData) return false;
    selected = thing.Id();
    UIScreenManager::Redraw();
    return true;
}

// While the bag is open beside this panel, the player chooses an accessory for the companion.
bool CompanionDetailScreen::IsUnusable(const Thing& thing) const {
    return IsBagOpen() && thing.accessoryData && !thing.accessoryData->IsForCompanion();
}

int CompanionDetailScreen::Tabs() const {
    return IsBagOpen() ? InventoryDataHandler::Instance().BagForKind(ItemSlot::Accessory).requestBit : ~0;
}

// --- Drawing

void CompanionDetailScreen::Redraw() {
    auto pet = Selected();
    selected = pet ? pet->itemID : 0;
    MarkSelectedInList();
    DrawButtons(pet);
    DrawHead(pet);
    DrawSkill(pet ? *pet : PetItem());
    DrawStats(pet);
    Spread();
    for (int i = 0; i < accessorySlots.Count(); i++)
        accessorySlots[i]->Show(pet ? Thing::Of(*pet->Accessories()[std::size_t(i)]) : Thing());
}

void CompanionDetailScreen::MarkSelectedInList() {
    if (lastSelectedId == selected) return;
    lastSelectedId = selected;
    if (auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel"))
        list->ShowPageWithCompanion(selected);
    UIScreenManager::Redraw();
}

static void ShowAsUsable(Button& button, bool isUsable) {  // a grey button tells the reason when it is tapped
    button.node->Get<Image>()->sprite = Sprites::Find("renewuiresource", isUsable ? "button_orange" : "button_grey");
}

void CompanionDetailScreen::DrawButtons(const Shared<PetItem>& pet) {
    bool isOwnTeam = !ViewedPlayer::who, isInFight = GameInformation::SceneName == "Forest";
    topButtons->SetActive(isOwnTeam && !isInFight);
    buttons->SetActive(isOwnTeam && pet && !IsBagOpen());
    hint->SetActive(IsBagOpen());
    TeamTab->interactable = !IsBagOpen();
    ShowAsUsable(*strengthenButton, pet && pet->petStrengthenLevel < pet->petMaxStrengthenLevel);
    ShowAsUsable(*evolveButton, pet && CanEvolve(*pet));
}

void CompanionDetailScreen::DrawHead(const Shared<PetItem>& pet) {
    PetItem none;
    const PetItem& shown = pet ? *pet : none;
    CompanionFigure::Show(*petSpawner, shown.petName);
    petNameLabel->text = Localization::Localize(shown.petName);
    levelLabel->text = pet ? Localization::Level(shown.petLevel) : "";
    strengthenLevelValueLabel->text = CompanionFigure::StrengthenLevelText(shown);
    typeImage->node->SetActive(bool(pet));
    typeImage->sprite = CompanionFigure::ClassIcon(shown.petType);
    CompanionFigure::ShowStars(petGradeIconList, int(shown.petGrade));
    skillIconSprite->node->SetActive(bool(pet));
}

void CompanionDetailScreen::DrawSkill(const PetItem& pet) {
    skillNameLabel->text = Localization::Localize(pet.petSkillName);
    skillDescriptionLabel->text = CompanionFigure::SkillText(pet.petName);
    Sprite skill = Sprites::Find("petskill1bundle", pet.petSkillName);
    skillIconSprite->sprite = skill ? skill : Sprites::Find("petskill1bundle", "Death Dance");
}

// The stats stand in two columns. The first five of `statNames` are the left one; each column uses as many as it needs.
void CompanionDetailScreen::DrawStats(const Shared<PetItem>& pet) {
    auto lines = pet ? CompanionFigure::Numbers(*pet) : List<CompanionFigure::Line>();
    constexpr int rowsPerColumn = 5;
    int leftLines = (lines.Count() + 1) / 2;
    float rowHeight = leftLines > 4 ? 28 : 36;
    for (int i = 0; i < statNames.Count(); i++) {
        bool isLeft = i < rowsPerColumn;
        int index = isLeft ? i : leftLines + i - rowsPerColumn;
        bool isUsed = index < (isLeft ? leftLines : lines.Count());
        auto place = statNames[i]->node->Parent();
        place->SetActive(isUsed);
        if (!isUsed) continue;
        place->SetSize({place->Size().x, rowHeight});
        statNames[i]->text = lines[index].name;
        statValues[i]->text = lines[index].value;
    }
    statsGround->SetActive(bool(pet));
    FitStatsGround(rowHeight * float(leftLines));
}

void CompanionDetailScreen::FitStatsGround(float linesHeight) {
    constexpr float width = 560, margins = 18, lineWidth = 2, lineMargins = 4;
    statsGround->SetSize({width, linesHeight + margins});
    statsGround->Find("Between")->SetSize({lineWidth, linesHeight - lineMargins});
}

// Leaves equal gaps between what is below the companion's picture.
void CompanionDetailScreen::Spread() {
    constexpr float top = 260, topOfButtons = 540, foot = 610;
    constexpr int gaps = 3;  // above the skill, the stats and what follows
    List<Ref<Node>> parts{Skill, statsGround};
    bool isHintShown = hint->IsActiveIgnoringParents();  // it stands on the panel's foot, in place of the buttons
    if (isHintShown) parts.Add(hint);
    float freeHeight = (isHintShown ? foot : topOfButtons) - top;
    for (auto& part : parts) freeHeight -= part->Size().y;
    float gap = freeHeight / float(gaps);
    float y = top;
    for (auto& part : parts) {
        y += gap;
        part->SetAnchoredPosition({part->AnchoredPosition().x, -y});
        y += part->Size().y;
    }
}

// --- The buttons

bool CompanionDetailScreen::CanEvolve(const PetItem& pet) {
    return pet.petStrengthenLevel >= pet.petMaxStrengthenLevel && CanEvolveOnceStrengthened(pet);
}

bool CompanionDetailScreen::CanEvolveOnceStrengthened(const PetItem& pet) {
    constexpr int highestWithoutRecipe = 2, highest = 4;
    int grade = int(pet.petGrade);
    return grade <= highestWithoutRecipe || (grade <= highest && GameDictionary::FindEvolution(pet.petName));
}

void CompanionDetailScreen::OpenPanelForSelected(const char* panel) { OpenWith(panel, Thing::Of(Selected())); }

void CompanionDetailScreen::OnStrengthenButtonClick() {
    SoundManager::PlayButtonTapSFX();
    auto pet = Selected();
    if (busy || !pet) return;
    if (pet->petStrengthenLevel >= pet->petMaxStrengthenLevel)
        return void(DynamicErrorScreen::Say("Companion has reached maximum strengthening level."));
    OpenPanelForSelected("CompanionStrengthenPanel");
}

void CompanionDetailScreen::OnEvolveButtonClick() {
    SoundManager::PlayButtonTapSFX();
    auto pet = Selected();
    if (busy || !pet) return;
    if (!CanEvolveOnceStrengthened(*pet))
        return void(DynamicErrorScreen::Say("Companion cannot be evolved any further."));
    if (pet->petStrengthenLevel < pet->petMaxStrengthenLevel)
        return void(DynamicErrorScreen::Say("Pet must be fully strengthened."));
    OpenPanelForSelected("CompanionEvolvePanel");
}

void CompanionDetailScreen::OnSellButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!busy && Selected()) Manager().CallScreen("CompanionInventoryPanel", "ShowBundleSellScreen");
}

void CompanionDetailScreen::OnButtonOrganization() {
    if (busy || IsBagOpen()) return;
    SoundManager::PlayButtonTapSFX();
    Manager().ForceHide(ScreenName());
    Manager().Show("CompanionPVEEquipPanel");
    UIScreenManager::Redraw();
}

void CompanionDetailScreen::OnBack() {
    if (busy) return;
    auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel");
    if (list && list->companionBundleSellScreen->node->Active()) return list->companionBundleSellScreen->OnBack();
    if (IsBagOpen()) {
        Manager().ForceHide("InventorySystemPanel");
        UIScreenManager::Redraw();
        return;
    }
    if (!ViewedPlayer::who || !Manager().IsVisible("CompanionPVEEquipPanel"))
        Manager().ForceHide("CompanionInventoryPanel");
    else if (auto equipment = Manager().GetActiveScreen("EquipmentPanel"))
        equipment->node->SetActive(true);  // the other player's equipment, where this companion was tapped
    BenchScreen::OnBack();
}

// --- Its accessories

void CompanionDetailScreen::OnEquipOrganizeButtonClick() {
    if (busy || !Selected()) return;
    SoundManager::PlayButtonTapSFX();
    if (!IsBagOpen()) Manager().Show("InventorySystemPanel");
    if (auto bag = Manager().Open<InventorySystemScreen>("InventorySystemPanel")) bag->OpenTab(ItemSlot::Accessory);
    Manager().Show(ScreenName());  // brings this panel above the background that came with the bag
    UIScreenManager::Redraw();
}

enum AccessoryPlace { Amulet = 1, Ring1, Ring2 };

// Returns a free place for the accessory. If both rings are worn, they are replaced in turn.
static AccessoryPlace ChoosePlaceFor(const AccessoryItem& accessory, const PetItem& pet) {
    constexpr int amulet = 4;
    static AccessoryPlace nextRing = Ring1;
    if (accessory.AccessoryType == amulet) return Amulet;
    AccessoryPlace place = nextRing;
    if (!Thing::Of(pet.Ring2Data)) place = Ring2;
    if (!Thing::Of(pet.Ring1Data)) place = Ring1;
    nextRing = place == Ring1 ? Ring2 : Ring1;
    return place;
}

// Sends a text such as "Companion:12+Amulet:+AmuletStatus:+Ring1:34+Ring1Status:CEQUIPPED+Ring2:+Ring2Status:". Where
// no id stands, the accessory stays.
static TaskOf<bool> SaveAccessory(int companion, int accessory, int changedPlace, const char* status) {
    std::string text = Format("Companion:{0}", companion);
    for (auto [place, name] : {std::pair(Amulet, "Amulet"), std::pair(Ring1, "Ring1"), std::pair(Ring2, "Ring2")})
        text += place == changedPlace ? Format("+{0}:{1}+{0}Status:{2}", name, accessory, status)
                                      : Format("+{0}:+{0}Status:", name);
    Answer answer = co_await ServerFunction::Save().SaveCompanionAccessory(text);
    co_return bool(answer);
}
static const bool dressCompanionRegistered = [] {
    ItemDetailWindowScreen::dressCompanion = [](Thing accessory) {
        auto pet = CompanionDetailScreen::Selected();
        return SaveAccessory(pet->itemID, accessory.Id(), ChoosePlaceFor(*accessory.accessoryData, *pet), "CEQUIPPED");
    };
    return true;
}();
TaskOf<bool> CompanionDetailScreen::TakeOff(int companionId, int accessoryId, int place) {
    return SaveAccessory(companionId, accessoryId, place, "UNCEQUIPPED");
}
