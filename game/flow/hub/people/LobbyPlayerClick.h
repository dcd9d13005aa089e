// The part of another player's character that can be tapped. It opens the panel with what can be done with that player.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class PhotonNetworkMovement;

class LobbyPlayerClick : public Control {
public:
    int HandledEvents() const override { return Down; }
    void OnDown(Pointer&) override;
    void OnFirstFrame() override;
    void OnDestroyed() override {
        pv = {};
        photonNetworkMovement = {};
    }

private:
    struct TappedPlayer {
        int viewID, playerID, playerGender, playerLevel;
        std::string playerName;
    };
    static Task GetPlayerState(TappedPlayer player);
    Ref<NetworkView> pv;
    Ref<PhotonNetworkMovement> photonNetworkMovement;
};
