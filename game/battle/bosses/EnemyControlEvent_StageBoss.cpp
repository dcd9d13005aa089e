#include "game/battle/bosses/EnemyControlEvent_StageBoss.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/shots/Launch.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/core/state/Scenes.h"
#include "game/core/tables/Dungeons.h"

RECORD(BossShot, attack, at, step, hand, scale, speed, radius, height, endures, loops)
FIELDS(EnemyControlEvent_StageBoss, EnemyControlEvent, shots, shotReach, shootsSkills, attacks, skillReach, skillSpeed,
       charge, alone, known)

// --- Skills and sounds

int EnemyControlEvent_StageBoss::SkillCount() const {
    // These two bosses of the temple return in several areas. This is how many skills they have in its first, second
    // and last area.
    constexpr int inArea[] = {0, 2, 3};
    const bool returns = node->name == "Skeleton king amon" || node->name == "FighterBoss";
    const int area = m_pEnemyInfo->spawnData ? m_pEnemyInfo->spawnData->areaIndex : -1;
    if (returns && area >= 0 && area < int(std::size(inArea))) return inArea[area];
    auto fromServer = MonsterNames::bossSkillCounts.find(node->name);
    if (fromServer != MonsterNames::bossSkillCounts.end()) return fromServer->second;
    return known;  // from bosses.ui
}

bool EnemyControlEvent_StageBoss::HasSkillReady() const {
    return std::any_of(skills.begin(), skills.begin() + SkillCount(), [](auto& skill) { return skill.cooldown <= 0; });
}

void EnemyControlEvent_StageBoss::OnEnabled() {
    EnemyControlEvent::OnEnabled();
    isSkillPlay = false;
    nextSkillInOrder = 0;
}

void EnemyControlEvent_StageBoss::OnFirstFrame() {
    EnemyControlEvent::OnFirstFrame();
    ForestMonsterType = MonsterNames::StageBossList.Contains(node->name) ? eMonsterType::Boss : eMonsterType::Normal;
    ends = Mode::Now().monsters;  // a boss may shoot from the monsters' whole field
    if (Mode::Now().bossesUseSkillsInOrder) {
        skillCooldown = 1;
        skillWindUpSeconds = .1f;
    }
}

std::string EnemyControlEvent_StageBoss::SoundName(std::string_view what) const {
    const bool isBossSound = ForestMonsterType == eMonsterType::Boss || what.starts_with("Skill");
    const char* bossPrefix = Mode::Now().hasMonsterAreas ? "CooperativeBoss" : "StageBoss";
    const bool teleports = what == "Dying" && ReappearsInLaterArea();
    return (isBossSound ? bossPrefix : "") + OriginalName + (teleports ? "Teleport" : std::string(what));
}

// In the temple's first areas the skeleton king does not die: he teleports away, and is met again in the last one.
bool EnemyControlEvent_StageBoss::ReappearsInLaterArea() const {
    constexpr int lastArea = 2;
    return node->name == "Skeleton king amon" && m_pEnemyInfo->spawnData &&
           m_pEnemyInfo->spawnData->areaIndex != lastArea;
}

void EnemyControlEvent_StageBoss::EnemyDyingAnim() {
    EnemyControlEvent::EnemyDyingAnim();
    if (ReappearsInLaterArea()) PlayOnce("Teleport");
}

// --- Attacks and skills. The boss prefers a skill that is ready to an ordinary attack.

int EnemyControlEvent_StageBoss::ChooseAttack() { return Chance::RandomInt(0, attacks - 1); }

EnemyControlEvent::Choice EnemyControlEvent_StageBoss::Choose() {
    const int skill = NextSkill();
    if (skill >= 0) return {.skill = true, .number = skill};
    return {.skill = false, .number = ChooseAttack()};
}

int EnemyControlEvent_StageBoss::NextSkill() {
    const int count = SkillCount();
    const int first =
        Mode::Now().bossesUseSkillsInOrder ? nextSkillInOrder : Chance::RandomInt(0, std::max(count, 1) - 1);
    for (int i = 0; i < count; i++) {
        const int skill = (first + i) % count;
        if (skills[std::size_t(skill)].cooldown <= 0) return skill;
    }
    return -1;
}

float EnemyControlEvent_StageBoss::AttackReach() {
    return skillReach > 0 && HasSkillReady() ? skillReach : EnemyControlEvent::AttackReach();
}

