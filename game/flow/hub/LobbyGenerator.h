// Drives the hub scene, and the scenes that share its manners: the mine and the arena's hub.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class timerLoadingScreen;

class LobbyGenerator : public Component, public RoomEvents {
public:
    Ref<Node> LobbyObjects1, CooperativeLobbyObjects;  // the scenery, by kind of hub

    List<Ref<Node>> petLobbyEquipped;  // the companions that stand beside the player, by place in the team
    Ref<Node> followerEquipped;
    void PetSummon(const std::string& PetName, float movementSpeed, float movementSpeedTimescale, int nPetItemID,
                   int index, bool isFollower);
    static Task Equipped_Items();                                         // how fast those of the team walk, asked anew
    static void ShowCompanion(Node& object, const std::string& petName);  // as the figure of that name

    static inline Ref<LobbyGenerator> instance;
    static bool isInstance() { return bool(instance); }
    bool isFromCharSelToLobby = false;

    static void Out();

    void OnDisconnected() override;

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;
    void OnQuit() override;

    // Of a hub with a loading cover of its own: its bar is full, and it goes.
    Ref<Node> objLoadingScreen;
    Ref<timerLoadingScreen> objTimerLoadingScreen;
    Task LoadingScreen();

    static void ShowRepetitionEndReason();
    void CallCloseMessage();  // the event's picture is not to be shown again

private:
    void AskToExit();
};
