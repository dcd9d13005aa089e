// How large a guild can be, and what its buff gives at each level.
#pragma once

struct GuildTable {
    static void Load();  // reads the values for the character's guild into the game's state
};