void EnemyControlEvent_StageBoss::OnAttackStarted(int) { m_pEnemyInfo->SelectSkillDamage("Attack"); }

Task EnemyControlEvent_StageBoss::UseSkill(Ref<Node> target, int skill) {
    const std::string motion = SkillMotion(skill);
    BeginSkill(skill, motion);
    struct SkillCleanup {  // whatever ends the skill also ends its charge, and the time in which nobody can hit him
        EnemyControlEvent_StageBoss& boss;
        TaskHandle chargeTask{};
        ~SkillCleanup() {
            chargeTask.Stop();
            boss.isSkillPlay = false;
        }
    } cleanup{*this};
    constexpr int secondSkill = 1;
    const bool canCharge = charge > 0;
    if (canCharge && skill == secondSkill && target) cleanup.chargeTask = StartTask(Charge(target->Position()));
    co_await WaitForMotionEnd(motion, skillSpeed);
}

// Starts its motion, sound, shots and cooldown.
void EnemyControlEvent_StageBoss::BeginSkill(int skill, const std::string& motion) {
    m_pEnemyInfo->SelectSkillDamage(motion);
    PlayOnce(motion, skillSpeed);
    auto& sound = m_pEnemyInfo->skillSounds.at(std::size_t(skill));
    Sound("Skill" + std::to_string(skill + 1), sound.delay, sound.from);
    auto& shots = skills.at(std::size_t(skill));
    if (shootsSkills) SetAttack(motion, shots.shots, shots.waits);
    nextSkillInOrder = skill + 1;
    SkillCooldownStart(skill);
}

Task EnemyControlEvent_StageBoss::Charge(Vec3 to) {
    constexpr float speed = 20, secondsUntilRestart = 1.7f;
    if (!Mode::Now().walksOnTwoAxes) to.y = root->Position().y;  // a boss does not follow a jumping player into the air
    co_await Seconds(.5f);
    isSkillPlay = alone;  // nothing can hit such a boss now, but a freeze or stun ends its charge
    const float distanceAtEnd = charge;
    while (std::abs(root->Position().x - to.x) > distanceAtEnd) {
        if (alone && (isFreezeFragment || isStunFragment)) {
            CallLater("RestartMove", secondsUntilRestart);
            co_return;
        }
        root->SetPosition(MoveTowards(root->Position(), to, speed * Time::delta));
        co_await NextFrame();
    }
}

// --- Shots

// `own`: the values that bosses.ui has for this attack; null: none. `shot`: its index in the attack.
Vec3 EnemyControlEvent_StageBoss::ShotStart(const BossShot* own, int shot) const {
    if (!own) return Shots::Chest(*this);
    const float forwards = enemy->flipX ? 1 : -1;
    if (!own->hand.empty()) {
        const Vec3 hand = Shots::Hand(*this, own->hand == "ChargingPos" ? ChargingPos : SkillChargingPos);
        return hand + Vec3{forwards * own->at.x, own->at.y};
    }
    // Some modes set how near shooting monsters come. A shot starts no further ahead than that, because otherwise it
    // could start behind the target.
    const float limit = Mode::Now().rangedMonsterDistance;
    const float firstAhead = limit > 0 ? std::min(own->at.x, limit) : own->at.x;
    const float ahead = firstAhead + own->step * float(shot);
    const Vec3 body = node->Position();
    return {body.x + forwards * ahead, root->Position().y + own->at.y, body.z};
}

void EnemyControlEvent_StageBoss::InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> target) {
    const BossShot* shotOfAttack = nullptr;  // null: this attack has no shot of its own
    for (auto& shot : shots)                 // the last match counts: "Skill2" also contains "Skill"
        if (attackAnim.find(shot.attack) != std::string::npos) shotOfAttack = &shot;
    const BossShot usualShot;
    const BossShot& shot = shotOfAttack ? *shotOfAttack : usualShot;
    constexpr int behindFighters = 1, inFrontOfFighters = 30;
    Shots::Launch(*this, attackAnim, target,
                  {.from = ShotStart(shotOfAttack, count),
                   .reach = shotReach > 0 ? shotReach : 1.2f * rangeDistance1,
                   .scale = {shot.scale.x, shot.scale.y, 1},
                   .speed = shot.speed,
                   .radius = shot.radius,
                   .height = shot.height,
                   .endures = shot.endures,
                   .loops = shot.loops,
                   .order = shot.endures ? behindFighters : inFrontOfFighters});  // one that stays would hide them
}
