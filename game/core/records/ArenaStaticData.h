// Where the next loading scene leads in the arena.
#pragma once

struct ArenaStaticData {
    static inline bool ToArenaLobby = false, ToArenaField = false;
};
