// The arena's field: two sides fight for 20 seconds, or until one has fallen. `ArenaHandler` knows who fights.
#pragma once
#include "engine/core/Shared.h"
#include "game/core/Game.h"

class AIPlayerData;

namespace ArenaField {

Shared<AIPlayerData> AiDataAt(int side, int index);  // the data of a fighter that the game controls, or null
float StartX(int side);                              // x at which that side comes in
Vec2 Size();
Vec3 Inside(Vec3 position, float margin = 0);  // the nearest point on the field, at least `margin` from its edges
Color ColourOf(int side);                      // of that side's names and health bars: own or opponents
// Returns the name of the cry for a skill. If the man or the woman has no cry for it, it is that of another skill.
std::string SkillVoiceSound(const std::string& skill, int gender);

}  // namespace ArenaField
