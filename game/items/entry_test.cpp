// The game loads what a character owns from the local server.
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/CharacterData.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

struct Entry : Playing {
    EquipmentDataHandlerVer2& worn = EquipmentDataHandlerVer2::Instance();
    InventoryDataHandler& bags = InventoryDataHandler::Instance();
    PetInventoryDataHandler& pets = PetInventoryDataHandler::Instance();
    List<PetEquipmentSlotData>& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    SkillsDataHandler& skills = SkillsDataHandler::Instance();
};

TEST_F(Entry, ANewCharacterHasWhatItNeeds) {
    Play();
    EXPECT_EQ(worn.weaponSlot.weaponItemData->itemName, "Training Sword");
    EXPECT_EQ(worn.weaponSlot.equipSlotStatus, EquipmentSlotData::SlotStatus::EQUIPPED);
    EXPECT_EQ(worn.shoesSlot.shoesItemData->itemGrade, ItemGrade::ONESTAR);
    EXPECT_EQ(worn.potionSlotOne.itemData->itemCount, 5);
    EXPECT_EQ(worn.potionSlotTwo.itemData->effectType, Item::EffectType::MPREGEN);
    EXPECT_EQ(bags.weaponInventorySlot[0]->itemID, worn.weaponSlot.weaponItemData->itemID);
    EXPECT_EQ(bags.weaponInventorySlot[1]->slotState, ParentInventorySlotData::SlotState::EMPTY);
    EXPECT_TRUE(bags.firstLoadMaterial);
    EXPECT_EQ(team[0].petItemData->petName, "Hearth Fox");
    EXPECT_EQ(team[1].petEquipmentSlotStatus, PetEquipmentSlotData::SlotStatus::EMPTY);
    EXPECT_EQ(skills.EquippedSkillsSlotList[0].skillItemData->skillName, "Bash");
    EXPECT_EQ(skills.EquippedSkillsSlotList[0].skillItemData->skillAttackMethod, 1);
    EXPECT_EQ(skills.EquippedSkillsSlotList[2].skillSlotState, SkillsSlotData::SlotState::EMPTY);
    EXPECT_EQ(GameInformation::PlayerGold(), 1000 + 2000);  // with the first day's gift
}

TEST_F(Entry, ARichCharacterKeepsItAllInOrder) {
    PlayAs("rich");
    auto& weapons = bags.weaponInventorySlot;
    for (int i = 1; weapons[i]->itemID; i++) EXPECT_GE(weapons[i - 1]->itemGrade, weapons[i]->itemGrade);
    EXPECT_EQ(worn.weaponSlot.weaponItemData->itemName, "Starfall Sword");
    EXPECT_EQ(weapons[0]->sockets[0].gemstoneStatus, "FULL");
    EXPECT_EQ(weapons[0]->sockets[1].gemstoneStatus, "OPENED");
    EXPECT_GE(weapons[0]->hitRate, .02f);
    EXPECT_EQ(worn.necklaceSlot.necklaceData->ItemName, "Necklace of Dusk");
    EXPECT_EQ(bags.accessoryItemSlot[0]->Status, AccessoryItem::ItemStatus::EQUIPPED);
    EXPECT_FALSE(bags.GetAccessory(233)) << "a companion wears it";

    PetItem& paladin = *team[0].petItemData;
    ASSERT_TRUE(paladin.AmuletData);
    EXPECT_EQ(paladin.AmuletData->UnlimitedOptions.Count(), 3);
    EXPECT_GT(paladin.AttackMax(), paladin.petAttackMax);
    EXPECT_EQ(team[3].petItemData->petName, "Night Queen");
    EXPECT_EQ(pets.petInventorySlotArray[team[0].slotIndex]->itemID, paladin.itemID);
    EXPECT_EQ(pets.petInventorySlotArray[team[0].slotIndex]->petEquipStatusPVE, ItemStatus::EQUIPPED);

    EXPECT_GT(GameInformation::SkillAdditionalAttack, .1f);
    EXPECT_EQ(skills.Find(107)->skillStatus, SkillsItem::SkillStatus::PASSIVE);
    EXPECT_EQ(skills.Find(102)->skillStatus, SkillsItem::SkillStatus::LOCKED);
    EXPECT_EQ(skills.EquippedSkillsSlotList[2].skillItemData->skillName, "Charge");

    int before = weapons.Count();
    bags.Clear();
    Wait(renewInventory::LoadInventoryData(renewInventory::Weapons | renewInventory::Costumes));
    EXPECT_EQ(weapons.Count(), before);
    EXPECT_EQ(bags.armorCostumeInventorySlot[0]->itemName, "Festival Shirt");
    EXPECT_FALSE(bags.firstLoadItem);
}

