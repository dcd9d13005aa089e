// Duels that the game fights for the player: opponents of his strength, and his points.
#include <algorithm>

#include "engine/data/Format.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/modes/Entry.h"

namespace sandbox {

struct DuelRecord {  // stored by the character's number
    int points = 1200, lists = 0;
    bool fights = false;  // a duel's result is still to come

    int Count(bool won) {  // counts a result; returns by how much the points changed
        constexpr int moved = 10;
        int before = points;
        points = std::max(0, points + (won ? moved : -moved));
        fights = false;
        return std::abs(points - before);
    }
};
RECORD(DuelRecord, points, lists, fights)
struct DuelRival {  // what is needed to choose an opponent; stored by the character's number
    std::string name;
    int level = 1;
};
RECORD(DuelRival, name, level)

namespace {

constexpr int opponentsPerList = 4, companionsPerTeam = 4;

DuelRecord RecordOf(Store& store, const Character& who) {
    return store.Get<DuelRecord>(std::to_string(who.number)).value_or(DuelRecord());
}
const char* ClassOf(int points) {
    constexpr std::pair<int, const char*> classes[] = {
        {4500, "Diamond"}, {3000, "Platinum"}, {2000, "Gold"}, {1500, "Silver"}, {0, "Bronze"}};
    return std::ranges::find_if(classes, [points](auto& one) { return points >= one.first; })->second;
}

void SaveAsRival(Store& store, const Character& who) {
    store.Put(std::to_string(who.number), DuelRival{who.name, who.level});
}

// Returns all rivals. Each name comes only once, although a new character may have the name of a deleted one. Some
// names may belong to nobody.
std::vector<DuelRival> Rivals(Store& store) {
    auto all = store.All<DuelRival>();
    std::ranges::sort(all, {}, &DuelRival::name);
    auto twice = std::ranges::unique(all, {}, &DuelRival::name);
    all.erase(twice.begin(), twice.end());
    return all;
}

// Returns opponents of a similar level. Another value of `lists` chooses other ones. Invented characters (villagers)
// get the player's own level.
std::vector<Character> FindOpponents(Store& store, const Character& own, int lists) {
    if (!store.Get<DuelRival>(std::to_string(Villagers::first)))
        for (auto& villager : Villagers::All(store)) SaveAsRival(store, villager);
    auto rivals = Rivals(store);
    std::erase_if(rivals, [&](auto& one) { return one.name == own.name; });
    std::ranges::stable_sort(rivals, {}, [&](auto& one) { return std::abs(one.level - own.level); });
    // The nearest take turns.
    const auto inTurn = std::min<std::ptrdiff_t>(3 * opponentsPerList, std::ssize(rivals));
    if (inTurn)
        std::rotate(rivals.begin(), rivals.begin() + lists * opponentsPerList % inTurn, rivals.begin() + inTurn);
    std::vector<Character> all;
    for (auto& rival : rivals) {
        if (all.size() == opponentsPerList) break;
        auto known = Players::FindByName(store, rival.name);
        if (!known) continue;  // the character was deleted
        if (Villagers::Is(known->number)) known->level = own.level;
        all.push_back(std::move(*known));
    }
    return all;
}

// Returns this value of all elements, separated by ",".
template <class All, class ValueOf>
std::string JoinValues(const All& all, ValueOf valueOf) {
    std::string list;
    for (auto& one : all) {
        if (!list.empty()) list += ",";
        list += engine::ToText(valueOf(one));
    }
    return list;
}
std::string Join(const std::vector<std::string>& texts, const char* separator) {
    std::string all;
    for (std::size_t i = 0; i < texts.size(); i++) all += (i ? separator : "") + texts[i];
    return all;
}
std::string JoinLists(const std::vector<std::string>& lists) { return Join(lists, "+"); }

// Makes `other` so strong that a duel against `asker` takes about half a minute.
Stats BalancedStats(const Character& asker, const Character& other, double strength, double blows) {
    constexpr double weakestBlow = .85, strongestBlow = 1.15;
    // The share of his health that `asker` loses by each blow. It is less than 1 / `blows`, because only he takes
    // critical hits.
    const double healthSharePerBlow = .67 / blows;
    const Stats own = StatsOf(asker);
    const double attack = (own.attackMin + own.attackMax) / 2, damage = own.hp * healthSharePerBlow * strength;
    Stats balanced = StatsOf(other);
    balanced.hp = blows * attack * strength;
    balanced.defense = attack / 4;
    balanced.attackMin = own.defense + damage * weakestBlow;
    balanced.attackMax = own.defense + damage * strongestBlow;
    balanced.strength = std::min(balanced.strength, int(balanced.attackMin));  // the rest is sent as the sword's attack
    return balanced;
}

struct Fighter {
    Character who;
    Stats stats;
    int points;
};

std::string BasicLists(const std::vector<Fighter>& all) {
    std::string names;
    for (auto& one : all) names += (names.empty() ? "" : ",") + one.who.name;
    auto list = [&](auto valueOf) { return JoinValues(all, valueOf); };
    const std::string unused;
    return JoinLists({names, list([](auto& one) { return one.who.number; }),
                      list([](auto& one) { return one.who.place; }), list([](auto& one) { return one.who.level; }),
                      list([](auto& one) { return one.points; }), list([](auto& one) { return one.stats.strength; }),
                      list([](auto& one) { return one.stats.vitality; }),
                      list([](auto& one) { return one.stats.intelligence; }), unused, unused,
                      list([](auto& one) { return one.stats.criticalDamage; })});
}
// Returns the bonuses from which the game calculates the fighters' stats again. So these are its formulas, the other
// way round.
std::string BonusLists(const std::vector<Fighter>& all) {
    auto list = [&](auto valueOf) { return JoinValues(all, valueOf); };
    const std::string zeros = list([](auto&) { return 0; }), unused;
    return JoinLists({list([](auto& one) { return one.stats.hp / (one.who.level * one.stats.vitality + 95.) - 1; }),
                      zeros, zeros, unused, unused, zeros, unused, unused,
                      list([](auto& one) { return std::max(0, int(one.stats.attackMin) - one.stats.strength); }),
                      list([](auto& one) { return std::max(0, int(one.stats.attackMax) - one.stats.strength); }),
                      list([](auto& one) { return std::max(0, int(5 * (one.stats.defense - 1))); })});
}

struct TeamPower {
    double averageAttack = 0, averageHealth = 0, bestArmour = 0, weakestAttack = 1e300;
};
TeamPower TeamPowerOf(const std::vector<CompanionPower>& team) {
    TeamPower all;
    for (auto& one : team) {
        all.averageAttack += (one.attackMin + one.attackMax) / 2 / companionsPerTeam;
        all.averageHealth += one.hp / companionsPerTeam;
        all.bestArmour = std::max(all.bestArmour, one.defense);
        all.weakestAttack = std::min(all.weakestAttack, one.attackMin);
    }
    return all;
}

// Returns the power of the opponents' companions, calculated from the player's own companions: both teams beat each
// other in equally many blows, so luck decides. With their real power, many companions could not hurt each other at
// all.
std::vector<CompanionPower> BalancedTeam(const std::vector<OwnedCompanion>& ownTeam) {
    constexpr double blows = 4;
    std::vector<CompanionPower> team;
    for (auto& companion : ownTeam) team.push_back(Belongings::PowerOf(companion));
    const TeamPower own = TeamPowerOf(team);
    const double damagePerBlow = own.averageHealth / blows;
    // Companions that are stronger than the average stay so.
    for (auto& one : team)
        one = {.attackMin = own.bestArmour + damagePerBlow * one.attackMin / own.averageAttack,
               .attackMax = own.bestArmour + damagePerBlow * one.attackMax / own.averageAttack,
               .hp = blows * own.averageAttack * one.hp / own.averageHealth,
               .defense = own.weakestAttack / 4};
    return team;
}

// Returns the companions in the team's places. A free place has the first companion of the catalogue.
std::vector<OwnedCompanion> TeamOf(const Belongings& own) {
    std::vector<OwnedCompanion> team(companionsPerTeam);
    for (auto& one : team) {
        one.kind = Catalogue::Companions()[0].id;
        one.level = 1;
    }
    for (auto& companion : own.companions)
        if (companion.place >= 1 && companion.place <= companionsPerTeam)
            team[std::size_t(companion.place) - 1] = companion;
    return team;
}

struct Pet {
    const CompanionKind* kind;
    CompanionPower power;
    int level;
    double strength;
};
// Returns the opponents' companions. Where an opponent has none, any kind takes the place. `lists`: how many lists of
// opponents the player has seen, so that another list shows other kinds.
std::vector<Pet> CompanionsOf(Store& store, const Belongings& own, const std::vector<Fighter>& fighters, int lists) {
    std::vector<Pet> all;
    auto& kinds = Catalogue::Companions();
    const auto ownTeam = TeamOf(own);
    const auto powers = BalancedTeam(ownTeam);
    for (std::size_t i = 0; i < fighters.size(); i++) {
        const double strength = .85 + .05 * double(i);  // the last opponent in the list is the strongest
        auto theirs = Belongings::Of(store, fighters[i].who).companions;
        for (std::size_t place = 0; place < companionsPerTeam; place++) {
            auto pet = std::ranges::find(theirs, int(place) + 1, &OwnedCompanion::place);
            auto* kind = pet == theirs.end() ? nullptr : Catalogue::Find(kinds, pet->kind);
            // 7 and 5 only spread the choice over all kinds.
            const std::size_t anyNumber = std::size_t(lists) * 7 + (i * companionsPerTeam + place) * 5;
            if (!kind) kind = &kinds[anyNumber % kinds.size()];
            all.push_back({kind, powers[place], ownTeam[place].level, strength});
        }
    }
    return all;
}

std::string CompanionLists(const std::vector<Pet>& all) {
    std::string names, types;
    for (auto& one : all) {
        names += (names.empty() ? "" : ",") + std::string(one.kind->name);
        types += (types.empty() ? "" : ",") + std::string(one.kind->type);
    }
    auto list = [&](auto valueOf) { return JoinValues(all, valueOf); };
    auto powerList = [&](double CompanionPower::*value) {
        return list([value](const Pet& one) { return int(one.power.*value * one.strength); });
    };
    auto same = [&](auto value) { return list([value](auto&) { return value; }); };
    constexpr double criticalRate = .1;
    constexpr int skillCooldown = 10, skillMultiplier = 2;
    const std::string unused;
    return JoinLists(
        {unused, names, list([](auto& one) { return one.kind->id; }), list([](auto& one) { return one.kind->grade; }),
         powerList(&CompanionPower::attackMin), powerList(&CompanionPower::attackMax), powerList(&CompanionPower::hp),
         powerList(&CompanionPower::defense), same(criticalRate), list([](auto& one) { return one.level; }), types,
         unused, unused, same(skillCooldown), same(skillMultiplier)});
}

struct DuelKind {
    bool characters = false, companions = false;  // who fights
};
void AnswerWithOpponents(ScriptCall& call, DuelKind kind) {
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    DuelRecord record = RecordOf(call.store, own);
    // How many blows a fighter survives: fewer with companions, because they strike, too.
    const double blows = kind.companions ? 7 : 24;
    std::vector<Fighter> all;
    for (auto& one : FindOpponents(call.store, own, record.lists)) {
        const double strength = .9 + .08 * double(all.size());  // the last opponent in the list is the strongest
        all.push_back({one, BalancedStats(own, one, strength, blows), RecordOf(call.store, one).points});
    }
    call.plain = BasicLists(all);
    if (kind.characters) call.plain += "*" + BonusLists(all);
    if (kind.companions)
        call.plain +=
            "*" + CompanionLists(CompanionsOf(call.store, Belongings::Of(call.store, own), all, record.lists));
    record.lists++;
    call.store.Put(std::to_string(own.number), record);
    Entry::Begin(call, own, "duel");
}

}  // namespace

SCRIPT("PVP_Opponent_Data/OneVsOne/FourOpponent_1v1", "") { AnswerWithOpponents(call, {.characters = true}); }
SCRIPT("PVP_Opponent_Data/CompanionVsCompanion/FourOpponent_CompanionVsCompanion", "") {
    AnswerWithOpponents(call, {.companions = true});
}
SCRIPT("PVP_Opponent_Data/TeamBattle/FourOpponent_TeamBattle", "") {
    AnswerWithOpponents(call, {.characters = true, .companions = true});
}

// Returns the names of the character's companions and then their grades, each after a ",". Free places are empty.
static std::string CompanionNamesAndGrades(Store& store, const Character& character) {
    constexpr const char* grades[] = {"ONESTAR", "TWOSTAR", "THREESTAR", "FOURSTAR", "FIVESTAR", "SIXSTAR"};
    const auto companions = Belongings::Of(store, character).companions;
    std::string nameList, gradeList;
    for (int place = 1; place <= companionsPerTeam; place++) {
        auto companion = std::ranges::find(companions, place, &OwnedCompanion::place);
        nameList += ",";
        gradeList += ",";
        if (companion == companions.end()) continue;
        const CompanionKind& kind = *Catalogue::Find(Catalogue::Companions(), companion->kind);
        nameList += kind.name;
        gradeList += grades[std::clamp(kind.grade, 1, 6) - 1];
    }
    return nameList + gradeList;
}

// Answers with players of a similar level, whom the game only shows.
static void AnswerWithRandomPlayers(ScriptCall& call, DuelKind kind) {
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    call.plain = "0,0,0,0";
    const int anyList = engine::Random(0, 99);
    for (auto& one : FindOpponents(call.store, own, anyList)) {
        Stats stats = StatsOf(one);
        call.plain += engine::Format(",{0},{1},{2}-{3},{4},{5}", one.name, RecordOf(call.store, one).points, one.level,
                                     one.place, int(stats.attackMax), int(stats.defense));
        if (kind.companions) call.plain += CompanionNamesAndGrades(call.store, one);
    }
}
SCRIPT("Random Player Pvp/Execute_Random_Player_AIvsAI", "") { AnswerWithRandomPlayers(call, {.characters = true}); }
SCRIPT("Random Player Pvp/Execute_Random_Player_TeamBattle", "") {
    AnswerWithRandomPlayers(call, {.characters = true, .companions = true});
}

// Returns the first values of a list like "3,5,8". Missing ones are empty.
static std::string FirstValues(const std::string& list, std::size_t count) {
    auto values = engine::Split(list, ',');
    values.resize(count);
    return Join(values, ",");
}

// Answers with the first opponent of the list only. Unlike in the list, no empty group stands before the companions'
// names.
SCRIPT("PVP_Opponent_Data/CompanionVsCompanion/Quickmatch_CompanionVsCompanion", "") {
    constexpr int listsAboutPlayer = 5, firstCompanionList = 1, lastCompanionList = 13;
    AnswerWithOpponents(call, {.companions = true});  // writes the whole list into `call.plain`
    const auto sections = engine::Split(call.plain, '*');
    const auto playerLists = engine::Split(sections[0], '+'), companionLists = engine::Split(sections[1], '+');
    std::vector<std::string> player, companions;
    for (int list = 0; list < listsAboutPlayer; list++) player.push_back(FirstValues(playerLists[list], 1));
    for (int list = firstCompanionList; list <= lastCompanionList; list++)
        companions.push_back(FirstValues(companionLists[list], companionsPerTeam));
    call.plain = Join(player, ",") + "*" + JoinLists(companions);
}

SCRIPT("LeaderBoard/PlayerRank_ClassGroup", "") {
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    int points = RecordOf(call.store, own).points, rank = 1;
    for (auto& rival : Rivals(call.store)) {
        auto other = Players::FindByName(call.store, rival.name);
        int theirs = other ? RecordOf(call.store, *other).points : 0;
        if (theirs > points && ClassOf(theirs) == ClassOf(points)) rank++;
    }
    call.plain = std::to_string(rank);
}

SCRIPT("PVP_Opponent_Data/Start", "duelStart") {
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    DuelRecord record = RecordOf(call.store, own);
    record.fights = true;
    call.store.Put(std::to_string(own.number), record);
}

// Only the result counts: the points and the class that the game sends are ignored. Each result begins the next duel
// against the same opponent.
SCRIPT("SavePlayerData_V2/SavePlayer_V2.1/Player_Reputation/SavePlayer_Reputation_and_Class", "") {
    constexpr double minFightSeconds = 2;  // no duel ends sooner
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    DuelRecord record = RecordOf(call.store, own);
    call.plain = "1";  // without points, the game says that nothing was saved
    if (Entry::End(call, own, "duel") < minFightSeconds) return;
    Entry::Begin(call, own, "duel");
    int moved = record.Count(call.Field("result") == "WIN");
    call.store.Put(std::to_string(own.number), record);
    call.plain = engine::Format("{0},{1},{2}", record.points, ClassOf(record.points), moved);
}

ENTRY_PART {
    SaveAsRival(call.store, character);
    DuelRecord record = RecordOf(call.store, character);
    // The player left a duel, which counts as lost.
    if (record.fights) {
        record.Count(false);
        call.store.Put(std::to_string(character.number), record);
    }
    int points = record.points;
    Json& stat = call.answer["Character_Basic_Stat"];
    stat["Char_PVPCLASS"] = ClassOf(points);
    stat["Char_PVPPOINTS"] = points;
}

}  // namespace sandbox
