// Who belongs to which guild.
#pragma once
#include "sandbox/flow/Players.h"

namespace sandbox {

struct Guild {
    int id = 0, buffLevel = 0;
    std::string name;
};
struct GuildMember {  // by the character's number
    int guild = 0, role = 0, contribution = 0;
    std::string lastDay;  // of attendance
};

struct Guilds {
    enum Role { Master = 1, SubMaster, Member };
    static Guild Found(Store& store, const std::string& name, const Character& master);
    static void Join(Store& store, const Guild& guild, const Character& character, int role = Member);
    static void TellStatus(ScriptCall& call, const Character& character);
};

}  // namespace sandbox
