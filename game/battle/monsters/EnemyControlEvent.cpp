#include "game/battle/monsters/EnemyControlEvent.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/HitBoxTrack.h"
#include "engine/world/Shape.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/monsters/Moment.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MotionSounds.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Dungeons.h"

using namespace GameInformation;

using MonsterSkill = EnemyControlEvent::Skill;
PART_RECORD(MonsterSkill, shots, waits)
FIELDS(EnemyControlEvent, Component, m_eMonsterType, InitialName, attackCount, monsterHasSkill, isCanBounce,
       useSpineEventSound, useSpineEventRangeAttack, totalNumberAttack1, totalNumberAttack2, frameForAttack1,
       frameForAttack2, skills, Attack1IsMelee, Attack2IsMelee, Skill1IsMelee, shotsFrom, dashAfter, dashDistance,
       dashTimeScale, knocksDown, skillCooldown, AttackSolo, IsEffectFlip, rangeDistance1, rangeDistance2, enemy,
       hitEffect, bossSkillEffect, enemyBounceGround, poisonEffect, freezeEffect, stunEffect, spawnPointMonsterText,
       spawnPointDropItem, Damage, ChargingPos, SkillChargingPos, AddChargingPos)
CALLS(EnemyControlEvent, RestartMove)
FIELDS(EnemyControlEvent_Stage, EnemyControlEvent)

// --- The list of all monsters on the field, oldest first

static auto& Monsters() {
    static auto& all = *new List<EnemyControlEvent*>;
    return all;
}

static void GatherMonsters(std::vector<Combatant>& all) {
    constexpr int monstersSide = 1;
    for (auto* monster : Monsters()) {
        if (monster->Dead()) continue;
        Vec3 at = monster->Root()->Position();
        all.push_back({.kind = Combatant::Monster,
                       .root = monster->Root(),
                       .body = monster->node,
                       .at = at,
                       .hp = monster->m_pEnemyInfo->tempEnemyHp,
                       .side = monstersSide,
                       .seen = BattleField::IsOnScreen(at.x)});
    }
}
static const bool addMonstersRegistered = [] {
    BattleField::addCombatants[Combatant::Monster] = GatherMonsters;
    return true;
}();

// --- Set-up

namespace {
struct AttackRangeClass {  // `name` is what follows "Enemy" in the monster's tag
    std::string_view name;
    float reach;
    bool shoots = false;
    float shootingDistanceVariation = 0;
};
constexpr AttackRangeClass attackRangeClasses[] = {{"ShortMelee", 2},        {"Melee", 2.5f},  {"LongMelee", 4},
                                                   {"ShortRange", 5},        {"LongRange", 7}, {"MinRange", 7, true},
                                                   {"MaxRange", 12, true, 4}};
}  // namespace

void EnemyControlEvent::SetReachByTag(std::string_view tag) {
    constexpr std::string_view start = "Enemy";
    if (!tag.starts_with(start)) return;
    const std::string_view wanted = tag.substr(start.size());
    auto rangeClass = std::ranges::find(attackRangeClasses, wanted, &AttackRangeClass::name);
    if (rangeClass == std::end(attackRangeClasses)) {
        std::string known;
        for (auto& one : attackRangeClasses) known += " " + std::string(one.name);
        Fail("there is no reach=" + std::string(wanted) + ", only" + known);
    }
    reach = rangeClass->reach;
    isRanged = rangeClass->shoots;
    if (isRanged) rangeDistance1 = reach;
    shootingDistanceVariation = rangeClass->shootingDistanceVariation;
}

void EnemyControlEvent::OnCreated() {
    root = node->Parent();
    enemy = node->Get<SkeletonAnimation>();
    m_pEnemyInfo = node->Get<EnemyInfo>();
    SetReachByTag(node->Tag());
    for (int i = 0; i < 3; i++)
        if (auto& marker = this->*statusEffects[i].marker) effectMarkerX[std::size_t(i)] = marker->LocalPosition().x;
    ResetEffectDurations();
}

