// The arena's requests to the server: the player's record, opponents, results and ranks.
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/ReadOnlyValue.h"

using Data = ArenaStaticData;

static std::string Mode() { return std::to_string(ArenaHandler::GetArenaType()); }

// Whether this is the tutorial's fight. The server is told nothing about it.
static bool IsGuidedFight() { return Data::useTutorialOpponent && Data::useTutorialOpponent(); }

static void ReadRanks(const JSONNode& rows) {
    Data::ArenaRank.clear();
    Data::ArenaRankID.clear();
    Data::ArenaRankGender.clear();
    Data::ArenaRankName.clear();
    Data::ArenaRankPoint.clear();
    for (int i = 0; i < rows.Count(); i++) {
        const JSONNode row = rows[i];
        Data::ArenaRank.Add(row["Arena_Rank"].AsInt());
        Data::ArenaRankID.Add(row["Player_CharID"].AsInt());
        Data::ArenaRankGender.Add(row["Player_CharGen"].AsInt());
        Data::ArenaRankName.Add(row["Player_Name"].AsText());
        Data::ArenaRankPoint.Add(row["Score"].AsInt());
    }
    Data::ArenaRankUpdate = true;
}

static void ReadRanksWithOwn(const JSONNode& rows) {
    ReadRanks(rows);
    int own = Data::ArenaRankName.IndexOf(GameInformation::FinalUsername);
    if (own >= 0) Data::ArenaMyRank = Data::ArenaRank[own];
}

struct Opponents {
    Data::Team &id, &gender, &level;
    std::array<std::string, 3>& name;
    void Read(int place, const JSONNode& row) {
        id[place] = row["Player_ID"].AsInt();
        gender[place] = row["Player_Chargen"].AsInt();
        name[place] = row["Player_Name"].AsText();
        level[place] = row["PlayerLevel"].AsInt();
    }
};

static void ReadOpponents(const JSONNode& rows) {
    if (!Data::is3VS3) {
        if (!rows.Count()) return;
        const JSONNode row = rows[0];
        Data::arenaEnemyRandID = row["Player_ID"].AsInt();
        Data::arenaEnemyChGen = row["Player_Chargen"].AsInt();
        Data::arenaEnemyName = row["Player_Name"].AsText();
        Data::arenaEnemyLevel = row["PlayerLevel"].AsInt();
        return;
    }
    Opponents teams[] = {
        {Data::arenaEnemyTeamRandID, Data::arenaEnemyTeamChGen, Data::arenaEnemyTeamLevel, Data::arenaEnemyTeamName},
        {Data::arenaAliasTeamRandID, Data::arenaAliasTeamChGen, Data::arenaAliasTeamLevel, Data::arenaAliasTeamName}};
    constexpr int team = 3;
    for (int i = 0; i < std::min(rows.Count(), 2 * team); i++) teams[i / team].Read(i % team, rows[i]);
}

static void ReadSeasonRewards(const JSONNode& rows) {
    List<ArenaScoreInfo>* listsByType[] = {&Data::pvpScoreList, &Data::pvpCompanionList, &Data::pvp3ScoreList};
    for (auto* list : listsByType) list->clear();
    for (int i = 0; i < rows.Count(); i++) {
        const JSONNode row = rows[i];
        const int type = row["type"].AsInt();  // the kind of match, from 1
        if (type < 1 || type > int(std::size(listsByType))) continue;
        listsByType[type - 1]->Add({.type = type,
                                    .index = row["idx"].AsInt(),
                                    .score = row["score"].AsInt(),
                                    .itemCount = row["itemCount"].AsInt(),
                                    .rewardType = row["rewardType"].AsInt(),
                                    .isDone = row["isDone"].AsInt() == 1});
    }
}

static void ReadOwnNumbers(const JSONNode& player) {
    static const std::pair<const char*, int&> numbers[] = {{"Glory", Data::ArenaMedal},
                                                           {"PersonBattle_Score", Data::ArenaRating1},
                                                           {"PersonBattle_Victory", Data::Arena1Win},
                                                           {"PersonBattle_Defeat", Data::Arena1Defeate},
                                                           {"PersonBattle_StraightWin", Data::Arena1WinningCount},
                                                           {"CompanionBattle_Score", Data::ArenaRating1c},
                                                           {"CompanionBattle_Victory", Data::Arena1cWin},
                                                           {"CompanionBattle_Defeat", Data::Arena1cDefeate},
                                                           {"CompanionBattle_StraightWin", Data::Arena1cWinningCount},
                                                           {"OtherBattle_Score", Data::ArenaRating3},
                                                           {"OtherBattle_Victory", Data::Arena3Win},
                                                           {"OtherBattle_Defeat", Data::Arena3Defeate},
                                                           {"OtherBattle_StraightWin", Data::Arena3WinningCount},
                                                           {"ticketCount", Data::ArenaTicketCount},
                                                           {"freeCount", Data::ArenaFreeTicketCount}};
    for (auto& [key, number] : numbers) number = player[key].AsInt();
}

static void ReadRecord(const JSONNode& answer) {
    const JSONNode player = answer["ArenaPlayerInfo"];
    ReadOwnNumbers(player);
    ReadSeasonRewards(answer["ScoreInfo"]);
    Data::StartTime = Data::EndTime = {};
    DateTime::TryParse(player["startDay"].AsText(), Data::StartTime);
    DateTime::TryParse(player["endDay"].AsText(), Data::EndTime);
    Data::isRecordLoaded = true;
}

