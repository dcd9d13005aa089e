// What the party does together: its leader acts, the server passes it on, the others' games follow.
#include <cmath>

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/results/StageResult.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Records.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/modes/daily/DailyDungeon.h"
#include "game/modes/worldmap/PartyStart.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/multiplayer/PhotonNetworkingManager.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/net/ErrorCodes.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

constexpr int lastStageIndex = 3524;
constexpr const char* dailyResultPanel = "DailyDungeonClearPanel";

static bool IsInStage() { return IsStage(Scenes::Active()); }
// The underscores matter: a party itself may be called "DailyDungeon".
static bool IsDailyDungeonRoom(const std::string& room) {  // such as "Foxes_DailyDungeon_0"
    return room.find("_DailyDungeon_") != room.npos;
}
static bool IsLoadingScene() { return Scenes::IsDestroyingScene() || Scenes::Active() == "LoadingScreen"; }

// --- The party's scene

// Tells the mode of the present fight that the player leaves it: his party may call him out of a fight that he began
// without the party.
static void NotifyFightLeft() {
    auto left = GeneratorParent::forestGenerator ? Mode::Now().left : nullptr;
    if (left) left();
}

void PartyManager::GoToScene(const std::string& scene) {
    NotifyFightLeft();
    Ways::To(scene);
}

void PartyManager::EmitGoWorldMap(int stage) {
    JsonValue data;
    data["stage"] = stage;
    CallOutOfFight("PARTY_GO_WORLDMAP", data);
    GoToScene("WorldMap");
}

static bool IsOnMapOrOnWayThere() { return destination.scene == "WorldMap" || SceneName == "WorldMap"; }

// The leader of a new party may have gone to the map alone, while his friend still read the invitation.
void PartyManager::CallToMap() {
    if (!IsOnMapOrOnWayThere()) return;
    JsonValue data;
    data["stage"] = noStage;
    CallOutOfFight("PARTY_GO_WORLDMAP", data);
    auto rooms = PhotonNetworkingManager::Instance();
    if (rooms && SceneName == "WorldMap") rooms->Connect();  // to the party's room; a map that still loads does it
}

void PartyManager::OnGoWorldMap(const JSONNode& data) {
    int stage = data["stage"].AsInt();
    if (stage < noStage) return void(DynamicErrorScreen::Say("impossible cooperative dungeon type party."));
    if (stage > lastStageIndex || !myParty || !AcceptOrder(data)) return;
    if (stage != noStage) StageAvailable = stage;
    followTask.Stop();
    if (Scenes::Active() != "WorldMap") GoToScene("WorldMap");
}

void PartyManager::PartyGoToLobby() {
    followTask.Stop();
    LeaveStage::StopAutoRepeat();
    partyTransData = true;  // `PartyHandler` then tells the leader's game about this player
    // A party for the temple returns to the temple's hall.
    toCooperativeLobby = !isLeaving && PartyLink::partyDungeonType == PartyLink::cooperative;
    GoToScene("Lobby");
}

// --- Following the leader into a room

// False for a member who missed the start, and is in the village or in another fight: the end of the party's fight does
// not concern him.
bool PartyManager::IsInPartyFight() const {
    const std::string& room = PartyLink::room;
    const bool isThereOrOnWay = !room.empty() && (Here::room == room || destination.room == room);
    return followTask.Running() || isThereOrOnWay;
}
// After a reconnect the server repeats the last order, because the member may have missed it. If he has followed it
// already, it is ignored. A member who is leaving the party follows no orders.
bool PartyManager::AcceptOrder(const JSONNode& order) {
    if (isLeaving) return false;
    const std::string id = order.HasKey("call") ? order["call"].AsText() : "";
    if (id.empty()) return true;
    const bool isRepeated = id == lastFollowedOrderId;
    lastFollowedOrderId = id;
    return !isRepeated;
}

