// The arena's field: two sides fight for twenty seconds, or until one is out. Who they are `ArenaHandler` tells.
#pragma once
#include "engine/core/Shared.h"
#include "game/core/Game.h"

class AIPlayerData;

namespace ArenaField {

Shared<AIPlayerData> AiDataAt(int side, int index);  // of whom the game moves
float StartX(int side);                              // where it comes in
Vec2 Size();
Vec3 Inside(Vec3 position, float margin = 0);  // so far from its edges; depth follows height
Color ColourOf(int side);                      // of names and health: friends or foes
std::string SkillVoiceSound(const std::string& skill,
                            int gender);  // one who has none of his own borrows another skill's

}  // namespace ArenaField
