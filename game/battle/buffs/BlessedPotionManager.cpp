#include "game/battle/buffs/BlessedPotionManager.h"

#include "game/battle/buffs/BuffManager.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"

static void AddBuffFromAnswer(const JSONNode& answer) {
    JSONNode buff = answer["Buff"];
    if (buff.Count() == 0) return;
    int id = buff["buffDataId"].AsInt();
    BuffManager::Instance().AddBuffDescription(id, buff["buffDescription"].AsText());
    BuffManager::Instance().AddValueInBuff(id, buff["remainSecond"].AsFloat(), buff["buffValue"].AsFloat(), true);
}

TaskOf<bool> BlessedPotionManager::UsePotion(int itemID, std::string inputItemName) {
    Answer answer = co_await Ask({.script = "LoadPlayerData_SP/Player_Buff/renew_UseBlessedPotion",
                                  .root = "UsePotion",
                                  .form = {{"Item_ID", std::to_string(itemID)}, {"Item_Name", inputItemName}},
                                  .bags = renewInventory::Consumables,
                                  .take = AddBuffFromAnswer});
    co_return bool(answer);
}
