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

constexpr const char *idle = "[Battle] Idle1", *runs = "[Battle] Running";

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
    if (!player->IsPlaying("[Battle] Dying")) SkeletonChange(idle, true, 1);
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
    float x = who.parent->Position().x;
    for (int i = 0; ground && i < ground->layer.FirstLayer.Count(); i++) {
        Node& tile = *ground->layer.FirstLayer[i];
        if (std::abs(tile.Position().x - x) > ground->value / 2) continue;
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
    PartyLink::notReachable = false;
}

void PlayerController::ChangeArmor(int) { Outfit::Own().Wear(player); }

void PlayerController::OnDestroyed() {
    PhotonControl::OnDestroyed();
    Players().Remove(this);
    if (own == this) own = {};
}

// --- Each frame

void PlayerController::OnFrame() {
    auto body = PlayerControlEvent::playerControlEvent();
    if (isBattling) {
        onBattleTimer += Time::delta;
        if (onBattleTimer >= 3) isBattling = false;
    }
    if (groundAttactResetTimer > 0)
        groundAttactResetTimer = std::max(groundAttactResetTimer - Time::delta, 0.f);
    else
        groundAttackCount = 1;
    onStandingTimer += Time::delta;
    if (body && body->isStun) {
        body->stunDuration -= Time::delta;
        if (body->stunDuration < 0) body->IsStun(false);
    }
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
    bool floor = Mode::Now().walksOnTwoAxes;
    if (body->isFreeze) {
        if (!floor) CheckIfPlayerIsGrounded();
        if (IsGrounded() && player->AnimationName().starts_with("[Battle] Jump"))
            Play(idle, true);  // else it would go on spinning from its jump
        return;
    }
    EndAnimation();
    const ControllerScreen& buttons = *controllerScreen;
    bool free = !buttons.isUseSkill || buttons.isSkillCanAttack;
    if (!floor && !buttons.isAerialAttack && free && buttons.isReadyToLand) CheckIfPlayerIsGrounded();
    isCameraFollowPlayer |= !IsGrounded();
    UpdateIsStanding();
    m_pCameraManager->Run(*this);
    if (stage->entranceComplete && free && !buttons.isDying) UpdateAction();
    if (buttons.isShockwaveUse) DashToEnemy();
    if (floor)
        MatchDepthToHeight();
    else
        KeepInsideField();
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
    } else
        isStanding = onStandingTimer >= .3f;
}

void PlayerController::KeepInsideField() {
    Vec3 at = parent->Position();
    Vec2 field = Mode::Now().field;
    float x = std::clamp(at.x, field.x, field.y);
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
    if (controllerScreen->isUseSkill && !isAutoPlay() && stick && stick->eDirection() != Look::None) {
        // moving the stick ends the last part of a skill; a blow does so, too
        controllerScreen->ResetActions();
        doing = Behaviour::Idle;
    }
    bool attacks = doing == Behaviour::Attack;
    if (!Mode::Now().walks && doing != Behaviour::Clear) {
        if (!attacks) HoldPosition();
    } else if (doing == Behaviour::Clear || isAutoPlay()) {
        autoPlay->Step(*this, attacks);
    } else if (!attacks) {
        if (Mode::Now().walksOnTwoAxes)
            MoveByJoystickOnTwoAxes();
        else
            MoveByJoystick();
    }
}

void PlayerController::MoveByJoystick() {
    auto stick = UGUIjoystick::Get();
    if (!stick) return;
    int way = 0;
    if (stick->Look(Look::Right)) way = 1;
    if (stick->Look(Look::Left)) way = -1;
    if (way != 0) ChangeFlipX(way > 0);
    if (way != 0 && !isPressJump) {
        StartRun(stick->Look(Look::Up));
        if (way > 0 ? isPlayerCanMoveRight : isPlayerCanMoveLeft) Press(float(way) * RunSpeed());
    } else if (stick->Look(Look::Down)) {
        if (!isPressJump) DownPress();
    } else if (!isPressJump) {
        if (IsGrounded())
            Play(idle, true);
        else if (player->AnimationName().find("[Battle] Jump") == std::string::npos)
            Play("[Battle] Jump", false);
    }
    if (stick->Look(Look::Up))
        Jump();
    else if (!IsGrounded() && totalJump == 1)
        isJump = true;  // it may jump once more in the air
}

void PlayerController::StartRun(bool upwards) {
    bool ground = IsGrounded();
    if (!ground || upwards) return AllowSpecialComboBriefly();
    Play(runs, true, PlayerMovementSpeedTimescale);
}

void PlayerController::AllowSpecialComboBriefly() {
    if (controllerScreen->isCanAttackSpecialCombo) return;
    controllerScreen->isCanAttackSpecialCombo = true;
    controllerScreen->StartTask(controllerScreen->SpecialCombo(.4f));
}

float PlayerController::RunSpeed() const { return PlayerMovementSpeed * 10; }
void PlayerController::Press(float speed) {
    if (Mode::Now().walks) movement = {speed, 0, 0};
}
void PlayerController::DownPress() {
    if (IsGrounded())
        Play(idle, true);
    else
        gravity = 150;
}

// --- Jumps and falls

void PlayerController::Jump() {
    constexpr float first = 125;
    if (!IsGrounded()) {
        if (!isJump) return;
        totalJump = 2;
        gravity = 10;
        isJump = false;
        SendJump(true);
        Play("[Battle] Jumpx2", true);
        StartTask(Rise(0, 0));
    } else if (!isPressJump) {
        isPressJump = true;
        Play("[Battle] Jump", false);
        totalJump = 1;
        isJump = false;
        SendJump(false);
        controllerScreen->isUseSpecialCombo = false;
        StartTask(Rise(delayJump, first));
    }
}

void PlayerController::SendJump(bool isSecondJump) {
    Here::SendCall(*this, "IsJumping", {false, int(totalJump), isSecondJump, CharacterPlayer, parentPhotonView->id});
}

Task PlayerController::Rise(float delay, float upSpeed) {
    PlayerAction holds;
    co_await Seconds(delay);
    MemoryPool_Sound::Instance()->NewItem(std::to_string(CharacterPlayer) + "_Jump");
    isPressJump = false;
    if (PlayerControlEvent::playerBehaviourEvent == Behaviour::Hit) co_return;
    velocity = {controller->velocity.x, 19, controller->velocity.z};
    isCameraFollowPlayer = true;
    movement = {0, upSpeed, 0};
}

void PlayerController::CheckIfPlayerIsGrounded() {
    constexpr float step = .02f;
    movement = Vec3{movement.x, movement.y + velocity.y + World::gravity.y, movement.z} * step;
    controller->Move(movement);
    if (Vec3 at = parent->LocalPosition(); at.y < -.2f) {
        gravity = 10;
        velocity = {};
        movement.y = -step;
        parent->SetLocalPosition({at.x, 0, at.z});
    }
    if (controller->grounded) {
        if (!isPressJump) {
            totalJump = 0;
            controllerScreen->isUseSpecialCombo = false;
        }
        gravity = 10;
        airAttackCount = 1;
        velocity = {};
        controllerScreen->AirAttackPlaying = false;
        return;
    }
    if (!controllerScreen->isUseSpecialCombo) gravity = movement.y < -.1f ? gravity + 2 : 2;
    velocity.y -= gravity * step + .3f;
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

void PlayerController::EndAnimation() {
    if (Mode::Now().characterIdlesWhenWon && monsterNeedTokill < 1) Play(idle, true);
}
