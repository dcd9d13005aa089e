// Functions of the older bag and its item window. Nothing calls them any more.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/records/ItemRecords.h"

struct OlderBag {
    static void AddItemItem(int index, Shared<Item> itemItemData);  // replaces the record at that index of the bag
    // How many fragments a gem takes, by earlier rules: they grew with the piece's stars and its level.
    static int GetFragmentValue(const EquipmentItem& piece, int equipmentLevel);
    static int GetFragmentValueV2(const EquipmentItem& piece, int equipmentLevel);
    // The player's own figure; none if the scene has none.
    static Ref<SkeletonAnimation> GetLobbySkeletonAnimation();
};
