// The arena: opponents, points, tickets, and the rewards of a season, which lasts a month.
#include <cmath>

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/core/Month.h"
#include "sandbox/economy/Goods.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Money.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/modes/Opponents.h"
#include "sandbox/social/Friends.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

constexpr std::size_t modes = 3, threeAgainstThree = 2;  // 0 is alone, 1 with companions
constexpr int initialRating = 1000, freeFights = 5, noTicket = -204;
constexpr int rewardedPoints = 1100, diamondsForGoal = 30;  // reaching these points pays these diamonds, once a season
struct PlaceReward {
    int last, diamonds;  // the last rank that gets them
};
constexpr PlaceReward placeRewards[] = {{1, 100}, {2, 70}, {3, 50}, {10, 20}};  // paid at the season's end
constexpr int lastRewardedPlace = std::end(placeRewards)[-1].last;

struct ArenaRecord {  // stored by the character's number
    int number = 0, place = 0, level = 1;
    std::string name;
    std::vector<int> rating = std::vector<int>(modes, initialRating);
    std::vector<int> won = std::vector<int>(modes), lost = std::vector<int>(modes), inARow = std::vector<int>(modes);
    std::vector<int> paid = std::vector<int>(modes);  // 1: has got the reward for points
    int glory = 0, draws = 0;
    int drawn = -1;  // the mode of a fight whose result is still to come; -1: none
    int chosen = 0;  // the mode that the game asked for last

    int CountResult(std::size_t mode, bool hasWon) {  // counts a result; returns the change in points
        constexpr int gain = 25, loss = 15, medals = 5;
        int before = rating[mode];
        if (hasWon) {
            rating[mode] += gain;
            won[mode]++;
            inARow[mode]++;
            glory += medals;
        } else {
            rating[mode] = std::max(0, before - loss);
            lost[mode]++;
            inARow[mode] = 0;
        }
        return rating[mode] - before;
    }
    void Forfeit() {  // counts a fight without a result as lost
        if (drawn < 0) return;
        CountResult(std::size_t(drawn), false);
        drawn = -1;
    }
};
RECORD(ArenaRecord, number, place, level, name, rating, won, lost, inARow, paid, glory, draws, drawn, chosen)
struct ArenaSeason {
    // `month`: the season's month. `seen`: the month at the last check, so that no season ends twice when the clock was
    // wrong for a while. Both are counted from the year 0.
    int month = 0, seen = 0;
};
RECORD(ArenaSeason, month, seen)

