#include "game/battle/player/PhotonControl.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Mover.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Stats.h"

FIELDS(PhotonControl, Component, player, controller, chargeObject, cameraParent, playerIcon)

// --- All that are on the field

static auto& Fighters() {
    static auto& all = *new List<PhotonControl*>;
    return all;
}
static void Gather(std::vector<Stander>& all) {
    for (auto* one : Fighters()) {
        if (!one->Stands()) continue;
        Ref<Node> root = one->node->Parent();
        Vec3 at = root->Position();
        all.push_back({Stander::Character, root, one->node, at, one->Hp(), one->side, BattleField::Seen(at.x)});
    }
}
static const bool gathers = (BattleField::gather[Stander::Character] = Gather, true);

void PhotonControl::Enlist() { Fighters().Add(this); }
void PhotonControl::OnDestroyed() {
    lent.End(*this);
    Fighters().Remove(this);
}
bool PhotonControl::Stands() const { return node->Active(); }

// --- What companions lend

void PhotonControl::LendPlayer(PetBuff kind, int companionSlot, double change, float seconds) {
    lent.Give(*this, int(kind), companionSlot, change, seconds);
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

Numbers PhotonControl::AsNumbers() const { return {}; }
const ArenaPlayerData& PhotonControl::Data() const {
    static const ArenaPlayerData unknown;
    return unknown;
}

Ref<PhotonControl> PlayerControllerParent::GetController() { return PlayerController::playerController(); }

Vec3 GameManager::GetPlayerPosition() {
    auto own = PlayerControllerParent::GetController();
    return own ? own->node->Parent()->Position() : Vec3();
}
