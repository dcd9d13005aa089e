// What only the rooms of boss raids and of the battle tower need. They are joined like those of any stage.
#pragma once
#include "engine/core/Shared.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/ui/Connecting.h"

struct PetItem;

class PhotonnetworkingManager_BossRaid : public Component, public RoomEventReceiver {
public:
    // Nothing in the game calls these two.
    void Connect();
    void BR_PetSummon(Shared<PetItem> petItem, int index);

    void OnCreated() override;
    void OnLobbyJoined() override;
    void OnJoinedRoom() override;
    void OnJoinFailed(int code, const std::string& message) override;

private:
    Task UseObjectPool();
    Task RequestRaidState();
    void ReadRaidState(const JSONNode& answer);
    bool hasRaidState = false;        // the server has answered whether the raid still goes on
    std::optional<Connecting> joins;  // shows "Connecting" until the room is joined
};
