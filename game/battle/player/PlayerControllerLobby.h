// The own character outside battle: it walks by the stick, and the camera follows it.
#pragma once
#include "game/core/Game.h"

namespace engine {
class Mover;
}

class PlayerControllerLobby : public Component {
public:
    Ref<SkeletonAnimation> player;
    Ref<Mover> controller;
    Ref<Node> petFollowGround, petFollowMidAir;  // places for companions that follow the character
    float playerMoveSpeedInLobby = 4.8f;

    // Limits of x: the first two for the camera, the others for the character.
    static inline float Max_X = 22, Min_X = 4.5f, Char_Max_X = 34.175f, Char_Min_X = -10;
    static void SettingCameraMinMaxValue();
    // replaces the walk in the mine, see Mining.cpp
    static inline std::function<void(PlayerControllerLobby&)> moveInMine;
    static inline bool g_bStopProceeding = false;  // true while gathering pauses
    // called when the tool hits the ground
    static inline std::function<void(PlayerControllerLobby&, Vec3 at, float speed)> onMined;
    TaskHandle mining;
    Task MiningAnim(bool Jungle);
    void ShowMiningStroke(bool Jungle, float speed);  // sound and effect of the tool on the ground

    void PlayerAnim(std::string_view anim, float timeScale = 1);
    void PlayOnce(const std::string& anim);  // plays the motion once, then the idle motions again
    bool Walk(const std::string& walking);   // moves it by the stick; false if it does not walk
    void OnFirstFrame() override;
    void OnFixedStep() override;

private:
    void FollowWithCamera();
    void PlayerIdleAnim();
    Ref<Node> parent;
    Vec3 movement;
    static constexpr float noIdleMotion = -10;  // value for `Duration`
    float Duration = noIdleMotion;              // seconds since the present idle motion began
    float nowAnimDuration = 0;                  // how long that motion takes
    float fall = 0;
};