namespace {

int ThisMonth() {
    auto today = engine::DateTime::Now();
    return today.Year() * 12 + today.Month();
}

// Returns all players and the invented characters (villagers), the best first. A villager's points depend on his level
// and on the month.
std::vector<ArenaRecord> RankedRecords(Store& store, std::size_t mode, int month = ThisMonth()) {
    constexpr int luck = 23, points = 5;
    auto all = store.All<ArenaRecord>();
    std::erase_if(all, [&](auto& one) { return !Players::FindByNameAndNumber(store, one.name, one.number); });
    for (auto& villager : Villagers::All(store)) {
        ArenaRecord one{
            .number = villager.number, .place = villager.place, .level = villager.level, .name = villager.name};
        one.rating[mode] += points * (villager.level / 2 + (villager.number * 7 + month * 11 + int(mode) * 5) % luck);
        all.push_back(one);
    }
    std::stable_sort(all.begin(), all.end(), [&](auto& a, auto& b) { return a.rating[mode] > b.rating[mode]; });
    return all;
}
void Save(Store& store, const ArenaRecord& record) { store.Put(std::to_string(record.number), record); }

int DiamondsForPlace(int place) {
    return std::ranges::lower_bound(placeRewards, place, {}, &PlaceReward::last)->diamonds;
}

void SendSeasonRewards(Store& store, std::size_t mode, int month) {
    auto ranked = RankedRecords(store, mode, month);
    for (int place = 1; place <= std::min(int(ranked.size()), lastRewardedPlace); place++) {
        const ArenaRecord& one = ranked[std::size_t(place) - 1];
        const bool hasEverWon = one.won[mode] > 0;
        if (!hasEverWon) continue;
        Mails::Send(store, Character{.name = one.name, .number = one.number},
                    {.title = "Arena season",
                     .text = "Your rank earned you this!",
                     .parcel = {{{Gems, DiamondsForPlace(place)}}}});
    }
}
void ResetPoints(Store& store) {
    for (auto& record : store.All<ArenaRecord>()) {
        ArenaRecord next{.number = record.number, .place = record.place, .level = record.level, .name = record.name};
        next.glory = record.glory;
        next.draws = record.draws;
        Save(store, next);
    }
}

// Sends the best players their diamonds by letter, and resets everybody's points.
void EndSeasonIfOver(Store& store) {
    const int month = ThisMonth();
    const auto season = store.Get<ArenaSeason>("").value_or(ArenaSeason{month, month});
    const bool isOver = month > season.seen && month != season.month;
    store.Put("", ArenaSeason{isOver ? month : season.month, month});
    if (!isOver) return;
    for (std::size_t mode = 0; mode < modes; mode++) SendSeasonRewards(store, mode, season.month);
    ResetPoints(store);
}

struct Arena {
    explicit Arena(ScriptCall& call) : call(call), deal(call) {
        EndSeasonIfOver(call.store);
        mode = std::size_t(std::clamp(call.Number("type"), 0, int(modes) - 1));
        own = call.store.Get<ArenaRecord>(std::to_string(deal.character.number)).value_or(ArenaRecord());
        own.number = deal.character.number;
        own.place = deal.character.place;
        own.level = deal.character.level;
        own.name = deal.character.name;
        if (!call.Field("type").empty()) own.chosen = int(mode);
        Save(call.store, own);
    }

    int FreeFightsLeft() { return std::max(0, freeFights - deal.counters["today/arena"]); }
    int& BoughtTickets() { return deal.counters["arenaTickets"]; }
    void TakeTicket() {
        if (!FreeFightsLeft() && !BoughtTickets()) call.Refuse(noTicket);
        if (FreeFightsLeft())
            deal.counters["today/arena"]++;
        else
            BoughtTickets()--;
    }
    void AnswerWithTickets(Json& answer) {
        answer["freeCount"] = FreeFightsLeft();
        answer["ticketCount"] = BoughtTickets();
    }

    void BeginFight() {  // begins a fight, which costs a ticket
        own.Forfeit();
        TakeTicket();
        own.drawn = int(mode);
        Entry::Begin(call, deal.character, "arena", own.drawn);
    }
    void SaveAndAnswer() {
        Save(call.store, own);
        deal.SaveAndAnswer();
    }

    int Rank() const {
        auto all = RankedRecords(call.store, mode);
        return 1 + int(std::ranges::find(all, own.number, &ArenaRecord::number) - all.begin());
    }
    void AnswerWithRanks(const char* list, int first, int last, bool friends = false) const {
        auto all = RankedRecords(call.store, mode);
        if (friends)
            std::erase_if(all, [&](auto& one) {
                return one.number != own.number &&
                       !Friends::Are(call.store, deal.character, Character{.name = one.name, .number = one.number});
            });
        call.answer[list] = Json::Array();
        for (int rank = std::max(1, first); rank <= std::min(last, int(all.size())); rank++) {
            auto& one = all[std::size_t(rank) - 1];
            Json row;
            row["Arena_Rank"] = rank;
            row["Player_CharID"] = one.number;
            row["Player_CharGen"] = one.place;
            row["Player_Name"] = one.name;
            row["Score"] = one.rating[mode];
            call.answer[list].Add(std::move(row));
        }
    }

