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

constexpr int opponents = 4, companionsPerTeam = 4;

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
std::vector<Character> Near(Store& store, const Character& own, int lists) {
    if (!store.Get<DuelRival>(std::to_string(Villagers::first)))
        for (auto& villager : Villagers::All(store)) SaveAsRival(store, villager);
    auto rivals = Rivals(store);
    std::erase_if(rivals, [&](auto& one) { return one.name == own.name; });
    std::ranges::stable_sort(rivals, {}, [&](auto& one) { return std::abs(one.level - own.level); });
    std::ptrdiff_t near = std::min<std::ptrdiff_t>(3 * opponents, std::ssize(rivals));
    if (near) std::rotate(rivals.begin(), rivals.begin() + lists * opponents % near, rivals.begin() + near);
    std::vector<Character> all;
    for (auto& rival : rivals) {
        if (all.size() == opponents) break;
        auto known = Players::FindByName(store, rival.name);
        if (!known) continue;  // the character was deleted
        if (Villagers::Is(known->number)) known->level = own.level;
        all.push_back(std::move(*known));
    }
    return all;
}

// Returns the results of `tell` for all elements, separated by ",".
template <class All, class Tell>
std::string Told(const All& all, Tell tell) {
    std::string list;
    for (auto& one : all) {
        if (!list.empty()) list += ",";
        list += engine::ToText(tell(one));
    }
    return list;
}
std::string JoinLists(const std::vector<std::string>& lists) {
    std::string all;
    for (std::size_t i = 0; i < lists.size(); i++) all += (i ? "+" : "") + lists[i];
    return all;
}

// Makes `other` so strong that a duel against `asker` takes about half a minute.
Stats BalancedStats(const Character& asker, const Character& other, double strength, double blows) {
    constexpr double least = .85, most = 1.15;
    // The share of his health that `asker` loses by each blow. It is less than 1 / `blows`, because only he takes
    // critical hits.
    const double ofHealth = .67 / blows;
    Stats own = StatsOf(asker), fair = StatsOf(other);
    double attack = (own.attackMin + own.attackMax) / 2, hurts = own.hp * ofHealth * strength;
    fair.hp = blows * attack * strength;
    fair.defense = attack / 4;
    fair.attackMin = own.defense + hurts * least;
    fair.attackMax = own.defense + hurts * most;
    fair.strength = std::min(fair.strength, int(fair.attackMin));  // the rest is sent as the sword's attack
    return fair;
}

struct Fighter {
    Character who;
    Stats stats;
    int points;
};

std::string Basic(const std::vector<Fighter>& all) {
    std::string names;
    for (auto& one : all) names += (names.empty() ? "" : ",") + one.who.name;
    auto told = [&](auto tell) { return Told(all, tell); };
    return JoinLists({names, told([](auto& one) { return one.who.number; }),
                      told([](auto& one) { return one.who.place; }), told([](auto& one) { return one.who.level; }),
                      told([](auto& one) { return one.points; }), told([](auto& one) { return one.stats.strength; }),
                      told([](auto& one) { return one.stats.vitality; }),
                      told([](auto& one) { return one.stats.intelligence; }), "", "",
                      told([](auto& one) { return one.stats.criticalDamage; })});
}
// Returns the bonuses from which the game calculates the fighters' stats again.
std::string Bonus(const std::vector<Fighter>& all) {
    auto told = [&](auto tell) { return Told(all, tell); };
    std::string none = told([](auto&) { return 0; });
    return JoinLists({told([](auto& one) { return one.stats.hp / (one.who.level * one.stats.vitality + 95.) - 1; }),
                      none, none, "", "", none, "", "",
                      told([](auto& one) { return std::max(0, int(one.stats.attackMin) - one.stats.strength); }),
                      told([](auto& one) { return std::max(0, int(one.stats.attackMax) - one.stats.strength); }),
                      told([](auto& one) { return std::max(0, int(5 * (one.stats.defense - 1))); })});
}

