// The arena on servers that answer in plain text: groups between "@", fields between commas. The answer "2" is a
// refusal.
#include "game/core/state/Account.h"
#include "game/flow/Ways.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/net/OlderRequest.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ReadOnlyValue.h"

struct OLDArena : Arena_Instance {
    Task ArenaClear(int judg) override;
    Task ArenaMyRanking() override;
    Task ArenaPlayerInfo() override;
    Task ArenaRandomAI(List<int> Properties) override;
    Task ArenaRanking(int min, int max, int isfriend) override;
};
[[maybe_unused]] static const bool requestsRegistered =
    !ReadOnlyValue::LocalServer && ServerFunction::RegisterArea<Arena_Instance, OLDArena>();

using Data = ArenaStaticData;
using Groups = List<List<std::string>>;

static std::string Mode() { return std::to_string(ArenaHandler::GetArenaType()); }

// Asks again every 2 seconds, for some minutes, if there is no answer or only a refusal.
static Task Get(std::string script, FormFields form, EchoFunction onChosen, std::function<void()> onBad = {}) {
    constexpr int tries = 100;
    constexpr float pause = 2;
    for (int i = 0; i < tries; i++) {
        auto request = Http::Post(WWWUtility::Url("Arena/" + script), form);
        co_await request;
        const HttpAnswer& answer = request->Answer();
        if (answer.error.empty() && answer.body != "2") {
            if (!Guard("the arena", [&] { onChosen(answer.body); }) && onBad) onBad();
            co_return;
        }
        co_await RealSeconds(pause);
    }
    DynamicErrorScreen::Say("Error! Please Try again");
}

static void GoToVillage() { Ways::To("Lobby"); }

static Groups Read(const std::string& text) {
    Groups groups;
    for (auto& group : Split(text, '@')) groups.Add(Split(group, ','));
    return groups;
}
static List<int> Numbers(const List<std::string>& texts) {
    List<int> numbers;
    for (auto& text : texts) numbers.Add(ParseInt(text));
    return numbers;
}

static void ReadRanks(const std::string& text, bool withOwn) {
    struct UpdateMark {  // set at the end, also if the text can't be read
        ~UpdateMark() { Data::ArenaRankUpdate = true; }
    } updateMark;
    Groups groups = Read(text);
    if (groups[0][0].empty()) return void(Data::ArenaRank = {0});
    Data::ArenaRank = Numbers(groups[0]);
    Data::ArenaRankID = Numbers(groups[1]);
    Data::ArenaRankGender = Numbers(groups[2]);
    Data::ArenaRankName = groups[3];
    Data::ArenaRankPoint = Numbers(groups[4]);
    int own = Data::ArenaRankName.IndexOf(GameInformation::FinalUsername);
    if (withOwn && own >= 0) Data::ArenaMyRank = Data::ArenaRank[own];
}

Task OLDArena::ArenaClear(int judg) {
    return Get("ArenaPlayerClear", OlderRequest::Sign({{"judg", std::to_string(judg)}, {"type", Mode()}}),
               [](auto&) {});
}
Task OLDArena::ArenaMyRanking() {
    Data::ArenaRankUpdate = false;
    return Get("ArenaMyRanking", OlderRequest::Sign({{"type", Mode()}}),
               [](const std::string& text) { ReadRanks(text, true); });
}
Task OLDArena::ArenaRanking(int min, int max, int isfriend) {
    return Get("ArenaRanking",
               OlderRequest::Sign({{"type", Mode()},
                                   {"isfriend", std::to_string(isfriend)},
                                   {"min", std::to_string(min)},
                                   {"max", std::to_string(max)}}),
               [](const std::string& text) { ReadRanks(text, false); });
}

Task OLDArena::ArenaPlayerInfo() {
    return Get(
        "ArenaPlayerInfo", OlderRequest::Sign(),
        [](const std::string& text) {
            if (text.empty()) return;
            int* fields[] = {&Data::ArenaMedal,    &Data::ArenaRating1, &Data::Arena1Win,      &Data::Arena1Defeate,
                             &Data::ArenaRating1c, &Data::Arena1cWin,   &Data::Arena1cDefeate, &Data::ArenaRating3,
                             &Data::Arena3Win,     &Data::Arena3Defeate};
            List<int> numbers = Numbers(Split(text, ','));
            for (std::size_t i = 0; i < std::size(fields); i++) *fields[i] = numbers[int(i)];
        },
        GoToVillage);
}

// In three against three the fourth row is the player himself, and is skipped.
static void ReadTeams(const Groups& groups) {
    constexpr int team = 3;
    for (int i = 0; i < groups[0].Count(); i++) {
        if (i == team) continue;
        bool enemy = i < team;
        auto place = std::size_t(i % team);
        (enemy ? Data::arenaEnemyTeamRandID : Data::arenaAliasTeamRandID)[place] = ParseInt(groups[0][i]);
        (enemy ? Data::arenaEnemyTeamChGen : Data::arenaAliasTeamChGen)[place] = ParseInt(groups[1][i]);
        (enemy ? Data::arenaEnemyTeamName : Data::arenaAliasTeamName)[place] = groups[2][i];
        (enemy ? Data::arenaEnemyTeamLevel : Data::arenaAliasTeamLevel)[place] = ParseInt(groups[3][i]);
    }
}

static void ReadSingleOpponent(const Groups& groups) {
    Data::arenaEnemyRandID = ParseInt(groups[0][0]);
    Data::arenaEnemyChGen = ParseInt(groups[1][0]);
    Data::arenaEnemyName = groups[2][0];
    Data::arenaEnemyLevel = ParseInt(groups[3][0]);
}

// `Properties`: id and gender of each other player on this side.
Task OLDArena::ArenaRandomAI(List<int> Properties) {
    auto property = [&](int i) { return i < Properties.Count() ? std::to_string(Properties[i]) : "0"; };
    FormFields own = OlderRequest::Sign();
    FormFields form{{"idnum1", own[0].second},
                    {"chargen1", own[1].second},
                    {"idnum2", property(0)},
                    {"chargen2", property(1)},
                    {"idnum3", property(2)},
                    {"chargen3", property(3)},
                    own[2],
                    {"type", Data::is3VS3 ? "2" : "0"}};
    auto readOpponents = [](const std::string& text) {
        const Groups groups = Read(text);
        return Data::is3VS3 ? ReadTeams(groups) : ReadSingleOpponent(groups);
    };
    return Get("ArenaRandomAi", std::move(form), readOpponents, GoToVillage);
}
