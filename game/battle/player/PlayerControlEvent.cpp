#include "game/battle/player/PlayerControlEvent.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerController.h"

FIELDS(PlayerControlEvent, Component, Revive, HitEffect, playerTextPosition, petFollowGround, petFollowMidAir,
       petFollowAir, stunObj, respawnCooldownText)
CALLS(PlayerControlEvent, DuringFreeze, SnowDamage)
FIELDS(MultiPlayerInfo, Component, player)

Ref<PlayerControlEvent> PlayerControlEvent::playerControlEvent() { return own; }
void PlayerControlEvent::OnCreated() {}
void PlayerControlEvent::OnFirstFrame() {}
void PlayerControlEvent::OnDestroyed() {}
void PlayerControlEvent::OnTriggerEnter(Shape& other) {}
void PlayerControlEvent::OnTriggerExit(Shape& other) {}
