// Players' attacks and skills on monsters: each player's game works out his hits and shows them at once. The game of
// the room's master takes the damage off the monster's health.
#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Shape.h"
#include "game/battle/effects/DrawnApart.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/hits/MonsterDefenceRules.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

using namespace GameInformation;

static double RollPlayerAttack() { return AttackMin + Chance::RandomFloat() * (AttackMax - AttackMin); }

void Hits::ShowHitSpark(EnemyControlEvent& monster) {
    if (!monster.hitEffect) return;
    Ref<Node> spark = monster.hitEffect->node;
    Vec3 at = spark->LocalPosition();
    bool flies = monster.Root()->name.starts_with("Ar");
    spark->SetLocalPosition({monster.enemy->flipX ? .4f : -.4f, flies ? 3.8f : at.y, at.z});
    if (auto drawn = monster.Root()->Get<DrawnApart>())
        spark->SetPosition(spark->Position() + Vec3{drawn->BodyX() - monster.Root()->Position().x, 0});
    float number = float(Chance::RandomInt(1, 2));
    monster.HitEffects1(number);
    Here::SendCall(monster, "HitEffects1", {number, monster.ViewId()});
}

// --- Sword

// The further the weapon's level is below the monster's, the more often it misses. What would be a critical hit never
// misses.
static bool SwordMisses(const EnemyControlEvent& monster, const MonsterDefenceRules& defence) {
    if (Chance::RandomFloat() <= CriticalRate) return false;
    auto weapon = EquipmentDataHandlerVer2::Instance().weaponSlot.weaponItemData;
    int weaponLevel = defence.boss ? weapon->requiredLevel : weapon->itemLevel;
    int levelsAbove = monster.m_pEnemyInfo->EnemyLevel - weaponLevel;
    float chance = levelsAbove < 1 ? -1 : std::min(float(levelsAbove) * 5 / 100, .8f);
    float gearHitRate = defence.tower ? EquipmentDataHandlerVer2::Instance().GetItemHitRate() : 0;
    return chance >= Chance::Roll() + hitRate + PetAdditionalHitRateToPlayer + gearHitRate;
}

static void ShowSwordMiss(EnemyControlEvent& monster) {
    MemoryPool_Sound::Instance()->NewItem("SlashMiss");
    monster.EnemyDodgeDamage();
    Here::SendCall(monster, "DodgeDamage", {monster.ViewId()});
}

// The sword may freeze, poison or stun the monster, but only one of these at a time.
static void RollStatusEffects(EnemyControlEvent& monster) {
    if (monster.isFreezeFragment || monster.isPoisonFragment || monster.isStunFragment) return;
    const float chances[] = {freezeBonus + PetAdditionalFreezeToPlayer, poisonBonus + PetAdditionalPoisonToPlayer,
                             stunBonus + PetAdditionalStunToPlayer};
    for (int effect = 0; effect < int(std::size(chances)); effect++) {
        if (chances[effect] <= 0 || Chance::Roll() > chances[effect]) continue;
        if (!Here::IsRoomMaster())
            Here::SendCall(monster, "EnemyEffect", {effect, monster.ViewId()}, RoomTarget::Master);
        monster.ApplyStatusEffect(effect);
        return;
    }
}

// Stops the striker's figure for a moment, so that the player feels the hit.
struct StrikerPause {
    Ref<SkeletonAnimation> figure;
    float speed = 0;  // 0 if another hit at the same time has stopped it already
    explicit StrikerPause(Ref<SkeletonAnimation> striker) : figure(striker) {
        if (!figure) return;
        speed = figure->timeScale;
        figure->timeScale = 0;
    }
    ~StrikerPause() {
        if (figure && speed > 0) figure->timeScale = speed;
    }
};

// For missions that ask for five critical hits in a row.
static void CountCriticalHits(ForestGenerator& stage, bool critical) {
    constexpr int inRow = 5;
    stage.CritX5Count = critical ? stage.CritX5Count + 1 : 0;
    if (stage.CritX5Count < inRow) return;
    stage.isCritX5Counter++;
    stage.CritX5Count = 0;
}

// Stops the striker for a moment. If a companion's cut scene has just begun, he stands still until it is over.
static Task HoldStriker(Ref<SkeletonAnimation> striker) {
    StrikerPause pause(striker);  // until this task ends
    co_await Seconds(.025);
    auto stage = GeneratorParent::forestGenerator;
    auto scenes = stage ? stage->petCutSceneCanvas : nullptr;
    while (scenes && scenes->ChildCount() > 0) co_await NextFrame();
}

struct SwordDamage {
    double points;
    bool isCritical;
};
static SwordDamage RollSwordDamage(const EnemyControlEvent& monster, bool isBoss) {
    double attack = RollPlayerAttack(), defence = monster.m_pEnemyInfo->tempEnemyDEF;
    if (monster.isFreezeFragment) defence -= Round(defence * FreezeEffect);
    const bool isCritical = Chance::Critical(CriticalRate + PetAdditionalCritRateToPlayer);
    const float bonus = isCritical ? PetAdditionalCritDamageToPlayer : PetAdditionalAttackDamageToPlayer;
    attack += attack * bonus + (isBoss ? attack * AddBossDamage : 0);
    return {std::max(GameFormulas::PlayerTotalDamage(attack, defence, isCritical), 1.), isCritical};
}

// The game of the room's master takes the damage off the monster's health.
static void TakeHealth(EnemyControlEvent& monster, double damage) {
    constexpr int noCompanion = 0;
    if (Here::IsRoomMaster())
        monster.m_pEnemyInfo->EnemyTakeDamage(damage, Strike::Sword);
    else
        Here::SendCall(monster, "EnemyTakeDamageNormal",
                       {damage, int(Strike::Sword), noCompanion, monster.ViewId(), FinalUsername}, RoomTarget::Master);
}

