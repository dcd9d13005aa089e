#include "game/battle/player/PlayerController.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/world/Mover.h"
#include "engine/world/Shape.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/FollowLayer.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/core/figure/Outfit.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"

using namespace GameInformation;
using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;
using Look = UGUIjoystick::EDirection;

FIELDS(PlayerController, PhotonControl, auraAnimation, titleCostumeAnimation)

// --- The list of all players' characters

static auto& Players() {
    static auto& all = *new List<PlayerController*>;
    return all;
}
const List<PlayerController*>& PlayerController::All() { return Players(); }
Ref<PlayerController> PlayerController::playerController() { return own; }

// Another player's character is not on the field while that player's game sends nothing, or while it waits in the pool
// of unused objects.
bool PlayerController::IsOnField() const { return IsMine() || (node->Active() && node->Tag() == "Player"); }

bool PlayerController::IsMine() const { return !parentPhotonView || parentPhotonView->IsMine(); }
bool PlayerController::IsGrounded() const { return Mode::Now().walksOnTwoAxes || controller->grounded; }

// --- Creation and removal

void PlayerController::OnCreated() {
    Players().Add(this);
    RegisterFighter();
    parent = node->Parent();
    parentPhotonView = parent->Get<NetworkView>();
    player = node->Get<SkeletonAnimation>();
    controller = parent->Get<Mover>();
    if (auto sword = node->GetInChildren<MultiPlayerInfo>(true)) NormalAttackObj = sword->node;
    for (auto& box : node->GetAllInChildren<MultiPlayerInfo>(true)) box->player = node;
    if (IsMine()) own = this;
    auto kind = Mode::Now().autoPlay;
    autoPlay = kind ? kind() : AutoPlay::New<AutoPlay>();
}

void PlayerController::OnFirstFrame() {
    // The character begins idle, unless its owner's game has already sent that it is dead.
    if (!player->IsPlaying("[Battle] Dying")) SkeletonChange("[Battle] Idle1", looped);
    if (!IsMine()) return SetEnabled(false);
    constexpr int inFront = 20;  // of all other fighters, so that the player always sees his own character
    player->order = inFront;
    playerHp = CurHp;
    if (auto stage = GeneratorParent::forestGenerator; stage && stage->panelController)
        controllerScreen = stage->panelController->Get<ControllerScreen>();
    ChangeArmor(CharacterPlayer);
    if (playerIcon) playerIcon->SetActive(!Here::IsSolo());  // marks the own character among the others
    ChangeFlipX(true);
    m_pCameraManager = node->Add<PlayerController_CameraManager>();
    m_pCameraManager->Init(*this);
    if (auto camera = Camera::Main(); camera && !cameraParent) cameraParent = camera->node->Parent();
    ResumeAfterReconnect();
    if (auto body = node->Get<PlayerControlEvent>(); body && controllerScreen) body->ResumeDying();
}

// Attaches the character to the tile below it. Usually that happens when it walks into another tile's area, but in some
// fields walls keep it on one tile.
static void AttachToTileBelow(PlayerController& who) {
    auto ground = ScrollingScript::Instance();
    if (!ground) return;
    float x = who.parent->Position().x, tileWidth = ground->value;
    for (int i = 0; i < ground->layer.FirstLayer.Count(); i++) {
        Node& tile = *ground->layer.FirstLayer[i];
        if (std::abs(tile.Position().x - x) > tileWidth / 2) continue;
        who.LayerName = tile.name;
        return FollowLayerManager::SetPlayerLayer(who.parent, i);
    }
}

// After a lost connection the character comes back where it stood.
void PlayerController::ResumeAfterReconnect() {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage || PartyLink::partyState == PartyState::NONE || !stage->kept) return;
    if (SceneName != "CooperativeForest") {
        parent->SetPosition(stage->kept->place);
        AttachToTileBelow(*this);
        if (cameraParent) cameraParent->SetPosition({stage->kept->place.x, cameraParent->Position().y, 0});
    }
    PartyLink::notReachable = false;  // the party sees the character again
}

