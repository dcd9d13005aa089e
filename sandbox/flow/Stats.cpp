#include "sandbox/flow/Stats.h"

#include "sandbox/flow/Progress.h"
#include "sandbox/flow/Reinforcement.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/items/LevelCurve.h"

namespace sandbox {

void RegenerateStamina(Character& character) {
    std::int64_t now = ServerTime();
    character.staminaAt = CorrectFutureTime(character.staminaAt, 0, now);
    std::int64_t points = (now - character.staminaAt) / secondsPerStamina;
    character.staminaAt += points * secondsPerStamina;
    if (character.stamina < maxStamina)
        character.stamina = int(std::min<std::int64_t>(maxStamina, character.stamina + points));
    if (character.stamina >= maxStamina) character.staminaAt = now;  // a full bar regains nothing until some is used
}

int AddExperience(Character& character, std::int64_t experience) {
    int levelBefore = character.level;
    character.experience += experience;
    while (character.level < Progress::levels - 1 &&
           character.experience >= Progress::ExperienceForNextLevel(character.level)) {
        character.experience -= Progress::ExperienceForNextLevel(character.level);
        character.level++;
    }
    character.skillPoints += character.level - levelBefore;
    return character.level - levelBefore;
}

struct WornStrength {
    double sword = 0, armor = 0;
};
static WornStrength WornStrengthOf(const Character& character) {
    constexpr int weaponType = 1;
    WornStrength all;
    for (auto& worn : character.worn)
        if (!worn.costume) (worn.type == weaponType ? all.sword : all.armor) += worn.strength;
    return all;
}

static double GainOf(const Character& character, Gain kind) {
    const auto index = std::size_t(kind);
    return index < character.gains.size() ? character.gains[index] : 0;
}
// Adds the percentages that the character has reinforced, and those that its things add.
static double WithBonuses(const Character& character, double baseValue, Reinforced stat, Gain kind) {
    return baseValue * (1 + Reinforcement::Bonus(character, stat) / 100) * (1 + GainOf(character, kind));
}

Stats StatsOf(const Character& character) {
    const int level = character.level, strength = 4 + level, intelligence = 10 + level / 10;
    const double baseMana = 1.4 * (level * intelligence / 1.35 + 19);  // as games calculate it
    constexpr double strongestHitFactor = 1.4;                         // compared with a sword's weakest hit
    const WornStrength worn = WornStrengthOf(character);
    // A `Gain` comes from gems, accessories, costumes and options, and is a share: 0.1 is 10 %. A
    // `Reinforcement::Bonus` comes from levels that the player has bought for the stat. It is in percent, but for
    // health in points.
    const double armor = worn.armor * (1 + GainOf(character, Gain::Armor));
    const double healthFactor = 1 + GainOf(character, Gain::Hp);
    const double finalAttackFactor = 1 + GainOf(character, Gain::FinalAttack);
    auto attackWith = [&character, strength, finalAttackFactor](double sword) {
        return finalAttackFactor * WithBonuses(character, strength + sword, Reinforced::Attack, Gain::Attack);
    };
    Stats stats{
        .strength = strength,
        .intelligence = intelligence,
        .vitality = LevelCurve::Vitality(level),
        .dexterity = 10 + level / 2,
        .agility = 10 + level / 2,
        .attackMin = attackWith(worn.sword),
        .attackMax = attackWith(worn.sword * strongestHitFactor),
        .armor = armor,
        .defense = LevelCurve::Defense(armor * (1 + Reinforcement::Bonus(character, Reinforced::Defense) / 100)),
        .hp = (LevelCurve::Health(level) + Reinforcement::Bonus(character, Reinforced::Hp)) * healthFactor,
        .mp = WithBonuses(character, baseMana, Reinforced::Mp, Gain::Mp),
        .criticalDamage = WithBonuses(character, 1.5, Reinforced::CriticalDamage, Gain::CriticalDamage),
        .bossDamage =
            Reinforcement::Bonus(character, Reinforced::BossDamage) / 100 + GainOf(character, Gain::BossDamage)};
    for (int i = 0; i < int(Gain::Size); i++) stats.gains[std::size_t(i)] = GainOf(character, Gain(i));
    return stats;
}

Json StatsToJson(const Stats& stats) {
    auto gain = [&](Gain kind) { return stats.gains[std::size_t(kind)]; };
    Json all;
    all["STR"] = stats.strength;
    all["INT"] = stats.intelligence;
    all["VIT"] = stats.vitality;
    all["DEX"] = stats.dexterity;
    all["AGI"] = stats.agility;
    all["ATKmin"] = stats.attackMin;
    all["ATK"] = stats.attackMax;
    all["DEF"] = stats.armor;
    all["DEF2"] = stats.defense;
    all["HP"] = stats.hp;
    all["MP"] = stats.mp;
    all["HPRegeneration"] = (0.3 + stats.vitality / 30.33) * (1 + gain(Gain::HpRegeneration));
    all["MPRegeneration"] = (0.3 + stats.intelligence / 30.33) * (1 + gain(Gain::MpRegeneration));
    all["BossATK"] = stats.bossDamage;
    all["CRIT_DMG"] = stats.criticalDamage;
    all["CRIT_RATE"] = stats.dexterity / 388.0 + gain(Gain::CriticalRate);
    all["baseDodge"] = stats.BaseDodge();
    all["DODGE"] = gain(Gain::Dodge);
    all["HIT_RATE"] = .25 + gain(Gain::HitRate);
    all["DamageReflex"] = gain(Gain::Reflect);
    all["SkillDmgBonus"] = gain(Gain::SkillDamage);
    all["EXPBonus"] = gain(Gain::Experience);
    all["GoldBonus"] = gain(Gain::Gold);
    all["PoisonProbability"] = gain(Gain::Poison);
    all["FreezingProbability"] = gain(Gain::Freeze);
    all["StunProbability"] = gain(Gain::Stun);
    return all;
}

}  // namespace sandbox
