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
constexpr double secondsUntilRetry = 1;
constexpr int connectionWindow = 3;  // the loading window that says that the connection is lost

// --- The room of each scene

static const Props raidRoomProps{{"Type", std::string("BossRaid")}};
static bool JoinRaid(RoomClient& client, const std::string&) { return client.JoinRandom(raidRoomProps); }
static bool JoinNoRoom(RoomClient&, const std::string&) { return true; }
static bool AlwaysNeedsRoom() { return true; }

std::vector<PhotonNetworkingManager::SceneRoom>& PhotonNetworkingManager::SceneRooms() {
    // The scene, whether it needs its room now, the room's name, and how many players it holds.
    static auto& rooms = *new std::vector<SceneRoom>{
        {"Lobby", TutorialDone, HubRoomName, 40},
        {"Mine", TutorialDone, [] { return HubChannels::RoomNameOf(ChannelNumber); }, 100},
        {"WorldMap", [] { return !PartyID.empty(); }, [] { return "PartyRoom:" + PartyID; }, maxPartySize},
        {"ForestBoss", AlwaysNeedsRoom, [] { return currentBossRoom; }, maxPartySize},
        {"BossRaid", AlwaysNeedsRoom, [] { return currentBossRoom; }, maxPartySize, JoinRaid},
        {"ArenaLobby", AlwaysNeedsRoom, [] { return std::string(); }, 0, JoinNoRoom},
    };
    return rooms;
}

void PhotonNetworkingManager::OnCreated() {
    instance = this;
    RoomClient::Game().SetPool({});  // the last fight may have reused its objects
    RoomClient::Game().AddReceiver(this, this);
    if (!LeaveWrongRoom()) Connect();
}

const PhotonNetworkingManager::SceneRoom* PhotonNetworkingManager::WantedRoom() {
    for (auto& room : SceneRooms())
        if (room.scene == SceneName && room.wanted()) return &room;
    return nullptr;
}

// Leaves a room that is not this scene's, and returns whether it did: a fight's room may still have been joined as the
// fight ended. The connection ends with it, and on the next one this game joins the right room.
bool PhotonNetworkingManager::LeaveWrongRoom() {
    auto* joined = RoomClient::Game().GetRoom();
    const SceneRoom* wanted = WantedRoom();
    const bool mustHaveName = wanted && wanted->limit && !wanted->join;  // with a `join` of its own, any room will do
    if (!joined || !mustHaveName || joined->name == wanted->name()) return false;
    RoomClient::Game().Disconnect();
    return true;
}

void PhotonNetworkingManager::Connect() {
    RoomClient& client = RoomClient::Game();
    const SceneRoom* room = WantedRoom();
    if (!room)  // no longer: the party has ended while the connection was lost
        return UIScreenManager::Instance()->BackLoadingScreen(connectionWindow);  // closes it
    const bool canJoin = client.GetState() == RoomClient::State::Lobby;
    if (!canJoin) {
        if (!client.IsConnected()) client.Connect(version);  // `OnLobbyJoined` then calls this function again
        return;
    }
    if (SceneName == "WorldMap") currentRoom = room->name();
    if (room->join)
        room->join(client, room->name());
    else
        client.JoinOrCreate(room->name(), {.limit = room->limit});
}

void PhotonNetworkingManager::OnJoinedRoom() {
    if (LeaveWrongRoom()) return;
    HideConnectionLost();
    if (SceneName == "BossRaid")
        if (auto own = RoomClient::Game().Instantiate("BossMatchingPhontInstance", node->Position()))
            myPhotonView = own->Get<NetworkView>();
    if (SceneName != "Lobby" && SceneName != "Mine") return;
    AddChannelProps();
    const std::string name = RoomClient::Game().GetRoom()->name;
    const auto parts = Split(name, ':');
    const bool beginsWithServer = devideServer && parts.Count() > 1;
    currentChannel = beginsWithServer ? parts[1] : name;
}

// Other games expect these two properties in a channel's room.
void PhotonNetworkingManager::AddChannelProps() {
    auto* room = RoomClient::Game().GetRoom();
    Props missing;
    for (const char* ending : {"a", "completeA"})
        if (!FindProp(room->props, room->name + ending)) missing.push_back({room->name + ending, std::string()});
    if (!missing.empty()) RoomClient::Game().SetRoomProps(missing);
}

void PhotonNetworkingManager::OnJoinFailed(int, const std::string& message) {
    if (message == "Game closed") return ReconnectSoon();  // a party that he has left: the next try is for his own room
    if (message != "Game full") return;
    HideConnectionLost();
    // In a full party's room, a player who has lost the connection still counts for some seconds.
    if (SceneName == "WorldMap") ReconnectSoon();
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

void PhotonNetworkingManager::ShowConnectionLost() {
    if (SceneName == "Mine")
        reconnectOverlay.emplace();
    else
        UIScreenManager::Instance()->ShowLoadingScreen(connectionWindow);
}
void PhotonNetworkingManager::HideConnectionLost() {
    reconnectOverlay.reset();
    UIScreenManager::Instance()->BackLoadingScreen(connectionWindow);
}

void PhotonNetworkingManager::ReconnectSoon() {
    isFromDisconnect = true;
    nextReconnectTime = Time::RealSecondsSinceStart() + secondsUntilRetry;
}

static bool NeedsReconnect() {
    const bool leavesCharacter = isCharSelect || isLogout || isExitSelect || setUp_CharacterSelect;
    if (SceneName == "Lobby" || SceneName == "Mine") return !leavesCharacter;
    if (SceneName == "WorldMap") return !PartyID.empty();
    const bool isWon = SceneName == "ForestBoss" && monsterNeedTokill <= 0;
    return !isWon;
}

void PhotonNetworkingManager::OnDisconnected() {
    if (!NeedsReconnect()) return;
    isFromDisconnect = true;
    static const List<std::string> scenesThatWait{"WorldMap", "ForestBoss", "Lobby", "Mine"};
    if (TutorialDone() && scenesThatWait.Contains(SceneName)) ShowConnectionLost();
}

void PhotonNetworkingManager::OnConnectFailed() {
    nextReconnectTime = Time::RealSecondsSinceStart() + secondsUntilRetry;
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
    if (SceneName == "ForestBoss") {  // any raid will do, so this player's own name is enough for a new one
        Props kind{{"RoomType", std::string("BossRaid")}};
        if (!client.JoinRandom(kind)) client.JoinOrCreate(FinalUsername, {.limit = maxPartySize, .props = kind});
    } else if (SceneName == "WorldMap" || SceneName == "Forest")
        client.JoinOrCreate(stageString, {.limit = maxPartySize});
    else if (SceneName == "Lobby" || SceneName == "Mine" || Mode::Now().isGuildWar)
        client.JoinOrCreate(stageString, {.limit = 2});
}

void PhotonNetworkingManager::RemoveCameraFromPlayer() {
    constexpr float wideView = 6;
    Ref<Camera> camera = Camera::Main();
    camera->node->SetParent(Node::FindActive("CameraParent"));
    camera->size = wideView;
}