    ScriptCall& call;
    Deal deal;
    ArenaRecord own;
    std::size_t mode = 0;
};

// Returns players and invented characters (villagers) of about the player's strength, the most similar first; the first
// four take turns. Players who are online are left out, because otherwise, somebody could fight copies of his own team.
std::vector<ArenaRecord> PickOpponents(Arena& arena) {
    constexpr double pointsPerLevel = 20;
    const ArenaRecord& own = arena.own;
    auto others = RankedRecords(arena.call.store, arena.mode);
    std::erase_if(others,
                  [&](auto& one) { return one.number == own.number || arena.call.world.events.FindGuest(one.name); });
    for (auto& one : others)
        if (Villagers::Is(one.number)) one.rating = own.rating;  // they always have the player's own points
    auto difference = [&](auto& one) {
        return std::abs(one.rating[arena.mode] - own.rating[arena.mode]) +
               pointsPerLevel * std::abs(one.level - own.level);
    };
    std::ranges::stable_sort(others, {}, difference);
    const auto inTurn = std::min<std::ptrdiff_t>(4, std::ssize(others));
    if (inTurn) std::rotate(others.begin(), others.begin() + own.draws % inTurn, others.begin() + inTurn);
    return others;
}

}  // namespace

int ArenaPoints(Store& store, const Character& asker, const Character& other) {
    auto of = [&](const Character& one) { return store.Get<ArenaRecord>(std::to_string(one.number)); };
    auto own = of(asker), theirs = of(other);
    auto& known = theirs ? theirs : own;  // invented characters have the same points as `asker`
    return known ? known->rating[ChosenArenaMode(store, asker)] : initialRating;
}
std::size_t ChosenArenaMode(Store& store, const Character& asker) {
    auto own = store.Get<ArenaRecord>(std::to_string(asker.number));
    return own ? std::size_t(own->chosen) : 0;
}

static Json OwnResultsToJson(Arena& arena) {
    constexpr const char* names[modes] = {"PersonBattle", "CompanionBattle", "OtherBattle"};
    Json info;
    info["Glory"] = arena.own.glory;
    for (std::size_t mode = 0; mode < modes; mode++) {
        const std::string name = names[mode];
        info[name + "_Score"] = arena.own.rating[mode];
        info[name + "_Victory"] = arena.own.won[mode];
        info[name + "_Defeat"] = arena.own.lost[mode];
        info[name + "_StraightWin"] = arena.own.inARow[mode];
    }
    arena.AnswerWithTickets(info);
    const Month month = Month::Now();
    info["startDay"] = month.start.ToString();
    info["endDay"] = month.end.ToString();
    return info;
}

struct SeasonReward {
    enum Condition { Points = 1, Place } condition;  // as the game knows them
    int score;                                       // the points, or the place, that bring it
    int diamonds;
    bool isPaid = false;
};
static std::vector<SeasonReward> SeasonRewards(const ArenaRecord& own, std::size_t mode) {
    std::vector<SeasonReward> all;
    all.push_back({SeasonReward::Points, rewardedPoints, diamondsForGoal, own.paid[mode] != 0});
    for (int place = 1; place <= lastRewardedPlace; place++)
        all.push_back({SeasonReward::Place, place, DiamondsForPlace(place)});
    return all;
}

// Answers with the player's results, and with what points and ranks bring.
SCRIPT("Arena/renew_ArenaPlayerInfo", "arena_playerInfo") {
    Arena arena(call);
    call.answer["ArenaPlayerInfo"] = OwnResultsToJson(arena);
    call.answer["ScoreInfo"] = Json::Array();
    int lastIndex = 0;
    for (std::size_t mode = 0; mode < modes; mode++)
        for (auto& reward : SeasonRewards(arena.own, mode)) {
            lastIndex++;
            Json row;
            row["type"] = int(mode) + 1;
            row["idx"] = lastIndex;
            row["score"] = reward.score;
            row["itemCount"] = reward.diamonds;
            row["rewardType"] = int(reward.condition);
            row["isDone"] = int(reward.isPaid);
            call.answer["ScoreInfo"].Add(std::move(row));
        }
}

// Returns the opponents of the next fight. Three against three, the player's own team follows them, and he leads it.
static std::vector<ArenaRecord> PickFighters(Arena& arena) {
    constexpr std::size_t teamSize = 3;
    auto fighters = PickOpponents(arena);
    if (arena.mode != threeAgainstThree) {
        fighters.resize(std::min<std::size_t>(fighters.size(), 1));
        return fighters;
    }
    const std::size_t opponents = std::min(fighters.size(), teamSize);
    fighters.insert(fighters.begin() + std::ptrdiff_t(opponents), arena.own);
    fighters.resize(std::min(fighters.size(), 2 * teamSize));
    return fighters;
}

