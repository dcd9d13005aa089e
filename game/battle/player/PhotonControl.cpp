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

// --- The list of all characters on the field

static auto& Fighters() {
    static auto& all = *new List<PhotonControl*>;
    return all;
}
static void GatherCharacters(std::vector<Combatant>& all) {
    for (auto* one : Fighters()) {
        if (!one->IsOnField()) continue;
        Ref<Node> root = one->node->Parent();
        Vec3 at = root->Position();
        all.push_back({Combatant::Character, root, one->node, at, one->Hp(), one->side, BattleField::IsOnScreen(at.x)});
    }
}
static const bool addCharactersRegistered = [] {
    BattleField::addCombatants[Combatant::Character] = GatherCharacters;
    return true;
}();

void PhotonControl::RegisterFighter() { Fighters().Add(this); }
void PhotonControl::OnDestroyed() {
    statModifiers.End(*this);
    Fighters().Remove(this);
}
bool PhotonControl::IsOnField() const { return node->Active(); }

// --- Buffs by companions

void PhotonControl::ApplyBuff(PetBuff kind, int companionSlot, double change, float seconds) {
    statModifiers.Give(*this, int(kind), companionSlot, change, seconds);
}

void PhotonControl::ApplyStatModifier(int kind, double sum) {
    using namespace GameInformation;
    float* const totals[] = {
        // in the order of `PetBuff`
        &PetAdditionalHpRegenToPlayer,          &PetAdditionalMpRegenToPlayer,     &PetAdditionalAttackDamageToPlayer,
        &PetAdditionalAttackSpeedToPlayer,      &PetAdditionalCritDamageToPlayer,  &PetAdditionalCritRateToPlayer,
        &PetAdditionalSkillBonusDamageToPlayer, &PetAdditionalHitRateToPlayer,     &PetAdditionalDefToPlayer,
        &PetAdditionalDodgeRateToPlayer,        &PetAdditionalArmorPointsToPlayer, &PetAdditionalReturnDamageToPlayer,
        &PetAdditionalPoisonToPlayer,           &PetAdditionalStunToPlayer,        &PetAdditionalFreezeToPlayer};
    *totals[kind] = float(sum);
}

Numbers PhotonControl::CombatStats() const { return {}; }
const ArenaPlayerData& PhotonControl::Data() const {
    static const ArenaPlayerData unknown;
    return unknown;
}

Ref<PhotonControl> PlayerControllerParent::GetController() { return PlayerController::playerController(); }

Vec3 GameManager::GetPlayerPosition() {
    auto ownCharacter = PlayerControllerParent::GetController();
    return ownCharacter ? ownCharacter->node->Parent()->Position() : Vec3();
}
