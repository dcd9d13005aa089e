// The arena: whoever has fought there is somebody's opponent. Each draw of opponents is good for one result.
#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/flow/Counters.h"

namespace sandbox {

constexpr std::size_t modes = 3;  // alone, by companions, three against three
constexpr int firstRating = 1000, freeFights = 5, badRequest = -10, noTicket = -204;

struct ArenaRecord {  // by the character's number
    int number = 0, place = 0, level = 1;
    std::string name;
    std::vector<int> rating = std::vector<int>(modes, firstRating);
    std::vector<int> won = std::vector<int>(modes), lost = std::vector<int>(modes), inARow = std::vector<int>(modes);
    int glory = 0;
    bool fights = false;  // and may report once
};
RECORD(ArenaRecord, number, place, level, name, rating, won, lost, inARow, glory, fights)

namespace {

struct Arena {
    explicit Arena(ScriptCall& call)
        : call(call),
          character(Players::Playing(call, Players::Of(call))),
          own(call.store.Get<ArenaRecord>(std::to_string(character.number)).value_or(ArenaRecord())),
          mode(std::size_t(std::clamp(call.Number("type"), 0, int(modes) - 1))) {
        own.number = character.number, own.place = character.place;
        own.level = character.level, own.name = character.name;
        Save();
    }
    void Save() { call.store.Put(std::to_string(own.number), own); }

    std::vector<ArenaRecord> Ranked() const {
        auto all = call.store.All<ArenaRecord>();
        std::stable_sort(all.begin(), all.end(), [&](auto& a, auto& b) { return a.rating[mode] > b.rating[mode]; });
        return all;
    }
    int Rank() const {
        auto all = Ranked();
        return 1 + int(std::find_if(all.begin(), all.end(), [&](auto& one) { return one.number == own.number; }) -
                       all.begin());
    }
    void TellRanks(const char* list, int first, int last) const {
        auto all = Ranked();
        call.answer[list] = Json::Array();
        for (int rank = std::max(1, first); rank <= std::min(last, int(all.size())); rank++) {
            auto& one = all[std::size_t(rank) - 1];
            Json row;
            row["Arena_Rank"] = rank, row["Player_CharID"] = one.number, row["Player_CharGen"] = one.place;
            row["Player_Name"] = one.name, row["Score"] = one.rating[mode];
            call.answer[list].Add(std::move(row));
        }
    }

    ScriptCall& call;
    Character character;
    ArenaRecord own;
    std::size_t mode;
};

}  // namespace

SCRIPT("Arena/renew_ArenaPlayerInfo", "arena_playerInfo") {
    Arena arena(call);
    constexpr const char* battles[] = {"PersonBattle", "CompanionBattle", "OtherBattle"};
    Json info;
    info["Glory"] = arena.own.glory;
    for (std::size_t i = 0; i < modes; i++) {
        std::string battle = battles[i];
        info[battle + "_Score"] = arena.own.rating[i], info[battle + "_Victory"] = arena.own.won[i];
        info[battle + "_Defeat"] = arena.own.lost[i], info[battle + "_StraightWin"] = arena.own.inARow[i];
    }
    info["ticketCount"] = 0;
    info["freeCount"] = freeFights - Counters::Of(call.store, arena.character)["today/arena"];
    auto today = engine::DateTime::Now();
    auto begins = engine::DateTime::Of(today.Year(), today.Month(), 1);  // a season is a month
    info["startDay"] = begins.ToString(), info["endDay"] = begins.AddDays(28).ToString();
    call.answer["ArenaPlayerInfo"] = std::move(info);
    call.answer["ScoreInfo"] = Json::Array();
    for (int type = 1; type <= int(modes); type++)
        for (int step = 1; step <= 5; step++) {
            constexpr int apart = 100, diamonds = 2;
            Json row;
            row["type"] = type, row["idx"] = step, row["score"] = firstRating + apart * step;
            row["itemCount"] = 10 * step, row["rewardType"] = diamonds;
            row["isDone"] = arena.own.rating[std::size_t(type) - 1] >= firstRating + apart * step ? 1 : 0;
            call.answer["ScoreInfo"].Add(std::move(row));
        }
}

SCRIPT("Arena/renew_ArenaRandomAi", "arena_random_ai") {
    Arena arena(call);
    Counters counters = Counters::Of(call.store, arena.character);
    if (counters["today/arena"] >= freeFights) call.Refuse(noTicket);
    counters["today/arena"]++;
    counters.Save(call.store, arena.character);
    arena.own.fights = true;
    arena.Save();

    auto others = arena.Ranked();
    std::erase_if(others, [&](auto& one) { return one.number == arena.own.number; });
    auto far = [&](auto& one) { return std::abs(one.rating[arena.mode] - arena.own.rating[arena.mode]); };
    std::stable_sort(others.begin(), others.end(), [&](auto& a, auto& b) { return far(a) < far(b); });
    std::size_t wanted = arena.mode == modes - 1 ? 5 : 1;  // three against, two beside
    constexpr const char* stuffed[] = {"Straw Knight", "Old Broom", "Scarecrow", "Wooden Duke", "Sack of Flour"};
    for (std::size_t i = others.size(); i < wanted; i++) {
        ArenaRecord made;
        made.name = stuffed[i], made.level = arena.own.level;
        others.push_back(made);
    }
    for (std::size_t i = 0; i < wanted; i++) {
        Json row;
        row["Player_ID"] = others[i].number, row["Player_Chargen"] = others[i].place;
        row["Player_Name"] = others[i].name, row["PlayerLevel"] = others[i].level;
        row["Score"] = others[i].rating[arena.mode];
        call.answer["random_ai"].Add(std::move(row));
    }
    call.answer["freeCount"] = freeFights - counters["today/arena"], call.answer["ticketCount"] = 0;
}

SCRIPT("Arena/renew_ArenaPlayerClear", "arenaClear") {
    constexpr int gain = 25, loss = 15, glory = 5;
    Arena arena(call);
    if (!arena.own.fights) call.Refuse(badRequest);
    arena.own.fights = false;
    bool won = call.Number("judg") == 1;
    int& rating = arena.own.rating[arena.mode];
    int before = rating;
    rating = std::max(0, rating + (won ? gain : -loss));
    (won ? arena.own.won : arena.own.lost)[arena.mode]++;
    int& row = arena.own.inARow[arena.mode];
    row = won ? row + 1 : 0;
    if (won) arena.own.glory += glory;
    arena.Save();
    call.answer["playerScore"] = rating, call.answer["targetScore"] = rating - before;
    call.answer["ranking"] = arena.Rank();
}

SCRIPT("Arena/renew_ArenaMyRanking", "myRank") {
    constexpr int around = 5;
    Arena arena(call);
    int rank = arena.Rank();
    arena.TellRanks("MyRankingList", rank - around, rank + around);
}
SCRIPT("Arena/renew_ArenaRanking", "arena_ranking") {
    Arena(call).TellRanks("rankingList", call.Number("min"), call.Number("max"));
}

}  // namespace sandbox
