// What one player learns of another who was tapped in the village, and who is the strongest.
#include "sandbox/social/Others.h"

#include <cmath>

#include "sandbox/Sandbox.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/multiplayer/Parties.h"
#include "sandbox/social/Friends.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

double Others::PowerOf(const Character& character) {
    Stats stats = StatsOf(character);
    return std::floor(stats.attackMax * 10 + stats.armor * 5 + stats.hp);
}
int Others::NumberOf(Store& store, const Character& character) {
    auto account = store.Get<Account>(Players::AccountOf(store, character));
    return account ? account->number : character.number;
}

static Json Strongest(Store& store) {
    constexpr std::size_t most = 200;
    std::vector<std::pair<double, std::string>> all;
    for (auto& character : store.All<Character>()) all.push_back({-Others::PowerOf(character), character.name});
    std::sort(all.begin(), all.end());
    Json list;
    for (std::size_t i = 0; i < std::min(all.size(), most); i++)
        list["userName"].Add(all[i].second), list["rank"].Add(int(i) + 1);
    return list;
}
EVENT_OF_ANYBODY("power") {
    auto& store = call.world.store;
    auto owner = store.Get<NameOwner>(call.data["name"].AsText());
    auto character = owner ? store.Get<Character>(owner->character) : std::nullopt;
    if (!character) return;
    Json answer;
    double own = Others::PowerOf(*character);
    int rank = 1;
    for (auto& other : store.All<Character>()) rank += Others::PowerOf(other) > own;
    answer["myPower"] = own, answer["rank"] = rank;
    answer["userPowerList"] = Strongest(store);
    call.from.Emit("power", answer);
}

SCRIPT("LoadPlayerData_SP/Other_Players/renew_Touch_Character", "touchCharacter") {
    constexpr int unknownName = -693;
    Account& account = Players::Of(call);
    auto owner = call.store.Get<NameOwner>(call.Field("targetName"));
    auto character = owner ? call.store.Get<Character>(owner->character) : std::nullopt;
    if (!character) call.Refuse(unknownName);
    auto guild = call.store.Get<GuildMember>(std::to_string(character->number));
    auto& parties = Parties::Of(call.world.events);
    Party *his = parties.With(character->name), *own = parties.With(Players::Playing(call, account).name);
    call.answer["isFriend"] = Friends::Are(call.store, Players::Playing(call, account), *character) ? 1 : 0;
    call.answer["AtParty"] = !his ? 0 : his == own ? 2 : 1;
    call.answer["AtGuild"] = guild ? 1 : 0;
    call.answer["power"] = std::to_string(std::int64_t(Others::PowerOf(*character)));
}

SCRIPT("LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats", "Character_InfoAndStats") {
    Stats stats = StatsOf(Players::AskedFor(call, "chargen"));
    Json& told = call.answer["CharacterStat"] = StatObject(stats);
    told["DODGE"] = stats.BaseDodge() + stats.gains[std::size_t(Gain::Dodge)];  // others read the sum alone
}

}  // namespace sandbox
