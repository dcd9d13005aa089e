// The arena on servers that answer in plain text: groups between "@", fields between commas; "2" refuses.
#pragma once
#include "game/net/ServerFunction.h"

struct OLDArena : Arena_Instance {
    Task ArenaClear(int judg) override;
    Task ArenaMyRanking() override;
    Task ArenaPlayerInfo() override;
    Task ArenaRandomAI(List<int> Properties) override;
    Task ArenaRanking(int min, int max, int isfriend) override;
};
