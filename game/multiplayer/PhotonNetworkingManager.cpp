#include "game/multiplayer/PhotonNetworkingManager.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/ui/Camera.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/Ways.h"
#include "game/social/channels/HubChannels.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PhotonNetworkingManager, Component)
CALLS(PhotonNetworkingManager, Connect, CreateAvailableRoom, CreatePartyRoomAndJoinWorldMapStage,
      RemoveCameraFromPlayer)

constexpr const char* version = "0.1";
constexpr int maxPartySize = 5;
constexpr double breath = 1;  // seconds before the next attempt to connect

// --- The room of each scene

static const Props raidRoomProps{{"Type", std::string("BossRaid")}};
static bool JoinRaid(RoomClient& client, const std::string&) { return client.JoinRandom(raidRoomProps); }
static bool JoinNoRoom(RoomClient&, const std::string&) { return true; }
static bool AlwaysNeedsRoom() { return true; }

std::vector<PhotonNetworkingManager::SceneRoom>& PhotonNetworkingManager::SceneRooms() {
    static auto& rooms = *new std::vector<SceneRoom>{
        {"Lobby", TutorialDone, HubRoomName, 40},
        {"Mine", TutorialDone, [] { return HubChannels::RoomNameOf(ChannelNumber); }, 100},
        {"WorldMap", [] { return !PartyID.empty(); }, [] { return currentRoom = "PartyRoom:" + PartyID; },
         maxPartySize},
        {"ForestBoss", AlwaysNeedsRoom, [] { return currentBossRoom; }, maxPartySize},
        {"BossRaid", AlwaysNeedsRoom, [] { return currentBossRoom; }, maxPartySize, JoinRaid},
        {"ArenaLobby", AlwaysNeedsRoom, [] { return std::string(); }, 0, JoinNoRoom},
    };
    return rooms;
}

void PhotonNetworkingManager::OnCreated() {
    instance = this;
    RoomClient::Game().SetPool({});
    RoomClient::Game().AddReceiver(this, this);
    if (!LeaveWrongRoom()) Connect();
}

// Leaves a room that is not this scene's, and returns whether it did: a fight's room may still have been joined as the
// fight ended. The connection ends with it, and on the next one this game joins the right room.
bool PhotonNetworkingManager::LeaveWrongRoom() {
    auto* joined = RoomClient::Game().GetRoom();
    for (auto& room : SceneRooms()) {
        if (!joined || room.scene != SceneName || !room.limit || room.join || !room.wanted()) continue;
        if (room.name() == joined->name) return false;
        RoomClient::Game().Disconnect();
        return true;
    }
    return false;
}

void PhotonNetworkingManager::Connect() {
    RoomClient& client = RoomClient::Game();
    for (auto& room : SceneRooms()) {
        if (room.scene != SceneName || !room.wanted()) continue;
        bool canJoin = client.GetState() == RoomClient::State::Lobby;
        if (canJoin && room.join)
            room.join(client, room.name());
        else if (canJoin)
            client.JoinOrCreate(room.name(), {.limit = room.limit});
        else if (!client.IsConnected())
            client.Connect(version);
        return;
    }
    // No room is needed any more: the party has ended while the connection was lost.
    UIScreenManager::Instance()->BackLoadingScreen(3);
}

void PhotonNetworkingManager::OnJoinedRoom() {
    if (LeaveWrongRoom()) return;
    ShowConnectionLost(false);
    if (SceneName == "BossRaid")
        if (auto own = RoomClient::Game().Instantiate("BossMatchingPhontInstance", node->Position()))
            myPhotonView = own->Get<NetworkView>();
    if (SceneName != "Lobby" && SceneName != "Mine") return;
    auto* room = RoomClient::Game().GetRoom();
    Props marks;
    for (const char* end : {"a", "completeA"})
        if (!FindProp(room->props, room->name + end)) marks.push_back({room->name + end, std::string()});
    if (!marks.empty()) RoomClient::Game().SetRoomProps(marks);
    std::string name = room->name;
    currentChannel = devideServer && Split(name, ':').Count() > 1 ? Split(name, ':')[1] : name;
}