// Returns the power of the opponents' companions, calculated from the player's own companions: both teams beat each
// other in equally many blows, so luck decides. With their real power, many companions could not hurt each other at
// all.
std::vector<CompanionPower> BalancedTeam(const std::vector<OwnedCompanion>& asked) {
    constexpr double blows = 4;
    std::vector<CompanionPower> team;
    double attack = 0;
    double health = 0;
    double armour = 0;
    double weakest = 1e300;
    for (auto& one : asked) {
        auto& power = team.emplace_back(Belongings::PowerOf(one));
        attack += (power.attackMin + power.attackMax) / 2 / companionsPerTeam;
        health += power.hp / companionsPerTeam;
        armour = std::max(armour, power.defense);
        weakest = std::min(weakest, power.attackMin);
    }
    for (auto& one : team) {
        auto hurts = [&](double own) { return armour + health / blows * own / attack; };
        one = {.attackMin = hurts(one.attackMin),
               .attackMax = hurts(one.attackMax),
               .hp = blows * attack * one.hp / health,
               .defense = weakest / 4};
    }
    return team;
}

// Returns the text about the opponents' companions. Where an opponent has no companion, any kind takes the place.
std::string Companions(Store& store, const Belongings& own, const std::vector<Fighter>& fighters, int lists) {
    struct Pet {
        const CompanionKind* kind;
        CompanionPower power;
        int level;
        double share;
    };
    std::vector<Pet> all;
    auto& kinds = Catalogue::Companions();
    std::vector<OwnedCompanion> asked(companionsPerTeam);
    for (auto& one : asked) {
        one.kind = kinds[0].id;
        one.level = 1;
    }
    for (auto& companion : own.companions)
        if (companion.place >= 1 && companion.place <= companionsPerTeam)
            asked[std::size_t(companion.place) - 1] = companion;
    auto team = BalancedTeam(asked);
    for (std::size_t i = 0; i < fighters.size(); i++) {
        auto theirs = Belongings::Of(store, fighters[i].who).companions;
        for (std::size_t place = 0; place < companionsPerTeam; place++) {
            auto pet = std::ranges::find(theirs, int(place) + 1, &OwnedCompanion::place);
            std::size_t any = std::size_t(lists) * 7 + (i * companionsPerTeam + place) * 5;
            auto* kind = pet == theirs.end() ? nullptr : Catalogue::Find(kinds, pet->kind);
            if (!kind) kind = &kinds[any % kinds.size()];
            all.push_back({kind, team[place], asked[place].level, .85 + .05 * double(i)});
        }
    }
    std::string names, types;
    for (auto& one : all) {
        names += (names.empty() ? "" : ",") + std::string(one.kind->name);
        types += (types.empty() ? "" : ",") + std::string(one.kind->type);
    }
    auto told = [&](auto tell) { return Told(all, tell); };
    auto whole = [&](double CompanionPower::*value) {
        return told([value](const Pet& one) { return int(one.power.*value * one.share); });
    };
    return JoinLists({"", names, told([](auto& one) { return one.kind->id; }),
                      told([](auto& one) { return one.kind->grade; }), whole(&CompanionPower::attackMin),
                      whole(&CompanionPower::attackMax), whole(&CompanionPower::hp), whole(&CompanionPower::defense),
                      told([](auto&) { return .1; }), told([](auto& one) { return one.level; }), types, "", "",
                      told([](auto&) { return 10; }), told([](auto&) { return 2; })});
}

