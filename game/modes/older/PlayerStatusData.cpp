#include "game/modes/older/PlayerStatusData.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Json.h"
#include "game/battle/player/PlayerController.h"

RECORD(PlayerStatusData, Level, Def, AttackMin, AttackMax, CriticalRate, CriticalDamage, SkillDamageBonus,
       AddSkillBonusDMG, EquipSkills)

PlayerStatusData& PlayerStatusData::LocalData() {
    static PlayerStatusData own;
    return own;
}
std::string PlayerStatusData::Get() { return ToJson(LocalData()); }
PlayerStatusData PlayerStatusData::Converter(const std::string& data) {
    PlayerStatusData read;
    if (!FromJson(read, data)) Fail("a character's values cannot be read");
    return read;
}

void PlayerStatusData::SetProperties() {
    ArenaPlayerData now = PlayerController::OwnArenaData();
    Level = now.Level;
    Def = now.Def;
    AttackMin = now.AttackMin;
    AttackMax = now.AttackMax;
    CriticalRate = now.CriticalRate;
    CriticalDamage = now.CriticalDamage;
    SkillDamageBonus = now.SkillDamageBonus;
    AddSkillBonusDMG = now.AddSkillBonusDMG;
    EquipSkills = now.EquipSkills;
}
