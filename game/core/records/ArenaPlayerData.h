// A fighter's stats, skills and companions as a fight between players begins. Each player's game sends those of its own
// player to the room.
#pragma once
#include "game/core/Game.h"

struct ArenaPlayerData {
    struct SKILL {
        int Skill_Id = 0, Skill_Level = 0;
        float SkillMultiplierUsed = 0;
        int SkillAttackMethod = 0;
    };
    struct Companion {  // the fields of PetItem that other players' games need
        int itemID = 0, equipmentId = 0, petLevel = 0;
        std::string petName, petType;
    };
    int Level = 0;
    double Def = 0, MaxHp = 0, Hp = 0;  // Def holds the stat ArmorPoints, not Defense
    float MaxMp = 0, Mp = 0;
    double AttackMin = 0, AttackMax = 0;
    float HitRate = 0, Dodge = 0, CriticalRate = 0, CriticalDamage = 0;
    float StunRate = 0, FreezenRate = 0, PoisonRate = 0, SkillDamageBonus = 0;
    std::string Team2;
    int Team = 0;
    float AddSkillBonusDMG = 0, AddCritRate = 0;  // what the fighter's companions add
    List<SKILL> EquipSkills;
    List<Companion> petItem;

    SKILL Skill(int id) const;  // all fields are 0 if the fighter lacks the skill
    // Reads what another player's game has sent; throws on impossible values.
    static ArenaPlayerData Converter(const std::string& data);
    std::string Text() const;
};
