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
    int area = m_pEnemyInfo->spawnData ? m_pEnemyInfo->spawnData->areaIndex : -1;
    if ((node->name == "Skeleton king amon" || node->name == "FighterBoss") && area >= 0 &&
        area < int(std::size(inArea)))
        return inArea[area];
    auto told = MonsterNames::bossSkillCounts.find(node->name);
    return told == MonsterNames::bossSkillCounts.end() ? known : told->second;
}

bool EnemyControlEvent_StageBoss::HasSkillReady() const {
    return std::any_of(skills.begin(), skills.begin() + SkillCount(), [](auto& skill) { return skill.cooldown <= 0; });
}

void EnemyControlEvent_StageBoss::OnEnabled() {
    EnemyControlEvent::OnEnabled();
    isSkillPlay = false;
    turn = 0;
}

void EnemyControlEvent_StageBoss::OnFirstFrame() {
    EnemyControlEvent::OnFirstFrame();
    ForestMonsterType = MonsterNames::StageBossList.Contains(node->name) ? eMonsterType::Boss : eMonsterType::Normal;
    ends = Mode::Now().monsters;
    if (Mode::Now().bossesUseSkillsInOrder) {
        skillCooldown = 1;
        skillWindUpSeconds = .1f;
    }
}

std::string EnemyControlEvent_StageBoss::SoundName(std::string_view what) const {
    bool skill = what.starts_with("Skill"), boss = ForestMonsterType == eMonsterType::Boss;
    const char* whose = "";
    if (boss || skill) whose = Mode::Now().hasMonsterAreas ? "CooperativeBoss" : "StageBoss";
    std::string name(what == "Dying" && ReappearsInLaterArea() ? "Teleport" : what);
    return whose + OriginalName + name;
}

// In the temple's first areas the skeleton king does not die: he teleports away, and is met again in the last one.
bool EnemyControlEvent_StageBoss::ReappearsInLaterArea() const {
    constexpr int lastArea = 2;
    return node->name == "Skeleton king amon" && m_pEnemyInfo->spawnData &&
           m_pEnemyInfo->spawnData->areaIndex != lastArea;
}

void EnemyControlEvent_StageBoss::EnemyDyingAnim() {
    EnemyControlEvent::EnemyDyingAnim();
    if (ReappearsInLaterArea()) EnemyAnim(false, "Teleport", 1);
}

// --- Attacks and skills. The boss prefers a skill that is ready to an ordinary attack.

int EnemyControlEvent_StageBoss::ChooseAttack() { return Chance::Whole(0, attacks - 1); }

EnemyControlEvent::Choice EnemyControlEvent_StageBoss::Choose() {
    int skill = NextSkill();
    return {skill >= 0, skill >= 0 ? skill : ChooseAttack()};
}

int EnemyControlEvent_StageBoss::NextSkill() {
    int all = SkillCount(), first = Mode::Now().bossesUseSkillsInOrder ? turn : Chance::Whole(0, std::max(all, 1) - 1);
    for (int i = 0; i < all; i++)
        if (int skill = (first + i) % all; skills[std::size_t(skill)].cooldown <= 0) return skill;
    return -1;
}

float EnemyControlEvent_StageBoss::AttackReach() {
    return skillReach > 0 && HasSkillReady() ? skillReach : EnemyControlEvent::AttackReach();
}

void EnemyControlEvent_StageBoss::OnAttackStarted(int) { m_pEnemyInfo->SelectSkillDamage("Attack"); }

Task EnemyControlEvent_StageBoss::UseSkill(Ref<Node> target, int skill) {
    std::string motion = SkillMotion(skill);
    m_pEnemyInfo->SelectSkillDamage(motion);
    EnemyAnim(false, motion, skillSpeed);
    auto& sound = m_pEnemyInfo->skillSounds.at(std::size_t(skill));
    Sound("Skill" + std::to_string(skill + 1), sound.delay, sound.from);
    auto& own = skills.at(std::size_t(skill));
    if (shootsSkills) SetAttack(motion, own.shots, own.waits);
    turn = skill + 1;
    SkillCooldownStart(skill);
    struct SkillCleanup {  // whatever ends the skill also ends its charge
        EnemyControlEvent_StageBoss& boss;
        TaskHandle task;
        ~SkillCleanup() {
            task.Stop();
            boss.isSkillPlay = false;
        }
    } rush{*this, charge > 0 && target && skill == 1 ? StartTask(Charge(target->Position())) : TaskHandle()};
    co_await WaitForMotionEnd(motion, skillSpeed);
}

Task EnemyControlEvent_StageBoss::Charge(Vec3 to) {
    constexpr float speed = 20;
    if (!Mode::Now().walksOnTwoAxes) to.y = root->Position().y;  // a boss does not follow a jumping player into the air
    co_await Seconds(.5f);
    isSkillPlay = alone;
    while (std::abs(root->Position().x - to.x) > charge) {
        if (alone && (isFreezeFragment || isStunFragment)) {
            CallLater("RestartMove", 1.7f);
            co_return;
        }
        root->SetPosition(MoveTowards(root->Position(), to, speed * Time::delta));
        co_await NextFrame();
    }
}

// --- Shots

void EnemyControlEvent_StageBoss::InstantiateBullet(const std::string& attackAnim, int count, Ref<Node> target) {
    const BossShot plain;
    const BossShot* own = &plain;
    for (auto& shot : shots)  // the last match counts: "Skill2" also contains "Skill"
        if (attackAnim.find(shot.attack) != std::string::npos) own = &shot;
    Vec3 from = Shots::Chest(*this), body = node->Position();
    float ahead = enemy->flipX ? 1 : -1;
    if (!own->hand.empty())
        from = Shots::Hand(*this, own->hand == "ChargingPos" ? ChargingPos : SkillChargingPos) +
               Vec3{ahead * own->at.x, own->at.y};
    else if (own != &plain) {
        // Some modes set how near shooting monsters come. A shot starts no further ahead than that, because otherwise
        // it could start behind the target.
        float near = Mode::Now().rangedMonsterDistance, first = near > 0 ? std::min(own->at.x, near) : own->at.x;
        from = {body.x + ahead * (first + own->step * float(count)), root->Position().y + own->at.y, body.z};
    }
    Shots::Launch(*this, attackAnim, target,
                  {.from = from,
                   .reach = shotReach > 0 ? shotReach : 1.2f * rangeDistance1,
                   .scale = {own->scale.x, own->scale.y, 1},
                   .speed = own->speed,
                   .radius = own->radius,
                   .height = own->height,
                   .endures = own->endures,
                   .loops = own->loops,
                   // a shot that stays would hide the fighters if it were drawn before them
                   .order = own->endures ? 1 : 30});
}
