// What one player learns of another who was tapped in the village.
#include "sandbox/flow/Stats.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

SCRIPT("LoadPlayerData_SP/Other_Players/renew_Touch_Character", "touchCharacter") {
    constexpr int unknownName = -693;
    Players::Of(call);
    auto owner = call.store.Get<NameOwner>(call.Field("targetName"));
    auto character = owner ? call.store.Get<Character>(owner->character) : std::nullopt;
    if (!character) call.Refuse(unknownName);
    auto guild = call.store.Get<GuildMember>(std::to_string(character->number));
    call.answer["isFriend"] = 0, call.answer["AtParty"] = 0;
    call.answer["AtGuild"] = guild ? 1 : 0;
    Stats stats = StatsOf(*character);
    call.answer["power"] = std::to_string(std::int64_t(stats.attackMax * 10 + stats.armor * 5 + stats.hp));
}

SCRIPT("LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats", "Character_InfoAndStats") {
    call.answer["CharacterStat"] = StatObject(StatsOf(Players::AskedFor(call, "chargen")));
}

}  // namespace sandbox
