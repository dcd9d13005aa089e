// Hits of companions on monsters, and of monsters on companions.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/hits/MonsterAttackRules.h"
#include "game/battle/hits/MonsterDefenceRules.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;

static double RollAttack(const Numbers& numbers) {
    return numbers.attackMin + Chance::RandomFloat() * (numbers.attackMax - numbers.attackMin);
}

// --- Companions hit monsters

// A hit misses more often the further the monster's level is above the player's: by 5% a level, at most 80%. Against
// monsters below his level 20% of the hits miss. The companion's hit rate lowers this.
static bool MissesDueToLevel(const EnemyInfo& monster, const Numbers& companion) {
    int levelsAbove = monster.EnemyLevel - PlayerLevel;
    float chance = levelsAbove < 0 ? .2f : std::min(5 * float(std::max(levelsAbove, 1)) * .01f, .8f);
    return chance >= Chance::Roll() + companion.hit;
}

static void ShowMiss(EnemyControlEvent& monster) {
    constexpr double missed = 0;
    monster.MonsterTextDelay(missed, "PetDamage");
}
static void ShowDodge(EnemyControlEvent& monster) {
    monster.EnemyDodgeDamage();
    Here::SendCall(monster, "DodgeDamage", {monster.ViewId()});
}

// A skill has a spark of its own, and shakes the camera.
static void ShowSkillSpark(EnemyControlEvent& monster, const Strike& strike) {
    if (auto camera = Camera::Main()) camera->node->GetOrAdd<CameraShake>()->Shake(.12f, .2f);
    monster.InstantiatePetHitEffect(strike.box, strike.at, strike.from);
    Here::SendCall(monster, "InstantiatePetHitEffect", {strike.box, strike.at, monster.ViewId()});
}

static bool IsAgniUsingSkill(const Ref<Node>& companion) {
    auto figure = companion ? companion->Get<SkeletonAnimation>() : Ref<SkeletonAnimation>();
    return figure && companion->name.find("Agni") != std::string::npos &&
           figure->AnimationName().find("Skill") != std::string::npos;
}

// Some companions (`willIgnoreBounce`) keep the monster for themselves: while their skill goes on, no sword and no
// other companion throws it. The skill of any other companion ends that, but not Agni's.
static void KeepOrFreeMonster(EnemyControlEvent& monster, const Pet_ControlEvent& companion, const PetDamage& weapon) {
    Ref<Node>& keeper = monster.petUseSkillIgnoreBounce;
    if (companion.willIgnoreBounce)
        keeper = weapon.node;
    else if (!IsAgniUsingSkill(keeper))
        keeper = {};
}

static void DealDamage(EnemyControlEvent& monster, const Pet_ControlEvent& companion, const CompanionAttack& by,
                       bool isCritical) {
    EnemyInfo& info = *monster.m_pEnemyInfo;
    Numbers numbers = companion.thisPetInfo->CombatStats();
    double attack = RollAttack(numbers);
    if (by.skill) attack *= companion.SkillBlow();
    const bool onlyHelpsOrWeakens = by.skill && attack == 0;
    if (onlyHelpsOrWeakens) return;
    double damage = GameFormulas::PetTotalDamage(attack, info.tempEnemyDEF);
    if (isCritical) damage *= 1 + numbers.criticalDamage;
    damage = std::max(damage, 1.);
    const bool isSkillShot = by.skill && by.shot;
    const bool isBoss = MonsterDefenceRules::Of(monster).boss;
    if (isSkillShot && isBoss) damage *= 1 + companion.thisPetInfo->CriticalDamage * .01;
    const bool showsLargeNumber = isCritical || (isSkillShot && !isBoss);
    monster.MonsterTextDelay(damage, showsLargeNumber ? "PetCritDamage" : "PetDamage");
    if (by.skill)
        info.SendDamage(damage, Strike::CompanionSkill, companion.petEquippedIndex);
    else
        info.SendDamage(damage, Strike::Companion);
}

static CompanionAttack AttackOf(const Pet_ControlEvent& companion, PetDamage& weapon) {
    CompanionAttack attack = Hits::companionAttackOf ? Hits::companionAttackOf(weapon) : CompanionAttack();
    if (!attack.shot) attack.skill = companion.randomAttack == Pet_ControlEvent::skillAttack;
    return attack;
}
// A shot ends where it has hit, but some fly on.
static void EndShot(const CompanionAttack& attack, Shape& box) {
    if (attack.end) attack.end(box);
}

static bool MissesDueToStars(const EnemyInfo& monster, const Pet_ControlEvent& companion) {
    return GameFormulas::MissChanceDamagePetToMonster(companion.thisPetInfo->petStar, monster.EnemyLevel);
}

static void WeakenIfPossible(EnemyControlEvent& monster, Pet_ControlEvent& companion, bool isSkill) {
    const MonsterDefenceRules& defence = MonsterDefenceRules::Of(monster);
    const bool canWeaken = isSkill ? defence.companionSkillsWeakenMonster : defence.companionHitsWeakenMonster;
    if (companion.skillDebuff && canWeaken) companion.CheckDebuff(monster);
}

