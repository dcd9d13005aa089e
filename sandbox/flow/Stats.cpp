#include "sandbox/flow/Stats.h"

#include <ctime>

#include "sandbox/flow/Reinforcement.h"
#include "sandbox/items/Curve.h"

namespace sandbox {

void RefillStamina(Character& character) {
    std::int64_t now = std::time(nullptr), points = (now - character.staminaAt) / staminaSeconds;
    if (points <= 0) return;
    character.staminaAt += points * staminaSeconds;
    if (character.stamina < maxStamina)
        character.stamina = int(std::min<std::int64_t>(maxStamina, character.stamina + points));
}

Stats StatsOf(const Character& character) {
    int level = character.level, strength = 4 + level, intelligence = 10 + level / 10;
    double sword = 0, armor = 0;
    for (auto& worn : character.worn)
        if (!worn.costume) (worn.type == 1 ? sword : armor) += worn.strength;
    auto raised = [&](double value, Reinforced stat) {
        return value * (1 + Reinforcement::Bonus(character, stat) / 100);
    };
    return {.strength = strength,
            .intelligence = intelligence,
            .vitality = Curve::Vitality(level),
            .dexterity = 10 + level / 2,
            .agility = 10 + level / 2,
            .attackMin = raised(strength + sword, Reinforced::Attack),
            .attackMax = raised(strength + sword * 1.4, Reinforced::Attack),
            .armor = armor,
            .defense = Curve::Defense(raised(armor, Reinforced::Defense)),
            .hp = Curve::Health(level) + Reinforcement::Bonus(character, Reinforced::Hp),
            .mp = raised(1.4 * (level * intelligence / 1.35 + 19), Reinforced::Mp),
            .criticalDamage = raised(1.5, Reinforced::CriticalDamage),
            .bossDamage = Reinforcement::Bonus(character, Reinforced::BossDamage) / 100};
}

Json StatObject(const Stats& stats) {
    Json all;
    all["STR"] = stats.strength, all["INT"] = stats.intelligence, all["VIT"] = stats.vitality;
    all["DEX"] = stats.dexterity, all["AGI"] = stats.agility;
    all["ATKmin"] = stats.attackMin, all["ATK"] = stats.attackMax, all["DEF"] = stats.armor,
    all["DEF2"] = stats.defense;
    all["HP"] = stats.hp, all["HPRegeneration"] = 0.3 + stats.vitality / 30.33;
    all["MP"] = stats.mp, all["MPRegeneration"] = 0.3 + stats.intelligence / 30.33;
    all["BossATK"] = stats.bossDamage, all["CRIT_DMG"] = stats.criticalDamage,
    all["CRIT_RATE"] = stats.dexterity / 388.0, all["DODGE"] = stats.agility / 450.0;
    all["baseDodge"] = stats.agility / 450.0, all["HIT_RATE"] = .25;
    for (const char* bonus : {"DamageReflex", "SkillDmgBonus", "EXPBonus", "GoldBonus", "PoisonProbability",
                              "FreezingProbability", "StunProbability"})
        all[bonus] = 0;
    return all;
}

}  // namespace sandbox
