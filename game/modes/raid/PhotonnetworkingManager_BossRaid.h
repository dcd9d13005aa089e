// What the raid's and the tower's rooms have of their own. Joining them goes as for any stage.
#pragma once
#include "engine/core/Shared.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/ui/Connecting.h"

struct PetItem;

class PhotonnetworkingManager_BossRaid : public Component, public RoomEvents {
public:
    void Connect();                                         // where a scene asks for it
    void BR_PetSummon(Shared<PetItem> petItem, int index);  // likewise

    void OnCreated() override;
    void OnLobbyJoined() override;
    void OnJoinedRoom() override;
    void OnJoinFailed(int code, const std::string& message) override;

private:
    Task UseObjectPool();
    Task RequestRaidState();
    void ReadRaidState(const JSONNode& answer);
    bool hasRaidState = false;        // whether it goes on
    std::optional<Connecting> joins;  // until there is a room
};
