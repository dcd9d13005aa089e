// One place of a stage's panel: a companion or a potion, drawn part by part.
#pragma once
#include "engine/core/Shared.h"
#include "game/core/Game.h"

struct PetItem;

namespace StartSlots {  // of a start panel; each place has a cell, and companions a button for where they stand
void ShowTeam(Node& companionContainer);  // a tap opens the list of those that one has
void ShowPotions(Node& potionContainer);
}  // namespace StartSlots

class WorldMapPetEquipmentSlot : public Component {
public:
    enum class SlotStatus { EMPTY, EQUIPPED, SIZE };

    int slotIndex = -1;  // in the team; -1: none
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
    void InitializeDefaultSlot();  // an empty one
};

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
