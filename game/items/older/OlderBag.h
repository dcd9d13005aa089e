// Functions of the older bag and its item window. Nothing calls them any more.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/records/ItemRecords.h"

struct OlderBag {
    static void AddItemItem(int index, Shared<Item> itemItemData);  // replaces the record at that index of the bag
    // How many fragments a gem takes, by earlier rules: they grew with the piece's stars and its level.
    static int GetFragmentValue(const EquipmentItem& piece, int equipmentLevel);
    static int GetFragmentValueV2(const EquipmentItem& piece, int equipmentLevel);
    // The figure of the player's own character; an empty Ref if the scene does not show it.
    static Ref<SkeletonAnimation> GetLobbySkeletonAnimation();
};
