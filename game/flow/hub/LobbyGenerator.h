// Runs the village's scene, and the mine's.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

class timerLoadingScreen;

class LobbyGenerator : public Component, public RoomEventReceiver {
public:
    Ref<Node> LobbyObjects1, CooperativeLobbyObjects;  // the scenery of the village, and of the temple's hall

    List<Ref<Node>> petLobbyEquipped;  // the companions that stand beside the player, by slot in the team
    Ref<Node> followerEquipped;
    void PetSummon(const std::string& PetName, float movementSpeed, float movementSpeedTimescale, int nPetItemID,
                   int index, bool isFollower);
    static Task Equipped_Items();  // asks the server how fast the team's companions walk
    static void ShowCompanion(Node& object, const std::string& petName);  // gives it this companion's figure and name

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

    // Only set in a village that has its own loading picture: `LoadingScreen` fills the bar in it, then removes the
    // picture.
    Ref<Node> objLoadingScreen;
    Ref<timerLoadingScreen> objTimerLoadingScreen;
    Task LoadingScreen();

    static void ShowWhyAutoAdvanceEnded();
    void CallCloseMessage();  // asks the server not to show the event's picture again

private:
    void AskToExit();
};
