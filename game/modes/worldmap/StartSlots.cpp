#include "game/modes/worldmap/StartSlots.h"

#include "engine/ui/Graphics.h"
#include "game/core/records/ItemRecords.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/slots/ItemSlot.h"
#include "game/modes/worldmap/WorldMapInventoryScreen.h"

FIELDS(WorldMapPetEquipmentSlot, Component, slotIndex, petCategorySprite, petIconSprite, petGradeSpriteList,
       petUpgradeLevel)
FIELDS(WorldMapPotionSlot, Component, itemCategorySprite, itemSprite, blackOverlaySprite, jewelContainer,
       itemGradeSpriteList, itemJewelSpriteList, requiredLevelLabel, upgradeLevelLabel, itemNameLabel, itemCountLabel)

// --- Who and what goes along

void StartSlots::ShowTeam(Node& companionContainer) {
    constexpr const char* names[] = {"Front 1", "Front 2", "Back 1", "Back 2"};
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    for (int i = 0; i < companionContainer.ChildCount() && i < team.Count(); i++) {
        Ref<Node> place = companionContainer.Child(i);
        bool taken = team[i].petEquipmentSlotStatus == PetEquipmentSlotData::SlotStatus::EQUIPPED;
        auto cell = place->GetInChildren<ItemSlot>();
        cell->Show(taken ? Thing::Of(team[i].petItemData) : Thing());
        cell->SetClickEvent([] { WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Companions); });
        Ref<Node> position = place->Find("Position");
        position->SetActive(taken);
        if (!taken) continue;
        int index = std::clamp(team[i].petItemData->petPositionIndex, 1, 4);
        position->GetInChildren<Text>()->text = Localization::Localize(names[index - 1]);
    }
}

void StartSlots::ShowPotions(Node& potionContainer) {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    const PotionSlotData* slots[] = {&worn.potionSlotOne, &worn.potionSlotTwo};
    for (int i = 0; i < 2; i++) {
        auto cell = potionContainer.Child(i)->GetInChildren<ItemSlot>();
        cell->Show(slots[i]->Taken() ? Thing::Of(slots[i]->itemData) : Thing());
        cell->SetClickEvent([] { WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Potions); });
    }
}

static void Draw(Image& image, Sprite sprite) { image.sprite = sprite, image.color = White; }
static void Wipe(Image& image) { image.sprite = {}, image.color = Clear; }
static void ShowFirst(const List<Ref<Node>>& marks, int count) {
    for (int i = 0; i < marks.Count(); i++) marks[i]->SetActive(i < count);
}

// --- A companion

void WorldMapPetEquipmentSlot::InitializeGradeSprite() {
    int grade = int(petItemData->petGrade);
    bool known = grade > 0 && grade < int(std::size(ItemString::itemBackground));
    Draw(*petCategorySprite, Sprites::Find("renewuiresource", ItemString::itemBackground[known ? grade : 1]));
}
void WorldMapPetEquipmentSlot::InitializePetIconSprite() {
    Draw(*petIconSprite, Sprites::Find("peticonbundle", petItemData->petName));
    int level = petItemData->petStrengthenLevel;
    petUpgradeLevel->text = level == petItemData->petMaxStrengthenLevel ? Localization::Localize("Max")
                            : level                                     ? "+" + std::to_string(level)
                                                                        : "";
}
void WorldMapPetEquipmentSlot::InitializePetGrade() { ShowFirst(petGradeSpriteList, int(petItemData->petGrade)); }
void WorldMapPetEquipmentSlot::ResetGradeSprite() { Wipe(*petCategorySprite); }
void WorldMapPetEquipmentSlot::ResetPetIconSprite() { Wipe(*petIconSprite), petUpgradeLevel->text.clear(); }
void WorldMapPetEquipmentSlot::ResetPetGrade() { ShowFirst(petGradeSpriteList, 0); }
void WorldMapPetEquipmentSlot::InitializeDefaultSlot() {
    ResetGradeSprite(), ResetPetGrade(), ResetPetIconSprite(), ResetPetItemData(), ResetSlotIndex();
}

// --- A potion

void WorldMapPotionSlot::InitializeItemCountLabel(int itemCount) {
    if (itemCount < 1) return;
    itemCountLabel->color = White, itemCountLabel->text = "x" + std::to_string(itemCount);
}
void WorldMapPotionSlot::InitializeGrade(int starCount) { ShowFirst(itemGradeSpriteList, std::clamp(starCount, 1, 6)); }
void WorldMapPotionSlot::InitializeJewel(int jewelCount) {
    jewelContainer->SetActive(true);
    ShowFirst(itemJewelSpriteList, std::clamp(jewelCount, 1, 4));
}
void WorldMapPotionSlot::InitializeRequiredLevellabel(int requiredLevel) {
    requiredLevelLabel->text = Localization::Localize("Lvl.") + " " + std::to_string(requiredLevel);
}
void WorldMapPotionSlot::ResetGrade() { ShowFirst(itemGradeSpriteList, 0); }
void WorldMapPotionSlot::ResetJewel() { jewelContainer->SetActive(false), ShowFirst(itemJewelSpriteList, 0); }
void WorldMapPotionSlot::ResetCategorySprite() { Wipe(*itemCategorySprite); }
void WorldMapPotionSlot::ResetItemSprite() { Wipe(*itemSprite); }
void WorldMapPotionSlot::ResetItemCountLabel() { itemCountLabel->color = Clear; }
void WorldMapPotionSlot::ResetUpgradeLevelLabel() { upgradeLevelLabel->text.clear(); }
void WorldMapPotionSlot::ResetRequiredLevelLabel() { requiredLevelLabel->text.clear(); }
