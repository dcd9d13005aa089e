// A companion in the village: keeps near its player, rests, and now and then walks to another spot.
#pragma once
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/Game.h"

enum class PetLobbyBehaviourEvent { WalkToPlayer, Flee, Idle, Channeling };

class Pet_LobbyControlEvent : public Component {
public:
    PetLobbyBehaviourEvent petLobbyBehaviourEvent = PetLobbyBehaviourEvent::WalkToPlayer;
    Ref<SkeletonAnimation> pet;
    std::string InitialName = "Gd";                       // how it moves: "Gd" and "Ar" walk, "Md" flies
    float movementSpeed = 0, movementSpeedTimescale = 1;  // units per fixed step; speed factor of the walking motion
    int petItemID = 0;
    Ref<Node> player;
    float addPos = 0;           // distance from the player to the spot it walks to; 0: none chosen
    bool isSkill = false;       // it shows a skill
    bool idleDontMove = false;  // once it has arrived it stays
    int totalIdleAnimCount = 1, addIdleSkillAnimCount = 0;
    List<float> idlePlayTime, skillPlayTime;  // seconds for each motion; 0 or missing: the motion's own length

    void StandBesidePlayer();  // call it once the object is made: otherwise it is seen elsewhere for a moment
    void OnFirstFrame() override;
    void OnFixedStep() override;
    float GetAnimDuration(int index, bool isSkill);

private:
    void PrepareToFollow();
    void BeginRest(float seconds);
    void CountRest();
    void Walk();
    void ChooseSpotToWalkTo();
    bool IsInVillage(float spot) const;  // `spot`: its distance from the player, negative to the left
    List<float> SpotsOfOthers() const;
    struct FreeSpot {
        float distance, spot;
        auto operator<=>(const FreeSpot&) const = default;
    };
    List<FreeSpot> FindFreeSpots() const;  // the nearest ones first
    bool IsOwn() const;                    // another player's companion is moved by his game
    float Spot() const;
    void ChooseIdleMotion();
    void FaceToPlayer(float x);
    void Play(const std::string& motion, bool loop, float timeScale = 1);
    Task WalkToPlayerDelay();
    Task ConvertToIdleAnim(float afterDuration);

    float tempPosPlayer = 0;            // the player's x when the companion last arrived or set out
    bool isReadyToChasePlayer = false;  // it follows the player from the next frame on
    bool afterSkillAnim = false;        // it has just shown a skill
    int leftIdleCount = 0;              // how many idle motions come before the next skill
    // How many seconds it rests before it walks on (0: it does not rest), and how many of them are over.
    float timeForFlee = 0, tempTimeForFlee = 0;
    TaskHandle idleMotionTask, followTask;
};
