#include "sandbox/social/Guilds.h"

#include "engine/core/ClassInfo.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"

namespace sandbox {

RECORD(Guild, id, buffLevel, name)
RECORD(GuildMember, guild, role, contribution, lastDay)

Guild Guilds::Found(Store& store, const std::string& name, const Character& master) {
    Guild guild{.id = int(store.NextNumber("guild")), .buffLevel = 1, .name = name};
    store.Put(std::to_string(guild.id), guild);
    Join(store, guild, master, Master);
    return guild;
}
void Guilds::Join(Store& store, const Guild& guild, const Character& character, int role) {
    store.Put(std::to_string(character.number), GuildMember{.guild = guild.id, .role = role});
}

static std::optional<std::pair<Guild, GuildMember>> Of(Store& store, const Character& character) {
    auto member = store.Get<GuildMember>(std::to_string(character.number));
    auto guild = member ? store.Get<Guild>(std::to_string(member->guild)) : std::nullopt;
    if (!guild) return {};
    return std::pair(*guild, *member);
}

void Guilds::TellStatus(ScriptCall& call, const Character& character) {
    auto found = Of(call.store, character);
    if (!found) return;
    auto& [guild, member] = *found;
    call.answer["guildName"] = guild.name, call.answer["playerPosition"] = member.role;
    call.answer["guildBuffID"] = guild.buffLevel, call.answer["chNo"] = character.place;
}

ENTRY_PART {
    Json told;
    if (auto found = Of(call.store, character)) {
        auto& [guild, member] = *found;
        Json& info = told["info"];
        info["id"] = guild.id, info["name"] = guild.name, info["role"] = member.role;
        info["attendancePossible"] = member.lastDay == Today() ? 0 : 1, info["contribution"] = member.contribution;
    }
    call.answer["guildInfo"] = std::move(told);
}

}  // namespace sandbox
