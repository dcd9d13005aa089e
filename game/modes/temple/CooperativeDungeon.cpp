#include "game/modes/temple/CooperativeDungeon.h"

#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/modes/worldmap/PartyStart.h"
#include "game/net/Ask.h"
#include "game/net/CharacterData.h"
#include "game/net/LineWords.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(CooperativeDungeonStartScreen, BenchScreen, mainTabs, difficultTabs, rankTabs, remainText, curTicketText,
       useTicketText, startButtonText, partyText, nameText, guideText, ruleText, mainPicture, infoWindow, rankWindow,
       rewardWindow, rewardItems, rankSlots, noRank)
CALLS(CooperativeDungeonStartScreen, OnChooseDungeonButtonClick, OnChooseDifficultyButtonClick, ChooseDungeonForMember,
      ChooseDifficultyForMember, OnRewardButtonClick, OnRankButtonClick, OnChooseRankDifficultyButtonClick,
      OnInfoButtonClick, OnPartyButtonClick, OnStartButtonClick)
FIELDS(CooperativeDungeonRankSlot, Component, trophy, rankText, recordText, names)

// A mission's number, from 1 on, says which dungeon it is and how difficult; both count from 0.
constexpr int difficulties = 3;
static int MissionId(int dungeon, int difficulty) { return dungeon * difficulties + difficulty + 1; }
static int DungeonOf(int mission) { return (mission - 1) / difficulties; }
static int DifficultyOf(int mission) { return (mission - 1) % difficulties; }

static const bool entranceRegistered =
    PanelEntrances::Add({.panels = {"CooperativeDungeonStartPanel"}, .load = [] {
                             return InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials);
                         }});

// --- Entering

const CooperativeDungeonData* CooperativeDungeon::FindMission(int id) {
    for (auto& mission : GameDictionary::cooperativeDungeonDatas)
        if (mission.id == id) return &mission;
    return nullptr;
}

void CooperativeDungeon::StartFight() {
    englishMapName = "Temple";
    Ways::To("CooperativeForest", ForestType::TEMPLE, PartyLink::room);
}

static DateTime counted;  // the day on which `templeEnterRemainCount` was counted
CHARACTER_SECTION(cooperativeMissionUserInfo) { counted = ServerNow().Date(); }

void CooperativeDungeon::ResetDailyEntries() {
    DateTime today = ServerNow().Date();
    if (counted == today) return;
    counted = today;
    templeEnterRemainCount = maxEnterCount;
}

// --- The server's answer to the payment: a result for each member. Either all have paid, or nobody has

static void ReadOwnEntriesLeft(const JSONNode& results, int mission) {
    CooperativeDungeon::ResetDailyEntries();
    for (int i = 0; i < results.Count(); i++)
        if (results[i]["name"].AsText() == FinalUsername)
            templeEnterRemainCount.Set(mission, results[i]["leftCount"].AsInt());
}

static std::string NamesWithCode(const JSONNode& results, int code) {
    std::string names;
    for (int i = 0; i < results.Count(); i++)
        if (results[i]["returnValue"].AsInt() == code)
            names += (names.empty() ? "" : ", ") + results[i]["name"].AsText();
    return names;
}

// Tells the whole party whose tickets or entries were too few. Returns false if all have paid.
static bool TellWhoCouldNotPay(const JSONNode& results) {
    constexpr int tooFewTickets = -74, usedUp = -689;
    if (results.kind() != JSONNode::Kind::Array) {
        DynamicErrorScreen::Say("An error occurred while transferring data. Please contact \\n official cafe.");
        return true;
    }
    for (auto [code, words] : {std::pair(usedUp, PartyStart::entriesUsedUp), {tooFewTickets, PartyStart::ticketLack}}) {
        std::string names = NamesWithCode(results, code);
        if (names.empty()) continue;
        if (PartyLink::EmitStartStageFail) PartyLink::EmitStartStageFail(words + ("@" + names));
        return true;
    }
    return false;
}

static bool MayStart(const CooperativeDungeonData& mission) {  // false, with a message, if the party is too small
    if (PartyLink::memberCount() >= mission.minPlayer) return true;
    DynamicErrorScreen::Say(Format(Localization::Localize("Need {0} players."), mission.minPlayer));
    return false;
}

