#include "game/battle/player/PlayerControlEvent.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/player/PlayerController.h"
#include "game/core/state/RaidTeam.h"

FIELDS(PlayerControlEvent, Component, Revive, HitEffect, playerTextPosition, petFollowGround, petFollowMidAir,
       petFollowAir, stunObj, respawnCooldownText)
CALLS(PlayerControlEvent, DuringFreeze, SnowDamage)
FIELDS(MultiPlayerInfo, Component, player)

Ref<PlayerControlEvent> PlayerControlEvent::playerControlEvent() { return own; }

void PlayerControlEvent::OnCreated() {
    controller = node->Get<PlayerController>();
    m_photonview = node->Parent()->Get<NetworkView>();
    if (m_photonview && !m_photonview->IsMine()) return;
    own = this;
    playerBehaviourEvent = PlayerBehaviourEvent::Idle;
}
// The character turns red for a moment after a hit.
void PlayerControlEvent::OnFrame() {
    constexpr float lasts = .22f;
    if (hitTint <= 0 || !controller || !controller->player) return;
    hitTint = std::max(hitTint - Time::delta / lasts, 0.f);
    controller->player->tint = {1, 1 - .6f * hitTint, 1 - .65f * hitTint, 1};
}
void PlayerControlEvent::OnDestroyed() {
    if (own == this) own = {};
}

void PlayerControlEvent::OnTriggerEnter(Shape& other) {
    using namespace GameInformation;
    if (controller) Pet_ControlEvent::OnCharacterEnters(*controller, other);
    if (bossRaidPVPType != pvpType::Impossible)
        Hits::PlayerHitsRival(*this, other);
    else if (controller)
        Hits::RivalHitsFighter(*controller, other);
}
void PlayerControlEvent::OnTriggerExit(Shape& other) {
    if (controller) Pet_ControlEvent::OnCharacterLeaves(*controller, other);
}
