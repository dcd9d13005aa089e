// The player's battle values and skills as JSON, for other players' games. So far only tests use it: fights send
// `ArenaPlayerData`.
#pragma once
#include "game/core/records/ArenaPlayerData.h"

struct PlayerStatusData {
    int Level = 0;
    double Def = 0, AttackMin = 0, AttackMax = 0;
    float CriticalRate = 0, CriticalDamage = 0, SkillDamageBonus = 0, AddSkillBonusDMG = 0;
    List<ArenaPlayerData::SKILL> EquipSkills;

    static PlayerStatusData& LocalData();
    static std::string Get();
    static PlayerStatusData Converter(const std::string& data);  // throws if the text can't be read
    void SetProperties();  // copies the character's present values into this object
};