static Task Pay(CooperativeDungeonData mission) {
    if (!co_await Ways::CreatePartyRoom("Temple")) co_return;
    if (!MayStart(mission)) co_return Ways::LeavePartyRoom();  // somebody has left meanwhile
    Answer paid = co_await Ask({.script = "UpdatePlayerData_SP/Player_Stamina/cooperative_useitem",
                                .root = "cooperative_useitem",
                                .form = {{"party", PartyLink::Names()}, {"idx", std::to_string(mission.id)}},
                                .bags = renewInventory::Materials});
    if (!paid) co_return Ways::LeavePartyRoom();
    const JSONNode results = paid.data["resultList"];
    ReadOwnEntriesLeft(results, mission.id);
    if (TellWhoCouldNotPay(results)) co_return Ways::LeavePartyRoom();
    curCooperativeDungeonData = mission;
    if (PartyLink::EmitCooperativeStart)
        PartyLink::EmitCooperativeStart(PartyLink::room + "/" + std::to_string(mission.id));
    CooperativeDungeon::StartFight();
}
Task CooperativeDungeon::Enter(const CooperativeDungeonData& chosen) { return Ways::RunDetached(Pay(chosen)); }

// --- Choosing a mission

void CooperativeDungeonStartScreen::Show() {
    BenchScreen::Show();
    CooperativeDungeon::ResetDailyEntries();
    ChooseDungeonForMember(0);
}

Task CooperativeDungeonStartScreen::Reload() {
    CooperativeDungeon::ResetDailyEntries();
    co_return UIScreenManager::Redraw();
}

constexpr int panelChoice = 0;  // the action of an order that tells what the leader has tapped on this panel

// Tells the members' games what the leader has tapped. Each dungeon has four numbers, the first one from 2 on: one for
// each of its buttons, which are its difficulties and, as the last one, the dungeon itself.
constexpr int dungeonItself = difficulties;
static void SendSelection(int dungeon, int button) {
    constexpr int firstNumber = 2, numbersPerDungeon = difficulties + 1;
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::EmitCooperativeSelect)
        PartyLink::EmitCooperativeSelect(panelChoice, firstNumber + numbersPerDungeon * dungeon + button);
}

void CooperativeDungeonStartScreen::OnChooseDungeonButtonClick(int tab) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!PartyOrders::MayChooseDestination()) return;
    ChooseDungeonForMember(tab);
    SendSelection(tab, dungeonItself);
}
void CooperativeDungeonStartScreen::OnChooseDifficultyButtonClick(int tab) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!PartyOrders::MayChooseDestination()) return;
    const int dungeon = DungeonOf(curDungeonId);
    ChooseDifficultyForMember(MissionId(dungeon, tab));
    SendSelection(dungeon, tab);
}
void CooperativeDungeonStartScreen::ChooseDungeonForMember(int tab) {
    constexpr int easiest = 0;
    ChooseDifficultyForMember(MissionId(tab, easiest));
}
void CooperativeDungeonStartScreen::ChooseDifficultyForMember(int id) {
    if (!CooperativeDungeon::FindMission(id)) return;
    curDungeonId = id;
    Redraw();
}

void CooperativeDungeonStartScreen::OnFrame() {  // another member may be the leader now
    partyText->text = LineWords(PartyOrders::WaitText());
}

void CooperativeDungeonStartScreen::Redraw() {
    constexpr const char* words[] = {"Beginner", "Intermediate", "Advanced"};
    auto* mission = CooperativeDungeon::FindMission(curDungeonId);
    if (!mission) return;
    int dungeon = DungeonOf(curDungeonId), difficulty = DifficultyOf(curDungeonId);
    std::string number = dungeon ? std::to_string(dungeon + 1) : "";  // the first dungeon's texts have none
    MarkChosenTab(mainTabs, dungeon);
    MarkChosenTab(difficultTabs, difficulty);
    mainPicture->sprite = Sprites::Find("cooperativedungeonmapbundle", "TempleCut" + number);
    guideText->text = Localization::Localize("Temple guide" + number);
    ruleText->text = Localization::Localize("Temple rule" + number);
    nameText->text = Localization::Localize("Temple") + " " + Localization::Localize(words[difficulty]);
    remainText->text = mission->limitedTime.ToString("hh\\:mm\\:ss\\:ff");
    int left = templeEnterRemainCount.Get(curDungeonId);  // can be above a day's usual number, if one was bought
    startButtonText->text = Format(Localization::Localize("Start (remaining {0}/{1})"), left,
                                   std::max(left, maxEnterCount.Get(curDungeonId)));
    useTicketText->text = ToText(mission->needItemCount, "N0");
    curTicketText->text = std::to_string(InventoryDataHandler::Instance().OwnedMaterialCount(mission->needItemId));
}

// --- Windows over the panel

