// The temple's missions, which only cooperative parties can play: the leader chooses one, and at its end each member
// takes a card.
#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Graphics.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/spawn/CooperativeDungeonSpawnPoint.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/tables/GameDictionary.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/rewards/ItemMallItemCard.h"
#include "game/items/slots/ItemSlot.h"
#include "game/modes/temple/CooperativeDungeon.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/social/ranking/PowerChange.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

constexpr const char* startPanel = "CooperativeDungeonStartPanel";

// Sends the leader's order, with the choice on the panel as `value`, or the room to enter as `place`, such as
// "Foxes_Temple_0/3".
void PartyManager::EmitCooperativeSelect(int action, int value, const std::string& place) {
    JsonValue data;
    data["action"] = action;
    if (action == EnterMission) {
        data["idx"] = ToIntOr0(place.substr(place.rfind('/') + 1));
        data["value"] = place;
        return CallIntoFight("PARTY_COOPERATIVEMISSION", data);
    }
    data["value"] = value;
    if (action == FailMission) return CallOutOfFight("PARTY_COOPERATIVEMISSION", data);
    Emit("PARTY_COOPERATIVEMISSION", data);
}

// Shows which mission or difficulty the leader has tapped. Each mission has four numbers: three for its difficulties,
// and one for the mission itself.
static void ShowTappedMission(int number) {
    constexpr int missions = 4, difficulties = 3;
    const int mission = number / (difficulties + 1), difficulty = number % (difficulties + 1);
    if (number < 0 || mission >= missions) return;
    SoundManager::PlayButtonTapSFX();
    auto screens = UIScreenManager::Instance();
    const bool isMissionItself = difficulty == difficulties;
    if (isMissionItself)
        screens->CallScreen(startPanel, "ChooseDungeonForMember", {mission});
    else
        screens->CallScreen(startPanel, "ChooseDifficultyForMember", {mission * difficulties + difficulty + 1});
}

// `value`: the panel is closed or open, or what the leader has tapped on it.
static void ShowLeadersChoice(int value) {
    constexpr int panelIsClosed = 0, panelIsOpen = 1, firstTap = 2;
    // A member who fights or trades does not see the choice. He is called once the mission starts.
    if (Scenes::Active() != "Lobby" || Trading) return;
    auto screens = UIScreenManager::Instance();
    if (value == panelIsClosed) return screens->ForceHide(startPanel);
    if (value != panelIsOpen) return ShowTappedMission(value - firstTap);
    screens->AllBack();
    screens->Show(startPanel);
}

static Task ReturnToLobbyAfter(float seconds) {
    co_await RealSeconds(seconds);
    PartyManager::Instance().PartyGoToLobby();
}

void PartyManager::OnCooperativeSelect(const JSONNode& data) {
    if (!myParty) return;
    const int action = data["action"].AsInt();
    if (action == ShowChoice) return ShowLeadersChoice(data["value"].AsInt());
    if (action == FailMission && AcceptOrder(data) && IsInPartyFight()) OnMissionFailed();
    if (action == EnterMission && AcceptOrder(data)) OnMissionStarted(data);
}

void PartyManager::OnMissionFailed() {
    DynamicErrorScreen::Say("Failed to attack the dungeon. return to lobby.");
    cooperativeDungeonTimeout = true;
    if (auto stage = GeneratorParent::forestGenerator)
        for (auto& area : stage->spawnPoints) area->node->SetActive(false);
    constexpr float secondsToRead = 2.5;
    StartTask(ReturnToLobbyAfter(secondsToRead));
}

