#include "game/modes/raid/PhotonnetworkingManager_BossRaid.h"

#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/modes/raid/RaidControls.h"
#include "game/multiplayer/pools/PhotonObjectPool.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace GameInformation;

FIELDS(PhotonnetworkingManager_BossRaid, Component)
CALLS(PhotonnetworkingManager_BossRaid, Connect)

static bool InRaid() { return Scenes::Active() == "BossRaid" && !Here::IsSolo(); }
static bool IsInTower() { return Scenes::Active() == "BattleTower" && !Here::IsSolo(); }

void PhotonnetworkingManager_BossRaid::OnCreated() {
    RoomClient::Game().AddReceiver(this, this);
    EventClient& events = EventClient::Game();
    events.On(
        "BOSSRAID_USERIN", [this](const JSONNode& answer) { ReadRaidState(answer); }, this);
    events.On(
        // The event server sends this after each new connection. The game then asks again whether the raid goes on.
        "YOUR_NAME", [this](const JSONNode&) { StartTask(RequestRaidState()); }, this);
}

void PhotonnetworkingManager_BossRaid::OnLobbyJoined() {
    auto stage = GeneratorParent::forestGenerator;
    // When the fight is over, the ranking is shown, and this game has left the room on purpose.
    bool isOver = stage && stage->isIncreaseExp;
    if ((InRaid() || IsInTower()) && !isOver) joins.emplace();
}

// Joins the room that all players of the raid or the tower share, or creates it.
void PhotonnetworkingManager_BossRaid::Connect() {
    bool raid = SceneName == "BossRaid";
    if (!raid && SceneName != "BattleTower") return;
    RoomClient& room = RoomClient::Game();
    if (!room.Join(raid ? "BossRaid" : "bbTest"))
        room.Create(currentBossRoom, {.limit = 5, .props = {{"Type", SceneName}}, .lobbyProps = {"Type"}});
}

void PhotonnetworkingManager_BossRaid::BR_PetSummon(Shared<PetItem> petItem, int index) {
    if (auto stage = GeneratorParent::forestGenerator) stage->PetSummon(std::move(petItem), index);
}

void PhotonnetworkingManager_BossRaid::OnJoinedRoom() {
    joins.reset();
    if (!InRaid() && !IsInTower()) return;
    RoomClient& client = RoomClient::Game();
    if (auto* room = client.GetRoom()) {
        if (auto* kind = FindProp(room->props, "RankType")) bossRaidRankType = Convert<int>(*kind);
        constexpr int guildRanking = 2;
        GuildBossRaid = bossRaidRankType == guildRanking;
        if (auto* end = FindProp(room->props, "EndTime"))
            ControllerScreen_BossRaid::ends = bossRaidEndTime = DateTime::Parse(Convert<std::string>(*end));
    }
    StartTask(UseObjectPool());
    StartTask(RequestRaidState());
}

Task PhotonnetworkingManager_BossRaid::RequestRaidState() {
    if (!InRaid() && !IsInTower()) co_return;
    hasRaidState = false;
    JsonValue room;
    room["photonName"] = joinBossRoom;
    co_await EventClient::Game().EmitRepeatedlyUntil("BOSSRAID_USERIN", room.Text(), [this] { return hasRaidState; });
}

// If the raid has ended while this game was loading or had no connection, the fight now ends here, too. Where players
// fight each other, the fight goes on without the boss.
void PhotonnetworkingManager_BossRaid::ReadRaidState(const JSONNode& answer) {
    constexpr int cleared = -3, failed = -4;
    hasRaidState = true;
    if ((!InRaid() && !IsInTower()) || bossRaidPVPType != pvpType::Impossible) return;
    const int code = answer["retCode"].AsInt();
    if (code == cleared) bossIsDie = true;
    if (code == failed) bossRaidIsLose = true;
}

// Waits for the player's own character. All characters that are made later come from a pool of reused objects.
Task PhotonnetworkingManager_BossRaid::UseObjectPool() {
    while (!PlayerController::playerController()) co_await NextFrame();
    RoomClient::Game().SetPool(std::make_shared<PhotonObjectPool>());
}

static Task SayRoomIsFull() {
    co_await Until([] { return SceneName == "Lobby" && Scenes::Active() == "Lobby"; });
    DynamicErrorScreen::Say("The room is full.");
}
void PhotonnetworkingManager_BossRaid::OnJoinFailed(int, const std::string& message) {
    joins.reset();
    if (!InRaid() && !IsInTower()) return;
    Log("The raid's room cannot be joined: " + message);
    if (message == "Game full") CoroutineHandler::Instance()->RunCoroutine(SayRoomIsFull());
    LeaveStage::Now();
}
