// Reads what a character wears from the server's answers: the player's own when it enters play, or another player's.
#pragma once
#include "engine/data/Json.h"
#include "game/items/equipment/Wearing.h"

void ReadWornPieces(EquipmentDataHandlerVer2& worn, const JSONNode& section);
void ReadWornAccessories(EquipmentDataHandlerVer2& worn, const JSONNode& section);
// `place`: index in `equipmentPlaces`
void SetWornGem(EquipmentDataHandlerVer2& worn, int place, int socket, const GemstoneSocket& gem);
void ReadWornCostumes(EquipmentDataHandlerVer2& worn, const JSONNode& section, const JSONNode& answer, int gender);

struct OtherPlayerEquipment {
    // Reads what another player wears into the slots called "other...", or hands the answer to `action`. An id or
    // gender of -1 means the player's own character. Returns false if the server refused; the player was told then.
    static TaskOf<bool> EquipmentItemRest(std::function<void(const std::string&)> action, int randID, int gender,
                                          std::optional<std::string> targetName = {});
    static Task LoadStats(int id, int gender, std::string name);  // fills the other player's stats
};
