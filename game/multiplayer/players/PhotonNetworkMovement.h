// A player's character in the village or the mine. In its owner's game the controller moves it; in the other games it
// follows the state that is sent.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class PhotonNetworkMovement : public Component, public NetworkedComponent {
public:
    Ref<SkeletonAnimation> anim;
    Ref<Text> playerNameTextMeshWhite, guildNameText;
    int viewID = 0, playerID = 0, playerGender = 0, playerLevel = 0;
    std::string playerName;
    int iChannelNumber = 0;

    void ChangeEquipmentRPC_(std::string Params);
    void RemoveMyPlayer(int playerViewID, int playerID);  // the player with that view has blocked this one
    void AnnounceEquipment();                             // if the equipment has changed: wears it and tells the others

    // Other features add what they do when a character appears.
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
