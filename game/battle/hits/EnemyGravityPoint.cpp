#include "game/battle/hits/EnemyGravityPoint.h"

#include "engine/core/Time.h"
#include "engine/world/Shape.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PhotonControl.h"

FIELDS(EnemyGravityPoint, Component, power, isBossRaid)

void EnemyGravityPoint::OnTriggerStay(Shape& other) {
    if (!isActive || other.node->Tag() != "Player") return;
    auto ownCharacter = PlayerControllerParent::GetController();
    if (!ownCharacter || ownCharacter->node != other.node) return;  // other players are moved by their own games
    if (ownCharacter->controllerScreen && ownCharacter->controllerScreen->isUseSkill) return;
    Ref<Node> player = other.node->Parent();
    float step = power * Time::delta;
    if (isBossRaid)
        return player->SetPosition(MoveTowards(player->Position(), {originPos.x, originPos.y, originPos.y}, step));
    Vec3 at = player->LocalPosition();
    player->SetLocalPosition(MoveTowards(at, {at.x, originPos.y, at.z}, step));
}
