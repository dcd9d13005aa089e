// Keeps a party's game in its room while a stage is played: joins it, joins again after a loss, and goes on where it
// was. Who plays alone has no room.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/ui/Connecting.h"

class PhotonNetworkingManager_Forest : public Component, public RoomEvents {
public:
    void OnJoinedRoom() override;
    void OnLeftRoom() override { isOver = wasInRoom; }
    void OnDisconnected() override;
    void OnMasterChanged(const RoomPlayer& master) override;

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;

private:
    Task CheckPlayer();  // once the character stands there
    void RemoveFallenMonsters();
    void ContinueWaves();
    void ShowConnectionLost(bool lost);
    double waitingForRoomSince = 0;  // for the room, on the real clock
    bool hasOfferedToLeave = false;  // whether to go home meanwhile
    std::optional<Connecting> reconnectOverlay;
    double nextReconnectTime = 0;  // on the real clock
    bool wasDisconnected = false, wasInRoom = false;
    bool isOver = false;  // this player has left by himself: the scene only waits for the next one
};
