// Puts the own character into a scene, seen by all in the room, with whoever comes along.
#pragma once
#include <optional>

#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class ForestGenerator;
struct PetStoreData;

class PlayerSpawner_Photon : public Component, public RoomEvents {
public:
    static inline std::vector<std::function<void(Ref<Node> character)>> onCharacterSpawned;  // companions, chat, panels

    static inline Vec3 templeSpawnPosition;  // who falls in the temple rises here

    void OnJoinedRoom() override;
    void OnDisconnected() override;  // where one stands is kept, and what one leads in a party's stage
    void SpawnMultiplayer();         // in the village and the mine
    static void SpawnPet();          // companions of a party's stage, and monsters that were kept
    void OnCreated() override { RoomClient::Game().AddReceiver(this, this); }
    void OnFirstFrame() override;

private:
    Task SpawnOutsideStage();
    Task SpawnInStage();
    static void Return(ForestGenerator& stage, const PetStoreData& companion);
    bool stands = false;
    struct SavedPosition {
        float x;
        bool flipX;
    };
    std::optional<SavedPosition> stood;  // in the village or the mine, as the line broke
};
