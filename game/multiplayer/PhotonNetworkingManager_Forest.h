// Keeps this game in its stage's room: joins it, joins it again after a lost connection, and then resumes the fight. A
// player who fights alone has no room.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/ui/Connecting.h"

class ForestGenerator;
class PhotonNetworkEnemyController;

class PhotonNetworkingManager_Forest : public Component, public RoomEventReceiver {
public:
    void OnJoinedRoom() override;
    void OnLeftRoom() override { isOver = wasInRoom; }  // otherwise it was a room from before the fight
    void OnDisconnected() override;

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnFixedStep() override;

private:
    Task CheckPlayer();
    void OfferToLeaveWhileWaiting();
    void AskWhetherToLeave();
    void EndWait();
    void LeadIfNowMaster();
    static void FinishDeath(ForestGenerator& stage, PhotonNetworkEnemyController& monster);
    void ShowConnectionLost();
    void HideConnectionLost();
    double waitingForRoomSince = 0;  // when the wait began, on the real clock; 0: does not wait
    bool hasOfferedToLeave = false;  // the question whether to go home was opened
    std::optional<Connecting> reconnectOverlay;
    double nextReconnectTime = 0;  // on the real clock
    bool wasDisconnected = false;  // and the own character has not come back yet
    bool wasInRoom = false;
    bool leads = false;   // this game moves the monsters
    bool isOver = false;  // this player has left on purpose, and the next scene is about to load
};
