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

Shared<PetItem> CompanionDetailScreen::Selected() {
    auto& all = PetInventoryDataHandler::Shown();
    if (auto pet = selected ? all.Find(selected) : Shared<PetItem>()) return pet;
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petOtherEquipSlotArray)
        if (ViewedPlayer::who && selected && slot.petItemData->itemID == selected) return slot.petItemData;
    auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel");
    // The first companion on the list's open page or, if that page is empty, the last companion before it.
    Shared<PetItem> nearest;
    for (auto& pet : all.petInventorySlotArray) {
        if (!pet->itemID) continue;
        nearest = pet;
        if (!list || pet->slotIndex >= list->FirstIndexOnPage()) break;
    }
    return nearest;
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
    if (lastSelectedId != selected) {  // the list must mark another companion
        lastSelectedId = selected;
        if (auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel"))
            list->ShowPageWithCompanion(selected);
        UIScreenManager::Redraw();
    }
    bool own = !ViewedPlayer::who;
    topButtons->SetActive(own && GameInformation::SceneName != "Forest");
    buttons->SetActive(own && pet && !IsBagOpen());
    hint->SetActive(IsBagOpen());
    TeamTab->interactable = !IsBagOpen();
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
    DrawSkill(shown);
    DrawStats(pet);
    Spread();
    for (int i = 0; i < accessorySlots.Count(); i++)
        accessorySlots[i]->Show(pet ? Thing::Of(*pet->Accessories()[std::size_t(i)]) : Thing());
    auto offer = [](Ref<Button>& button, bool works) {  // a grey button tells the reason when it is tapped
        button->node->Get<Image>()->sprite = Sprites::Find("renewuiresource", works ? "button_orange" : "button_grey");
    };
    offer(strengthenButton, shown.petStrengthenLevel < shown.petMaxStrengthenLevel);
    offer(evolveButton, pet && CanEvolve(*pet));
}

void CompanionDetailScreen::DrawSkill(const PetItem& pet) {
    skillNameLabel->text = Localization::Localize(pet.petSkillName);
    skillDescriptionLabel->text = CompanionFigure::SkillText(pet.petName);
    Sprite skill = Sprites::Find("petskill1bundle", pet.petSkillName);
    skillIconSprite->sprite = skill ? skill : Sprites::Find("petskill1bundle", "Death Dance");
}

void CompanionDetailScreen::DrawStats(const Shared<PetItem>& pet) {
    auto lines = pet ? CompanionFigure::Numbers(*pet) : List<CompanionFigure::Line>();
    constexpr int leftRows = 5;
    int half = (lines.Count() + 1) / 2;
    float height = half > 4 ? 28 : 36;
    for (int i = 0; i < statNames.Count(); i++) {
        int line = i < leftRows ? i : half + i - leftRows;
        bool isUsed = line < (i < leftRows ? half : lines.Count());
        auto row = statNames[i]->node->Parent();
        row->SetActive(isUsed);
        if (!isUsed) continue;
        row->SetSize({row->Size().x, height});
        statNames[i]->text = lines[line].name;
        statValues[i]->text = lines[line].value;
    }
    statsGround->SetActive(bool(pet));
    statsGround->SetSize({560, 18 + height * float(half)});
    statsGround->Find("Between")->SetSize({2, height * float(half) - 4});
}

// Leaves equal gaps between what is below the companion's picture.
void CompanionDetailScreen::Spread() {
    constexpr float top = 260, aboveButtons = 540, foot = 610;
    bool isHinted = hint->IsActiveIgnoringParents();
    List<Ref<Node>> parts{Skill, statsGround};
    if (isHinted) parts.Add(hint);
    float gap = isHinted ? foot - top : aboveButtons - top;
    for (auto& part : parts) gap -= part->Size().y;
    gap /= float(parts.Count() + !isHinted);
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
    constexpr int free = 2, last = 4;
    int grade = int(pet.petGrade);
    return grade <= free || (grade <= last && GameDictionary::FindEvolution(pet.petName));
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

// Returns a free place for the accessory. If both rings are worn, they are replaced in turn.
static int AccessoryPlaceFor(const AccessoryItem& accessory, const PetItem& pet) {
    constexpr int amulet = 4;
    static bool isSecondNext = false;
    if (accessory.AccessoryType == amulet) return 1;
    int place = isSecondNext ? 3 : 2;
    if (!Thing::Of(pet.Ring2Data)) place = 3;
    if (!Thing::Of(pet.Ring1Data)) place = 2;
    isSecondNext = place == 2;
    return place;
}

static TaskOf<bool> Change(int companion, int accessory, int place, const char* status) {
    std::string text = Format("Companion:{0}", companion);
    const char* names[] = {"Amulet", "Ring1", "Ring2"};
    for (int i = 0; i < 3; i++)
        text += i == place - 1 ? Format("+{0}:{1}+{0}Status:{2}", names[i], accessory, status)
                               : Format("+{0}:+{0}Status:", names[i]);
    Answer answer = co_await ServerFunction::Save().SaveCompanionAccessory(text);
    co_return bool(answer);
}
static const bool dressCompanionRegistered = [] {
    ItemDetailWindowScreen::dressCompanion = [](Thing accessory) {
        auto pet = CompanionDetailScreen::Selected();
        return Change(pet->itemID, accessory.Id(), AccessoryPlaceFor(*accessory.accessoryData, *pet), "CEQUIPPED");
    };
    return true;
}();
TaskOf<bool> CompanionDetailScreen::TakeOff(int companionId, int accessoryId, int place) {
    return Change(companionId, accessoryId, place, "UNCEQUIPPED");
}
