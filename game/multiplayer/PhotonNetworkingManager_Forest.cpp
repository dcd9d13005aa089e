#include "game/multiplayer/PhotonNetworkingManager_Forest.h"

#include "engine/core/Time.h"
#include "engine/device/Device.h"
#include "engine/ui/Input.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/multiplayer/monsters/PhotonNetworkEnemyController.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/pools/PhotonObjectPool.h"
#include "game/ui/BackKey.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(PhotonNetworkingManager_Forest, Component)

static Ref<ForestGenerator> Stage() { return GeneratorParent::forestGenerator; }

void PhotonNetworkingManager_Forest::OnCreated() {
    RoomClient::Game().AddReceiver(this, this);
    RoomClient::Game().SetPool({});  // the last fight may have reused its objects
    PartyLink::notReachable = PartyLink::notReachableStageClear = false;
    if (PartyManager::IsLeader() && forestType == ForestType::FOREST)
        PartyManager::Instance().PartyInventoryCheckEmit();
}

void PhotonNetworkingManager_Forest::OnFirstFrame() {
    // If the room is not joined yet, `OnJoinedRoom` starts this task later.
    if (!Here::IsSolo() && !Here::Waiting()) StartTask(CheckPlayer());
}

// --- Joining the room

void PhotonNetworkingManager_Forest::OnFixedStep() {
    constexpr double pauseBetweenTries = .5;
    constexpr const char* version = "0.1";
    if (!Here::Waiting()) wasInRoom = true;
    const bool needsRoom = !Here::IsSolo() && !isOver && Here::Waiting();
    if (!needsRoom || !Device::Online() || Time::RealSecondsSinceStart() < nextReconnectTime) return;
    nextReconnectTime = Time::RealSecondsSinceStart() + pauseBetweenTries;
    RoomClient& room = RoomClient::Game();
    if (room.GetRoom())
        room.Leave();  // this game is still in another room
    else if (room.GetState() == RoomClient::State::Lobby)
        room.JoinOrCreate(Here::room, {.limit = Mode::Now().players});
    else if (!room.IsConnected())
        room.Connect(version);
}

void PhotonNetworkingManager_Forest::OnJoinedRoom() {
    if (Here::Waiting()) return;  // for the fight's room: this was another one
    HideConnectionLost();
    PartyLink::notReachable = false;
    // A fight with the type `NONE` does not belong to the party: the server would answer that the party is elsewhere.
    const bool isPartyFight = forestType != ForestType::NONE;
    if (wasDisconnected && isPartyFight && PartyManager::IsInParty() && !PartyManager::IsLeader())
        PartyManager::Instance().PartyComeBackEmit();
    StartTask(CheckPlayer());
}

// Waits until the player's character and the room's other objects are there. Then a lost connection is over.
Task PhotonNetworkingManager_Forest::CheckPlayer() {
    while (!PlayerController::playerController()) co_await NextFrame();
    constexpr int framesForCopies = 3;
    for (int i = 0; i < framesForCopies; i++) co_await NextFrame();
    if (forestType == ForestType::TEMPLE) RoomClient::Game().SetPool(std::make_shared<PhotonObjectPool>());
    if (auto stage = Stage()) stage->kept.reset();
    wasDisconnected = false;
}

void PhotonNetworkingManager_Forest::OnFrame() {
    LeadIfNowMaster();
    OfferToLeaveWhileWaiting();
}

// While this game waits for the room, the player may go home: the back key asks him after 3 seconds, and the game
// itself after 15, as not every phone has that key.
void PhotonNetworkingManager_Forest::OfferToLeaveWhileWaiting() {
    constexpr double secondsUntilKeyAsks = 3, secondsUntilGameAsks = 15;
    auto stage = Stage();
    const bool isWaiting = !isOver && Here::Waiting() && stage && !stage->isIncreaseExp;
    if (!isWaiting) return EndWait();
    if (waitingForRoomSince == 0) waitingForRoomSince = Time::RealSecondsSinceStart();
    const double waited = Time::RealSecondsSinceStart() - waitingForRoomSince;
    const bool gameAsks = waited > secondsUntilGameAsks && !hasOfferedToLeave;
    const bool keyAsks = waited >= secondsUntilKeyAsks && Input::BackPressed();
    if (gameAsks) return AskWhetherToLeave();
    if (!keyAsks) return;
    const bool hasClosedWindow = BackKey::CloseTopmostWindow();  // the key first closes what is open
    if (!hasClosedWindow) AskWhetherToLeave();
}

