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

// The further the armour's level is below the monster's, the less often the player dodges.
bool PlayerDodges(const EnemyInfo& monster, const MonsterAttackRules& rules) {
    float roll = Chance::RandomFloat();
    if (rules.limitsDodgePenalty && !Mode::Now().allowsDodging) return false;  // nobody dodges these hits here
    float chance = BaseDodge;
    int levelsAbove = monster.EnemyLevel - AverageArmourLevel();
    if (levelsAbove >= 1) {
        float penalty = float(levelsAbove) * 5 / 100;
        if (rules.limitsDodgePenalty) penalty = std::min(penalty, .75f);
        chance = penalty > BaseDodge ? -1 : BaseDodge - penalty;
    }
    return roll <= std::min(chance + Dodge, MaxDodge());
}

double RollAttack(const EnemyInfo& monster) {
    return monster.tempBaseEnemyAttack +
           Chance::RandomFloat() * (monster.tempMaxEnemyAttack - monster.tempBaseEnemyAttack);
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

// Returns the damage that is left for the player, who has not lost it yet. The part that he reflects has already hurt
// the monster, and the part that a companion takes for him has hurt the companion.
double WorkOutDamage(const Blow& blow, const std::string& motion, PlayerControlEvent& player) {
    EnemyControlEvent& monster = *blow.from;
    EnemyInfo& info = *monster.m_pEnemyInfo;
    double attack = RollAttack(info);
    if (blow.box == Blow::Melee)
        attack = GameFormulas::MonsterSkillDamage(
            attack, motion, {info.aoeRatio, info.skill1Ratio, info.skill2Ratio, info.skill3Ratio});
    float healthShare = MonsterAttackRules::Of(blow.box).appliesSkillEffects ? info.UseHealthShareOn(player) : 0;
    if (healthShare != 0) return healthShare * MaxHp;
    double damage = GameFormulas::TotalMonsterDamage(attack, Defense + Defense * PetAdditionalDefToPlayer);
    if (returnDamage > 0 || PetAdditionalReturnDamageToPlayer > 0)
        info.ReturnDamage(damage * (returnDamage + PetAdditionalReturnDamageToPlayer));
    damage = ShareWithShield(blow, player, damage);
    if (monster.m_eMonsterType == EMonsterType::STAGE_BOSS || monster.m_eMonsterType == EMonsterType::BOSSRAID) {
        constexpr int lessDamageByBosses = 8;
        float share = TierOptionDataHandler::Instance().GetActiveOption(TierOptionType::ARMOR, lessDamageByBosses);
        damage -= damage * std::abs(share);
    }
    return damage;
}

}  // namespace

// Whether the player falls to the ground.
static bool KnocksDown(const Blow& blow, const std::string& motion) {
    const bool isBlowOrShot = blow.box != Blow::Staying && blow.box != Blow::Snow;
    const bool isKnockingDown = isBlowOrShot && motion == blow.from->knocksDown;
    constexpr float secondsUntilLate = 2.5f;
    const bool isLateInLongSkill = blow.box == Blow::Melee && EnemyDamage::timer >= secondsUntilLate;
    return isKnockingDown || isLateInLongSkill;
}

// Takes the damage off the player's health. Some kinds of attack tell him who has struck him, and how.
static void Hurt(PlayerControlEvent& player, double damage, const Blow& blow, const std::string& motion) {
    EnemyControlEvent& monster = *blow.from;
    const bool tellsAttacker = MonsterAttackRules::Of(blow.box).tellsPlayersAttackerName;
    const std::string toldName = tellsAttacker ? monster.node->name : "", toldMotion = tellsAttacker ? motion : "";
    const bool isRaidBoss = monster.m_eMonsterType == EMonsterType::BOSSRAID;
    player.PlayerTakeDamage(damage, IsHitFromFront(monster, *player.node), toldName, toldMotion,
                            isRaidBoss ? blow.from : Ref<EnemyControlEvent>());
}

void Hits::MonsterHitsPlayer(const Blow& blow, PlayerControlEvent& player) {
    const EnemyControlEvent& monster = *blow.from;
    EnemyInfo& info = *monster.m_pEnemyInfo;
    const MonsterAttackRules& rules = MonsterAttackRules::Of(blow.box);
    if (!Here::IsMine(player) || !info.CountNewHit(player)) return;  // hits in quick succession count once
    if (PlayerDodges(info, rules)) {
        player.PlayerDodgeDamage();
        return SendDamageText(player, "DodgeDamage");
    }
    const std::string motion = blow.motion.empty() ? monster.enemy->AnimationName() : blow.motion;
    double damage = WorkOutDamage(blow, motion, player);
    const bool isBurstingAnt = monster.node->name.find("AntSummon") != std::string::npos;
    if (isBurstingAnt) damage = MaxHp * .01;  // the same for all, however strong they are
    if (damage <= 0) return;
    if (KnocksDown(blow, motion)) player.FallDownCount = true;  // a yes or no: this hit throws him down
    Hurt(player, damage, blow, motion);
    if (rules.appliesSkillEffects && info.curSkillUseStun != 0) player.SetStun(info.curSkillUseStun);
    if (!rules.drains) return;
    info.AddDrainedHealth(player.drainDamage);
    player.ResetDrainDamage();
}
