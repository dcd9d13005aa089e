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

static double Roll(const Numbers& numbers) {
    return numbers.attackMin + Chance::Part() * (numbers.attackMax - numbers.attackMin);
}

// --- Companions hit monsters

// A hit misses more often the further the monster's level is above the player's: by 5% a level, at most 80%. Against
// monsters below his level 20% of the hits miss. The companion's hit rate lowers this.
static bool MissesDueToLevel(const EnemyInfo& monster, const Numbers& companion) {
    int levelsAbove = monster.EnemyLevel - PlayerLevel;
    float chance = levelsAbove < 0 ? .2f : std::min(5 * float(std::max(levelsAbove, 1)) * .01f, .8f);
    return chance >= Chance::Part(.01f) + companion.hit;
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

// Remembers the companion whose skill holds the monster, so that no other hit throws it. The next companion's skill
// replaces or ends this. While Agni's skill holds the monster, only another skill that holds it can do so.
static void SetHoldingCompanion(EnemyControlEvent& monster, Ref<Node> newHolder) {
    auto holder = monster.petUseSkillIgnoreBounce;
    auto figure = holder ? holder->Get<SkeletonAnimation>() : Ref<SkeletonAnimation>();
    bool isHeldByAgni = figure && holder->name.find("Agni") != std::string::npos &&
                        figure->AnimationName().find("Skill") != std::string::npos;
    if (newHolder || !isHeldByAgni) monster.petUseSkillIgnoreBounce = newHolder;
}

static void DealDamage(EnemyControlEvent& monster, const Pet_ControlEvent& companion, const CompanionAttack& how,
                       bool critical) {
    EnemyInfo& info = *monster.m_pEnemyInfo;
    Numbers numbers = companion.thisPetInfo->CombatStats();
    double attack = Roll(numbers);
    if (how.skill) attack *= companion.SkillBlow();
    if (attack == 0 && how.skill) return;  // a skill that only helps or weakens
    double damage = GameFormulas::PetTotalDamage(attack, info.tempEnemyDEF);
    if (critical) damage *= 1 + numbers.criticalDamage;
    damage = std::max(damage, 1.);
    bool isSkillShot = how.skill && how.shot, isBoss = MonsterDefenceRules::Of(monster).boss;
    if (isSkillShot && isBoss) damage *= 1 + companion.thisPetInfo->CriticalDamage * .01;
    bool hasLargeNumber = critical || (isSkillShot && !isBoss);
    monster.MonsterTextDelay(damage, hasLargeNumber ? "PetCritDamage" : "PetDamage");
    if (how.skill)
        info.SendDamage(damage, Strike::CompanionSkill, companion.petEquippedIndex);
    else
        info.SendDamage(damage, Strike::Companion);
}

void Hits::CompanionHitsMonster(EnemyControlEvent& monster, Shape& box) {
    auto weapon = PetDamage::Of(box);
    auto companion = weapon ? weapon->Companion() : Ref<Pet_ControlEvent>();
    if (!companion || monster.Dead() || monster.IsInvulnerable() || !monster.isPetWillDamage) return;
    CompanionAttack how = companionAttackOf ? companionAttackOf(*weapon) : CompanionAttack();
    if (!how.shot) how.skill = companion->randomAttack == Pet_ControlEvent::skillAttack;
    if (!Here::IsMine(*companion)) {  // the owner's game works out the hit; here only the shot ends
        if (how.end) how.end(box);
        return;
    }
    if (companion->petTypeName == "SupportBuff") return;

    const MonsterDefenceRules& defence = MonsterDefenceRules::Of(monster);
    Numbers numbers = companion->thisPetInfo->CombatStats();
    // Skills on bosses and attacks on other monsters can miss due to the monster's level, all others due to the
    // companion's stars.
    bool levelCounts = defence.boss == how.skill;
    if (levelCounts && MissesDueToLevel(*monster.m_pEnemyInfo, numbers))
        return monster.MonsterTextDelay(0, "PetDamage");
    if (how.end) how.end(box);
    bool critical = Chance::Part(.01f) <= numbers.critical;
    if (defence.IsImmune(monster)) return;
    bool canWeaken = how.skill ? defence.companionSkillsWeakenMonster : defence.companionHitsWeakenMonster;
    if (companion->skillDebuff && canWeaken) companion->CheckDebuff(monster);
    if (!levelCounts &&
        GameFormulas::MissChanceDamagePetToMonster(companion->thisPetInfo->petStar, monster.m_pEnemyInfo->EnemyLevel))
        return ShowDodge(monster);
    if (how.skill) SetHoldingCompanion(monster, companion->willIgnoreBounce ? weapon->node : Ref<Node>());

    Strike strike{how.skill ? Strike::CompanionSkill : Strike::Companion, companion->node, box.node->name,
                  box.node->Position().x};
    if (how.skill) ShowSkillSpark(monster, strike);
    monster.Struck(strike);
    if (defence.leavesAttackSpotWhenHit) monster.ReleaseAttackSpot();
    if (how.skill) ShowHitSpark(monster);
    DealDamage(monster, *companion, how, critical);
}

// --- Monsters hit companions

void Hits::MonsterHitsCompanion(const Blow& blow, Pet_ControlEvent& companion) {
    EnemyControlEvent& monster = *blow.from;
    EnemyInfo& info = *monster.m_pEnemyInfo;
    if (!Here::IsMine(companion) || !info.CountNewHit(companion)) return;
    double fullHealth = companion.thisPetInfo->origPetHp;
    Numbers numbers = companion.thisPetInfo->CombatStats();
    const MonsterAttackRules& rules = MonsterAttackRules::Of(blow.box);
    bool melee = blow.box == Blow::Melee;
    std::string motion = blow.motion.empty() ? monster.enemy->AnimationName() : blow.motion;
    std::string toldName = rules.tellsCompanionsAttackerName ? monster.node->name : "";
    std::string toldMotion = rules.tellsCompanionsAttackerName ? motion : "";
    bool isBurstingAnt = monster.node->name.find("AntSummon") != std::string::npos;
    if (isBurstingAnt) return companion.PetTakeDamage(blow.from, fullHealth * .01);
    if (numbers.dodge > Chance::Part(.01f)) return companion.InstantiateDamageText(0);

    float healthShare = rules.skills ? info.UseHealthShareOn(companion) : 0;
    if (healthShare != 0) {
        double damage = healthShare * fullHealth - (melee ? 0 : numbers.defence);
        companion.PetTakeDamage(blow.from, damage, toldName, toldMotion);
    } else {
        double attack = Roll(info.CombatStats());
        if (melee)
            attack = GameFormulas::MonsterSkillDamage(
                attack, motion, {info.aoeRatio, info.skill1Ratio, info.skill2Ratio, info.skill3Ratio});
        float reflectedShare = numbers.reflectedDamageShare + companion.reflectedDamageShare;
        if (reflectedShare > 0) info.ReturnDamage(std::max(Round((attack - numbers.defence) * reflectedShare), 1.));
        double damage = GameFormulas::TotalMonsterDamage(attack, numbers.defence);
        companion.PetTakeDamage(blow.from, damage, toldName, toldMotion);
        if (rules.drains) {
            info.AddDrainedHealth(companion.drainDamage);
            companion.ResetDrainDamage();
        }
    }
    if (rules.skills && info.curSkillUseStun != 0) companion.SetStun(info.curSkillUseStun);
}