void PartyManager::EmitStartStage(const std::string& room, const std::map<std::string, int>& stamina) {
    JsonValue data;
    data["stage"] = IsDailyDungeonRoom(room) ? DailyDungeonData::Instance().selectDay : StageAvailable;
    data["roomName"] = room;
    data["memberStamina"] = JsonValue::Object();
    for (auto& [name, left] : stamina)
        if (name != FinalUsername) data["memberStamina"][name] = left;
    CallIntoFight("PARTY_STAGE_START", data);
}

void PartyManager::EmitStartDailyDungeon(const std::string& room, const std::map<std::string, int>& tickets,
                                         const std::map<std::string, int>& freeEntries, bool isRestart) {
    if (!IsDailyDungeonRoom(room)) return;
    auto& chosen = DailyDungeonData::Instance();
    JsonValue data;
    data["stage"] = chosen.selectDay;
    data["difficulty"] = chosen.difficulty;
    data["roomName"] = room;
    for (auto& [key, counts] : {std::pair{"ticket", &tickets}, {"free", &freeEntries}}) {
        data[key] = JsonValue::Object();
        for (auto& [name, count] : *counts)
            if (name != FinalUsername) data[key][name] = count;
    }
    data["restart"] = isRestart;
    CallIntoFight("PARTY_DAYDUNGEON_START", data);
}

static bool AreDropsStillComing() {
    auto& screens = *UIScreenManager::Instance();
    return screens.IsVisible("StageClearPanel") && !screens.IsVisible("DropSystemPanel");
}

// Follows only the newest order, as long as the party exists. The room is joined later, by the stage's scene.
void PartyManager::FollowIntoRoom(std::string room, Entrance from, std::function<void()> enter) {
    while (room.starts_with('"')) room.erase(0, 1);  // some games put the name in quotes
    while (room.ends_with('"')) room.pop_back();
    followTask.Stop();
    PartyLink::room = room;
    followTask = StartTask(Follow(from, std::move(enter)));
}

// Goes to the world map first if the fight begins there. If it can't be reached, this player goes home.
Task PartyManager::Follow(Entrance from, std::function<void()> enter) {
    auto isAtEntrance = [from] { return from == Entrance::Anywhere || Scenes::Active() == "WorldMap" || IsInStage(); };
    while (IsLoadingScene()) co_await NextFrame();
    if (!isAtEntrance()) GoToScene("WorldMap");
    constexpr float patience = 30, pauseBetweenLooks = .1f;  // the time of loading scenes doesn't count
    for (float waited = 0; waited < patience; waited += pauseBetweenLooks) {
        while (IsLoadingScene()) co_await NextFrame();
        if (isAtEntrance()) {
            if (AreDropsStillComing()) CoroutineHandler::Instance()->RunCoroutine(renewForest::TellDropsInNextScene());
            NotifyFightLeft();
            co_return enter();
        }
        co_await RealSeconds(pauseBetweenLooks);
    }
    PartyGoToLobby();
}

static void EnterDailyDungeon(int day) {
    DailyDungeonData::Instance().selectDay = day;
    DailyDungeon::StartFight(PartyLink::room);
}

void PartyManager::OnPartyStageStart(const JSONNode& data) {
    int stage = data["stage"].AsInt();
    std::string room = data["roomName"].AsText();
    if (!myParty || stage < 0 || stage > lastStageIndex || !AcceptOrder(data)) return;
    PlayerStamina = data["stamina"].AsInt();
    if (IsDailyDungeonRoom(room))
        return FollowIntoRoom(room, Entrance::Anywhere, [day = stage] { EnterDailyDungeon(day); });
    FollowIntoRoom(room, Entrance::WorldMap, [stage] {
        StageAvailable = stage;
        const bool hasBecomeLeader = PartyLink::partyState == PartyState::MASTER;
        if (!hasBecomeLeader) return WorldMapStartScreen::WorldMapStartFunction();
        // That would start another fight, and all would pay again.
        WorldMapStage::Choose(stage);
        Ways::To("Forest", ForestType::FOREST, PartyLink::room);
    });
}