TEST_F(Entry, ARefusedBagStaysAsItWas) {
    Play();
    auto sword = bags.weaponInventorySlot[0];
    servers.game.injectedFaults.push_back(
        {"renew_Inventory", {}, 200, R"({"Inventory":{"retCode":1},"WeaponInventory":{"retCode":-10}})"});
    Wait(renewInventory::LoadInventoryData(renewInventory::Weapons));
    EXPECT_EQ(bags.weaponInventorySlot[0], sword);
    errors.clear();
    // an empty bag, inside "Inventory" instead of beside it
    servers.game.injectedFaults = {
        {"renew_Inventory", {}, 200, R"({"Inventory":{"retCode":1,"WeaponInventory":{"retCode":1}}})"}};
    Wait(renewInventory::LoadInventoryData(renewInventory::Weapons));
    EXPECT_NE(bags.weaponInventorySlot[0], sword);
}

TEST_F(Entry, WhatIsWornStaysOnAlsoIfTheBagDoesNotListIt) {
    Play();
    const EquipmentPlace& hand = equipmentPlaces[0];
    const Thing old = hand.Worn();
    const std::string bag = R"({"Inventory":{"retCode":1},"WeaponInventory":{"retCode":1,"WeaponInventoryData":[
        {"WeaponID":5,"Weapon":"Hazel Sword","Status":"UNEQUIPPED"}]}})";
    const std::string bagOnceItIsWorn =
        R"({"SavePlayerEquipmentRealStatus":{"retCode":1,"WeaponInventory":{"WeaponInventoryData":[
        {"Weapon":"Training Sword","Status":"UNEQUIPPED","WeaponID":)" +
        std::to_string(old.Id()) + "}]}}}";
    servers.game.injectedFaults = {{"renew_Inventory", {}, 200, bag}, {"Real_Status", {}, 200, bagOnceItIsWorn}};
    Wait(renewInventory::LoadInventoryData(renewInventory::Weapons));
    EXPECT_EQ(hand.Worn(), old);
    auto wear = [](Thing sword) -> Task { co_await Wear(sword); };
    Wait(wear(Thing::Find(ItemSlot::Weapon, 5)));
    EXPECT_EQ(hand.Worn().Name(), "Hazel Sword");
    errors.clear();  // these answers lack most of what a sword has
}

TEST_F(Entry, WhatBecomesOfWornThingsIsKnownAlsoIfTheBagDoesNotListThem) {
    Play();
    const EquipmentPlace& hand = equipmentPlaces[0];
    auto own = sandbox::Belongings::Of(servers.store, Character());
    std::ranges::find(own.pieces, hand.Worn().Id(), &sandbox::OwnedPiece::id)->upgrade = 2;
    own.Save(servers.store, Character());
    servers.game.injectedFaults = {
        {"renew_Inventory",
         {},
         200,
         R"({"Inventory":{"retCode":1},"WeaponInventory":{"retCode":1,"WeaponInventoryData":[]}})"}};
    bags.MarkBagsStale(renewInventory::Weapons);
    Wait(bags.LoadInventoryData(renewInventory::Weapons));
    EXPECT_EQ(hand.Worn().Piece()->itemUpgradeLevel, 2);
}