void PlayerController::ChangeArmor(int) { Outfit::Own().Wear(player); }

void PlayerController::OnDestroyed() {
    PhotonControl::OnDestroyed();
    Players().Remove(this);
    if (own == this) own = {};
}

// --- Each frame

void PlayerController::OnFrame() {
    constexpr float battlingSeconds = 3;  // after the last hit
    if (isBattling) {
        onBattleTimer += Time::delta;
        if (onBattleTimer >= battlingSeconds) isBattling = false;
    }
    if (groundAttactResetTimer > 0)
        groundAttactResetTimer = std::max(groundAttactResetTimer - Time::delta, 0.f);
    else
        groundAttackCount = 1;
    onStandingTimer += Time::delta;
    CountDownStun();
    CountDownBuffs();
}

void PlayerController::CountDownStun() {
    auto body = PlayerControlEvent::playerControlEvent();
    if (!body || !body->isStun) return;
    body->stunDuration -= Time::delta;
    if (body->stunDuration < 0) body->EndStun();
}

// What companions have given the character: better stats, and a shield that takes a share of the damage.
void PlayerController::CountDownBuffs() {
    if (CurHp < 1) {
        statModifiers.End(*this);
        absorbSeconds = 0;
    }
    statModifiers.Run(*this, Time::delta);
    if (absorbSeconds > 0) absorbSeconds -= ShieldDrainRate() * Time::delta;
    if (absorbSeconds <= 0) {
        absorbedDamageShare = 0;
        absorbDamageCompanion = {};
    }
}

// --- Each step

void PlayerController::OnFixedStep() {
    auto body = PlayerControlEvent::playerControlEvent();
    auto stage = GeneratorParent::forestGenerator;
    if (!IsMine() || !body || !stage || !controllerScreen) return;
    if (!PlayerAction::Any()) ReturnToIdle();
    if (body->isStun || IsActionBlocked(*stage)) return;
    const bool canJump = !Mode::Now().walksOnTwoAxes;
    if (body->isFreeze) return FallWhileFrozen(canJump);
    StandIdleIfWon();

    const ControllerScreen& buttons = *controllerScreen;
    const bool isHeldBySkill = buttons.IsHeldBySkill();
    const bool hangsInAir = isHeldBySkill || buttons.isAerialAttack || !buttons.isReadyToLand;
    if (canJump && !hangsInAir) MoveAndFall();
    UpdateIsStanding();
    m_pCameraManager->Run(*this);
    if (stage->entranceComplete && !isHeldBySkill && !buttons.isDying) UpdateAction();
    if (buttons.isShockwaveUse) DashToEnemy();  // a skill draws it there
    if (canJump)
        KeepInsideField();
    else
        MatchDepthToHeight();
}

void PlayerController::FallWhileFrozen(bool canFall) {
    if (canFall) MoveAndFall();
    const bool hasLandedFromJump = IsGrounded() && player->AnimationName().starts_with("[Battle] Jump");
    if (hasLandedFromJump) PlayIdle();  // else it would go on spinning
}

// Frees the character once no action holds it any more, also if the action was interrupted.
void PlayerController::ReturnToIdle() {
    if (controllerScreen->isDying) return;
    Behaviour& doing = PlayerControlEvent::playerBehaviourEvent;
    if (doing == Behaviour::Attack || doing == Behaviour::Hit) doing = Behaviour::Idle;
    isPressJump = isDown = false;
    controllerScreen->ResetActions();
}

void PlayerController::UpdateIsStanding() {
    Vec3 at = parent->LocalPosition();
    bool climbs = Mode::Now().walksOnTwoAxes && std::abs(lastPosition.y - at.y) >= 1;
    if (std::abs(lastPosition.x - at.x) >= 1 || climbs) {
        onStandingTimer = 0;
        isStanding = false;
        lastPosition = {at.x, at.y};
    } else {
        isStanding = onStandingTimer >= .3f;
    }
}

void PlayerController::KeepInsideField() {
    Vec3 at = parent->Position();
    auto [leftEnd, rightEnd] = Mode::Now().field;
    float x = std::clamp(at.x, leftEnd, rightEnd);
    if (x != at.x) parent->SetPosition({x, at.y, at.z});
}

