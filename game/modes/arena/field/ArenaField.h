// The arena's field: two sides fight for 20 seconds, or until one has fallen. `ArenaHandler` knows who fights.
#pragma once
#include "engine/core/Shared.h"
#include "game/core/Game.h"

class AIPlayerData;

namespace ArenaField {

Shared<AIPlayerData> AiDataAt(int side, int index);  // of a fighter that the game controls
float StartX(int side);                              // where that side comes in
Vec2 Size();
Vec3 Inside(Vec3 position, float margin = 0);  // the nearest place on the field, so far from its edges
Color ColourOf(int side);                      // of that side's names and health bars: own or opponents
// the cry for a skill; who has none of his own takes another skill's
std::string SkillVoiceSound(const std::string& skill, int gender);

}  // namespace ArenaField
