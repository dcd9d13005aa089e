// A character in the hub or the mine, as all players in the room see it: the owner's walks by its controller, the
// others' follow what is streamed.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class PhotonNetworkMovement : public Component, public Networked {
public:
    Ref<SkeletonAnimation> anim;
    Ref<Text> playerNameTextMeshWhite, guildNameText;
    int viewID = 0, playerID = 0, playerGender = 0, playerLevel = 0;
    std::string playerName;
    int iChannelNumber = 0;

    void ChangeEquipmentRPC_(std::string Params);
    void RemoveMyPlayer(int playerViewID, int playerID);  // this player was blocked
    void AnnounceEquipment();                             // if the dress has changed; puts it on, too

    // Later features add marks, bubbles and the mine's gathering.
    static inline std::vector<std::function<void(PhotonNetworkMovement&, NetworkView&)>> onCharacterSpawned;

    void OnCreated() override { node->Get<NetworkView>()->observed = {this}; }
    void OnInstantiated(NetworkView& view) override;
    void WriteStream(Values& values) override;
    void ReadStream(StreamReader& reader) override;
    void OnFixedStep() override;
    void OnDestroyed() override;

private:
    void ShowOwnerInfo(const RoomPlayer& owner);
    Ref<NetworkView> view;
    Vec2 realPosition{1, 1};
    std::string announcedOutfit;
    bool isFirstLoad = true;
    int owner = 0;
};
