// A party on the world map: all see where its leader stands, and what the leader chooses.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/core/figure/Outfit.h"

class WorldMapPhoton : public Component {  // each member of the party has an object with this component
public:
    Ref<Text> label;
    void WorldMapStageIntantiatePlayer(int gender, std::string pants, std::string shirt, std::string gloves,
                                       std::string shoes, std::string sword, std::string hair, std::string face);
    void Show();  // shows the figure of this object's player, if he leads the party
    void OnFirstFrame() override { Show(); }
    void OnFrame() override;
    static std::string WaitText();  // what a party's member waits for

private:
    Outfit look;  // as its player's game has sent it
    bool hasReceivedLook = false;
};

class PartyWorldMapPhotonViewCreate : public Component, public RoomEventReceiver {
public:
    void OnJoinedRoom() override;
    void OnPlayerJoined(const RoomPlayer& player) override;  // the new player's game opens the same map
    void OnCreated() override;
    void SendOutfitOnce();
    void SendOutfit();

private:
    Task CreatePhotonView();
    void SendMapAndStage();
    int viewWithSentOutfit = 0;  // id of the own object in the room that has already got the outfit
};