void EnemyControlEvent::OnEnabled() {
    enemyBehaviourEvent = EnemyBehaviourEvent::WalkToPlayer;
    for (auto& skill : skills) skill.cooldown = 0;
    if (!Monsters().Contains(this)) Monsters().Add(this);
}
void EnemyControlEvent::OnDisabled() { Monsters().Remove(this); }

// Makes the hit box of a normal monster's blow as long as its reach, so that it hits everybody within that distance.
void EnemyControlEvent::SetUpHitBox() {
    auto track = node->Get<HitBoxTrack>();
    if (isRanged || m_eMonsterType != EMonsterType::NORMAL || !track || !track->box) return;
    constexpr float chest = 1.5f;
    float scale = std::max(node->World().x.Length(), .1f);  // the box is measured in the figure's own units
    track->box->height = reach / scale;
    for (auto& window : track->windows) window.at = {reach / 2 / scale, chest / scale};
}

void EnemyControlEvent::OnFirstFrame() {
    reach += GameManager::Instance()->GetAddDistance(node->name);
    isNewMonsterKind = MonsterNames::NewMonsterList.Contains(node->name);
    Vec2 walls = Mode::Now().monsters;
    ends = {std::max(ends.x, walls.x), std::min(ends.y, walls.y)};
    if (!enemy) return;
    SetUpHitBox();
    SetDisplayLane();
    if (useSpineEventSound) EnableMotionSounds(*enemy);
    if (useSpineEventRangeAttack)
        enemy->onEvent.Add([this](const SkeletonEvent& event) {
            constexpr int firstShot = 0;
            bool strikes = event.name.find("Attack") != event.name.npos || event.name.find("Skill") != event.name.npos;
            if (strikes && Here::IsRoomMaster()) Shoot(event.name, firstShot);
        });
}

// Draws monsters on three lanes, so that those on one spot do not hide each other. The view id gives the lane, so it is
// the same in every player's game.
void EnemyControlEvent::SetDisplayLane() {
    constexpr int lanes = 3;
    constexpr float apart = .3f;  // in world units
    constexpr int orderOfPlayers = 16;
    if (Mode::Now().walksOnTwoAxes) {
        enemy->order = orderOfPlayers;  // with the same order, their depth decides who is drawn in front
        return;
    }
    if (MonsterNames::StageBossList.Contains(node->name)) return;
    int lane = ViewId() % lanes;
    enemy->raised = apart * float(lane) / (node->LocalScale().y * root->LocalScale().y);
    enemy->order -= lane;
}

int EnemyControlEvent::ViewId() const {
    auto view = root ? root->Get<NetworkView>() : Ref<NetworkView>();
    return view ? view->id : 0;
}
bool EnemyControlEvent::Dead() const { return !m_pEnemyInfo || m_pEnemyInfo->Dead(); }

// --- Each frame

void EnemyControlEvent::OnFrame() {
    statModifiers.Run(*this, Time::delta);  // each player's game counts down weakenings by itself
    for (auto& skill : skills)
        if (skill.cooldown > 0) skill.cooldown -= Time::delta;
    const Moment& now = Moment::Now();
    if (!now.leads) return ShowWindUpOnRemoteCopy();
    if (returnEnemy) return;
    if (Dead()) return LetNextHitsCount();
    if (!now.isAnyPlayerAlive) return;
    ShowLanding();
    for (int effect : {Freeze, Stun}) {  // `EnemyInfo` counts down poison, together with its damage
        auto& status = statusEffects[effect];
        if (!(this->*status.on)) continue;
        this->*status.left -= Time::delta;
        if (this->*status.left <= 0) Recover(effect);
    }
}

// --- Freeze, poison, stun

