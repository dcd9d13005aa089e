// Where a fight in the arena stands, as the way there needs it.
#pragma once

struct ArenaStaticData {
    static inline bool ToArenaLobby = false, ToArenaField = false;  // where the next loading scene leads
    static inline bool is3VS3 = false;                              // three against three
};
struct ArenaHandler {
    static inline int isUser = 0;  // 1: the opponent is played by the game, from that player's data
};
