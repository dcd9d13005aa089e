// Places to which quests, achievements and offers can take the player.
#pragma once

enum class Landmark { WorldMap, Smith, Companions, Mall, Mine, DailyDungeon, ChaosGate, Temple, Raids };

// Closes the open panels and goes to the place, like the village's button for it. With a `stage`, counted from 1, the
// world map opens at it. False: the place is closed, and the player has read why.
bool GoTo(Landmark place, int stage = 0);
bool MayEnterStage(int stage);  // counted from 1. If not, the player reads why
