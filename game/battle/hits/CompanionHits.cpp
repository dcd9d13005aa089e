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
    int ahead = monster.EnemyLevel - PlayerLevel;
    float chance = 5 * float(std::max(ahead, 1)) * .01f;
    chance = ahead < 0 ? std::max(chance, .2f) : std::min(chance, .8f);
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
static void SetHoldingCompanion(EnemyControlEvent& monster, Ref<Node> by) {
    auto holds = monster.petUseSkillIgnoreBounce;
    auto figure = holds ? holds->Get<SkeletonAnimation>() : Ref<SkeletonAnimation>();
    bool agni = figure && holds->name.find("Agni") != std::string::npos &&
                figure->AnimationName().find("Skill") != std::string::npos;
    if (by || !agni) monster.petUseSkillIgnoreBounce = by;
}

static void DealDamage(EnemyControlEvent& monster, const Pet_ControlEvent& companion, const CompanionAttack& how,
                       bool critical) {
    EnemyInfo& info = *monster.m_pEnemyInfo;
    Numbers own = companion.thisPetInfo->CombatStats();
    double attack = Roll(own);
    if (how.skill) attack *= companion.SkillBlow();
    if (attack == 0 && how.skill) return;
    double damage = GameFormulas::PetTotalDamage(attack, info.tempEnemyDEF);
    if (critical) damage *= 1 + own.criticalDamage;
    damage = std::max(damage, 1.);
    if (how.skill && how.shot && MonsterDefenceRules::Of(monster).boss)
        damage *= 1 + companion.thisPetInfo->CriticalDamage * .01;
    bool large = critical || (how.skill && how.shot && !MonsterDefenceRules::Of(monster).boss);
    monster.MonsterTextDelay(damage, large ? "PetCritDamage" : "PetDamage");
    info.SendDamage(damage, how.skill ? Strike::CompanionSkill : Strike::Companion,
                    how.skill ? companion.petEquippedIndex : 0);
}

void Hits::CompanionHitsMonster(EnemyControlEvent& monster, Shape& box) {
    auto whose = PetDamage::Of(box);
    auto companion = whose ? whose->Companion() : Ref<Pet_ControlEvent>();
    if (!companion || monster.Dead() || monster.IsInvulnerable() || !monster.isPetWillDamage) return;
    CompanionAttack how = companionAttackOf ? companionAttackOf(*whose) : CompanionAttack();
    if (!how.shot) how.skill = companion->randomAttack == 3;
    bool own = Here::IsMine(*companion);
    const MonsterDefenceRules& tough = MonsterDefenceRules::Of(monster);
    Numbers numbers = companion->thisPetInfo->CombatStats();
    if (own && companion->petTypeName == "SupportBuff") return;

    bool byLevel = tough.boss ? how.skill : !how.skill;
    if (own && byLevel && MissesDueToLevel(*monster.m_pEnemyInfo, numbers))
        return monster.MonsterTextDelay(0, "PetDamage");
    if (how.shot && how.end) how.end(box);  // a shot ends in every player's game where it touches the monster
    if (!own) return;
    bool critical = Chance::Part(.01f) <= numbers.critical;
    if (tough.IsImmune(monster)) return;
    if (companion->skillDebuff && (how.skill ? tough.companionSkillsWeakenMonster : tough.companionHitsWeakenMonster))
        companion->CheckDebuff(monster);
    if (!byLevel &&
        GameFormulas::MissChanceDamagePetToMonster(companion->thisPetInfo->petStar, monster.m_pEnemyInfo->EnemyLevel))
        return ShowDodge(monster);
    if (how.skill) SetHoldingCompanion(monster, companion->willIgnoreBounce ? whose->node : Ref<Node>());

    Strike strike{how.skill ? Strike::CompanionSkill : Strike::Companion, companion->node, box.node->name,
                  box.node->Position().x};
    if (how.skill) ShowSkillSpark(monster, strike);
    monster.Struck(strike);
    if (tough.leavesAttackSpotWhenHit) monster.ReleaseAttackSpot();
    if (how.skill) ShowHitSpark(monster);
    DealDamage(monster, *companion, how, critical);
}

// --- Monsters hit companions

void Hits::MonsterHitsCompanion(const Blow& blow, Pet_ControlEvent& companion) {
    EnemyControlEvent& monster = *blow.from;
    EnemyInfo& info = *monster.m_pEnemyInfo;
    if (!Here::IsMine(companion) || !info.CanHitAgain(companion)) return;
    Pet_Info& own = *companion.thisPetInfo;
    Numbers numbers = own.CombatStats();
    const MonsterAttackRules& manner = MonsterAttackRules::Of(blow.box);
    bool melee = blow.box == Blow::Melee;
    std::string motion = blow.motion.empty() ? monster.enemy->AnimationName() : blow.motion;
    std::string name = manner.tellsCompanionsAttackerName ? monster.node->name : "",
                shown = manner.tellsCompanionsAttackerName ? motion : "";
    if (monster.node->name.find("AntSummon") != std::string::npos)
        return companion.PetTakeDamage(blow.from, own.origPetHp * .01);
    if (numbers.dodge > Chance::Part(.01f)) return companion.InstantiateDamageText(0);

    float ofHealth = manner.skills ? info.HealthShareLostBy(companion) : 0;
    if (ofHealth != 0)
        companion.PetTakeDamage(blow.from, ofHealth * own.origPetHp - (melee ? 0 : numbers.defence), name, shown);
    else {
        double attack = Roll(info.CombatStats());
        if (melee)
            attack = GameFormulas::MonsterSkillDamage(
                attack, motion, {info.aoeRatio, info.skill1Ratio, info.skill2Ratio, info.skill3Ratio});
        float reflects = numbers.reflectedDamageShare + companion.reflectedDamageShare;
        if (reflects > 0) info.ReturnDamage(std::max(Round((attack - numbers.defence) * reflects), 1.));
        companion.PetTakeDamage(blow.from, GameFormulas::TotalMonsterDamage(attack, numbers.defence), name, shown);
        if (manner.drains) {
            info.AddDrainedHealth(companion.drainDamage);
            companion.ResetDrainDamage();
        }
    }
    if (manner.skills && info.curSkillUseStun != 0) companion.SetStun(info.curSkillUseStun);
}
