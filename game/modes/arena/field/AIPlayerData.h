// Another player's character that the game controls in the arena: its outfit, stats, skills and companions.
#pragma once
#include "game/core/figure/Outfit.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

namespace engine {
class JSONNode;
}

class AIPlayerData {
public:
    struct Skill {
        std::string name;
        int id = 0, cost = 0;
        float cooldown = 0;
    };
    std::string name;
    Outfit look;
    ArenaPlayerData aiArenaData;
    double defence = 0;  // reduces the damage of hits; `aiArenaData.Def` is only its armour
    List<Skill> skills;
    List<PetEquipmentSlotData> petEquipSlotArray;

    void Read(const JSONNode& answer, int charGen);  // reads the server's answer; a section with errors is left out
    // Asks the server until it answers. If that player no longer exists, it returns a character that only stands there.
    static TaskOf<std::shared_ptr<AIPlayerData>> AIInitData(int randID, std::string playerName, int charGen);
};
