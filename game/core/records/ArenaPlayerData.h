// A fighter as a fight among players begins: its values, skills and companions. Each game tells the room its own.
#pragma once
#include "game/core/Game.h"

struct ArenaPlayerData {
    struct SKILL {
        int Skill_Id = 0, Skill_Level = 0;
        float SkillMultiplierUsed = 0;
        int SkillAttackMethod = 0;
    };
    struct Companion {  // the first fields of its record
        int itemID = 0, equipmentId = 0, petLevel = 0;
        std::string petName, petType;
    };
    int Level = 0;
    double Def = 0, MaxHp = 0, Hp = 0;  // Def: armour points, not what protects
    float MaxMp = 0, Mp = 0;
    double AttackMin = 0, AttackMax = 0;
    float HitRate = 0, Dodge = 0, CriticalRate = 0, CriticalDamage = 0;
    float StunRate = 0, FreezenRate = 0, PoisonRate = 0, SkillDamageBonus = 0;
    std::string Team2;
    int Team = 0;
    float AddSkillBonusDMG = 0, AddCritRate = 0;  // by its companions
    List<SKILL> EquipSkills;
    List<Companion> petItem;

    SKILL Skill(int id) const;                                  // all 0 without it
    static ArenaPlayerData Converter(const std::string& data);  // what another game has told; fails on nonsense
    std::string Text() const;
};
