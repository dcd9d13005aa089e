// Joins the room that the scene plays in, and joins it again after a loss.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/ui/Connecting.h"

class PhotonNetworkingManager : public Component, public RoomEvents {
public:
    static Ref<PhotonNetworkingManager> Instance() { return instance; }

    void Connect();
    void CreateAvailableRoom();  // moves the player to a hub channel with room
    void CreatePartyRoomAndJoinWorldMapStage(const std::string& stageString);  // a room of that name
    void RemoveCameraFromPlayer();

    // What each scene joins; later features add theirs. The first row that fits counts.
    struct SceneRoom {
        std::string scene;             // of the game state's `SceneName`
        std::function<bool()> wanted;  // whether a room is played in at all
        std::function<std::string()> name;
        int limit;
        bool (*join)(RoomClient& client, const std::string& name) = nullptr;  // where it is not joined or created
    };
    static std::vector<SceneRoom>& SceneRooms();

    void OnLobbyJoined() override { Connect(); }
    void OnJoinedRoom() override;
    void OnJoinFailed(int code, const std::string& message) override;
    void OnRandomJoinFailed(int code, const std::string& message) override;
    void OnDisconnected() override;
    void OnConnectFailed() override;
    void OnCreated() override;
    void OnFixedStep() override;

private:
    bool LeaveWrongRoom();
    void ShowConnectionLost(bool lost);
    static int FirstFreeChannel();
    static inline Ref<PhotonNetworkingManager> instance;
    bool isFromDisconnect = false;
    std::optional<Connecting> reconnectOverlay;  // in the mine
    double nextReconnectTime = 0;                // on the real clock
};