// Begins a fight against opponents whom the game moves.
SCRIPT("Arena/renew_ArenaRandomAi", "arena_random_ai") {
    Arena arena(call);
    arena.BeginFight();
    const auto fighters = PickFighters(arena);
    arena.own.draws++;
    arena.SaveAndAnswer();
    call.answer["random_ai"] = Json::Array();
    for (auto& fighter : fighters) {
        Json row;
        row["Player_ID"] = fighter.number;
        row["Player_Chargen"] = fighter.place;
        row["Player_Name"] = fighter.name;
        row["PlayerLevel"] = Villagers::Is(fighter.number) ? arena.own.level : fighter.level;
        row["Score"] = fighter.rating[arena.mode];
        call.answer["random_ai"].Add(std::move(row));
    }
    arena.AnswerWithTickets(call.answer);
}

// Begins a fight against players, or one against opponents that a teammate's game has drawn. "paid" is 1 if the player
// has begun a fight whose result is still to come: its ticket is good for this one.
SCRIPT("Arena/renew_ArenaStart", "arenaStart") {
    Arena arena(call);
    const bool isTicketStillGood = call.Number("paid") && arena.own.drawn >= 0;
    if (!isTicketStillGood) arena.BeginFight();
    arena.SaveAndAnswer();
    arena.AnswerWithTickets(call.answer);
    if (call.Number("players")) AnswerWithOwnHealth(call, arena.deal.character);
}

// The player reports how his fight has ended.
SCRIPT("Arena/renew_ArenaPlayerClear", "arenaClear") {
    Arena arena(call);
    // `BeginFight` has taken the ticket, and noted the mode in `drawn`. This counts even if the player has begun a
    // fight outside the arena since then, so that `Entry` no longer knows of this one.
    const bool hasPaidForMode = arena.own.drawn == int(arena.mode);
    arena.own.drawn = -1;
    const bool wasBegun = Entry::End(call, arena.deal.character, "arena", int(arena.mode)) > 0;
    if (!wasBegun && !hasPaidForMode) arena.TakeTicket();  // he has not paid for this fight yet
    const bool hasWon = call.Number("judg") == 1;
    const int pointsGained = arena.own.CountResult(arena.mode, hasWon);
    int& hasGoalReward = arena.own.paid[arena.mode];  // `paid` is about this reward, not about tickets
    if (arena.own.rating[arena.mode] >= rewardedPoints && !hasGoalReward) {
        hasGoalReward = 1;
        AddMoney(arena.deal.character.gems, diamondsForGoal);
    }
    arena.SaveAndAnswer();
    call.answer["playerScore"] = arena.own.rating[arena.mode];
    call.answer["targetScore"] = pointsGained;
    call.answer["ranking"] = arena.Rank();
    call.answer["Glory"] = arena.own.glory;
    arena.AnswerWithTickets(call.answer);
}

SCRIPT("Arena/renew_ArenaMyRanking", "myRank") {
    constexpr int around = 5;
    Arena arena(call);
    int rank = arena.Rank();
    arena.AnswerWithRanks("MyRankingList", rank - around, rank + around);
}
SCRIPT("Arena/renew_ArenaRanking", "arena_ranking") {
    Arena(call).AnswerWithRanks("rankingList", call.Number("min"), call.Number("max"), call.Number("isfriend") == 1);
}

ENTRY_PART {
    if (auto own = call.store.Get<ArenaRecord>(std::to_string(character.number))) {
        own->Forfeit();
        Save(call.store, *own);
    }
}

static const bool sold =
    Goods::Add({{.shelf = Good::Mall,
                 .id = 79,
                 .costs = {{Gems, 100}},
                 .title = "Arena tickets",
                 .icon = "ticket",
                 .onBought = [](Deal& deal, Sale& sale) { deal.counters["arenaTickets"] += 100 * sale.won; }}});

}  // namespace sandbox
