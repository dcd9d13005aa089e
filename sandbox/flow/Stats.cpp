#include "sandbox/flow/Stats.h"

#include <ctime>

#include "sandbox/flow/Reinforcement.h"

namespace sandbox {

void RefillStamina(Character& character) {
    std::int64_t now = std::time(nullptr), points = (now - character.staminaAt) / staminaSeconds;
    if (points <= 0) return;
    character.staminaAt += points * staminaSeconds;
    if (character.stamina < maxStamina)
        character.stamina = int(std::min<std::int64_t>(maxStamina, character.stamina + points));
}

Stats StatsOf(const Character& character) {
    int level = character.level, base = 10 + 2 * (level - 1);
    double weapon = 8 + 3 * level;
    auto raised = [&](double value, Reinforced stat) {
        return value * (1 + Reinforcement::Bonus(character, stat) / 100);
    };
    return {.strength = base,
            .intelligence = base,
            .vitality = base,
            .dexterity = base,
            .agility = base,
            .attackMin = raised(base + weapon, Reinforced::Attack),
            .attackMax = raised(base + weapon * 1.4, Reinforced::Attack),
            .armor = raised(2.0 * level, Reinforced::Defense),
            .hp = 95.0 + level * base + Reinforcement::Bonus(character, Reinforced::Hp),
            .mp = raised(30.0 + level * base * .8, Reinforced::Mp),
            .criticalDamage = raised(1.5, Reinforced::CriticalDamage),
            .bossDamage = Reinforcement::Bonus(character, Reinforced::BossDamage) / 100};
}

Json StatObject(const Stats& stats) {
    Json all;
    all["STR"] = stats.strength, all["INT"] = stats.intelligence, all["VIT"] = stats.vitality;
    all["DEX"] = stats.dexterity, all["AGI"] = stats.agility;
    all["ATKmin"] = stats.attackMin, all["ATK"] = stats.attackMax, all["DEF"] = stats.armor, all["DEF2"] = stats.armor;
    all["HP"] = stats.hp, all["HPRegeneration"] = 0.3 + stats.vitality / 30.33;
    all["MP"] = stats.mp, all["MPRegeneration"] = 0.3 + stats.intelligence / 30.33;
    all["BossATK"] = stats.bossDamage, all["CRIT_DMG"] = stats.criticalDamage,
    all["CRIT_RATE"] = stats.dexterity / 388.0, all["DODGE"] = stats.agility / 450.0;
    all["baseDodge"] = stats.agility / 450.0, all["HIT_RATE"] = 1;
    for (const char* bonus : {"DamageReflex", "SkillDmgBonus", "EXPBonus", "GoldBonus", "PoisonProbability",
                              "FreezingProbability", "StunProbability"})
        all[bonus] = 0;
    return all;
}

}  // namespace sandbox
