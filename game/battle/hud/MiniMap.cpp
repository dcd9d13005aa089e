#include "game/battle/hud/MiniMap.h"

#include "engine/core/ClassInfo.h"

FIELDS(MiniMap, Component)
FIELDS(Forest_MiniMap, Component)

void MiniMap::OnCreated() { instance = this; }
void MiniMap::OnFirstFrame() {}
Ref<Node> MiniMap::AddMonster(Ref<Node> monster) { return {}; }
void Forest_MiniMap::OnFirstFrame() {}
void Forest_MiniMap::OnFrame() {}
