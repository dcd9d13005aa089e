#include "game/battle/companions/Pet_ControlEvent.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/HitBoxTrack.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MotionSounds.h"
#include "game/core/state/Stats.h"
#include "game/flow/guide/HandTutorialScreen.h"

using Blow = Pet_ControlEvent::Attack;
RECORD(Blow, shots, waits, different, flies)
FIELDS(Pet_ControlEvent, Component, attacks, hasSkill1, hasSkill2, disRegardSkill1, isSkillBaseOnDistance,
       isSkillSuperArmor, willIgnoreBounce, isFindingRangeToAttack, useSpineEventSound, cutsceneDelay, m_bulletHeight,
       pet, hitEffect, blade, spawnPointMonsterText, petType, stunEffect, freezeEffect, questionMark, exhaustMark)
CALLS(Pet_ControlEvent, SnowDamage, DuringFreeze)

using State = Pet_ControlEvent::PetBehaviourEvent;

// --- The companions on the field

static auto& Companions() {
    static auto& all = *new List<Pet_ControlEvent*>;
    return all;
}
const List<Pet_ControlEvent*>& Pet_ControlEvent::AllOnField() { return Companions(); }
bool Pet_ControlEvent::IsInMyTeam() const {
    bool followsOwnCharacter = !player || player == PlayerControllerParent::GetController();
    return followsOwnCharacter && isMyCompanion && !isSummon && petBehaviourEvent != State::Dying;
}

void Pet_ControlEvent::Follow(PhotonControl& whom) {
    player = &whom;
    side = whom.side;
    leader = whom.node->Parent();
}

bool Pet_ControlEvent::IsOnScreen() const { return BattleField::IsOnScreen(node->Position().x); }

static const bool addCompanionsRegistered = [] {
    BattleField::addCombatants[Combatant::Companion] = [](std::vector<Combatant>& all) {
        for (auto* one : Companions()) {
            double hp = one->thisPetInfo ? one->thisPetInfo->tempPetHp : 0;
            if (hp < 1 || one->petBehaviourEvent == State::Dying) continue;
            if (one->OriginalName == "FireSerpent" && one->pet->AnimationName() == "Skill")
                continue;  // it is under the ground, so nobody can attack it
            Vec3 at = one->node->Position();
            all.push_back(
                {Combatant::Companion, one->node, one->node, at, hp, one->side, BattleField::IsOnScreen(at.x)});
        }
    };
    return true;
}();

void Pet_ControlEvent::OnEnabled() {
    if (!Companions().Contains(this)) Companions().Add(this);
}
void Pet_ControlEvent::OnDisabled() { Companions().Remove(this); }

// --- Set-up

int Pet_ControlEvent::ViewId() const {
    auto view = node->Get<NetworkView>();
    return view ? view->id : 0;
}
int Pet_ControlEvent::OwnerNumber() const {
    auto view = node->Get<NetworkView>();
    return view ? view->owner : 0;
}

void PetDamage::OnCreated() {
    if (!parentCompanion) parentCompanion = node->Root();
    shot = node->Get<EnemyBullet>();
}

// Called at every touch. It compares the exact class, as `GetInParents` is slower: it also looks for subclasses.
Ref<PetDamage> PetDamage::Of(const Shape& box) {
    for (Ref<Node> at = box.node; at.StillExists(); at = at->Parent())
        for (auto& component : at->Components())
            if (component->info == &classInfo<PetDamage> && component->Alive())
                return static_cast<PetDamage*>(component.get());
    return {};
}

Ref<Pet_ControlEvent> PetDamage::Companion() {
    if (cachedParent != parentCompanion) {
        cachedParent = parentCompanion;
        companion = parentCompanion ? parentCompanion->Get<Pet_ControlEvent>() : Ref<Pet_ControlEvent>();
    }
    return companion;
}

// Companions who fight at close quarters strike with a box, as far ahead as they reach; all others shoot.
static void SetUpAttacks(Pet_ControlEvent& companion) {
    bool skillHelpsSomebody =
        companion.skillBuffIncludePlayer || companion.skillBuffIncludeCompanion || companion.skillBuffIncludeItself;
    if (companion.Near())
        companion.hasSkill2 |= skillHelpsSomebody;  // help comes with a shot
    else
        companion.hasSkill1 |= !companion.disRegardSkill1;
    auto track = companion.pet->node->Get<HitBoxTrack>();
    if (!companion.blade || !track) return;
    companion.blade->SetActive(companion.Near());
    constexpr float halfTarget = .6f;  // half the width of a target
    float figureScale = std::max(companion.pet->node->World().x.Length(), .1f);
    for (auto& window : track->windows) {
        float reach = window.animation == "Skill" ? companion.petSkillDistance : companion.petAttack1Distance;
        window.at.x = (reach - halfTarget) / figureScale;
    }
}

