// How large a guild can be, and what its buff gives at each level.
#pragma once

struct GuildTable {
    static void Load();  // into the game's state, for the character's guild
};