constexpr int noTicketCode = -204;
static const std::map<int, std::string> refusals{{noTicketCode, "There are not enough tickets for the Arena!"}};

static void ReadTickets(const JSONNode& answer) {
    if (!answer.HasKey("freeCount")) return;
    Data::ArenaFreeTicketCount = answer["freeCount"].AsInt();
    Data::ArenaTicketCount = answer["ticketCount"].AsInt();
}

static const bool assignedOpponentsResetRegistered = ResetOnCharacterChange(ArenaHandler::drawn);

static void ReadResult(const JSONNode& answer, int kindOfMatch) {
    int* ratings[] = {&Data::ArenaRating1, &Data::ArenaRating1c, &Data::ArenaRating3};
    if (kindOfMatch >= 0) *ratings[kindOfMatch] = answer["playerScore"].AsInt();
    Data::plusScore = answer["targetScore"].AsInt();
    Data::ArenaMyRank = answer["ranking"].AsInt();
    if (answer.HasKey("Glory")) Data::ArenaMedal = answer["Glory"].AsInt();
    ReadTickets(answer);
}

struct renewArena : Arena_Instance {
    Task ArenaStart() override {
        const bool hasPaidForAi = ArenaHandler::HasAssignedOpponents();
        ArenaHandler::drawn = -1;
        const bool isAllPaid = hasPaidForAi && ArenaHandler::HasAiOpponents();
        if (isAllPaid || IsGuidedFight()) co_return;
        co_await Ask({.script = "Arena/renew_ArenaStart",
                      .root = "arenaStart",
                      .form = {{"type", Mode()},
                               {"players", ArenaHandler::HasAiOpponents() ? "0" : "1"},
                               // 1: the player has already paid for opponents that the game controls, but then another
                               // player came.
                               {"paid", hasPaidForAi ? "1" : "0"}},
                      .quiet = true,
                      .mayBeMissing = true,
                      // Not shown now, because the answer to the result will say so.
                      .failedAttemptCodes = {noTicketCode},
                      .take = ReadTickets});
    }
    Task ArenaClear(int judg) override {
        if (IsGuidedFight()) {
            Data::plusScore = 1000;
            co_return;
        }
        Data::isRecordLoaded = false;
        const int kindOfMatch = ArenaHandler::GetArenaType();
        co_await Ask({.script = "Arena/renew_ArenaPlayerClear",
                      .root = "arenaClear",
                      .form = {{"judg", std::to_string(judg)}, {"type", Mode()}},
                      .quiet = true,
                      .words = refusals,
                      .take = [kindOfMatch](const JSONNode& answer) { ReadResult(answer, kindOfMatch); }});
    }
    Task ArenaMyRanking() override {
        if (IsGuidedFight()) co_return;
        co_await WWWUtility::Post(
            "Arena/renew_ArenaMyRanking", {{"uuid", GameInformation::userUniqueID}, {"type", Mode()}},
            [](const std::string& text) { ReadRanksWithOwn(WWWUtility::Open(text, "myRank")["MyRankingList"]); });
    }
    Task ArenaPlayerInfo() override {
        if (IsGuidedFight()) {
            Data::ArenaFreeTicketCount++;
            co_return;
        }
        co_await WWWUtility::PostQueued(
            "Arena/renew_ArenaPlayerInfo", {{"uuid", GameInformation::userUniqueID}},
            [](const std::string& text) { ReadRecord(WWWUtility::Open(text, "arena_playerInfo")); });
    }
    // Has the server choose opponents that the game will control. Costs a ticket.
    Task ArenaRandomAI(List<int>) override {
        if (IsGuidedFight() || ArenaHandler::HasAssignedOpponents()) co_return;
        Answer answer = co_await Ask({.script = "Arena/renew_ArenaRandomAi",
                                      .root = "arena_random_ai",
                                      .form = {{"type", Mode()}},
                                      .words = refusals});
        Data::MachingFail = !answer;
        if (!answer) co_return;
        ArenaHandler::drawn = ArenaHandler::GetArenaType();
        ReadTickets(answer.data);
        ReadOpponents(answer.data["random_ai"]);
    }
    Task ArenaRanking(int min, int max, int isfriend) override {
        if (IsGuidedFight()) co_return;
        co_await WWWUtility::PostQueued(
            "Arena/renew_ArenaRanking",
            {{"uuid", GameInformation::userUniqueID},
             {"type", Mode()},
             {"isfriend", std::to_string(isfriend)},
             {"min", std::to_string(min)},
             {"max", std::to_string(max)}},
            [](const std::string& text) { ReadRanks(WWWUtility::Open(text, "arena_ranking")["rankingList"]); });
    }
};
static const bool recordResetRegistered =  // the next character has its own record
    ResetOnCharacterChange(Data::ArenaMyRank, Data::isRecordLoaded, Data::ArenaFreeTicketCount, Data::ArenaTicketCount,
                           Data::pvpScoreList, Data::pvpCompanionList, Data::pvp3ScoreList);
static const bool requestsRegistered =
    ReadOnlyValue::LocalServer && ServerFunction::RegisterArea<Arena_Instance, renewArena>();
