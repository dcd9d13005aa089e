#include "game/flow/Ways.h"

#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/rules/Here.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

using namespace GameInformation;
using State = RoomClient::State;

// Stays in the room if it is the wanted one already.
static void LeaveOtherRoom(const std::string& wanted) {
    RoomClient& client = RoomClient::Game();
    const bool isInWantedRoom = !wanted.empty() && client.GetRoom() && client.GetRoom()->name == wanted;
    if (!isInWantedRoom) client.Leave();
}

void Ways::To(const std::string& scene, ForestType fight, const std::string& room) {
    if (isCharSelect || isExitSelect || isLogout) return;  // the player is already leaving play
    StateResets::RunPlaceResets();
    constexpr int village = 1;
    if (scene == "Lobby") FirebaseAnalyticsManager::SelectContent(village);
    g_eAccountLoading = EBitAccountLoading::NONE;  // whoever needs the character's data loaded sets it after this call
    destination = {scene, fight, room};
    if (scene == "Mine") toCooperativeLobby = false;  // the player may have come from the temple's hall
    const bool toMap = scene == "WorldMap", toStage = scene == "Forest", toVillage = !toMap && !toStage;
    g_arrToScene = {toVillage, toMap, toStage};  // for the tutorial's loading screen
    LeaveOtherRoom(room);
    if (auto& loading = timerLoadingScreen::instance) {
        if (!loading->m_pLoadingFirst) return;  // the loading scene has just begun, and takes the new destination
        loading->StopLoading();                 // otherwise it would go on to the old destination
    }
    if (scene != "ArenaLobby") return Scenes::Load("LoadingScreen");
    ApplyDestination();  // this scene has its own loading picture
    Scenes::Load(scene);
}

void Ways::ApplyDestination() {
    Destination here = std::exchange(destination, {});
    SceneName = here.scene;
    forestType = here.fight;
    Here::room = here.room;
    // The messages to the old room have been sent by now. The game connects anew for the next room, because the old
    // connection may have died without a sign.
    RoomClient& client = RoomClient::Game();
    if (!client.GetRoom() && Scenes::Active() == "LoadingScreen") client.Disconnect();
}

TaskOf<bool> Ways::ConfirmMonsterLevel(int level) {
    if (PlayerLevel >= level * 4 / 5) co_return true;
    co_return co_await DynamicYesNoConfirmationScreen::AskYesNo(
        Format(Localization::Localize("The monsters here are level {0}. Go in anyway?"), level));
}

// --- A party's room

constexpr float patience = 12;  // seconds: more than most gaps in a phone's line last
static Task WaitBrieflyUntil(std::function<bool()> condition) {
    for (float waited = 0; !condition() && waited < patience; waited += .1f) co_await RealSeconds(.1f);
}

static bool RoomExists(const std::string& name) {
    auto* rooms = RoomClient::Game().RoomList();
    return rooms && std::any_of(rooms->begin(), rooms->end(), [&](const RoomEntry& room) { return room.name == name; });
}

// Makes the room with the first free number behind `base`, and waits until the player is in it.
static Task MakeRoomWithFreeName(std::string base) {
    constexpr int tries = 20, maxPlayers = 5;
    RoomClient& client = RoomClient::Game();
    for (int number = 0; number < tries && !client.GetRoom(); number++) {
        std::string name = base + std::to_string(number);
        if (RoomExists(name) || !client.Create(name, {.limit = maxPlayers})) continue;
        while (client.GetState() == State::Joining) co_await NextFrame();
    }
}

// Outside stages, the game joins the place's own room whenever it is in none. While this object exists it does not, as
// `SceneName` is empty.
struct NoPlaceMeanwhile {
    const std::string place = IsStage(Scenes::Active()) ? "" : SceneName;
    NoPlaceMeanwhile() {
        if (!place.empty()) SceneName.clear();
    }
    ~NoPlaceMeanwhile() {
        if (!place.empty()) SceneName = place;
    }
};

static Task CreateNewRoom(std::string base) {
    NoPlaceMeanwhile noPlace;
    RoomClient& client = RoomClient::Game();
    StateResets::RunPlaceResets();
    client.Leave();
    co_await NextFrame();
    client.Disconnect();
    co_await WaitBrieflyUntil([&client] { return client.GetState() == State::Disconnected; });
    for (float waited = 0; client.GetState() != State::Lobby && waited < patience; waited += .1f) {
        client.Connect(Ways::roomVersion);  // again after each attempt that got no answer
        co_await RealSeconds(.1f);
    }
    co_await MakeRoomWithFreeName(base);
}

// Empties the last fight's room for the next fight. Only the room's master can do so. If this game was silent for a
// while, another player has become the master: then this player takes that role back. He always asks for it, as his
// line may be silent just now, and he would hear too late that he has lost it.
static Task ReuseLastRoom() {
    RoomClient& client = RoomClient::Game();
    co_await WaitBrieflyUntil([] { return !Here::Waiting(); });
    if (!Here::Waiting()) client.SetMaster(client.Local().actor);
    co_await WaitBrieflyUntil(Here::IsRoomMaster);
    if (Here::IsRoomMaster()) client.DestroyAllObjects();
}

TaskOf<bool> Ways::CreatePartyRoom(const char* dungeonKind) {
    Connecting covers;  // keeps the player from going elsewhere meanwhile
    RoomClient& client = RoomClient::Game();
    const bool reusesRoom = IsStage(Scenes::Active()) && !Here::IsSolo();
    if (reusesRoom)
        co_await ReuseLastRoom();
    else
        co_await CreateNewRoom(PartyLink::partyName + "_" + dungeonKind + "_");
    const bool isEmpty = !reusesRoom || Here::IsRoomMaster();  // only its master can have emptied a used room
    if (client.GetRoom() && isEmpty) {
        PartyLink::room = client.GetRoom()->name;
        co_return true;
    }
    LeavePartyRoom();
    DynamicErrorScreen::Say("Network connection was unstable and shut down.");
    co_return false;
}

static TaskHandle detachedTask;
// Stops the task when the character leaves play: otherwise it could still pay for a fight.
static const bool detachedTaskResetRegistered = ResetOnCharacterChange([] { detachedTask.Stop(); });

Task Ways::RunDetached(Task task) {
    if (detachedTask.Running()) co_return;  // a second tap starts nothing
    detachedTask = CoroutineHandler::Instance()->RunCoroutine(std::move(task));
    TaskHandle own = detachedTask;  // the next one may replace it
    co_await own;
}

void Ways::LeavePartyRoom() {
    RoomClient& client = RoomClient::Game();
    if (IsStage(Scenes::Active())) return;  // the party is still in the room of its last fight
    if (client.IsConnected())
        client.Disconnect();  // the game then connects again by itself, and joins the place's room
    else
        client.Connect(roomVersion);
}
