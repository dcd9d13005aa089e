// What a player sees of another whom he taps in the village, and the ranking by power.
#include "sandbox/social/Others.h"

#include <algorithm>
#include <cmath>

#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/multiplayer/Parties.h"
#include "sandbox/social/Friends.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

double Others::PowerOf(const Character& character) {
    Stats stats = StatsOf(character);
    return std::floor(stats.attackMax * 10 + stats.armor * 5 + stats.hp);
}
int Others::AccountNumberOf(Store& store, const Character& character) {
    auto account = store.Get<Account>(Players::AccountIdOf(store, character));
    return account ? account->number : character.number;
}

// Returns the number of the character's server. Characters on the first server are stored as "account/place", others as
// "account/server/place".
static std::string ServerOf(Store& store, const Character& character) {
    auto owner = store.Get<NameOwner>(character.name);
    auto parts = engine::Split(owner ? owner->character : "", '/');
    return parts.size() > 2 ? std::string(parts[1]) : "1";
}
std::vector<Character> Others::CharactersOnSameServer(Store& store, const Character& of) {
    std::string server = ServerOf(store, of);
    auto all = store.All<Character>();
    std::erase_if(all, [&](const Character& one) {
        // Villagers are characters that the servers have invented. They are on every server.
        return !one.made || (!Villagers::Is(one.number) && ServerOf(store, one) != server);
    });
    return all;
}

// Remembers the rank. Returns the one that was remembered before; 0 if it is still the same.
static int ReplaceToldRank(Store& store, const Character& character, int rank) {
    Counters counters = Counters::Of(store, character);
    int last = counters["told rank"];
    if (last == rank) return 0;
    counters["told rank"] = rank;
    counters.Save(store, character);
    return last;
}

struct Rival {
    double power;
    std::string name;
};
// Returns all characters on the same server, the strongest first. Equally strong ones stand as in the panel "Ranking".
static std::vector<Rival> RankByPower(Store& store, const Character& character) {
    std::vector<Rival> all;
    for (auto& one : Others::CharactersOnSameServer(store, character)) all.push_back({Others::PowerOf(one), one.name});
    std::ranges::stable_sort(all, std::greater(), &Rival::power);
    return all;
}

// Writes the names and ranks of the first players.
static void WriteStrongest(Json& list, const std::vector<Rival>& ranked) {
    constexpr std::size_t most = 200;
    for (std::size_t i = 0; i < std::min(ranked.size(), most); i++) {
        list["userName"].Add(ranked[i].name);
        list["rank"].Add(int(i) + 1);
    }
}

EVENT_OF_ANYBODY("power") {
    Store& store = call.world.store;
    auto character = Players::FindByName(store, call.data["name"].AsText());
    if (!character) return;
    const auto ranked = RankByPower(store, *character);
    const int rank = 1 + int(std::ranges::find(ranked, character->name, &Rival::name) - ranked.begin());
    const bool asksAboutHimself = call.from.name == character->name;
    const int rankBefore = asksAboutHimself ? ReplaceToldRank(store, *character, rank) : 0;
    Json answer;
    answer["myPower"] = Others::PowerOf(*character);
    answer["rank"] = rank;
    if (rankBefore) answer["lastRank"] = rankBefore;
    WriteStrongest(answer["userPowerList"], ranked);
    call.from.Emit("power", answer);
}

// Returns whether this player has a party with others: 0 none, 1 another party, 2 the party `own`.
static int PartyState(const Party* his, const Party* own) {
    if (!his || !his->HasOtherMembers()) return 0;
    return his == own ? 2 : 1;
}

SCRIPT("LoadPlayerData_SP/Other_Players/renew_Touch_Character", "touchCharacter") {
    constexpr int unknownName = -693;
    Account& account = Players::Of(call);
    auto owner = call.store.Get<NameOwner>(call.Field("targetName"));
    auto character = owner ? call.store.Get<Character>(owner->character) : std::nullopt;
    if (!character) call.Refuse(unknownName);
    auto guild = call.store.Get<GuildMember>(std::to_string(character->number));
    auto& parties = Parties::Of(call.world.events);
    Party *his = parties.PartyOf(character->name), *own = parties.PartyOf(Players::CharacterInPlay(call, account).name);
    call.answer["isFriend"] = Friends::Are(call.store, Players::CharacterInPlay(call, account), *character) ? 1 : 0;
    call.answer["AtParty"] = PartyState(his, own);
    call.answer["AtGuild"] = guild ? 1 : 0;
    call.answer["power"] = std::to_string(std::int64_t(Others::PowerOf(*character)));
}

SCRIPT("LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats", "Character_InfoAndStats") {
    Character character = Players::RequestedCharacter(call, "chargen");
    Stats stats = StatsOf(character);
    Json& told = call.answer["CharacterStat"] = StatsToJson(stats);
    // The game reads no other field for another player's dodge, so this one holds the sum.
    told["DODGE"] = stats.BaseDodge() + stats.gains[std::size_t(Gain::Dodge)];
    Json speed;
    speed["Movement_Speed"] = Belongings::Of(call.store, character).RunSpeed();
    call.answer["Character_Info_Data"].Add(std::move(speed));
}

}  // namespace sandbox
