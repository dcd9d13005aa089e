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
    // Called by a player who has blocked this one: removes the blocker's character, whose NetworkView has the id
    // `playerViewID`.
    void RemoveMyPlayer(int playerViewID, int playerID);
    // If this player's equipment has changed, puts it on the character and tells the other games.
    void AnnounceEquipment();

    // Other features add what they do when a character appears.
    static inline std::vector<std::function<void(PhotonNetworkMovement&, NetworkView&)>> onCharacterSpawned;

    void OnCreated() override { node->Get<NetworkView>()->observed = {this}; }
    void OnInstantiated(NetworkView& view) override;
    void WriteStream(Values& values) override;
    void ReadStream(StreamReader& reader) override;
    void OnFixedStep() override;
    void OnDestroyed() override;

private:
    void SetUpOwn();
    void SetUpCopy();
    void ShowOwnerInfo(const RoomPlayer& owner);
    Ref<NetworkView> view;
    Vec2 realPosition{1, 1};
    std::string announcedOutfit;
    bool isFirstLoad = true;  // no state has come from its owner's game yet
    int owner = 0;            // his actor in the room
};