void Pet_ControlEvent::OnCreated() {
    thisPetInfo = node->Get<Pet_Info>();
    isMyCompanion = Here::IsMine(*this);
    if (auto view = node->Get<NetworkView>(); view && !view->data.empty())
        PetRecord::Read(view->data, *this);
    else if (!isMyCompanion)
        PetRecord::ReadTemplateName(*this);
    if (!pet) return;
    ParseEnum(petTypeName, kind);
    SetUpFigure();
    SetUpAttacks(*this);
    constexpr float leastReflectionOfGrann = 10;  // percent
    if (OriginalName == "Grann")
        thisPetInfo->DamageReflection = std::max(thisPetInfo->DamageReflection, leastReflectionOfGrann);
    constexpr float exhaustMarkSeconds = 16;  // the mark says that it stands at the wrong place in the team
    if (IsRangedInFrontRow()) exhaustMarkSecondsLeft = exhaustMarkSeconds;
    ApplyTeamPosition();
    offsetFromPlayer = petDistanceToPlayer;
    speed = petMovementSpeed;
    RememberValuesWithoutBuffs();
}

void Pet_ControlEvent::SetUpFigure() {
    pet->node->name = OriginalName;
    pet->skeleton = petName + "Lobby";  // it looks the same as in the village
    pet->SetData({});
    pet->Initialize();
    notHaveAttack2 = !pet->State() || !pet->State()->data->FindAnimation("Attack2");
    if (useSpineEventSound) EnableMotionSounds(*pet);
}

void Pet_ControlEvent::RememberValuesWithoutBuffs() {
    baseAttackMin = thisPetInfo->petAtkMin;
    baseAttackMax = thisPetInfo->petAtkMax;
    baseDefence = thisPetInfo->petDef;
    basePvpAttackMin = thisPetInfo->m_PVPpetAtkMin;
    basePvpAttackMax = thisPetInfo->m_PVPpetAtkMax;
    withoutBuffs = *this;
}

bool Pet_ControlEvent::IsRangedInFrontRow() const {
    return !isSummon && IsInFrontRow() && (kind == PetKind::Archer || kind == PetKind::Mage);
}

void Pet_ControlEvent::ApplyTeamPosition() {
    if (OriginalName == "Slugoom") attacks[skillAttack - 1].shots = 0;  // its skill fires none
    if (IsRangedInFrontRow()) petAttackSpeedTimeScale *= .8f;
    if (!isSummon && petPositionIndex >= 1 && petPositionIndex <= 4) petDistanceToPlayer = IsInFrontRow() ? 12 : -8;
    if (!isMyCompanion) return;
    auto& team = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray;
    bool isInTeam = petEquippedIndex < team.Count();
    petMinusMovementDistance = isInTeam ? team[petEquippedIndex].petItemData->petMinusMovementDistance : 0;
}

void Pet_ControlEvent::InstantiatePetData(float distanceToPlayer, float offsetToPlayer, float movementDistance,
                                          float minusMovementDistance, float attack1Distance, float attack2Distance,
                                          float skillDistance, float absorbDuration) {
    petDistanceToPlayer = distanceToPlayer;
    offsetFromPlayer = offsetToPlayer;
    petMovementDistance = movementDistance;
    petMinusMovementDistance = minusMovementDistance;
    petAttack1Distance = attack1Distance;
    petAttack2Distance = attack2Distance;
    petSkillDistance = skillDistance;
    PetAdditionalAbsorbDamageToPlayerDuration = absorbDuration;
}

void Pet_ControlEvent::OnFirstFrame() {
    attackSpotOffset = {Chance::RandomFloat(), Chance::RandomFloat(-.5f, .5f), 0};
    randomCooldownFromStart = float(Chance::RandomInt(1, 7));
    randomSpeedRate = Random(0.f, 1.f);
    randomSpeed = .1f + .3f * randomSpeedRate;
    constexpr bool isBarShown = true;
    ChangeForegroundHp(thisPetInfo->Left(), isBarShown);
}

// --- Whether it can act

