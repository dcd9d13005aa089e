// Requests about the bags. To load only what has changed, use `InventoryDataHandler::LoadInventoryData`.
#pragma once
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct Inventory_Instance : ServerRequestArea, renewInventory {
    // Tells the server which potions the two slots hold. `first` and `second` are the ids of new potions for them; a
    // slot without a new one keeps its potion.
    TaskOf<Answer> UpdatePotionStatus(std::optional<int> first = {}, std::optional<int> second = {});

    // Load a bag again, even if nothing has changed.
    Task LoadWeaponInventoryData(bool openLoading) { return Again(Weapons, openLoading); }
    Task LoadArmorInventoryData(bool openLoading) { return Again(Armor, openLoading); }
    Task LoadItemInventoryData(bool openLoading) { return Again(Consumables, openLoading); }
    Task LoadMaterialInventoryData(bool openLoading) { return Again(Materials, openLoading); }
    Task LoadAccessoryData(bool openLoading) { return Again(Accessories, openLoading); }
    Task LoadArmorCostumeInventoryData(bool openLoading) { return Again(Costumes, openLoading); }
    Task LoadCompanionInventoryData(std::string idnum, std::string gender, bool isEquippedFromEvolving,
                                    std::string pCode);
    Task LobbyCheck();  // asks which badges light up in the village

private:
    static Task Again(int bag, bool openLoading);
};
