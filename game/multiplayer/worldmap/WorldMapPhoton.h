// A party on the world map: all see where its leader stands, and what the leader chooses.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class WorldMapPhoton : public Component {  // on an object of each member
public:
    Ref<Text> label;
    void WorldMapStageIntantiatePlayer(int gender, std::string pants, std::string shirt, std::string gloves,
                                       std::string shoes, std::string sword, std::string hair, std::string face);
    void OnFirstFrame() override;
};

class PartyWorldMapPhotonViewCreate : public Component, public RoomEvents {
public:
    void OnJoinedRoom() override;
    void OnPlayerJoined(const RoomPlayer& player) override;  // comes to the map that is shown
    void OnCreated() override;

private:
    Task CreatePhotonView();
};
