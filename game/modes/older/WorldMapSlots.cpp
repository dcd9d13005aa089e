// Slots for a companion and for a potion on a stage's start panel. Each function draws or clears one part of them.
#include "engine/ui/Graphics.h"
#include "game/core/records/ItemRecords.h"
#include "game/core/text/Localization.h"
#include "game/items/Thing.h"

static void Draw(Image& image, Sprite sprite) {
    image.sprite = sprite;
    image.color = White;
}
static void ClearImage(Image& image) {
    image.sprite = {};
    image.color = Clear;
}
static void ShowFirstMarks(const List<Ref<Node>>& marks, int count) {
    for (int i = 0; i < marks.Count(); i++) marks[i]->SetActive(i < count);
}

class WorldMapPetEquipmentSlot : public Component {
public:
    enum class SlotStatus { EMPTY, EQUIPPED, SIZE };

    int slotIndex = -1;  // place in the team; -1 if it has none
    Ref<Image> petCategorySprite, petIconSprite;
    List<Ref<Node>> petGradeSpriteList;
    Ref<Text> petUpgradeLevel;
    Shared<PetItem> petItemData;

    void InitializePetItemData(Shared<PetItem> pet) { petItemData = std::move(pet); }
    void InitializeGradeSprite();
    void InitializePetIconSprite();
    void InitializePetGrade();
    void ResetSlotIndex() { slotIndex = -1; }
    void ResetGradeSprite();
    void ResetPetIconSprite();
    void ResetPetGrade();
    void ResetPetItemData() { petItemData = {}; }
    void InitializeDefaultSlot();  // draws an empty slot
};
FIELDS(WorldMapPetEquipmentSlot, Component, slotIndex, petCategorySprite, petIconSprite, petGradeSpriteList,
       petUpgradeLevel)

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
void WorldMapPetEquipmentSlot::InitializePetGrade() { ShowFirstMarks(petGradeSpriteList, int(petItemData->petGrade)); }
void WorldMapPetEquipmentSlot::ResetGradeSprite() { ClearImage(*petCategorySprite); }
void WorldMapPetEquipmentSlot::ResetPetIconSprite() {
    ClearImage(*petIconSprite);
    petUpgradeLevel->text.clear();
}
void WorldMapPetEquipmentSlot::ResetPetGrade() { ShowFirstMarks(petGradeSpriteList, 0); }
void WorldMapPetEquipmentSlot::InitializeDefaultSlot() {
    ResetGradeSprite();
    ResetPetGrade();
    ResetPetIconSprite();
    ResetPetItemData();
    ResetSlotIndex();
}

class WorldMapPotionSlot : public Component {
public:
    Ref<Image> itemCategorySprite, itemSprite, blackOverlaySprite;
    Ref<Node> jewelContainer;
    List<Ref<Node>> itemGradeSpriteList, itemJewelSpriteList;
    Ref<Text> requiredLevelLabel, upgradeLevelLabel, itemNameLabel, itemCountLabel;

    void InitializeItemCountLabel(int itemCount);
    void InitializeGrade(int starCount);
    void InitializeJewel(int jewelCount);
    void InitializeRequiredLevellabel(int requiredLevel);
    void ResetItemCountLabel();
    void ResetGrade();
    void ResetJewel();
    void ResetUpgradeLevelLabel();
    void ResetRequiredLevelLabel();
    void ResetCategorySprite();
    void ResetItemSprite();
};
FIELDS(WorldMapPotionSlot, Component, itemCategorySprite, itemSprite, blackOverlaySprite, jewelContainer,
       itemGradeSpriteList, itemJewelSpriteList, requiredLevelLabel, upgradeLevelLabel, itemNameLabel, itemCountLabel)

void WorldMapPotionSlot::InitializeItemCountLabel(int itemCount) {
    if (itemCount < 1) return;
    itemCountLabel->color = White;
    itemCountLabel->text = "x" + std::to_string(itemCount);
}
void WorldMapPotionSlot::InitializeGrade(int starCount) {
    ShowFirstMarks(itemGradeSpriteList, std::clamp(starCount, 1, 6));
}
void WorldMapPotionSlot::InitializeJewel(int jewelCount) {
    jewelContainer->SetActive(true);
    ShowFirstMarks(itemJewelSpriteList, std::clamp(jewelCount, 1, 4));
}
void WorldMapPotionSlot::InitializeRequiredLevellabel(int requiredLevel) {
    requiredLevelLabel->text = Localization::Level(requiredLevel);
}
void WorldMapPotionSlot::ResetGrade() { ShowFirstMarks(itemGradeSpriteList, 0); }
void WorldMapPotionSlot::ResetJewel() {
    jewelContainer->SetActive(false);
    ShowFirstMarks(itemJewelSpriteList, 0);
}
void WorldMapPotionSlot::ResetCategorySprite() { ClearImage(*itemCategorySprite); }
void WorldMapPotionSlot::ResetItemSprite() { ClearImage(*itemSprite); }
void WorldMapPotionSlot::ResetItemCountLabel() { itemCountLabel->color = Clear; }
void WorldMapPotionSlot::ResetUpgradeLevelLabel() { upgradeLevelLabel->text.clear(); }
void WorldMapPotionSlot::ResetRequiredLevelLabel() { requiredLevelLabel->text.clear(); }