void PartyManager::OnMissionStarted(const JSONNode& order) {
    UIScreenManager::Instance()->AllBack();
    const std::string place = order["value"].AsText();  // such as "Foxes_Temple_0/3"
    const auto slash = place.rfind('/');
    const std::string room = place.substr(0, slash);
    auto* mission = CooperativeDungeon::FindMission(ToIntOr0(place.substr(slash + 1)));
    if (room.find("Temple") == room.npos || !mission) return;
    // The materials are loaded again, because the start has cost each member an entry.
    InventoryDataHandler::Instance().firstLoadMaterial = false;
    CooperativeDungeon::ResetDailyEntries();
    templeEnterRemainCount.Set(mission->id, std::max(0, templeEnterRemainCount.Get(mission->id) - 1));
    curCooperativeDungeonData = *mission;
    FollowIntoRoom(room, Entrance::Anywhere, [] {
        toCooperativeLobby = true;  // all members return to the temple's hall, and use its chat
        CooperativeDungeon::StartFight();
    });
}

// --- The cards: each belongs to the member who picks it first. They lie face down until all have chosen.

static Ref<DropSystemScreen> FindOpenResultScreen() {
    return UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel");
}

static void ShowCardOwner(int place, const std::string& owner) {
    auto results = FindOpenResultScreen();
    if (!results || place < 0 || place >= results->cards.Count()) return;
    const bool isTaken = !owner.empty();
    results->cards[place]->SelectCard(isTaken, owner);
}

static bool hasMissionResult;  // the server has answered that the mission has ended

void PartyManager::EmitCooperativeDungeonClear() {
    hasMissionResult = false;
    auto isDone = [scene = Scenes::Active()] { return hasMissionResult || Scenes::Active() != scene; };
    StartTask(EventClient::Game().EmitRepeatedlyUntil("PARTY_COOPERATIVEMISSION_COMPLATE", "", isDone));
}

void PartyManager::OnCooperativeComplete(const JSONNode& data) {
    hasMissionResult = true;
    constexpr int unknownMission = -2;
    if (data["retCode"].AsInt() == unknownMission)
        return void(DynamicErrorScreen::Say("The connection to the server is unstable. You'll be moved to the lobby.",
                                            [this] { PartyGoToLobby(); }));
    auto stage = GeneratorParent::forestGenerator;
    // The server repeats this event after a reconnect: the cards may be open already.
    if (forestType != ForestType::TEMPLE || !stage || FindOpenResultScreen()) return;
    stage->ShowBattleHud(false);
    stage->HidePhotonViewObj();
    PowerManager::HidePowerUI();
    StartTask(SetCardData(data["itemList"]));
}

constexpr const char* cardIsTaken = "This card has already been selected.";
// The message asks for another choice. It would cover the cards once they are open.
static void CloseCardIsTaken() {
    auto screens = UIScreenManager::Instance();
    auto message = screens->Open<DynamicErrorScreen>("DynamicErrorPanel");
    if (message && message->messageLabel->text == Localization::Localize(cardIsTaken))
        screens->ForceHide("DynamicErrorPanel");
}

static bool isChoiceOver;  // also if its end comes before the cards are shown, as after a phone's sleep
static void EndCardChoice(DropSystemScreen& results) {
    isChoiceOver = true;
    CloseCardIsTaken();
    results.AllOpenCard();
    constexpr bool isStop = true;
    results.ActiveCountdown(0, {}, isStop);
    results.SetSubTitle(Localization::Localize("Return to lobby soon."), White);
}

static void FillCard(ItemMallItemCard& card, const JSONNode& prize) {
    JSONNode names = prize["equipmentName"];
    const bool hasNameForEachCharacter = names.Count() > 1;
    card.itemId = prize["id"].AsInt();
    card.SetInformationCardWithoutUpdate(prize["inventoryType"].AsInt(),
                                         names[hasNameForEachCharacter ? CharacterPlayer : 0].AsText(),
                                         prize["count"].AsInt());
}