void PhotonNetworkingManager::OnJoinFailed(int, const std::string& message) {
    if (message == "Game closed") {  // the room of a party that he has left: the next try is for the right one
        isFromDisconnect = true;
        nextReconnectTime = Time::RealSecondsSinceStart() + breath;
    }
    if (message != "Game full") return;
    ShowConnectionLost(false);
    if (SceneName == "WorldMap") {  // a player who has lost the connection still counts for some seconds: try again
        isFromDisconnect = true;
        nextReconnectTime = Time::RealSecondsSinceStart() + breath;
    }
    if (SceneName != "Lobby" && SceneName != "Mine") return;
    DynamicErrorScreen::Say("The channel is full. Please go to another channel.", [manager = Ref(this)] {
        if (manager) manager->CreateAvailableRoom();
    });
}

void PhotonNetworkingManager::OnRandomJoinFailed(int, const std::string&) {
    if (SceneName == "BossRaid")
        RoomClient::Game().Create(currentBossRoom,
                                  {.limit = maxPartySize, .props = raidRoomProps, .lobbyProps = {"Type"}});
}

// --- Moving to another channel

void PhotonNetworkingManager::CreateAvailableRoom() {
    toCooperativeLobby = false;
    HubChannels::Choose(FirstFreeChannel());
    Ways::To(SceneName);
}

// Returns the last channel if all are full.
int PhotonNetworkingManager::FirstFreeChannel() {
    auto* rooms = RoomClient::Game().RoomList();
    auto isFull = [&](const std::string& name) {
        return rooms && std::any_of(rooms->begin(), rooms->end(), [&](const RoomEntry& room) {
                   return room.name == name && room.limit && room.players >= room.limit;
               });
    };
    int number = 1;
    while (number < HubChannels::MaxChannelCount && isFull(HubChannels::RoomNameOf(number))) number++;
    return number;
}

// --- After a lost connection

void PhotonNetworkingManager::ShowConnectionLost(bool lost) {
    reconnectOverlay.reset();
    if (!lost)
        UIScreenManager::Instance()->BackLoadingScreen(3);
    else if (SceneName == "Mine")
        reconnectOverlay.emplace();
    else
        UIScreenManager::Instance()->ShowLoadingScreen(3);
}

static bool NeedsReconnect() {
    if (SceneName == "Lobby" || SceneName == "Mine")
        return !isCharSelect && !isLogout && !isExitSelect && !setUp_CharacterSelect;
    if (SceneName == "WorldMap") return !PartyID.empty();
    return SceneName != "ForestBoss" || monsterNeedTokill > 0;
}

void PhotonNetworkingManager::OnDisconnected() {
    if (!NeedsReconnect()) return;
    isFromDisconnect = true;
    bool waits = SceneName == "WorldMap" || SceneName == "ForestBoss" || SceneName == "Lobby" || SceneName == "Mine";
    if (TutorialDone() && waits) ShowConnectionLost(true);
}

void PhotonNetworkingManager::OnConnectFailed() {
    nextReconnectTime = Time::RealSecondsSinceStart() + breath;
    OnDisconnected();
}

void PhotonNetworkingManager::OnFixedStep() {
    if (!isFromDisconnect || !Device::Online() || Time::RealSecondsSinceStart() < nextReconnectTime) return;
    isFromDisconnect = false;
    Connect();
}

// --- A room by name, and the camera

void PhotonNetworkingManager::CreatePartyRoomAndJoinWorldMapStage(const std::string& stageString) {
    RoomClient& client = RoomClient::Game();
    if (SceneName == "ForestBoss") {
        Props kind{{"RoomType", std::string("BossRaid")}};
        if (!client.JoinRandom(kind)) client.JoinOrCreate(FinalUsername, {.limit = maxPartySize, .props = kind});
    } else if (SceneName == "WorldMap" || SceneName == "Forest")
        client.JoinOrCreate(stageString, {.limit = maxPartySize});
    else if (SceneName == "Lobby" || SceneName == "Mine" || Mode::Now().isGuildWar)
        client.JoinOrCreate(stageString, {.limit = 2});
}

void PhotonNetworkingManager::RemoveCameraFromPlayer() {
    constexpr float wide = 6;
    Ref<Camera> camera = Camera::Main();
    camera->node->SetParent(Node::FindActive("CameraParent"));
    camera->size = wide;
}
