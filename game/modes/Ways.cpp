#include "game/modes/Ways.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/battle/rules/Here.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Scenes.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace GameInformation;
using State = RoomClient::State;

static bool InVillage() { return Scenes::Active() == "Lobby" || Scenes::Active() == "Mine"; }

static Task Reach(State state) {
    constexpr float patience = 5;
    for (float waited = 0; RoomClient::Game().GetState() != state && waited < patience; waited += .1f)
        co_await RealSeconds(.1f);
}

static bool IsTaken(const std::string& name) {
    auto* rooms = RoomClient::Game().RoomList();
    return rooms && std::any_of(rooms->begin(), rooms->end(), [&](const RoomEntry& room) { return room.name == name; });
}

static Task Found(std::string base) {
    constexpr int tries = 20, most = 5;
    RoomClient& client = RoomClient::Game();
    for (int number = 0; number < tries && !client.GetRoom(); number++) {
        std::string name = base + std::to_string(number);
        if (IsTaken(name) || !client.Create(name, {.limit = most})) continue;
        while (client.GetState() == State::Joining) co_await NextFrame();
    }
}

TaskOf<bool> Ways::MakeRoom(const char* kind) {
    RoomClient& client = RoomClient::Game();
    std::string village = InVillage() ? SceneName : "";
    Connecting covers;  // nobody goes elsewhere meanwhile
    if (!village.empty() && client.IsConnected()) {
        SceneName.clear();  // or the village would come back into its room
        client.Disconnect();
        co_await Reach(State::Disconnected);
    }
    if (!client.IsConnected()) client.Connect("0.1");
    if (!client.GetRoom()) {
        co_await Reach(State::Lobby);
        co_await Found(PartyLink::partyName + "_" + kind + "_");
    }
    if (!village.empty()) SceneName = village;
    if (auto* room = client.GetRoom()) {
        Here::room = room->name;
        co_return true;
    }
    StayHere();
    DynamicErrorScreen::Say("Network connection was unstable and shut down.");
    co_return false;
}

Task Ways::GoOn(Task way) {
    static TaskHandle underway;
    if (underway.Running()) co_return;
    TaskHandle own = underway = CoroutineHandler::Instance()->RunCoroutine(std::move(way));
    co_await own;
}

void Ways::StayHere() {
    if (IsStage(Scenes::Active())) return;
    Here::room.clear();
    RoomClient& client = RoomClient::Game();
    if (InVillage()) client.IsConnected() ? client.Disconnect() : client.Connect("0.1");  // back into its room
}

void Ways::Into(void (*choose)()) {
    ChangeToScene(EToScene::INTRO);  // of several flags the first would win
    ToBoss = ToGuildWar = ArenaStaticData::ToArenaLobby = ArenaStaticData::ToArenaField = false;
    choose();
    RoomClient& client = RoomClient::Game();
    bool stays = client.GetRoom() && client.GetRoom()->name == Here::room;
    // Once its room has let go, the village leads on by itself.
    if (!stays && client.GetRoom() && client.Leave() && InVillage() && SceneName == Scenes::Active()) return;
    Scenes::Load("LoadingScreen");
}
