// What the older bag and its item window could do for others, and nobody asks for.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/records/ItemRecords.h"

struct OlderBag {
    static void AddItemItem(int index, Shared<Item> itemItemData);  // in place of what lies there
    // How many fragments a gem takes, by earlier rules: they grew with the piece's stars and its level.
    static int GetFragmentValue(const EquipmentItem& piece, int equipmentLevel);
    static int GetFragmentValueV2(const EquipmentItem& piece, int equipmentLevel);
    static Ref<SkeletonAnimation> GetLobbySkeletonAnimation();  // the player's own figure; none elsewhere
};
