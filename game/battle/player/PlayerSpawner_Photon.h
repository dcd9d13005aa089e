// Makes the own character and its companions in a scene, for all players in the room.
#pragma once
#include <optional>

#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class ForestGenerator;
struct PetStoreData;

class PlayerSpawner_Photon : public Component, public RoomEventReceiver {
public:
    // called once the own character stands in the village or the mine
    static inline std::vector<std::function<void(Ref<Node> character)>> onCharacterSpawned;

    static inline Vec3 templeSpawnPosition;  // where the own character started; in the temple it is revived there

    void OnJoinedRoom() override;
    // saves the character's place, and in a party's stage also its companions and the monsters
    void OnDisconnected() override;
    void SpawnMultiplayer();  // makes the character in the village or the mine
    static void SpawnPet();   // makes the companions, or restores them and the monsters after a lost connection
    void OnCreated() override { RoomClient::Game().AddReceiver(this, this); }
    void OnFirstFrame() override;

private:
    float StartX() const;  // in the village or the mine
    Task SpawnOutsideStage();
    Task SpawnInStage();
    static void Return(ForestGenerator& stage, const PetStoreData& companion);
    bool hasSpawnedInStage = false;
    struct SavedPosition {
        float x;
        bool flipX;
    };
    std::optional<SavedPosition> placeBeforeDisconnect;  // in the village or the mine
};
