// What a game is told about an opponent that it controls: the character's real look and skills, but a strength that
// makes the fight fair for the player.
#include "sandbox/modes/Opponents.h"

#include <cmath>

#include "sandbox/flow/Stats.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"

namespace sandbox {

// Returns how much harder the character's skills strike now than when they were learnt.
static double SkillStrengthFactor(const Belongings& own) {
    double sum = 0;
    int skills = 0;
    for (auto& learnt : own.skills)
        if (auto* kind = Catalogue::Find(Catalogue::Skills(), learnt.id); kind && kind->multiplier > 0) {
            sum += kind->MultiplierAt(learnt.level) / kind->multiplier;
            skills++;
        }
    return skills ? sum / skills : 1;
}

struct FightBalance {
    // how many of the player's blows the opponent survives; the opponent's damage as a share of the player's health;
    // the opponent's defence as a share of the player's attack
    double blows, hurts, defence;
};
// For fights alone, with companions, and in teams. In teams, several fighters strike one, and those that the game
// controls must be able to hurt each other. Measured on auto play: the player wins two of five fights against opponents
// with 1400 points, in some eight seconds.
constexpr FightBalance fightBalances[] = {{16.5, 1 / 20., 1 / 4.}, {15.5, 1 / 10., 1 / 4.}, {9.7, 1 / 12., 0}};

// Returns the opponent's stats, calculated from those of `asker`. `strength`: 1 for an opponent with 1000 points.
static Json BalancedStats(const Character& asker, const Belongings& askersThings, const Belongings& opponentsThings,
                          double strength, const FightBalance& balance) {
    constexpr double weakestBlow = .85, strongestBlow = 1.15;
    const Stats own = StatsOf(asker);
    const double attack = (own.attackMin + own.attackMax) / 2;
    const double damage = own.hp * strength * balance.hurts / SkillStrengthFactor(opponentsThings);
    Stats opponent = own;
    opponent.hp = balance.blows * attack * strength * SkillStrengthFactor(askersThings);
    Json stat = StatsToJson(opponent);
    stat["ATKmin"] = own.defense + damage * weakestBlow;
    stat["ATK"] = own.defense + damage * strongestBlow;
    stat["DEF2"] = attack * balance.defence;
    return stat;
}

void AnswerWithOpponent(ScriptCall& call, const Character& asker, const Character& other) {
    Belongings own = Belongings::Of(call.store, other);
    // Otherwise, companions of higher levels would decide the fight alone.
    for (auto& companion : own.companions) companion.level = asker.level;
    own.potions.clear();
    own.EntryDataToJson(call.answer, other);
    call.answer["Inventory"] = Json::Array();
    call.answer["Character_Basic_Stat"]["Char_LEVEL"] = Villagers::Is(other.number) ? asker.level : other.level;
    call.answer["EquippedCharacter_Style"]["Hair_Style"] = other.hair;
    call.answer["EquippedCharacter_Style"]["Face_Style"] = other.face;
    call.answer["CharacterStat"] =
        BalancedStats(asker, Belongings::Of(call.store, asker), own, ArenaPoints(call.store, asker, other) / 1000.,
                      fightBalances[ChosenArenaMode(call.store, asker)]);
}

// In fights against players, everybody has more health. Attack grows faster with the level than health does, so equal
// players would otherwise fall by the first blow. Equipment counts as usual.
void AnswerWithOwnHealth(ScriptCall& call, const Character& asker) {
    constexpr std::size_t threeAgainstThree = 2;
    const std::size_t mode = ChosenArenaMode(call.store, asker);
    const double blowsToSurvive =
        mode == threeAgainstThree ? 33 : fightBalances[mode].blows;  // there, three strike one
    Stats own = StatsOf(asker);
    const double damagePerBlow =
        (own.attackMin + own.attackMax) / 2 - LevelCurve::Defense(LevelCurve::TypicalPlayerArmorStrength(asker.level));
    const double neededHealth = blowsToSurvive * damagePerBlow * SkillStrengthFactor(Belongings::Of(call.store, asker));
    own.hp *= std::max(1., neededHealth / LevelCurve::Health(asker.level));
    call.answer["CharacterStat"] = StatsToJson(own);
}

}  // namespace sandbox