const EnemyControlEvent::StatusEffect EnemyControlEvent::statusEffects[3] = {
    {&EnemyControlEvent::isFreezeFragment, &EnemyControlEvent::freezeDuration, &EnemyControlEvent::freezeEffect,
     FreezeDuration, "freeze"},
    {&EnemyControlEvent::isPoisonFragment, &EnemyControlEvent::poisonDuration, &EnemyControlEvent::poisonEffect,
     PoisonDuration, "poison"},
    {&EnemyControlEvent::isStunFragment, &EnemyControlEvent::stunDuration, &EnemyControlEvent::stunEffect, StunDuration,
     "stun"}};

void EnemyControlEvent::ApplyStatusEffect(int effect) {
    if (Dead() || IsInvulnerable() || effect < Freeze || effect > Stun) return;
    auto& status = statusEffects[effect];
    this->*status.on = true;
    if (auto& marker = this->*status.marker) {
        marker->SetActive(true);
        if (auto figure = marker->Get<SkeletonAnimation>()) figure->SetAnimationName(status.motion);
    }
    if (effect == Freeze) {
        enemy->timeScale = 0;
        StopAction();
    }
}

void EnemyControlEvent::Recover(int effect) {
    auto& status = statusEffects[effect];
    const bool thaws = effect == Freeze && this->*status.on;
    this->*status.on = false;
    this->*status.left = float(status.whole);
    if (auto& marker = this->*status.marker) marker->SetActive(false);
    // while a player's skill holds it, the skill's end starts its motion again
    if (thaws && !isSkillUsed) enemy->timeScale = 1;
}

void EnemyControlEvent::EndStatusEffects() {
    for (int effect : {Freeze, Poison, Stun}) Recover(effect);
}

void EnemyControlEvent::ResetEffectDurations() {
    for (auto& status : statusEffects) this->*status.left = float(status.whole);
}

void EnemyControlEvent::freeze() {
    if (Dead()) return;
    StopAllTasks();
    freezeDuration = float(FreezeDuration);
    ApplyStatusEffect(Freeze);
}
void EnemyControlEvent::OffStunEffect() { Recover(Stun); }

// --- Weakening by companions' skills

void EnemyControlEvent::Weaken(Weakness weakness, int companionSlot, double shareOrPoints, float seconds) {
    double fullValue = 0;  // speeds are never weakened by points
    if (weakness == Attack) fullValue = m_pEnemyInfo->InitMaxEnemyAttack;
    if (weakness == Defence) fullValue = DefenceBeforeWeakening();
    const bool isInPoints = shareOrPoints > 1 && fullValue > 0;
    const double share = isInPoints ? shareOrPoints / fullValue : shareOrPoints;
    statModifiers.Give(*this, weakness, companionSlot, CompoundModifiers::ChangeFromShare(-share), seconds);
}

static std::string WeaknessCallName(int weakness) {
    static constexpr const char* names[] = {"Attack", "Def", "MovementSpeed", "AttackSpeed"};
    return std::string("TempPetSubtract") + names[weakness] + "ToEnemy";
}
void EnemyControlEvent::SendWeakness(Weakness weakness, int companionSlot, float shareOrPoints, float seconds) const {
    // only this companion's slot is filled
    std::vector<float> shares(statModifiers.companionSlotCount), durations(statModifiers.companionSlotCount);
    shares.at(std::size_t(companionSlot)) = shareOrPoints;
    durations.at(std::size_t(companionSlot)) = seconds;
    std::string call = WeaknessCallName(weakness);
    if (weakness == Defence)  // other games take this over; in this one it follows from the shares
        Here::SendCall(*this, "TempEnemyDEF", {m_pEnemyInfo->tempEnemyDEF}, RoomTarget::OthersBuffered);
    Here::SendCall(*this, call, {shares}, RoomTarget::OthersBuffered);
    Here::SendCall(*this, call + "Duration", {durations}, RoomTarget::OthersBuffered);
}
// Removes buffered calls, so that a player who joins later does not apply a weakening that is over.
void EnemyControlEvent::RemoveBufferedWeaknessCalls(int weakness) const {
    if (Here::IsSolo() || !Here::IsRoomMaster() || !ViewId()) return;
    for (const char* part : {"", "Duration"})
        RoomClient::Game().RemoveBufferedCalls(ViewId(), WeaknessCallName(weakness) + part);
    if (weakness == Defence) RoomClient::Game().RemoveBufferedCalls(ViewId(), "TempEnemyDEF");
}