// Lets the monster flinch or fly away, with sparks.
static void ShowStrike(EnemyControlEvent& monster, const Pet_ControlEvent& companion, const Shape& box, bool isSkill) {
    const Strike strike{.kind = isSkill ? Strike::CompanionSkill : Strike::Companion,
                        .from = companion.node,
                        .box = box.node->name,
                        .at = box.node->Position().x};
    if (isSkill) ShowSkillSpark(monster, strike);
    monster.Struck(strike);
    if (MonsterDefenceRules::Of(monster).leavesAttackSpotWhenHit) monster.ReleaseAttackSpot();
    if (isSkill) Hits::ShowHitSpark(monster);
}

void Hits::CompanionHitsMonster(EnemyControlEvent& monster, Shape& box) {
    auto weapon = PetDamage::Of(box);
    auto companion = weapon ? weapon->Companion() : Ref<Pet_ControlEvent>();
    const bool canBeHit = !monster.Dead() && !monster.IsInvulnerable() && monster.isPetWillDamage;
    if (!companion || !canBeHit) return;
    const CompanionAttack attack = AttackOf(*companion, *weapon);
    if (!Here::IsMine(*companion)) return EndShot(attack, box);  // its owner's game works out the hit
    const bool onlyHelps = companion->petTypeName == "SupportBuff";
    if (onlyHelps) return;

    const MonsterDefenceRules& defence = MonsterDefenceRules::Of(monster);
    const Numbers numbers = companion->thisPetInfo->CombatStats();
    // Skills on bosses and attacks on other monsters can miss due to the monster's level, all others due to the
    // companion's stars.
    const bool levelCounts = attack.skill ? defence.boss : !defence.boss;
    if (levelCounts && MissesDueToLevel(*monster.m_pEnemyInfo, numbers)) return ShowMiss(monster);
    EndShot(attack, box);  // also if the monster dodges below; but a shot that has missed flies on
    const bool isCritical = Chance::Roll() <= numbers.critical;
    if (defence.IsImmune(monster)) return;
    WeakenIfPossible(monster, *companion, attack.skill);
    if (!levelCounts && MissesDueToStars(*monster.m_pEnemyInfo, *companion)) return ShowDodge(monster);
    if (attack.skill) KeepOrFreeMonster(monster, *companion, *weapon);
    ShowStrike(monster, *companion, box, attack.skill);
    DealDamage(monster, *companion, attack, isCritical);
}

// --- Monsters hit companions

// Some kinds of attack tell the companion who has struck it, and how.
static void Hurt(Pet_ControlEvent& companion, double damage, const Blow& blow, const std::string& motion) {
    const bool tellsAttacker = MonsterAttackRules::Of(blow.box).tellsCompanionsAttackerName;
    if (tellsAttacker)
        companion.PetTakeDamage(blow.from, damage, blow.from->node->name, motion);
    else
        companion.PetTakeDamage(blow.from, damage);
}

// A skill that takes a share of the companion's full health.
static void LoseHealthShare(Pet_ControlEvent& companion, float share, const Blow& blow, const std::string& motion) {
    const Pet_Info& info = *companion.thisPetInfo;
    const double defence = blow.box == Blow::Melee ? 0 : info.CombatStats().defence;
    Hurt(companion, share * info.origPetHp - defence, blow, motion);
}

// Any other attack. The companion may reflect a part of it at the monster.
static void TakeOrdinaryDamage(Pet_ControlEvent& companion, const Blow& blow, const std::string& motion) {
    EnemyInfo& monster = *blow.from->m_pEnemyInfo;
    const Numbers numbers = companion.thisPetInfo->CombatStats();
    double attack = RollAttack(monster.CombatStats());
    if (blow.box == Blow::Melee)
        attack = GameFormulas::MonsterSkillDamage(
            attack, motion, {monster.aoeRatio, monster.skill1Ratio, monster.skill2Ratio, monster.skill3Ratio});
    const float reflectedShare = numbers.reflectedDamageShare + companion.reflectedDamageShare;
    if (reflectedShare > 0) monster.ReturnDamage(std::max(Round((attack - numbers.defence) * reflectedShare), 1.));
    Hurt(companion, GameFormulas::TotalMonsterDamage(attack, numbers.defence), blow, motion);
    if (!MonsterAttackRules::Of(blow.box).drains) return;
    monster.AddDrainedHealth(companion.drainDamage);
    companion.ResetDrainDamage();
}

void Hits::MonsterHitsCompanion(const Blow& blow, Pet_ControlEvent& companion) {
    const EnemyControlEvent& monster = *blow.from;
    EnemyInfo& info = *monster.m_pEnemyInfo;
    if (!Here::IsMine(companion) || !info.CountNewHit(companion)) return;  // hits in quick succession count once
    const bool isBurstingAnt = monster.node->name.find("AntSummon") != std::string::npos;
    if (isBurstingAnt) return companion.PetTakeDamage(blow.from, companion.thisPetInfo->origPetHp * .01);
    const bool isDodged = companion.thisPetInfo->CombatStats().dodge > Chance::Roll();
    if (isDodged) return companion.InstantiateDamageText(0);

    const std::string motion = blow.motion.empty() ? monster.enemy->AnimationName() : blow.motion;
    const bool appliesSkillEffects = MonsterAttackRules::Of(blow.box).appliesSkillEffects;
    const float healthShare = appliesSkillEffects ? info.UseHealthShareOn(companion) : 0;
    if (healthShare != 0)
        LoseHealthShare(companion, healthShare, blow, motion);
    else
        TakeOrdinaryDamage(companion, blow, motion);
    if (appliesSkillEffects && info.curSkillUseStun != 0) companion.SetStun(info.curSkillUseStun);
}