void PartyManager::OnPartyStartDailyDungeon(const JSONNode& data) {
    int day = data["stage"].AsInt(), difficulty = data["difficulty"].AsInt();
    std::string room = data["roomName"].AsText();
    const bool exists = IsDailyDungeonRoom(room) && day >= 0 && day <= DailyDungeonInfo::days && difficulty >= 0 &&
                        difficulty < DailyDungeonInfo::difficulties;
    if (!myParty || !exists || !AcceptOrder(data)) return;
    DailyTicketCount = data["ticket"].AsInt();
    DailyFreeCount = data["free"].AsInt();
    MarkTicketsOutdated();
    DailyDungeonData::Instance().difficulty = difficulty;
    std::string paidWords;
    if (data.HasKey("tookTicket"))
        paidWords = Localization::Localize(data["tookTicket"].AsBool() ? "One of your tickets was used."
                                                                       : "Your free entry was used.");
    FollowIntoRoom(room, Entrance::Anywhere, [day, paidWords] {
        EnterDailyDungeon(day);
        DailyDungeon::paidWords = paidWords;
    });
}

void PartyManager::EmitStartStageFail(const std::string& why) {
    Emit("PARTY_STAGE_START_FAIL", With("msg", why));
    SayWhyNotStarted(why);
}
void PartyManager::OnPartyStageStartFail(const JSONNode& data) { SayWhyNotStarted(data["message"].AsText()); }

// The leader's game says why the fight does not begin, such as "...@Ferny,Marigold". Only the game's own words with
// members' names are shown, so that nobody can pose as the game.
void PartyManager::SayWhyNotStarted(const std::string& why) const {
    auto parts = Split(why, '@');
    std::string reason = parts[0], names = parts.Count() > 1 ? parts[1] : "";
    auto reasons = {PartyStart::staminaLack, PartyStart::unstable, PartyStart::ticketLack, PartyStart::entriesUsedUp};
    const bool isKnown = std::ranges::count(reasons, reason) || ErrorCodes::IsKey(reason);
    auto isMember = [this](auto& name) {
        return std::ranges::count(Members(), ToCleanSingleLine(name), &Member::name);
    };
    const bool areMembers = names.empty() || std::ranges::all_of(Split(names, ','), isMember);
    if (!isKnown || !areMembers) reason = PartyStart::unstable;
    DynamicErrorScreen::Say(Format(Localization::Localize(reason), names));
}

// --- The leader's orders

static bool IsReturnOrder(int action) {
    return action == PartyOrders::ToVillage || action == PartyOrders::HomeFromStage ||
           action == PartyOrders::HomeFromDaily;
}
static bool CannotContinue() { return CurHp < 1 || PartyLink::notReachableStageClear; }
// Closes the results of the fight that the order ends, and goes home. Returns false if they were not open.
static bool LeaveResultScreen(int action) {
    auto screens = UIScreenManager::Instance();
    if (action == PartyOrders::HomeFromDaily) return screens->CallScreen(dailyResultPanel, "PartyReturnLobby");
    auto results = screens->Open<DropSystemScreen>("DropSystemPanel");
    if (!results) return false;
    results->ReturnToLobby();
    return true;
}

void PartyManager::EmitPartyWroldMapControl(int action, int value) {
    if (action == PartyOrders::DailyAgain) return;  // PARTY_DAYDUNGEON_START calls the members
    JsonValue data;
    data["action"] = action;
    data["value"] = value;
    if (action == PartyOrders::AwaitCall) membersToInvite = partyMembers;
    if (!IsReturnOrder(action)) return void(Emit("PARTY_WROLDMAP_CONTROL", data));
    CallOutOfFight("PARTY_WROLDMAP_CONTROL", data);
    if (action == PartyOrders::ToVillage) return;  // the button for it takes the leader there
    const bool isOnWay = LeaveResultScreen(action);
    if (!isOnWay && CannotContinue()) PartyGoToLobby();
}