double EnemyControlEvent::DefenceBeforeWeakening() const { return m_pEnemyInfo->tempEnemyDEF / strengthLeft[Defence]; }

void EnemyControlEvent::ApplyStatModifier(int kind, double sum) {
    const bool isOver = sum == 0;
    if (isOver) RemoveBufferedWeaknessCalls(kind);
    constexpr double least = .05;
    const double before = strengthLeft[std::size_t(kind)], now = std::max(CompoundModifiers::FactorFromSum(sum), least);
    strengthLeft[std::size_t(kind)] = now;
    ChangeStat(Weakness(kind), now, now / before);
}

// `shareLeft`: how much is left of its full strength. `change`: the same as a multiple of what was left before.
void EnemyControlEvent::ChangeStat(Weakness weakness, double shareLeft, double change) {
    EnemyInfo& info = *m_pEnemyInfo;
    switch (weakness) {
        case Attack:
            info.tempBaseEnemyAttack = info.InitBaseEnemyAttack * shareLeft;
            info.tempMaxEnemyAttack = info.InitMaxEnemyAttack * shareLeft;
            return;
        case Defence:
            info.tempEnemyDEF *= change;
            return;
        case MoveSpeed:
            enemyMoveSpeed *= float(change);
            enemyMoveSpeedTimescale *= float(change);
            return;
        default:
            enemyAttackSpeedTimescale *= float(change);
    }
}

// --- Death and reuse

void EnemyControlEvent::EnemyDyingAnim() {
    StopAllTasks();
    ReleaseAttackSpot();
    EndStatusEffects();
    statModifiers.End(*this);
    enemy->timeScale = 1;
    enemyBehaviourEvent = EnemyBehaviourEvent::Dying;
    PlayOnce("Dying");
    if (!enemy->IsPlaying("Dying"))
        LogError(node->name + " has no motion \"Dying\"; monsters left: " + std::to_string(monsterNeedTokill));
    constexpr float motionSpeed = 1;
    UpdateMonsterDying(ViewId());
    Here::SendCall(*this, "UpdateMonsterDying", {ViewId(), motionSpeed});
}

void EnemyControlEvent::UpdateMonsterDying(int nViewID) {
    if (auto body = node->Get<Shape>()) body->SetEnabled(false);
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return;
    const bool isLast = monsterNeedTokill <= 1;
    if (isLast) stage->SlowMotionWhenDying();
    stage->MonsterDying(enemy->Duration("Dying"), node);
}

void EnemyControlEvent::setDefaultAfterDying() {
    EndStatusEffects();
    statModifiers.End(*this);
    ReleaseAttackSpot();
    enemyBehaviourEvent = EnemyBehaviourEvent::WalkToPlayer;
    isSkillBouncePlaying = isSecondBounceIsPlaying = isPushBackPlaying = false;
    isSkillUsed = isStun = false;
    LetNextHitsCount();
    for (auto& skill : skills) skill.cooldown = 0;
    enemy->timeScale = 1;
    node->SetLocalPosition({});
}

Task EnemyControlEvent::EntranceAnimationTimer() {
    co_await Seconds(1.5);
    isEntranceAnimDone = true;
}

bool EnemyControlEvent::IsSpotTaken(float spot) const {
    return std::any_of(Monsters().begin(), Monsters().end(),
                       [&](auto* other) { return other != this && other->distanceToPlayer == spot; });
}

// --- Boxes that touch it

void EnemyControlEvent::OnTriggerEnter(Shape& other) {
    const std::string& tag = other.node->Tag();
    if (tag == "sword" || tag == "skill") Hits::PlayerHitsMonster(*this, other);
    if (tag == "DamagePet") Hits::CompanionHitsMonster(*this, other);
}
void EnemyControlEvent::OnTriggerExit(Shape&) { LetNextHitsCount(); }
