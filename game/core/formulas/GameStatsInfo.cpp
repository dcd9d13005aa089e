#include "game/core/formulas/GameStatsInfo.h"

#include <variant>

#include "engine/data/Format.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;
using Other = OtherPlayerGameStatsInfo;

using Target = std::variant<int*, float*, double*>;
enum class Read {
    Plain,     // as exact as the target's type
    Whole,     // cut to a whole number
    Single,    // as exact as a float
    Required,  // as a number or its text; an error if it is missing
};
struct Stat {
    const char* key;
    Target own, other;
    Read read = Read::Plain;
};

static const Stat stats[] = {
    {"STR", &Strength, &Other::otherPlayerStrength},
    {"INT", &Intelligence, &Other::otherPlayerIntelligence},
    {"VIT", &Vitality, &Other::otherPlayerVitality},
    {"DEX", &Dexterity, &Other::otherPlayerDexterity},
    {"AGI", &Agility, &Other::otherPlayerAgility, Read::Whole},
    {"ATKmin", &AttackMin, &Other::otherPlayerAttackMin, Read::Required},
    {"ATK", &AttackMax, &Other::otherPlayerAttackMax, Read::Required},
    {"DEF", &ArmorPoints, &Other::otherPlayerDefense, Read::Required},
    {"DEF2", &Defense, (double*)nullptr, Read::Required},
    {"HP", &MaxHp, &Other::otherPlayerMaxHp, Read::Required},
    {"HPRegeneration", &HpRegen, &Other::otherPlayerHpRegenBonus},
    {"MP", &MaxMp, &Other::otherPlayerMaxMp},
    {"MPRegeneration", &MpRegen, &Other::otherPlayerMpRegenBonus},
    {"CRIT_DMG", &CriticalDamage, &Other::otherPlayerCriticalDamage},
    {"CRIT_RATE", &CriticalRate, &Other::otherPlayerBaseCriticalRate},
    {"DamageReflex", &returnDamage, &Other::otherPlayerReturnDamage},
    {"DODGE", &Dodge, &Other::otherPlayerDodge},
    {"baseDodge", &BaseDodge, (float*)nullptr},
    {"SkillDmgBonus", &skillDamageBonus, &Other::otherPlayerSkillDamageBonus},
    {"EXPBonus", &ExpBonus, &Other::otherPlayerExpBonus, Read::Single},
    {"GoldBonus", &GoldDropBonus, &Other::otherPlayerGoldDropBonus, Read::Single},
    {"HIT_RATE", &hitRate, &Other::otherPlayerHitRate},
    {"PoisonProbability", &poisonBonus, &Other::otherPlayerPoisonBonus},
    {"FreezingProbability", &freezeBonus, &Other::otherPlayerFreezeBonus},
    {"StunProbability", &stunBonus, &Other::otherPlayerStunBonus},
    {"BossATK", &AddBossDamage, &Other::otherPlayerAddBossDamage},
};

static void Store(Target target, const JSONNode& value, Read read) {
    auto store = [&](auto* to) {
        using T = std::remove_pointer_t<decltype(to)>;
        if (!to) return;
        if (read == Read::Required)
            *to = T(ParseDouble(value.ToString()));
        else if (read == Read::Whole || std::same_as<T, int>)
            *to = T(value.AsInt());
        else
            *to = read == Read::Single ? T(value.AsFloat()) : T(value.AsDouble());
    };
    std::visit(store, target);
}

void GameStatsInfo::UpdateStatsInfo(const JSONNode& jsonData) {
    Guard("the character's stats", [&] {
        for (auto& stat : stats) Store(stat.own, jsonData[stat.key], stat.read);
    });
    CurHp = InBattleArea ? std::min(CurHp, MaxHp) : MaxHp;
    // In the mine, mana is the strength that is left for work.
    if (Scenes::Active() != "Mine") CurMp = InBattleArea ? std::min(CurMp, MaxMp) : MaxMp;
    for (auto& changed : onStatsChanged) changed();
}

Task GameStatsInfo::UpdateStatsInfoToPHP() {
    if (Scenes::Active() == "ArenaField") co_return;  // the answer would replace the higher health of an arena fight
    co_await WWWUtility::Post(
        "LoadPlayerData_SP/Player_Basic/Character_Stat", {{"uuid", userUniqueID}},
        [](const std::string& text) { UpdateStatsInfo(WWWUtility::Open(text, "Character_Stat")); });
}

void Other::Read(const JSONNode& jsonData) {
    for (auto& stat : stats) Store(stat.other, jsonData[stat.key], Read::Plain);
}
void Other::DictionaryClear() {
    for (auto* options : {&WeaponOption, &ShirtOption, &PantsOption, &GauntletOption, &ShoesOption}) options->clear();
}
void Other::AddGemstoneBonus(int bonusTypeID, float bonusValue) {
    static const std::map<int, float*> targets{{2, &otherPlayerHitRate},          {4, &otherPlayerCriticalDamageBonus},
                                               {5, &otherPlayerSkillDamageBonus}, {6, &otherPlayerStunBonus},
                                               {7, &otherPlayerFreezeBonus},      {8, &otherPlayerPoisonBonus},
                                               {10, &otherPlayerDodge},           {11, &otherPlayerMpBonus},
                                               {12, &otherPlayerMpRegenBonus},    {13, &otherPlayerGoldDropBonus},
                                               {14, &otherPlayerExpBonus},        {15, &otherPlayerHpBonus},
                                               {17, &otherPlayerReturnDamage}};
    if (bonusValue <= 0) return;
    if (auto target = targets.find(bonusTypeID); target != targets.end()) *target->second += bonusValue;
    constexpr int healthRegeneration = 16;  // apart from the others, as it is a double
    if (bonusTypeID == healthRegeneration) otherPlayerHpRegenBonus += double(bonusValue);
}