bool Pet_ControlEvent::CheckUpdates() {
    if (!isMyCompanion || !pet || isFreeze || isStun || petBehaviourEvent == State::Dying) return false;
    if (!player) {  // it follows this player's character as soon as there is one
        auto ownCharacter = PlayerControllerParent::GetController();
        if (!ownCharacter) return false;
        Follow(*ownCharacter);
    }
    auto& stage = GeneratorParent::forestGenerator;
    if (stage && (stage->IsTimeStopped() || HandTutorialScreen::WaitsForTapInScene())) return false;
    if (stage && !stage->entranceComplete && Mode::Now().startsWithCountdown) return false;
    auto& buttons = player->controllerScreen;
    bool heldBySkill = pet->timeScale == 0 && buttons && buttons->isUseSkill;
    return !heldBySkill && player->Hp() >= 1 && thisPetInfo->tempPetHp >= 1;
}

// --- Each frame

static void Show(const Ref<Node>& mark, bool on) {
    if (mark && mark->IsActiveIgnoringParents() != on) mark->SetActive(on);
}

void Pet_ControlEvent::OnFrame() {
    if (exhaustMarkSecondsLeft > 0) {
        exhaustMarkSecondsLeft -= Time::delta;
        Show(exhaustMark, exhaustMarkSecondsLeft > 0);
    }
    bool canAct = CheckUpdates();
    if (!canAct) return;
    for (float* timer : {&tempSkillCooldown, &randomCooldownFromStart})
        if (*timer > 0) *timer -= Time::delta;
    if (isSummon) {
        summonTime -= Time::delta;
        if (summonTime <= 0) return Leave(exitMotion);
    }
    statModifiers.Run(*this, Time::delta);
    UpdateSpeed();
    VaryRandomSpeed();
    UpdateQuestionMark();
    if (!PauseForCutScene()) UpdateReturnTimer();
}

// While the player runs on, the companion gives up its target and runs after him.
void Pet_ControlEvent::UpdateSpeed() {
    bool stays = player->isBattling || (player->isStanding && IsOnScreen());
    bool playerRunsOn = !stays && !player->isStanding;
    speed = stays ? petMovementSpeed : FollowSpeed();
    if (stays) isPlayerMoveAndNoBt = false;
    if (playerRunsOn) {
        isPlayerMoveAndNoBt = true;
        targetEnemy = {};
    }
}

// So that companions don't run in step.
void Pet_ControlEvent::VaryRandomSpeed() {
    speedTimer += Time::delta;
    if (speedTimer < .2f) return;
    speedTimer = 0;
    randomSpeedRate = std::clamp(randomSpeedRate + (Random(0, 1) ? .02f : -.02f), 0.f, 1.f);
    randomSpeed = .1f + .3f * randomSpeedRate;
}

// Shows a question mark if the player fights and the companion has no target for a while.
void Pet_ControlEvent::UpdateQuestionMark() {
    constexpr float patience = 2.5f;
    bool hasNothingToDo = player->isBattling && player->isStanding && !targetEnemy && ShowsQuestionMark();
    questionTimer = hasNothingToDo ? questionTimer + Time::delta : 0;
    bool isPuzzled = questionTimer >= patience;
    Show(questionMark, isPuzzled);
    if (isPuzzled) {
        exhaustMarkSecondsLeft = 0;
        Show(exhaustMark, false);
    }
}

// Stops the companion while another companion's cut scene fills the screen, and lets it go on afterwards. Returns
// whether it stands still.
bool Pet_ControlEvent::PauseForCutScene() {
    auto& stage = GeneratorParent::forestGenerator;
    if (!Here::IsSolo() || !stage || !stage->petCutSceneCanvas) return false;
    bool isSceneShown = stage->petCutSceneCanvas->ChildCount() > 0;
    bool isPaused = isSceneShown && stage->petCutSceneCanvas->Child(0)->name != OriginalName;
    if (isPaused)
        pet->timeScale = 0;
    else if (pet->timeScale == 0)
        pet->timeScale = 1;
    return isPaused;
}

// A second after the player has turned, or a moment after he has stopped, it goes back to its place.
void Pet_ControlEvent::UpdateReturnTimer() {
    float x = leader->Position().x;
    if (playerFacedRight != PlayerFacesRight()) {
        playerFacedRight = PlayerFacesRight();
        timeForBackToPosition = 1;
        isBackToPositionDone = false;
    } else if (lastPlayerX != x) {
        lastPlayerX = x;
        timeForBackToPosition = .3f;
        isBackToPositionDone = false;
    } else if (!isBackToPositionDone) {
        timeForBackToPosition -= Time::delta;
        if (timeForBackToPosition > 0) return;
        isBackToPosition = isBackToPositionDone = true;
        timeForBackToPosition = 0;
    }
}

// --- Each step

void Pet_ControlEvent::OnFixedStep() {
    bool canAct = CheckUpdates();
    if (!canAct) return IdleAfterMotion();
    if (!PauseForCutScene()) FollowPlayer();
}

