#include <gtest/gtest.h>

#include "engine/data/Json.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"

using Option = AccessoryItem::AccessoryOption;
using Kinds = AccessoryItem::ItemOptions;
using Grades = AccessoryItem::AccessoryGrade;
using SlotState = ParentInventorySlotData::SlotState;

TEST(Items, AccessoryOptionsReadTheServersNumbersByPlaceAndKind) {
    struct {
        int id, type;
        Option::Place place;
        Kinds kind;
    } cases[] = {{0, 1, Option::Main, Kinds::ATK},       {4, 3, Option::Main, Kinds::None},
                 {12, 1, Option::Sub, Kinds::ATK},       {12, 2, Option::Unlimited, Kinds::DamageToBoss},
                 {13, 2, Option::Unlimited, Kinds::ATK}, {5, 3, Option::Sub, Kinds::DEF},
                 {5, 2, Option::Sub, Kinds::Stun},       {8, 4, Option::Unlimited, Kinds::None},
                 {-1, 1, Option::Sub, Kinds::None},      {7, 0, Option::Sub, Kinds::ATK}};
    for (auto& [id, type, place, kind] : cases) EXPECT_EQ(Option(id, 1, type, place).OptionKinds, kind) << id;
}

TEST(Items, AccessoryTextsAndGrades) {
    AccessoryItem ring;
    ring.SetGrade(Grades::Legendary);
    ring.SetGrade(Grades::Size);
    EXPECT_EQ(ring.itemMaxUpgradeLevel, 20);
    EXPECT_EQ(AccessoryItem::GetBackgroundString(Grades::Transcendent), "ACCMYTH");
    EXPECT_EQ(AccessoryItem::GetBackgroundString(Grades::None), "");
    struct {
        int type;
        Kinds kind;
        const char* text;
    } cases[] = {{1, Kinds::ATK, "ATK  <color=#15BAA8FF>12%</color> UP."},
                 {3, Kinds::DEF, "Defense <color=#15BAA8FF>12</color> UP."},
                 {4, Kinds::Critical, "Critical Probability <color=#15BAA8FF>12%</color> UP."}};
    for (auto& [type, kind, text] : cases) {
        ring.AccessoryType = type;
        EXPECT_EQ(ring.SubOptionContents(kind, 12.9), text);
    }
    EXPECT_EQ(ring.MainOptionContents(Kinds::ATK, 7.9), "Attack power + 7%");
    EXPECT_EQ(ring.UnlimitedOptionContents(Kinds::HP), "HP");
    EXPECT_EQ(ring.UnlimitedOptionContents(Kinds::DamageToBoss), "");
}

TEST(Items, ACompanionsAccessoriesUpgradesAndRunesCountTogether) {
    PetItem wolf;
    wolf.petAttackMax = 1000;
    wolf.petMaxHP = 500;
    EXPECT_EQ(wolf.MaxHP(), 500);
    wolf.AmuletData = Shared<AccessoryItem>::New();
    wolf.AmuletData->MainOption = Option(0, 10, 4, Option::Main);
    wolf.Ring1Data = Shared<AccessoryItem>::New();
    wolf.Ring1Data->SubOptions = {Option(1, 3, 3, Option::Sub)};
    wolf.Ring1Data->UnlimitedOptions = {Option(1, 40, 3, Option::Unlimited, 10, false),
                                        Option(1, 2, 3, Option::Unlimited, 5, true)};
    EXPECT_NEAR(wolf.AttackMax(), 1100, .001);
    EXPECT_EQ(wolf.HitRate(), 5);
    wolf.petRuneAttack1 = wolf.petRuneAttack2 = 10;
    wolf.petBonusAttack = 5;
    EXPECT_NEAR(wolf.GetOptionValue(Kinds::ATK), 36, .001);

    PetItem copy = wolf.DeepCopy();
    copy.AmuletData->MainOption.Value = 99;
    EXPECT_EQ(wolf.AmuletData->MainOption.Value, 10);
    wolf.Init();
    EXPECT_EQ(wolf.petAttackMax, 0);
    EXPECT_EQ(wolf.petRuneAttack1, 10);
    EXPECT_TRUE(wolf.AmuletData);
}

TEST(Items, TheBestCompanionsComeFirst) {
    GameInformation::Companion_UnlockInventory_Count = 5;
    auto& pets = PetInventoryDataHandler::Instance();
    pets.InitializePetInventorySlot();
    std::pair<int, PetItem::PetGrade> found[] = {{0, {}},
                                                 {57, PetItem::PetGrade::FIVESTAR},
                                                 {0, {}},
                                                 {41, PetItem::PetGrade::FIVESTAR},
                                                 {90, PetItem::PetGrade::SEVENSTAR}};
    for (int i = 0; i < 5; i++) {
        pets.petInventorySlotArray[i]->itemID = found[i].first;
        pets.petInventorySlotArray[i]->petGrade = found[i].second;
    }
    pets.SortPetDataHandler();
    List<int> ids;
    for (auto& pet : pets.petInventorySlotArray) ids.Add(pet->itemID);
    EXPECT_EQ(ids, (List<int>{90, 41, 57, 0, 0}));
    EXPECT_EQ(pets.petInventorySlotArray[2]->petSlotState, PetItem::SlotState::FULL);
    EXPECT_EQ(pets.petInventorySlotArray[4]->petSlotState, PetItem::SlotState::EMPTY);
    EXPECT_EQ(pets.petInventorySlotArray[4]->slotIndex, 4);
    pets.Clear();
}