static Task ApplySwordDamage(Ref<EnemyControlEvent> monster, Ref<SkeletonAnimation> striker, bool isBoss) {
    co_await HoldStriker(striker);
    auto stage = GeneratorParent::forestGenerator;
    if (stage) stage->CountComboHit();
    const SwordDamage damage = RollSwordDamage(*monster, isBoss);
    monster->MonsterTextDelay(damage.points, damage.isCritical ? "CritDamage" : "NormalColor");
    if (stage) CountCriticalHits(*stage, damage.isCritical);
    if (stage && damage.isCritical) stage->CriticalAnimation();
    TakeHealth(*monster, damage.points);
}

static void SwordHitsMonster(EnemyControlEvent& monster, const Strike& strike, Ref<SkeletonAnimation> striker) {
    if (!monster.isSwordWillDamage) return;
    const MonsterDefenceRules& defence = MonsterDefenceRules::Of(monster);
    bool misses = SwordMisses(monster, defence);
    if (!misses || defence.missEndsSwing) monster.isSwordWillDamage = false;  // until the sword has left the monster
    if (misses) return ShowSwordMiss(monster);
    if (defence.IsImmune(monster)) return;
    if (defence.leavesAttackSpotWhenHit) monster.ReleaseAttackSpot();
    if (defence.takesStatusEffects && Mode::Now().allowsStatusEffects) RollStatusEffects(monster);
    monster.Struck(strike);
    Hits::ShowHitSpark(monster);
    monster.m_pEnemyInfo->StartTask(ApplySwordDamage(&monster, striker, defence.boss));
    if (auto stage = GeneratorParent::forestGenerator) {
        stage->MpSliderChange();
        stage->doesAttack = true;       // for the stage's missions
        stage->isDoSkillorNot = false;  // no skill is in use any more
    }
}

// --- Skills

static void DealSkillDamage(EnemyControlEvent& monster, const ControllerScreen& buttons,
                            const MonsterDefenceRules& defence) {
    EnemyInfo& info = *monster.m_pEnemyInfo;
    constexpr bool asCriticalBlow = false;
    double plain = GameFormulas::PlayerTotalDamage(RollPlayerAttack(), info.tempEnemyDEF, asCriticalBlow);
    double damage = GameFormulas::SkillDamage(plain, buttons.skillMultiplierUsed, buttons.skillAttackMethod);
    damage += damage * PetAdditionalSkillBonusDamageToPlayer + damage * skillDamageBonus;
    bool critical = defence.playerSkillsCanBeCritical && Chance::Critical(CriticalRate + PetAdditionalCritRateToPlayer);
    if (critical) {
        damage += plain * CriticalDamage;
        if (auto stage = GeneratorParent::forestGenerator) stage->CriticalAnimation();
    }
    if (!defence.tower) damage += damage * AddBossDamage;
    damage = std::max(damage, 1.);
    monster.MonsterTextDelay(damage, critical ? "CritDamage" : "SkillDamage");
    info.SendDamage(damage, Strike::Skill);
}

// The skill "Charge" pushes a monster along, and hurts it once.
static bool IsPushedAlongByCharge(const EnemyControlEvent& monster) {
    return monster.enemyBounceGround && monster.enemyBounceGround->IsPlaying("Charge");
}

// Shows it in the games of all players.
static void ShowSkillSpark(EnemyControlEvent& monster, const Strike& strike) {
    const bool isRightOfStriker = monster.node->Position().x > strike.from->Position().x;
    monster.InstantiateSkillHitEffect(strike.skill, isRightOfStriker, strike.from);
    auto striker = strike.from->Get<NetworkView>();
    const int strikerId = striker ? striker->id : 0;
    Here::SendCall(monster, "InstantiateSkillHitEffect", {strike.skill, isRightOfStriker, strikerId, monster.ViewId()});
}

static void SkillHitsMonster(EnemyControlEvent& monster, const Strike& strike, const ControllerScreen& buttons) {
    if (!monster.isSkillWillDamage || IsPushedAlongByCharge(monster)) return;
    const MonsterDefenceRules& defence = MonsterDefenceRules::Of(monster);
    auto stage = GeneratorParent::forestGenerator;
    if (defence.leavesAttackSpotWhenHit) {  // the bosses of raids and towers keep theirs, and show no spark
        monster.ReleaseAttackSpot();
        ShowSkillSpark(monster, strike);
        if (stage) stage->CountComboHit();
    }
    monster.Struck(strike);  // it flinches or is thrown
    if (stage) {
        stage->MpSliderChange();     // the skill has cost mana
        stage->doesUseSkill = true;  // for the stage's missions
    }
    DealSkillDamage(monster, buttons, defence);
}

void Hits::PlayerHitsMonster(EnemyControlEvent& monster, Shape& box) {
    auto weaponOwner = box.node->Get<MultiPlayerInfo>();
    auto player =
        weaponOwner && weaponOwner->player ? weaponOwner->player->Get<PlayerControlEvent>() : Ref<PlayerControlEvent>();
    if (!player || !Here::IsMine(*player) || monster.Dead() || monster.IsInvulnerable()) return;
    Strike strike{Strike::Sword, player->node->Parent(), box.node->name, box.node->Position().x};
    if (box.node->Tag() == "sword") return SwordHitsMonster(monster, strike, player->node->Get<SkeletonAnimation>());
    auto ownCharacter = PlayerControllerParent::GetController();
    if (!ownCharacter || !ownCharacter->controllerScreen) return;
    strike.kind = Strike::Skill;
    strike.skill = ownCharacter->controllerScreen->skillNameUsed;
    SkillHitsMonster(monster, strike, *ownCharacter->controllerScreen);
}
