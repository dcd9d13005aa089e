#include "game/core/records/ArenaPlayerData.h"

#include <cmath>

#include "engine/core/ClassInfo.h"
#include "engine/data/Json.h"

using Skill_ = ArenaPlayerData::SKILL;
using Companion_ = ArenaPlayerData::Companion;
RECORD(Skill_, Skill_Id, Skill_Level, SkillMultiplierUsed, SkillAttackMethod)
RECORD(Companion_, itemID, equipmentId, petLevel, petName, petType)
RECORD(ArenaPlayerData, Level, Def, MaxHp, Hp, MaxMp, Mp, AttackMin, AttackMax, HitRate, Dodge, CriticalRate,
       CriticalDamage, StunRate, FreezenRate, PoisonRate, SkillDamageBonus, Team2, Team, AddSkillBonusDMG, AddCritRate,
       EquipSkills, petItem)

ArenaPlayerData::SKILL ArenaPlayerData::Skill(int id) const {
    for (auto& skill : EquipSkills)
        if (skill.Skill_Id == id && id != 0) return skill;
    return {};
}

ArenaPlayerData ArenaPlayerData::Converter(const std::string& data) {
    ArenaPlayerData read;
    if (!FromJson(read, data)) Fail("a fighter's values cannot be read");
    for (double value : {read.AttackMin, read.AttackMax, double(read.CriticalDamage), double(read.SkillDamageBonus),
                         double(read.AddSkillBonusDMG), double(read.HitRate), double(read.CriticalRate)})
        if (!std::isfinite(value) || value < 0) Fail("a fighter's values cannot be");
    return read;
}
std::string ArenaPlayerData::Text() const { return ToJson(*this); }