void PhotonNetworkingManager_Forest::AskWhetherToLeave() {
    hasOfferedToLeave = true;
    LeaveStage::Ask();
    constexpr int overLoading = 9;
    auto screens = UIScreenManager::Instance();
    if (auto question = screens->Open<DynamicYesNoConfirmationScreen>("DynamicYesNoConfirmationPanel"))
        screens->RaisePopup(*question, overLoading);
}

void PhotonNetworkingManager_Forest::EndWait() {
    const bool hasAgreedToLeave = isOver;
    const bool isQuestionOutdated = hasOfferedToLeave && !hasAgreedToLeave;
    if (isQuestionOutdated) DynamicYesNoConfirmationScreen::Decline();
    hasOfferedToLeave = false;
    waitingForRoomSince = 0;
}

// --- The connection is lost

void PhotonNetworkingManager_Forest::ShowConnectionLost() {
    auto stage = Stage();
    if (stage && stage->Controllerjoystick) stage->Controllerjoystick->SetActive(false);
    reconnectOverlay.emplace();
}
void PhotonNetworkingManager_Forest::HideConnectionLost() {
    auto stage = Stage();
    if (stage && stage->Controllerjoystick) stage->Controllerjoystick->SetActive(!isAutoPlay());
    reconnectOverlay.reset();
}

void PhotonNetworkingManager_Forest::OnDisconnected() {
    auto stage = Stage();
    if (Here::IsSolo() || isOver || !stage || isCharSelect || isExitSelect || isLogout || Scenes::IsDestroyingScene())
        return;
    ShowConnectionLost();
    wasDisconnected = PartyLink::notReachable = true;
}

// --- This game becomes the room's master

// A master whose line is silent doesn't act as one. If he is alone, he is the master again once the line is back. After
// a lost connection, he first needs his character and the room's monsters.
void PhotonNetworkingManager_Forest::LeadIfNowMaster() {
    auto stage = Stage();
    const bool leadsNow = stage && !Here::IsSolo() && Here::IsRoomMaster() && !wasDisconnected;
    const bool isNewLeader = leadsNow && !leads;
    leads = leadsNow;
    if (!isNewLeader) return;
    const auto* room = RoomClient::Game().GetRoom();
    // In the temple the former master has written there how many monsters are left.
    auto* left = forestType == ForestType::TEMPLE && room ? FindProp(room->props, "NeedToKill") : nullptr;
    if (left) monsterNeedTokill = std::min(monsterNeedTokill, Convert<int>(*left));
    constexpr bool alsoInactive = true;
    for (auto& monster : Node::FindComponents<PhotonNetworkEnemyController>(alsoInactive))
        FinishDeath(*stage, *monster);
    if (stage->entranceComplete && monsterNeedTokill > 0) stage->StartTask(stage->MonsterSpawnIndicator());
}

// For a monster that had fallen before the former master left.
void PhotonNetworkingManager_Forest::FinishDeath(ForestGenerator& stage, PhotonNetworkEnemyController& monster) {
    auto info = monster.m_enemyInfo;
    // Those with `spawnData` belong to the temple's areas, and are revived at their places.
    if (!info || !info->Dead() || info->spawnData) return;
    const bool isSeen = monster.node->IsActiveIgnoringParents();
    if (isSeen && info->wasDead) return;  // it still falls, and is removed after that
    const bool isCounted = stage.DieMonsterViewId.Contains(monster.node->Get<NetworkView>()->id);
    if (!isSeen || isCounted) return Here::Remove(monster.node);
    constexpr int noCompanion = 0;
    info->EnemyTakeDamage(1, Strike::Sword, noCompanion);  // it dies again, so that it counts
}
