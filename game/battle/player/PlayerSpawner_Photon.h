// Puts the own character into a scene, seen by all in the room.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class PlayerSpawner_Photon : public Component, public RoomEvents {
public:
    static inline std::vector<std::function<void(Ref<Node> character)>> onSpawned;  // companions, chat, panels

    void OnJoinedRoom() override { SpawnMultiplayer(); }
    void SpawnMultiplayer();  // in the village and the mine
    void OnCreated() override { RoomClient::Game().AddReceiver(this, this); }
    void OnFirstFrame() override;

private:
    Task SpawnInStage();
};
