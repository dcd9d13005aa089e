// What a character wears, as the server tells it: when it enters play, and of another player who is looked at.
#pragma once
#include "engine/data/Json.h"
#include "game/items/equipment/Wearing.h"

void ReadWornPieces(EquipmentDataHandlerVer2& worn, const JSONNode& section);
void ReadWornAccessories(EquipmentDataHandlerVer2& worn, const JSONNode& section);
void SetWornGem(EquipmentDataHandlerVer2& worn, int place, int socket,
                const GemstoneSocket& gem);  // of `equipmentPlaces`
void ReadWornCostumes(EquipmentDataHandlerVer2& worn, const JSONNode& section, const JSONNode& answer, int gender);

struct OtherPlayerEquipment {
    // Fills the other player's side of the equipment, or hands the answer to `action`. -1: the own account, the own
    // character. False: refused, which has been told.
    static TaskOf<bool> EquipmentItemRest(std::function<void(const std::string&)> action, int randID, int gender,
                                          std::optional<std::string> targetName = {});
    static Task LoadStats(int id, int gender, std::string name);  // fills the other player's stats
};