static Ref<WorldMapStartScreen> FindStagePanel() {
    return UIScreenManager::Instance()->Open<WorldMapStartScreen>("WorldMapStartPanel");
}
static void OpenStagePanel(int stage) {  // also called when another member arrives at the map
    auto map = WorldMapStage::Instance();
    const bool isOpen = FindStagePanel() && StageAvailable == stage;
    if (map && !isOpen) map->StartTask(map->LoadPossibleLootData(stage));
}
static void CloseStagePanel() {
    if (auto map = WorldMapStage::Instance()) map->isStageClickCheck = false;  // also stops one that still loads
    if (auto panel = FindStagePanel()) panel->Close();
}

// Shows on this member's world map what the leader looks at.
static void FollowOnMap(int action, int value) {
    auto map = WorldMapStage::Instance();
    auto stagePanel = FindStagePanel();
    const bool turnsStage = action == PartyOrders::NextStage || action == PartyOrders::PreviousStage;
    if (action == PartyOrders::OpenStage) OpenStagePanel(value);
    if (action == PartyOrders::CloseStage) CloseStagePanel();
    if (turnsStage && stagePanel) stagePanel->ChangeStageInfo(action == PartyOrders::PreviousStage);
    if (action == PartyOrders::NextMap && map) map->WorldMapRightMove();
    if (action == PartyOrders::PreviousMap && map) map->WorldMapLeftMove();
    if (action == PartyOrders::JumpToMap && map) map->StageChange(value);
}

void PartyManager::OnPartyWorldMapControl(const JSONNode& data) {
    if (!AcceptOrder(data)) return;  // it is repeated, or the player is leaving the party
    const int action = data["action"].AsInt(), value = data["value"].AsInt();
    switch (action) {
        case PartyOrders::ToVillage:
        case PartyOrders::HomeFromStage:
        case PartyOrders::HomeFromDaily:
            return FollowHome(action);
        case PartyOrders::DailyAgain:
            UIScreenManager::Instance()->CallScreen(dailyResultPanel, "PartyReplay");
            return;
        case PartyOrders::SomebodyLacksStamina:
            CoroutineHandler::Instance()->RunCoroutine(PartyStart::SayWhoLacksStamina());
            return;
        case PartyOrders::AwaitCall:
            return LeaveUntilCalled();
        default:
            FollowOnMap(action, value);
    }
}

void PartyManager::LeaveUntilCalled() {
    const std::string leader = partyMasterName;  // leaving the party clears it
    if (myParty && LeavePartyAtOnce())
        TopNotificationManager::Say("{0} is off to the temple hall, and will invite you from there.", leader);
}

