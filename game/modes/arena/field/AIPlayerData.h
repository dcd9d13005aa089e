// Another player's character as an opponent that the game moves: how it looks, what it can do, who comes along.
//
//   auto rival = co_await AIPlayerData::AIInitData(id, name, gender);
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
    double defence = 0;  // what protects it
    List<Skill> skills;
    List<PetEquipmentSlotData> petEquipSlotArray;

    void Read(const JSONNode& answer, int charGen);  // section by section: a bad one is left out
    // Asked until it comes; for somebody who is gone, one who only stands there.
    static TaskOf<std::shared_ptr<AIPlayerData>> AIInitData(int randID, std::string playerName, int charGen);
};
