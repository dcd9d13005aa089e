// Shares a player's companion in the village: in the other players' games it walks to the place that its owner's game
// sends.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/Game.h"

class PhotonNetworkPetLobbyController : public Component, public NetworkedComponent {
public:
    Vec3 realPosition;
    float movementspeed = 0;
    Ref<SkeletonAnimation> m_skeleton;
    bool isRealPositionPassed = false;

    void PetMovementspeed(float speed) { movementspeed = speed; }
    void PetPlaySFX(std::string audioName);
    void PetShowBullet(std::string attackAnim, float totNumAttack, std::vector<float> frameAtk, int viewId);

    void OnCreated() override;
    void OnInstantiated(NetworkView& view) override;
    void WriteStream(Values& values) override;
    void ReadStream(StreamReader& reader) override;
    void OnFixedStep() override;

private:
    bool FollowsOwner() const;  // whether its owner is another player, who is still connected
    float secondsWithoutOwner = 0;
    Ref<NetworkView> view;
};