// For a companion that can't act, or that another player's game moves.
void Pet_ControlEvent::IdleAfterMotion() {
    if (!pet || pet->timeScale == 0 || petBehaviourEvent == State::Dying) return;
    // A frozen companion must not go on running. Only its owner's game sees to that: copies play what that game sends.
    bool runsOn = isMyCompanion && !pet->IsPlaying("Idle");
    bool mustEnd = !pet->loop || runsOn;
    if (mustEnd && !pet->IsPlaying("Dying") && pet->Ended()) PetAnim("Idle", looped);
}

bool Pet_ControlEvent::RoamsNearPlayer() const { return Mode::Now().walksOnTwoAxes; }

void Pet_ControlEvent::FollowPlayer() {
    constexpr float farthest = 19.5f, secondsUntilReturn = 1.5f;
    bool roams = RoamsNearPlayer();
    bool isTooFar = !roams && std::abs(node->Position().x - leader->Position().x) > farthest;
    tooFarFromPlayerSeconds = isTooFar ? tooFarFromPlayerSeconds + Time::fixedStepSeconds : 0;
    if (tooFarFromPlayerSeconds > secondsUntilReturn) {
        if (petBehaviourEvent == State::Attack) FinishAction();
        return ReturnToPosition();
    }
    if (petBehaviourEvent == State::Attack) MoveDuringAttack();
    if (petBehaviourEvent != State::Clear) return;  // it attacks, flinches or dies
    isTreantWillMove = false;
    CountDownRest();
    bool playerRunsOn = isPlayerMoveAndNoBt;
    if (playerRunsOn) return roams ? RunAlongsidePlayer() : ReturnToPosition();
    EnemyChecking();  // chooses a target, or uses a skill that helps the player
    bool hasBegunSkill = petBehaviourEvent != State::Clear;
    if (!hasBegunSkill) FightOrRest();
}

void Pet_ControlEvent::MoveDuringAttack() {
    if (kind == PetKind::SupportBuff) FaceToDestination(leader->Position().x);
    if (isTreantWillMove) MoveTreant();
}

// Without a target it returns to its player, and rests or walks about there.
void Pet_ControlEvent::FightOrRest() {
    bool pacesInsteadOfFighting = isFindingRangeToAttack;
    if (pacesInsteadOfFighting) return PaceBesidePlayer();
    isPacing = false;
    bool helpsPlayer = kind == PetKind::SupportBuff;
    if (helpsPlayer && targetEnemy) return;  // it is on its way to its player
    if (const Combatant* target = helpsPlayer ? nullptr : Target()) {
        isBackToPosition = false;
        if (randomAttack == 0) randomAttack = ChooseAttackNumber();
        return ChaseEnemy(*target);
    }
    bool isOnItsWayBack = isBackToPosition;
    if (IsOnScreen() && !isOnItsWayBack) return RestOrWander();
    if (RoamsNearPlayer())
        ReturnNearPlayer();
    else
        ReturnToPosition();
}

void Pet_ControlEvent::CountDownRest() {
    if (remainingRestSeconds <= 0) return;
    remainingRestSeconds -= Time::fixedStepSeconds;
    if (remainingRestSeconds > 0) return;
    StopWandering();
    targetEnemy = {};  // it looks for a new one
    randomAttack = 0;
}

// --- Motions and sounds

void Pet_ControlEvent::PetAnim(std::string_view motion, bool loop, float timeScale) {
    pet->loop = loop;
    pet->SetAnimationName("");  // so that it also starts again
    pet->SetAnimationName(motion);
    pet->timeScale = timeScale;
    if (isMyCompanion) Here::SendCall(*this, "PetAnim", {loop, motion, ViewId()});
}
void Pet_ControlEvent::Loop(std::string_view motion, float timeScale) {
    if (!pet->IsPlaying(motion)) PetAnim(motion, looped, timeScale);
}

// Tries the sound's name with and without '_'. If the bundles have no such sound, one is generated from the name.
void Pet_ControlEvent::PlaySFX(const std::string& sound, const std::string& otherSound) {
    if (useSpineEventSound) return;
    std::string name = OriginalName + sound;
    for (auto& one : {name, OriginalName + "_" + sound, OriginalName + otherSound, OriginalName + "_" + otherSound})
        if (MemoryPool_Sound::FindInBundles(one)) {
            name = one;
            break;
        }
    MemoryPool_Sound::Instance()->NewItem(name);
    Here::SendCall(*this, "PetPlaySFX", {name});
}
