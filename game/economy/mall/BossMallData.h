// The market of the boss raids: what players can buy there for garnets and the raids' own materials.
#pragma once
#include "engine/data/Format.h"
#include "game/core/Game.h"
#include "game/core/records/ItemMallData.h"

struct BossMallData {
    static inline List<ItemMallData> GoldItems, MaterialItems, BuffItems, EquipmentItems, RaidCurrency;
    static inline DateTime startTime, endTime;  // when the sale on this market begins and ends
    static inline bool isPeriodKnown = false;   // false if the server writes these dates in another way

    static void ResetBossMall_Items(const JSONNode& answer);
    static ItemMallData* Find(int product);
    static std::string PriceLabel(const ItemMallData& product);
};
