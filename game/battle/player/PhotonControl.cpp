#include "game/battle/player/PhotonControl.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Mover.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerController.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"

FIELDS(PhotonControl, Component, player, controller, chargeObject, cameraParent, playerIcon)

void PhotonControl::LendPlayer(PetBuff kind, int position, double change, float seconds) {
    lent.Give(*this, int(kind), position, change, seconds);
}

void PhotonControl::Lent(int kind, double sum) {
    using namespace GameInformation;
    float* const totals[] = {
        &PetAdditionalHpRegenToPlayer,          &PetAdditionalMpRegenToPlayer,     &PetAdditionalAttackDamageToPlayer,
        &PetAdditionalAttackSpeedToPlayer,      &PetAdditionalCritDamageToPlayer,  &PetAdditionalCritRateToPlayer,
        &PetAdditionalSkillBonusDamageToPlayer, &PetAdditionalHitRateToPlayer,     &PetAdditionalDefToPlayer,
        &PetAdditionalDodgeRateToPlayer,        &PetAdditionalArmorPointsToPlayer, &PetAdditionalReturnDamageToPlayer,
        &PetAdditionalPoisonToPlayer,           &PetAdditionalStunToPlayer,        &PetAdditionalFreezeToPlayer};
    *totals[kind] = float(sum);
}

Ref<PhotonControl> PlayerControllerParent::GetController() {
    const std::string& scene = GameInformation::SceneName;
    const std::string& active = Scenes::Active();
    if (scene == "Forest" || scene == "CooperativeForest" || scene == "Lobby" || active == "BossRaid" ||
        active == "BattleTower")
        return PlayerController::playerController();
    return scene == "ArenaField" && arena ? arena() : nullptr;
}
