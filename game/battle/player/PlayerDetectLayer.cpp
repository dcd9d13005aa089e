#include "game/battle/player/PlayerDetectLayer.h"

#include "engine/core/ClassInfo.h"

FIELDS(PlayerDetectLayer, Component, LayerName)

void PlayerDetectLayer::OnTriggerEnter(Shape& other) {}
