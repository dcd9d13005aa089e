// Joins the room that the current scene needs, and joins it again after a lost connection.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"
#include "game/ui/Connecting.h"

class PhotonNetworkingManager : public Component, public RoomEventReceiver {
public:
    static Ref<PhotonNetworkingManager> Instance() { return instance; }

    void Connect();
    void CreateAvailableRoom();  // moves the player to the first channel that is not full
    void CreatePartyRoomAndJoinWorldMapStage(const std::string& stageString);  // joins or creates the room of that name
    void RemoveCameraFromPlayer();

    // Which scenes need a room. The first row counts whose scene is the current one, and whose `wanted` returns true.
    struct SceneRoom {
        std::string scene;             // compared with the game state's `SceneName`
        std::function<bool()> wanted;  // whether the scene needs its room now
        std::function<std::string()> name;
        int limit;
        // If it is set, this is called instead of `RoomClient::JoinOrCreate`.
        bool (*join)(RoomClient& client, const std::string& name) = nullptr;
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
    static const SceneRoom* WantedRoom();  // null if this scene needs none now
    bool LeaveWrongRoom();
    static void AddChannelProps();
    void ReconnectSoon();
    void ShowConnectionLost();
    void HideConnectionLost();
    static int FirstFreeChannel();
    static inline Ref<PhotonNetworkingManager> instance;
    bool isFromDisconnect = false;
    std::optional<Connecting> reconnectOverlay;  // shown in the mine while the connection is lost
    double nextReconnectTime = 0;                // on the real clock
};
