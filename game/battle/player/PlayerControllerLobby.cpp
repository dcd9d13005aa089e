#include "game/battle/player/PlayerControllerLobby.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/world/Mover.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"

using namespace GameInformation;
using Look = UGUIjoystick::EDirection;

FIELDS(PlayerControllerLobby, Component, player, controller, petFollowGround, petFollowMidAir)

constexpr int track = 0;  // of the figure's motions

void PlayerControllerLobby::SettingCameraMinMaxValue() {
    if (Character_Location == "Lobby") {
        Max_X = 22;
        Min_X = 4.5f;
        Char_Max_X = 34.175f;
        Char_Min_X = -10;
    }
    if (Character_Location == "Mine" || Character_Location == "Jungle") {
        Max_X = 63.4f;
        Min_X = -10.87f;
        Char_Max_X = 74.4f;
        Char_Min_X = -13.33f;
    }
}

void PlayerControllerLobby::OnFirstFrame() {
    parent = node->Parent();
    SettingCameraMinMaxValue();
}

void PlayerControllerLobby::FollowWithCamera() {
    Ref<Camera> camera = Camera::Main();
    if (!camera) return;
    constexpr float step = .09f;
    Vec3 at = camera->node->Position();
    at.x = MoveTowards(at.x, std::clamp(parent->LocalPosition().x, Min_X, Max_X), step);
    camera->node->SetPosition(at);
}

void PlayerControllerLobby::OnFixedStep() {
    FollowWithCamera();
    constexpr float pullToGround = 9.8f;
    fall = controller->grounded ? 0 : fall - 9.81f * Time::fixedStepSeconds - .3f;
    controller->Move((movement + Vec3{0, fall - pullToGround, 0}) * Time::fixedStepSeconds);
    movement = {};  // `Walk` sets it for the next step
    if (SceneName == "Mine" && moveInMine) return moveInMine(*this);
    if (Walk("[Normal] Walking")) return;
    auto stick = UGUIjoystick::Get();
    bool isPushedUpOrDown = stick && (stick->Look(Look::Up) || stick->Look(Look::Down));
    if (isPushedUpOrDown)
        PlayerAnim("[Normal] Idle1");
    else
        PlayerIdleAnim();
}

bool PlayerControllerLobby::Walk(const std::string& walking) {
    auto stick = UGUIjoystick::Get();
    if (!stick) return false;
    float x = parent->LocalPosition().x;
    int directionX = 0;
    if (stick->Look(Look::Right)) {
        player->flipX = true;
        if (x < Char_Max_X) directionX = 1;
    }
    if (stick->Look(Look::Left)) {
        player->flipX = false;
        if (x > Char_Min_X) directionX = -1;
    }
    if (directionX == 0) return false;
    PlayerAnim(walking);
    movement = {float(directionX) * playerMoveSpeedInLobby, 0, 0};
    return true;
}

void PlayerControllerLobby::PlayerAnim(std::string_view anim, float timeScale) {
    Duration = noIdleMotion;
    if (player->AnimationName() == anim) return;
    constexpr bool looped = true;
    constexpr float mixSeconds = 0;
    player->State()->timeScale = timeScale;
    player->State()->Set(track, anim, looped, mixSeconds);
}

// Plays a random idle motion whenever the one before has ended.
void PlayerControllerLobby::PlayerIdleAnim() {
    Duration += Time::fixedStepSeconds;
    bool goesOn = Duration >= 0 && Duration < nowAnimDuration;
    if (!goesOn) PlayOnce("[Normal] Idle" + std::to_string(Random(1, 5)));
}
void PlayerControllerLobby::PlayOnce(const std::string& anim) {
    Duration = 0;
    nowAnimDuration = player->Duration(anim);
    constexpr bool looped = false;
    constexpr float mixSeconds = .2f;
    player->State()->timeScale = 1;
    player->State()->Set(track, anim, looped, mixSeconds);
}