bool PlayerController::IsActionBlocked(const ForestGenerator& stage) {
    if (stage.IsWaitingToStart() || stage.IsTimeStopped() || isDown) return true;
    if (stage.petCutSceneCanvas && stage.petCutSceneCanvas->ChildCount() > 0) return true;
    return false;
}

void PlayerController::UpdateAction() {
    Behaviour& doing = PlayerControlEvent::playerBehaviourEvent;
    if (doing == Behaviour::Hit) return;
    auto stick = UGUIjoystick::Get();
    const bool isStickMoved = !isAutoPlay() && stick && stick->eDirection() != Look::None;
    // The stick can end only the last part of a skill: before that, `OnFixedStep` does not call this function.
    const bool endsSkill = isStickMoved && controllerScreen->isUseSkill;
    if (endsSkill) {
        controllerScreen->ResetActions();
        doing = Behaviour::Idle;
    }
    const Mode& mode = Mode::Now();
    const bool hasWon = doing == Behaviour::Clear, isAttacking = doing == Behaviour::Attack;
    const bool movesByItself = hasWon || (mode.walks && isAutoPlay());
    if (movesByItself) return autoPlay->Step(*this, isAttacking);
    if (isAttacking) return;
    if (!mode.walks)
        HoldPosition();
    else if (mode.walksOnTwoAxes)
        MoveByJoystickOnTwoAxes();
    else
        MoveByJoystick();
}

// Returns 1 for right, -1 for left, 0 for neither.
static int DirectionX(const UGUIjoystick& stick) {
    if (stick.Look(Look::Left)) return -1;
    return stick.Look(Look::Right) ? 1 : 0;
}

void PlayerController::MoveByJoystick() {
    auto stick = UGUIjoystick::Get();
    if (!stick) return;
    const int directionX = DirectionX(*stick);
    if (directionX != 0) ChangeFlipX(directionX > 0);
    const bool isAboutToJump = isPressJump;
    if (!isAboutToJump) RunStandOrFall(directionX, stick->Look(Look::Down));
    const bool isInFirstJump = !IsGrounded() && totalJump == 1;
    if (stick->Look(Look::Up))
        Jump();
    else if (isInFirstJump)
        isJump = true;  // the stick was let go, so pushing it up again starts a second jump in the air
}

void PlayerController::RunStandOrFall(int directionX, bool isStickDown) {
    constexpr std::string_view jump = "[Battle] Jump";  // the motions of both jumps begin so
    if (directionX != 0)
        Run(directionX);
    else if (isStickDown)
        DownPress();  // falls faster
    else if (IsGrounded())
        PlayIdle();
    else if (player->AnimationName().find(jump) == std::string::npos)
        Play(jump, once);
}

void PlayerController::Run(int directionX) {
    bool jumps = !IsGrounded() || UGUIjoystick::Get()->Look(Look::Up);
    if (jumps)
        AllowSpecialComboBriefly();
    else
        PlayRun();
    bool isWayFree = directionX > 0 ? isPlayerCanMoveRight : isPlayerCanMoveLeft;
    if (isWayFree) MoveSideways(float(directionX) * RunSpeed());
}

void PlayerController::AllowSpecialComboBriefly() {
    constexpr float windowSeconds = .4f;
    if (controllerScreen->isCanAttackSpecialCombo) return;
    controllerScreen->isCanAttackSpecialCombo = true;
    controllerScreen->StartTask(controllerScreen->SpecialCombo(windowSeconds));
}

float PlayerController::RunSpeed() const { return PlayerMovementSpeed * 10; }
void PlayerController::MoveSideways(float speed) {
    if (Mode::Now().walks) movement = {speed, 0, 0};
}
void PlayerController::DownPress() {
    constexpr float fastFall = 150;
    if (IsGrounded())
        PlayIdle();
    else
        gravity = fastFall;
}

// --- Jumps and falls

constexpr float usualGravity = 10;