void AnswerWithOpponents(ScriptCall& call, bool characters, bool companions) {
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    DuelRecord record = RecordOf(call.store, own);
    // How many blows a fighter survives: fewer with companions, because they strike, too.
    const double blows = companions ? 7 : 24;
    std::vector<Fighter> all;
    for (auto& one : Near(call.store, own, record.lists))
        all.push_back(
            {one, BalancedStats(own, one, .9 + .08 * double(all.size()), blows), RecordOf(call.store, one).points});
    call.plain = Basic(all);
    if (characters) call.plain += "*" + Bonus(all);
    if (companions) call.plain += "*" + Companions(call.store, Belongings::Of(call.store, own), all, record.lists);
    record.lists++;
    call.store.Put(std::to_string(own.number), record);
    Entry::Begin(call, own, "duel");
}

}  // namespace

SCRIPT("PVP_Opponent_Data/OneVsOne/FourOpponent_1v1", "") { AnswerWithOpponents(call, true, false); }
SCRIPT("PVP_Opponent_Data/CompanionVsCompanion/FourOpponent_CompanionVsCompanion", "") {
    AnswerWithOpponents(call, false, true);
}
SCRIPT("PVP_Opponent_Data/TeamBattle/FourOpponent_TeamBattle", "") { AnswerWithOpponents(call, true, true); }

// Answers with players of a similar level, whom the game only shows.
static void AnswerWithRandomPlayers(ScriptCall& call, bool companions) {
    constexpr const char* grades[] = {"ONESTAR", "TWOSTAR", "THREESTAR", "FOURSTAR", "FIVESTAR", "SIXSTAR"};
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    call.plain = "0,0,0,0";
    for (auto& one : Near(call.store, own, engine::Random(0, 99))) {
        Stats stats = StatsOf(one);
        call.plain += engine::Format(",{0},{1},{2}-{3},{4},{5}", one.name, RecordOf(call.store, one).points, one.level,
                                     one.place, int(stats.attackMax), int(stats.defense));
        if (!companions) continue;
        std::string names, stars;
        auto team = Belongings::Of(call.store, one).companions;
        for (int place = 1; place <= companionsPerTeam; place++) {
            auto pet = std::ranges::find(team, place, &OwnedCompanion::place);
            names += ",";
            stars += ",";
            if (pet == team.end()) continue;
            const CompanionKind& kind = *Catalogue::Find(Catalogue::Companions(), pet->kind);
            names += kind.name;
            stars += grades[std::clamp(kind.grade, 1, 6) - 1];
        }
        call.plain += names + stars;
    }
}
SCRIPT("Random Player Pvp/Execute_Random_Player_AIvsAI", "") { AnswerWithRandomPlayers(call, false); }
SCRIPT("Random Player Pvp/Execute_Random_Player_TeamBattle", "") { AnswerWithRandomPlayers(call, true); }

// Answers with the first opponent of the list only. Unlike in the list, no empty group stands before the companions'
// names.
SCRIPT("PVP_Opponent_Data/CompanionVsCompanion/Quickmatch_CompanionVsCompanion", "") {
    AnswerWithOpponents(call, false, true);
    auto sections = engine::Split(call.plain, '*');
    std::string who;
    for (int list = 0; list < 5; list++)
        who += (list ? "," : "") + engine::Split(engine::Split(sections[0], '+')[list], ',')[0];
    std::vector<std::string> groups;
    auto lists = engine::Split(sections[1], '+');
    for (int list : {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13}) {
        auto values = engine::Split(lists[list], ',');
        values.resize(companionsPerTeam);
        std::string group;
        for (int i = 0; i < companionsPerTeam; i++) group += (i ? "," : "") + values[i];
        groups.push_back(group);
    }
    call.plain = who + "*" + JoinLists(groups);
}

SCRIPT("LeaderBoard/PlayerRank_ClassGroup", "") {
    Character own = Players::CharacterInPlay(call, Players::Of(call));
    int points = RecordOf(call.store, own).points, rank = 1;
    for (auto& rival : Rivals(call.store)) {
        auto other = Players::FindByName(call.store, rival.name);
        int theirs = other ? RecordOf(call.store, *other).points : 0;
        rank += theirs > points && ClassOf(theirs) == ClassOf(points);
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
    call.plain = "1";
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
