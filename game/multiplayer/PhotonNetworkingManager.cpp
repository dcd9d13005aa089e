#include "game/multiplayer/PhotonNetworkingManager.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "game/battle/rules/Here.h"
#include "game/core/records/ChannelInfo.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PhotonNetworkingManager, Component)

constexpr const char* version = "0.1";

std::vector<PhotonNetworkingManager::SceneRoom>& PhotonNetworkingManager::Rooms() {
    static auto& rooms = *new std::vector<SceneRoom>{
        {"Lobby", TutorialDone,
         [] {
             for (std::string other : {"JungleChannel", "MineChannel"})  // back from there: the hub's of that number
                 if (auto at = channelToConnect.find(other); at != channelToConnect.npos)
                     channelToConnect.replace(at, other.size(), "Channel");
             return channelToConnect.empty() ? FirstChannel() : channelToConnect;
         },
         40},
        {"Mine", TutorialDone, [] { return channelToConnect.empty() ? "MineChannel1" : channelToConnect; }, 100},
        {"WorldMap", [] { return !PartyID.empty(); },
         [] { return currentRoom = "PartyRoom:" + currentChannel + PartyID; }, 5},
    };
    return rooms;
}

void PhotonNetworkingManager::OnCreated() {
    instance = this;
    Here::room.clear();  // of the last stage
    RoomClient::Game().SetPool({});
    RoomClient::Game().AddReceiver(this, this);
    Connect();
}

void PhotonNetworkingManager::Connect() {
    RoomClient& client = RoomClient::Game();
    for (auto& room : Rooms()) {
        if (room.scene != SceneName || !room.wanted()) continue;
        if (client.GetState() == RoomClient::State::Lobby)
            client.JoinOrCreate(room.name(), {.limit = room.limit});
        else if (!client.IsConnected())
            client.Connect(version);
        return;
    }
}

void PhotonNetworkingManager::OnJoinedRoom() {
    UIScreenManager::Instance()->BackLoadingScreen(SceneName == "Mine" ? 2 : 3);
    if (SceneName != "Lobby") return;
    auto* room = RoomClient::Game().GetRoom();
    Props marks;
    for (const char* end : {"a", "completeA"})
        if (!FindProp(room->props, channelToConnect + end)) marks.push_back({channelToConnect + end, std::string()});
    if (!marks.empty()) RoomClient::Game().SetRoomProps(marks);
    std::string name = room->name;
    currentChannel = devideServer && Split(name, ':').Count() > 1 ? Split(name, ':')[1] : name;
    hasConnectedToAChannel = true;
}

void PhotonNetworkingManager::OnJoinFailed(int, const std::string& message) {
    if (message != "Game full") return;
    for (int window : {2, 3}) UIScreenManager::Instance()->BackLoadingScreen(window);
    if (SceneName != "Lobby" && SceneName != "Mine") return;
    totalFailedJoinRoom++;
    if (auto popup = DynamicErrorScreen::Say("The channel is full. Please go to another channel."))
        popup->IsTransferToAvailableChannel = true;
}

void PhotonNetworkingManager::CreateAvailableRoom() {
    channelToConnect = GetAvailableRoom(SceneName == "Mine" ? "MineChannel" : "Channel");
    LeaveChannel(channelToConnect);
    currentChannel = channelToConnect;
    RoomClient::Game().Disconnect();
    ToLobby = true;
    Scenes::Load("LoadingScreen");
}

std::string PhotonNetworkingManager::GetAvailableRoom(const std::string& names) {
    constexpr int channels = 5;
    std::string server = Split(FirstChannel(), ':')[0] + ":";
    auto* rooms = RoomClient::Game().RoomList();
    for (int number = 1; number < channels; number++) {
        std::string name = server + names + std::to_string(number);
        bool full = rooms && std::any_of(rooms->begin(), rooms->end(), [&](const RoomEntry& room) {
                        return room.name == name && room.limit && room.players >= room.limit;
                    });
        if (!full) return name;
    }
    return "";
}

void PhotonNetworkingManager::OnDisconnected() {
    if (SceneName == "WorldMap" && !PartyID.empty() && !ToLobby && !toForest) isFromDisconnect = true;
    if ((SceneName != "Lobby" && SceneName != "Mine") || isCharSelect || isLogout || isExitSelect ||
        setUp_CharacterSelect || ToWorldMap)
        return;
    hasConnectedToAChannel = false;
    isFromDisconnect = true;
    if (TutorialDone()) UIScreenManager::Instance()->ShowLoadingScreen(SceneName == "Mine" ? 2 : 3);
}

void PhotonNetworkingManager::OnConnectFailed() {
    constexpr double pause = 1;
    notBefore = Time::Real() + pause;
    OnDisconnected();
}

void PhotonNetworkingManager::OnFixed() {
    if (!isFromDisconnect || !Device::Online() || Time::Real() < notBefore) return;
    isFromDisconnect = false;
    Connect();
}