// Shows a card for each prize, and gives the player ten seconds to choose one of them.
Task PartyManager::SetCardData(JSONNode itemList) {
    isChoiceOver = false;
    UIScreenManager::Instance()->Show("DropSystemPanel");
    auto results = FindOpenResultScreen();
    if (!results) co_return;
    results->ActiveButtons(false);
    for (int i = 0; i < results->cards.Count(); i++)
        Guard("a card", [&] { FillCard(*results->cards[i], itemList[i]); });  // a faulty prize leaves its card empty
    co_await results->ShowCards();
    if (!results) co_return;
    if (isChoiceOver) co_return EndCardChoice(*results);
    auto showWait = [results] { results->SetSubTitle(Localization::Localize("Waiting for selection"), White); };
    constexpr float secondsToChoose = 10;
    constexpr bool isStop = false;
    results->ActiveCountdown(secondsToChoose, showWait, isStop);
}

void PartyManager::OnChooseOneReward(const JSONNode& data) {
    const bool isRefused = data["retCode"].AsInt() == -1;
    if (!isRefused) {
        const int place = ToIntOr0(data["item"]["id"].AsText()) - 1;  // the server counts from 1
        return ShowCardOwner(place, data["item"]["name"].AsText());
    }
    if (isChoiceOver) return;  // he sees which card he got instead
    DynamicErrorScreen::Say(cardIsTaken);
    if (auto results = FindOpenResultScreen()) results->checkOpen = false;  // he may choose again
}

static TaskHandle returnToLobbyTask;  // leads this player home once all members have chosen a card
// Stops the task if the player has already gone home.
static const bool returnTaskResetRegistered = ResetOnPlaceChange([] { returnToLobbyTask.Stop(); });

// Also called after a reconnect: if there are no owners any more, the choice has ended meanwhile.
void PartyManager::ShowCardOwners(const JSONNode& owners) {
    for (int i = 0; i < owners.Count(); i++) ShowCardOwner(i, owners[i]["name"].AsText());
    auto results = FindOpenResultScreen();
    const bool hasMissedEnd = owners.Count() == 0 && results && !returnToLobbyTask.Running();
    if (!hasMissedEnd) return;
    for (auto& bag : InventoryDataHandler::Bags()) bag.isFresh() = false;  // his prize can be in any of them
    EndCardChoice(*results);
    constexpr float secondsToLook = 3;
    returnToLobbyTask = Instance().StartTask(ReturnToLobbyAfter(secondsToLook));
}

void PartyManager::OnCooperativeEndChoice(const JSONNode& data) {
    auto results = FindOpenResultScreen();
    if (!results) return;
    ShowCardOwners(data["item"]);
    for (auto& card : results->cards) {
        if (card->CardOwner() != FinalUsername) continue;
        for (auto& bag : InventoryDataHandler::Bags())
            if (bag.kind == card->inventoryType) bag.isFresh() = false;  // his prize is in it: it is loaded again
    }
    EndCardChoice(*results);
}

void PartyManager::OnCooperativeResult(const JSONNode& data) {
    JSONNode info = data["info"];
    SetPlayerGold(ParseLong(info["gold"].AsText()));
    playerGem = info["dia"].AsInt();
    PlayerStamina = info["stamina"].AsInt();
    CoroutineHandler::Instance()->RunCoroutine(InventoryDataHandler::Instance().LoadInventoryData());
    const float secondsToLook = std::max(float(curCooperativeDungeonData.toLobbyTime.TotalSeconds()), 1.f);
    if (IsInPartyFight()) returnToLobbyTask = StartTask(ReturnToLobbyAfter(secondsToLook));
}

const bool PartyManager::missionHandlersAdded = [] {
    AddHandler("PARTY_COOPERATIVEMISSION", &PartyManager::OnCooperativeSelect);
    AddHandler("PARTY_COOPERATIVEMISSION_COMPLATE", &PartyManager::OnCooperativeComplete);
    AddHandler("PARTY_COOPERATIVEMISSION_CHOICE", &PartyManager::OnChooseOneReward);
    AddHandler("PARTY_COOPERATIVEMISSION_ENDCHOICE", &PartyManager::OnCooperativeEndChoice);
    AddHandler("PARTY_COOPERATIVEMISSION_RESULT", &PartyManager::OnCooperativeResult);
    return true;
}();