TEST(Items, BagsGrowWithTheirCountAndFillFreeSlotsOnly) {
    GameInformation::Weapon_UnlockInventory_Count = 4;
    InventoryDataHandler bags;
    bags.InitializeWeaponTab();
    EXPECT_EQ(bags.weaponInventorySlot[3]->slotState, SlotState::LOCKED);
    bags.weaponInventorySlot[0]->slotState = bags.weaponInventorySlot[2]->slotState = SlotState::FULL;
    List<Shared<WeaponItem>> found;
    for (int id : {7, 8, 9}) {
        found.Add(Shared<WeaponItem>::New());
        found.back()->itemID = id;
    }
    bags.AddItem(found);
    List<int> ids;
    for (auto& weapon : bags.weaponInventorySlot) ids.Add(weapon->itemID);
    EXPECT_EQ(ids, (List<int>{0, 7, 0, 8}));

    GameInformation::Accessory_UnlockInventory_Count = 3;
    bags.InitializeAccessoryTab();
    auto kept = bags.accessoryItemSlot[1];
    for (int count : {2, 4}) {
        GameInformation::Accessory_UnlockInventory_Count = count;
        bags.InitializeAccessoryTab();
    }
    EXPECT_EQ(bags.accessoryItemSlot[1], kept);
    EXPECT_EQ(bags.accessoryItemSlot[3]->slotIndex, 3);
}

TEST(Items, EverySlotHoldsARecordOfItsOwn) {
    EquipmentDataHandlerVer2 worn;
    EXPECT_EQ(worn.GetItemHitRate(), 0);
    worn.weaponSlot.weaponItemData->hitRate = 2.5f;
    worn.shirtSlot.shirtItemData->hitRate = 1;
    worn.shirtCostumeSlot.shirtItemData->hitRate = 50;
    EXPECT_EQ(worn.GetItemHitRate(), 3.5f);
    auto weapon = worn.weaponSlot.weaponItemData;
    worn.ResetOtherPlayerEquipmentHandlers();
    EXPECT_EQ(worn.weaponSlot.weaponItemData, weapon);
    worn.InitializeEquipment();
    EXPECT_NE(worn.weaponSlot.weaponItemData, weapon);
    EXPECT_THROW(*worn.weaponSlot.shirtItemData, Failure);
    EXPECT_EQ(ItemString::Grade("SEVENSTAR"), ItemGrade::SEVENSTAR);
    EXPECT_EQ(int(ItemString::Grade("star")), -1);
}

TEST(Items, ExtraOptionsCountWhileTheirPieceIsWorn) {
    auto& options = TierOptionDataHandler::Instance();
    auto& worn = EquipmentDataHandlerVer2::Instance();
    worn.InitializeEquipment();
    worn.weaponSlot.weaponItemData->itemID = 7;
    worn.shirtSlot.shirtItemData->itemID = 8;
    options.Clear();
    options.Read(JSONNode::Parse(R"([
        {"ItemType":1,"InventoryID":7,"Options":[{"Option_Name":"a","Option_Type":8,"Option_Kind":1,"Option_Amount":0.5},
                                                 {"Option_Name":"a","Option_Type":8,"Option_Kind":1,"Option_Amount":-0.25},
                                                 {"Option_Name":"b","Option_Type":8,"Option_Kind":1,"Option_Amount":-0.5}]},
        {"ItemType":2,"InventoryID":8,"Options":[{"Option_Name":"a","Option_Type":8,"Option_Kind":1,"Option_Amount":-1}]},
        {"ItemType":1,"InventoryID":9,"Options":[{"Option_Name":"a","Option_Type":8,"Option_Kind":1,"Option_Amount":9}]}])"));
    options.LoadActiveOption();
    EXPECT_EQ(options.GetActiveOption(TierOptionType::WEAPON, 8), -1.75f);
    options.UnEquipItem(2, 8);
    EXPECT_EQ(options.GetActiveOption(TierOptionType::WEAPON, 8), -.75f);
    EXPECT_EQ(options.GetActiveOption(TierOptionType::ARMOR, 8), 0);
    options.ArmorClear();
    EXPECT_FALSE(options.GetOption(2, 8));
    EXPECT_EQ(options.GetOption(1, 7)->lines.Count(), 2);
    options.Clear();
    worn.InitializeEquipment();
}

TEST(Items, StardustCountsOverAllItsStacks) {
    renewInventory::MaterialSetting(JSONNode::Parse(R"({"Material_Inventory":{"MaterialInventoryData":[
        {"Material":"Stardust","Count":999},{"Material":"Stardust","Count":40}]}})"),
                                    false);
    EXPECT_EQ(GameInformation::PlayerStardust, 1039);
    InventoryDataHandler::Instance().Clear();
}
