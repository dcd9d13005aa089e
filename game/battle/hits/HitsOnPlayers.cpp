// Monsters' hits on players: whether they miss, the damage, and other effects.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/EnemyDamage.h"
#include "game/battle/hits/MonsterAttackRules.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/state/Stats.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/equipment/TierOption.h"

using namespace GameInformation;
using EMonsterType = EnemyControlEvent::EMonsterType;

namespace {

int AverageArmourLevel() {
    auto& worn = EquipmentDataHandlerVer2::Instance();
    int sum = worn.shirtSlot.shirtItemData->itemLevel + worn.pantsSlot.pantsItemData->itemLevel +
              worn.gauntletSlot.gauntletItemData->itemLevel + worn.shoesSlot.shoesItemData->itemLevel;
    return RoundToInt(float(sum) * .25f);
}

bool PlayerDodges(const EnemyInfo& monster, const MonsterAttackRules& manner) {
    float roll = Chance::Part(), chance = BaseDodge;
    if (int ahead = monster.EnemyLevel - AverageArmourLevel(); ahead >= 1) {
        float cost = float(ahead) * 5 / 100;
        if (manner.limitsDodgePenalty) cost = std::min(cost, .75f);
        chance = cost > BaseDodge ? -1 : BaseDodge - cost;
    }
    return roll <= std::min(chance + Dodge, MaxDodge()) && !(manner.limitsDodgePenalty && !Mode::Now().allowsDodging);
}

double Roll(const EnemyInfo& monster) {
    return monster.tempBaseEnemyAttack + Chance::Part() * (monster.tempMaxEnemyAttack - monster.tempBaseEnemyAttack);
}

void SendDamageText(PlayerControlEvent& player, const char* what) {
    auto view = player.node->Parent()->Get<NetworkView>();
    Here::SendCall(player, "PlayerInstantiateDamageText", {view ? view->id : 0, std::string(what), 0.});
}

bool IsHitFromFront(EnemyControlEvent& monster, Node& struck) {
    auto figure = struck.Get<SkeletonAnimation>();
    bool comesFromLeft = monster.Root()->Position().x < struck.Parent()->Position().x;
    return comesFromLeft != (figure && figure->flipX);
}

// A companion that shields the player takes a share of the damage. Returns what is left for the player.
double ShareWithShield(const Blow& blow, PlayerControlEvent& player, double damage) {
    auto shield = player.controller ? player.controller->absorbDamageCompanion : Ref<Node>();
    auto companion = shield ? shield->Get<Pet_ControlEvent>() : Ref<Pet_ControlEvent>();
    if (!companion) return damage;
    double share = damage * player.controller->absorbedDamageShare;
    player.PlayerAbsorbDamage();
    SendDamageText(player, "AbsorbDamage");
    companion->PetTakeDamage(blow.from, share);
    return damage - share;
}

double RollDamage(const Blow& blow, const std::string& motion, PlayerControlEvent& player) {
    EnemyControlEvent& monster = *blow.from;
    EnemyInfo& info = *monster.m_pEnemyInfo;
    double attack = Roll(info);
    if (blow.box == Blow::Melee)
        attack = GameFormulas::MonsterSkillDamage(
            attack, motion, {info.aoeRatio, info.skill1Ratio, info.skill2Ratio, info.skill3Ratio});
    float ofHealth = MonsterAttackRules::Of(blow.box).skills ? info.HealthShareLostBy(player) : 0;
    if (ofHealth != 0) return ofHealth * MaxHp;
    double damage = GameFormulas::TotalMonsterDamage(attack, Defense + Defense * PetAdditionalDefToPlayer);
    if (returnDamage > 0 || PetAdditionalReturnDamageToPlayer > 0)
        info.ReturnDamage(damage * (returnDamage + PetAdditionalReturnDamageToPlayer));
    damage = ShareWithShield(blow, player, damage);
    if (monster.m_eMonsterType == EMonsterType::STAGE_BOSS || monster.m_eMonsterType == EMonsterType::BOSSRAID)
        damage -= damage * std::abs(TierOptionDataHandler::Instance().GetActiveOption(TierOptionType::ARMOR, 8));
    return damage;
}

}  // namespace

void Hits::MonsterHitsPlayer(const Blow& blow, PlayerControlEvent& player) {
    EnemyControlEvent& monster = *blow.from;
    EnemyInfo& info = *monster.m_pEnemyInfo;
    const MonsterAttackRules& manner = MonsterAttackRules::Of(blow.box);
    if (!Here::IsMine(player) || !info.CanHitAgain(player)) return;
    if (PlayerDodges(info, manner)) {
        player.PlayerDodgeDamage();
        return SendDamageText(player, "DodgeDamage");
    }
    std::string motion = blow.motion.empty() ? monster.enemy->AnimationName() : blow.motion;
    double damage = RollDamage(blow, motion, player);
    if (monster.node->name.find("AntSummon") != std::string::npos) damage = MaxHp * .01;
    if (damage <= 0) return;
    bool strikes = blow.box != Blow::Staying && blow.box != Blow::Snow;
    if ((strikes && motion == monster.knocksDown) || (blow.box == Blow::Melee && EnemyDamage::timer >= 2.5f))
        player.FallDownCount = true;
    std::string striker, strikersMotion;
    if (manner.tellsPlayersAttackerName) {
        striker = monster.node->name;
        strikersMotion = motion;
    }
    bool raid = monster.m_eMonsterType == EMonsterType::BOSSRAID;
    player.PlayerTakeDamage(damage, IsHitFromFront(monster, *player.node), striker, strikersMotion,
                            raid ? blow.from : Ref<EnemyControlEvent>());
    if (manner.skills && info.curSkillUseStun != 0) player.SetStun(info.curSkillUseStun);
    if (manner.drains) {
        info.AddDrainedHealth(player.drainDamage);
        player.ResetDrainDamage();
    }
}
