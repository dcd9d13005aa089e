// Rankings in pages of ten: of all players, of a player's friends, and of the guilds.
#include <algorithm>

#include "sandbox/Sandbox.h"
#include "sandbox/social/Friends.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Others.h"

using namespace sandbox;

namespace {

struct Rank {
    double value;
    std::string name;
};

// Writes the page of the ranking that begins at index `from`. "data" has names and values in turn.
void WritePage(EventCall& call, const std::vector<Rank>& ranked, std::size_t from, Json& answer) {
    constexpr std::size_t ranksPerPage = 10;
    answer["startPos"] = int(from);
    answer["data"] = Json::Array();
    answer["online"] = Json::Array();
    for (std::size_t i = from; i < std::min(ranked.size(), from + ranksPerPage); i++) {
        answer["data"].Add(ranked[i].name);
        answer["data"].Add(std::int64_t(ranked[i].value));
        if (call.server.FindGuest(ranked[i].name)) answer["online"].Add(ranked[i].name);
    }
}

// Sends the page that the game asks for. `own`: the name whose rank is told, too.
void SendRanking(EventCall& call, const char* event, std::vector<Rank> all, const std::string& own) {
    std::ranges::stable_sort(all, std::greater(), &Rank::value);
    const int askedIndex = std::atoi(call.data["initrank"].AsText().c_str());
    const std::size_t from = std::size_t(std::max(0, askedIndex));
    Json answer;
    answer["request"] = call.data["request"].AsInt();         // tells the game which of its requests is answered
    const bool isBehindEnd = from > 0 && from >= all.size();  // an empty ranking still has its first page
    if (isBehindEnd) {
        answer["bottomRank"] = 1;
        return call.from.Emit(event, answer);
    }
    WritePage(call, all, from, answer);
    const auto ownRank = std::ranges::find(all, own, &Rank::name);
    if (ownRank != all.end()) answer["myrank"] = int(ownRank - all.begin()) + 1;
    call.from.Emit(event, answer);
}

enum class Value { Level, Power };
enum class Who { Everybody, Friends };

void SendPlayerRanking(EventCall& call, const char* event, Value value, Who who) {
    Store& store = call.world.store;
    std::string own = call.data["name"].AsText();
    auto asker = Players::FindByName(store, own);
    std::vector<Rank> all;
    if (!asker) return;
    for (auto& one : Others::CharactersOnSameServer(store, *asker)) {
        if (who == Who::Everybody || one.name == own || Friends::Are(store, *asker, one))
            all.push_back({value == Value::Level ? one.level : Others::PowerOf(one), one.name});
    }
    SendRanking(call, event, std::move(all), own);
}

}  // namespace

EVENT("RANKING_LEVEL_V2") { SendPlayerRanking(call, "ranking", Value::Level, Who::Everybody); }
EVENT("RANKING_LEVEL_V2_FRIENDS") { SendPlayerRanking(call, "ranking", Value::Level, Who::Friends); }
EVENT("RANKING_POWER") { SendPlayerRanking(call, "RANKING_POWER", Value::Power, Who::Everybody); }
EVENT("RANKING_POWER_FRIEND") { SendPlayerRanking(call, "RANKING_POWER", Value::Power, Who::Friends); }

static double PowerOf(Store& store, const Guild& guild) {
    double power = 0;
    for (auto& member : Guilds::MembersOf(store, guild))
        if (auto one = Players::FindByName(store, member.name)) power += Others::PowerOf(*one);
    return power;
}

EVENT("RANKING_GUILD") {
    Store& store = call.world.store;
    bool byLevel = call.data["isLevel"].AsText() == "1";
    std::vector<Rank> all;
    for (auto& guild : store.All<Guild>()) all.push_back({byLevel ? guild.level : PowerOf(store, guild), guild.name});
    auto asker = Players::FindByName(store, call.data["name"].AsText());
    auto own = asker ? Guilds::Of(store, *asker) : std::nullopt;
    SendRanking(call, "RANKING_GUILD", std::move(all), own ? own->first.name : "");
}