void PlayerController::Jump() {
    const bool isAboutToJump = isPressJump, canJumpAgain = isJump;
    if (IsGrounded() && !isAboutToJump) return JumpFromGround();
    if (!IsGrounded() && canJumpAgain) JumpInAir();
}

void PlayerController::JumpFromGround() {
    constexpr float upSpeed = 125;
    isPressJump = true;
    Play("[Battle] Jump", once);
    totalJump = 1;
    isJump = false;  // the second jump is possible once the player has let go of the stick
    SendJump();
    controllerScreen->isUseSpecialCombo = false;
    StartTask(Rise(delayJump, upSpeed));
}

void PlayerController::JumpInAir() {
    totalJump = 2;
    gravity = usualGravity;
    isJump = false;
    SendJump();
    Play("[Battle] Jumpx2", looped);
    StartTask(Rise());
}

void PlayerController::SendJump() {
    constexpr bool isAboutToJump = false;  // others see it rise at once
    bool isSecondJump = totalJump == 2;
    Here::SendCall(*this, "IsJumping",
                   {isAboutToJump, int(totalJump), isSecondJump, CharacterPlayer, parentPhotonView->id});
}

Task PlayerController::Rise(float delay, float upSpeed) {
    PlayerAction busyMeanwhile;
    co_await Seconds(delay);
    MemoryPool_Sound::Instance()->NewItem(std::to_string(CharacterPlayer) + "_Jump");
    isPressJump = false;
    if (PlayerControlEvent::playerBehaviourEvent == Behaviour::Hit) co_return;
    constexpr float jumpSpeed = 19;
    velocity = {controller->velocity.x, jumpSpeed, controller->velocity.z};
    movement = {0, upSpeed, 0};
}

// One step of a run, a jump or a fall.
void PlayerController::CheckIfPlayerIsGrounded() {
    constexpr float step = .02f;
    movement = Vec3{movement.x, movement.y + velocity.y + World::gravity.y, movement.z} * step;
    controller->Move(movement);
    const Vec3 at = parent->LocalPosition();
    const bool hasFallenThroughGround = at.y < -.2f;
    if (hasFallenThroughGround) {
        gravity = usualGravity;
        velocity = {};
        movement.y = -step;
        parent->SetLocalPosition({at.x, 0, at.z});
    }
    if (controller->grounded) return Land();
    constexpr float gravityAtTop = 2, moreInEachStep = 2, leastChange = .3f;
    const bool isFalling = movement.y < -.1f;  // then faster and faster
    if (!controllerScreen->isUseSpecialCombo) gravity = isFalling ? gravity + moreInEachStep : gravityAtTop;
    velocity.y -= gravity * step + leastChange;
}

void PlayerController::Land() {
    const bool isAboutToJump = isPressJump;
    if (!isAboutToJump) {
        totalJump = 0;
        controllerScreen->isUseSpecialCombo = false;
    }
    gravity = usualGravity;
    airAttackCount = 1;
    velocity = {};
    controllerScreen->AirAttackPlaying = false;
}

// --- Direction and motions

void PlayerController::ChangeFlipX(bool flipX) {
    player->flipX = flipX;
    ChangeLookAtByFlipX(flipX);
}
void PlayerController::ChangeLookAtByFlipX(bool flipX) {
    if (playerIcon) playerIcon->SetLocalRotation({0, flipX ? 0.f : 180.f, 0});
}

void PlayerController::SkeletonChange(std::string_view animationName, bool looping, float timeScale, float mix) {
    auto* state = player->State();
    if (!state) return;
    state->timeScale = timeScale;
    state->Set(0, animationName, looping, mix);
}
void PlayerController::Play(std::string_view animation, bool looping, float timeScale) {
    if (player->AnimationName() != animation) SkeletonChange(animation, looping, timeScale);
}
void PlayerController::PlayRun() { Play("[Battle] Running", looped, PlayerMovementSpeedTimescale); }

void PlayerController::EndAnimation() {
    if (Mode::Now().characterIdlesWhenWon && monsterNeedTokill < 1) PlayIdle();
}