void CooperativeDungeonStartScreen::OnRewardButtonClick() {
    SoundManager::PlayButtonTapSFX();
    constexpr int noStars = 0;
    for (int difficulty = 0; difficulty < rewardItems.Count(); difficulty++) {
        List<Reward> rewards;
        if (auto* mission = CooperativeDungeon::FindMission(MissionId(DungeonOf(curDungeonId), difficulty)))
            for (auto& item : mission->rewardList)
                rewards.Add(Reward::Of(Reward::InventoryNumbers, item.inventoryType, item.name, item.count, noStars,
                                       item.equipmentLevel));
        ShowRewardTiles(rewardItems[difficulty], rewards);
    }
    rewardWindow->SetActive(true);
}
void CooperativeDungeonStartScreen::OnRankButtonClick() {
    rankWindow->SetActive(true);
    OnChooseRankDifficultyButtonClick(DifficultyOf(curDungeonId));
}
void CooperativeDungeonStartScreen::OnChooseRankDifficultyButtonClick(int tab) {
    SoundManager::PlayButtonTapSFX();
    MarkChosenTab(rankTabs, tab);
    StartTask(Work(ShowRanks(tab)));
}

Task CooperativeDungeonStartScreen::ShowRanks(int difficulty) {
    int mission = MissionId(DungeonOf(curDungeonId), difficulty);
    noRank->SetActive(false);
    for (auto& slot : rankSlots) slot->node->SetActive(false);
    Answer best = co_await Ask({.script = "CooperativeDungeon/ranking",
                                .root = "cooperativeDungeonRanking",
                                .form = {{"idx", std::to_string(mission)}},
                                .mayBeMissing = true});
    const bool hasRanks = best && best.data["list"].Count();
    noRank->SetActive(!hasRanks);
    if (!hasRanks) co_return;
    const JSONNode list = best.data["list"];
    for (int i = 0; i < std::min(list.Count(), rankSlots.Count()); i++) {
        List<std::string> names;
        for (int name = 0; name < list[i]["names"].Count(); name++) names.Add(list[i]["names"][name].AsText());
        rankSlots[i]->SetSlot(i + 1, names, TimeSpan::FromSeconds(list[i]["seconds"].AsInt()).ToString("mm\\:ss"));
        rankSlots[i]->node->SetActive(true);
    }
}
void CooperativeDungeonStartScreen::OnInfoButtonClick(bool open) {
    SoundManager::PlayButtonTapSFX();
    infoWindow->SetActive(open);
}
void CooperativeDungeonStartScreen::OnPartyButtonClick() {
    LobbyHUDScreen::Refresh(&LobbyHUDScreen::OnPartyButtonClick);
}

void CooperativeDungeonStartScreen::OnBack() {
    if (busy) return;
    for (auto& window : {rankWindow, rewardWindow, infoWindow})
        if (window->IsActiveIgnoringParents()) return window->SetActive(false);
    constexpr int closePanel = 0;
    const bool isInParty = PartyLink::partyState != PartyState::NONE;  // then the panels of all members close, too
    if (isInParty && PartyLink::EmitCooperativeSelect) PartyLink::EmitCooperativeSelect(panelChoice, closePanel);
    BenchScreen::OnBack();
}

void CooperativeDungeonStartScreen::OnStartButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!PartyOrders::MayChooseDestination()) return;
    if (PartyLink::partyState == PartyState::NONE)
        return void(DynamicErrorScreen::Say("If there is a party, only the party leader can enter."));
    auto* mission = CooperativeDungeon::FindMission(curDungeonId);
    if (!mission || !MayStart(*mission)) return;
    StartTask(Work(CooperativeDungeon::Enter(*mission)));
}

void CooperativeDungeonRankSlot::SetSlot(int rank, const List<std::string>& members, const std::string& record) {
    constexpr const char* trophies[] = {"icon_1stTrophy", "icon_2ndTrophy", "icon_3rdTrophy"};
    const bool hasTrophy = rank >= 1 && rank <= int(std::size(trophies));
    trophy->node->SetActive(hasTrophy);
    if (hasTrophy) trophy->sprite = Sprites::Find("renewuiresource", trophies[rank - 1]);
    rankText->text = hasTrophy ? "" : std::to_string(rank);
    for (int i = 0; i < names.Count(); i++) names[i]->text = i < members.Count() ? members[i] : "";
    // The last text also has the names for which there is none.
    for (int i = names.Count(); i < members.Count(); i++) names.back()->text += ", " + members[i];
    recordText->text = record;
}