void PartyManager::FollowHome(int order) {
    // On the map its own button takes him home. The call fails until the panel with it is open.
    if (WorldMapStage::Instance() && UIScreenManager::Instance()->CallScreen("WorldMapHUDPanel", "BackToLobby")) return;
    if (!IsInPartyFight() && !IsOnMapOrOnWayThere()) return;
    if (auto results = UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel"))
        return results->FollowLeaderHome();
    if (LeaveResultScreen(order)) return;  // those of the daily dungeon
    if (CannotContinue()) return PartyGoToLobby();
    followTask.Stop();
    const bool isOnWay = IsLoadingScene() || Scenes::Active() == "WorldMap";
    const bool hasWon = IsInStage() && monsterNeedTokill <= 0;
    if (isOnWay)
        followTask = StartTask(GoHomeOnceLoaded());
    else if (hasWon)
        followTask = StartTask(WaitClearScreen());
}

Task PartyManager::GoHomeOnceLoaded() {
    while (IsLoadingScene()) co_await NextFrame();
    if (Scenes::Active() != "Lobby") PartyGoToLobby();
}

// The leader goes home while this player still looks at the end of the fight: this game follows some seconds after the
// results have opened. Nothing happens if the player goes home by himself before that.
Task PartyManager::WaitClearScreen() {
    constexpr float secondsToLook = 5;
    auto screens = UIScreenManager::Instance();
    bool wasDailyOpen = false;
    for (float left = secondsToLook; left > 0; left -= Time::unscaledDelta) {
        if (auto results = screens->Open<DropSystemScreen>("DropSystemPanel")) co_return results->FollowLeaderHome();
        const bool hasJustOpened = !wasDailyOpen && screens->IsVisible(dailyResultPanel);
        if (hasJustOpened) wasDailyOpen = true;
        const bool isServerAsked = StageResult::Now().asking.Running();  // then the results are still to come
        if (hasJustOpened || isServerAsked) left = secondsToLook;        // the time begins anew
        co_await NextFrame();
        if (!IsInStage() || IsLoadingScene()) co_return;
    }
    if (!LeaveResultScreen(PartyOrders::HomeFromDaily)) PartyGoToLobby();
}

// --- Back after a lost connection, or out of the party

void PartyManager::PartyComeBackEmit() {
    constexpr int inDailyDungeon = -2;
    JsonValue data = JsonValue::Object();
    if (forestType == ForestType::DAILYDUNGEON) {
        data["dayDungeonStage"] = DailyDungeonData::Instance().selectDay;
        data["stage"] = inDailyDungeon;
    } else if (forestType == ForestType::FOREST)
        data["stage"] = StageAvailable;
    Emit("PARTY_COMEBACK", data);
}

void PartyManager::OnPartyComeBack(const JSONNode& data) {
    const bool isPartyGone = data["retCode"].AsInt() == 0;  // it has gone on without this player
    if (!isPartyGone || IsLoadingScene()) return;           // in a loading scene he is already following its leader
    EmitLeaveParty();
    isBackMemberOut = true;
    PartyGoToLobby();
}

Task PartyManager::OutForestParty() {
    constexpr const char* reason = "I left the party because the internet was unstable.";
    while (IsLoadingScene()) co_await NextFrame();
    if (Scenes::Active() == "Lobby") co_return void(DynamicErrorScreen::Say(reason));
    if (!IsInStage() && Scenes::Active() != "WorldMap") co_return;
    isBackMemberOut = true;  // the village then says the same
    PartyGoToLobby();
}

bool PartyManager::DestroyParty() {
    if (!PartyLink::maxRepeat) return false;  // the party still has tries left
    PartyLink::maxRepeat = false;
    isBackMemberOut = true;
    EmitLeavePartyQuietly();
    PartyGoToLobby();
    return true;
}

// --- Full bags, and why the player is back in the village

void PartyManager::OnPartyInventoryCheck(const JSONNode& data) {
    PartyLink::inventoryFull = data["retCode"].AsInt() == 0;
    fullInventoryMembers.clear();
    if (!PartyLink::inventoryFull) return;
    for (int i = 0; i < data["data"].Count(); i++)
        fullInventoryMembers += (i ? ",\"" : "\n\"") + data["data"][i]["name"].AsText() + "\"";
}

std::string PartyManager::GetMessage() const {
    if (isBackMemberOut)
        return cooperativeDungeonTimeout
                   ? "I failed the cooperative dungeon challenge and was withdrawn from the party."
                   : "I left the party because the internet was unstable.";
    if (PartyLink::isDiePartyMember) return "I was moved to the lobby because there was a dead party member.";
    if (!PartyLink::inventoryFull) return "Not Applicable";
    return Localization::Localize("I was moved to the lobby because there was a party member full of bags.") +
           fullInventoryMembers;
}

const bool PartyManager::followingHandlersAdded = [] {
    AddHandler("PARTY_GO_WORLDMAP", &PartyManager::OnGoWorldMap);
    AddHandler("PARTY_STAGE_START", &PartyManager::OnPartyStageStart);
    AddHandler("PARTY_STAGE_START_FAIL", &PartyManager::OnPartyStageStartFail);
    AddHandler("PARTY_WROLDMAP_CONTROL", &PartyManager::OnPartyWorldMapControl);
    AddHandler("PARTY_DAYDUNGEON_START", &PartyManager::OnPartyStartDailyDungeon);
    AddHandler("PARTY_COMEBACK", &PartyManager::OnPartyComeBack);
    AddHandler("PARTY_INVENTORYCHECK", &PartyManager::OnPartyInventoryCheck);
    AddHandler("PARTY_STAGETRYCOUNT", &PartyManager::OnPartyStageTryCount);
    return true;
}();
