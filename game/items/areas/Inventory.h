// The bags as others ask for them. Who only wants to see what is there takes `InventoryDataHandler::LoadInventoryData`.
#pragma once
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct Inventory_Instance : ServerArea, renewInventory {
    // Which potions are taken along: those of the two slots, or others that shall go there.
    TaskOf<Answer> UpdatePotionStatus(std::optional<int> first = {}, std::optional<int> second = {});

    // Anew, also if the bag was fresh.
    Task LoadWeaponInventoryData(bool openLoading) { return Again(Weapons, openLoading); }
    Task LoadArmorInventoryData(bool openLoading) { return Again(Armor, openLoading); }
    Task LoadItemInventoryData(bool openLoading) { return Again(Consumables, openLoading); }
    Task LoadMaterialInventoryData(bool openLoading) { return Again(Materials, openLoading); }
    Task LoadAccessoryData(bool openLoading) { return Again(Accessories, openLoading); }
    Task LoadArmorCostumeInventoryData(bool openLoading) { return Again(Costumes, openLoading); }
    Task LoadCompanionInventoryData(std::string idnum, std::string gender, bool isEquippedFromEvolving,
                                    std::string pCode);
    Task LobbyCheck();  // which of the village's badges light up

private:
    static Task Again(int bag, bool openLoading);
};
