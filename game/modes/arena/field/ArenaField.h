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
// For names and health bars: one colour for the player's own side, another one for the opponents.
Color ColourOf(int side);
// Returns the name of the cry for a skill. Where the man or the woman has no cry of their own for it, that of another
// skill is used.
std::string SkillVoiceSound(const std::string& skill, int gender);

}  // namespace ArenaField
