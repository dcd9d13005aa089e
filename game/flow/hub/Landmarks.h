// Places that quests, feats and offers lead to.
#pragma once

enum class Landmark { WorldMap, Smith, Companions, Mall, Mine, DailyDungeon, ChaosGate, Temple, Raids };

// Leaves the open panels for it, as by the village's own button. With a stage, counted from 1 on, the map opens there.
// False if the way is closed; the player knows why.
bool GoTo(Landmark place, int stage = 0);
