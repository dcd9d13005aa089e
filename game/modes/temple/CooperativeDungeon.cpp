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

constexpr int difficulties = 3;

static const bool opens =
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

// Whether every member has paid. If not, the whole party reads whose tickets or entries were too few.
static bool AllHavePaid(const JSONNode& results, int mission) {
    constexpr int tooFewTickets = -74, usedUp = -689;
    if (!results.Count()) {
        DynamicErrorScreen::Say("An error occurred while transferring data. Please contact \\n official cafe.");
        return false;
    }
    auto with = [&](int code) {
        std::string names;
        for (int i = 0; i < results.Count(); i++)
            if (results[i]["returnValue"].AsInt() == code)
                names += (names.empty() ? "" : ", ") + results[i]["name"].AsText();
        return names;
    };
    CooperativeDungeon::ResetDailyEntries();
    for (int i = 0; i < results.Count(); i++)
        if (results[i]["name"].AsText() == FinalUsername)
            templeEnterRemainCount.Set(mission, results[i]["leftCount"].AsInt());
    for (auto [code, words] : {std::pair(usedUp, PartyStart::entriesUsedUp), {tooFewTickets, PartyStart::ticketLack}})
        if (std::string names = with(code); !names.empty()) {
            if (PartyLink::EmitStartStageFail) PartyLink::EmitStartStageFail(words + ("@" + names));
            return false;
        }
    return true;
}

static bool HasEnoughPlayers(const CooperativeDungeonData& mission) {
    if (PartyLink::memberCount() >= mission.minPlayer) return true;
    DynamicErrorScreen::Say(Format(Localization::Localize("Need {0} players."), mission.minPlayer));
    return false;
}

static Task Pay(CooperativeDungeonData mission) {
    if (!co_await Ways::CreatePartyRoom("Temple")) co_return;
    if (!HasEnoughPlayers(mission)) co_return Ways::LeavePartyRoom();  // somebody has left meanwhile
    Answer paid = co_await Ask({.script = "UpdatePlayerData_SP/Player_Stamina/cooperative_useitem",
                                .root = "cooperative_useitem",
                                .form = {{"party", PartyLink::Names()}, {"idx", std::to_string(mission.id)}},
                                .bags = renewInventory::Materials});
    if (!paid || !AllHavePaid(paid.data["resultList"], mission.id)) co_return Ways::LeavePartyRoom();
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

static bool Press() {
    SoundManager::PlayButtonTapSFX();
    return PartyOrders::MayChooseDestination();
}

// Tells the members' games what the leader has tapped: 5, 9, 13 and 17 are the dungeons, the three numbers before each
// its difficulties.
static void SendSelection(int value) {
    if (PartyLink::partyState == PartyState::MASTER && PartyLink::EmitCooperativeSelect)
        PartyLink::EmitCooperativeSelect(0, value);
}

void CooperativeDungeonStartScreen::OnChooseDungeonButtonClick(int tab) {
    if (busy || !Press()) return;
    ChooseDungeonForMember(tab);
    SendSelection(4 * tab + 5);
}
void CooperativeDungeonStartScreen::OnChooseDifficultyButtonClick(int tab) {
    if (busy || !Press()) return;
    int dungeon = (curDungeonId - 1) / difficulties;
    ChooseDifficultyForMember(dungeon * difficulties + tab + 1);
    SendSelection(4 * dungeon + tab + 2);
}
void CooperativeDungeonStartScreen::ChooseDungeonForMember(int tab) {
    ChooseDifficultyForMember(tab * difficulties + 1);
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
    int dungeon = (curDungeonId - 1) / difficulties, difficulty = (curDungeonId - 1) % difficulties;
    std::string number = dungeon ? std::to_string(dungeon + 1) : "";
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
    int first = (curDungeonId - 1) / difficulties * difficulties + 1;
    for (int i = 0; i < rewardItems.Count(); i++) {
        List<Reward> rewards;
        if (auto* mission = CooperativeDungeon::FindMission(first + i))
            for (auto& item : mission->rewardList)
                rewards.Add(Reward::Of(Reward::InventoryNumbers, item.inventoryType, item.name, item.count, 0,
                                       item.equipmentLevel));
        ShowRewardTiles(rewardItems[i], rewards);
    }
    rewardWindow->SetActive(true);
}
void CooperativeDungeonStartScreen::OnRankButtonClick() {
    rankWindow->SetActive(true);
    OnChooseRankDifficultyButtonClick((curDungeonId - 1) % difficulties);
}
void CooperativeDungeonStartScreen::OnChooseRankDifficultyButtonClick(int tab) {
    SoundManager::PlayButtonTapSFX();
    MarkChosenTab(rankTabs, tab);
    StartTask(Work(ShowRanks(tab)));
}

Task CooperativeDungeonStartScreen::ShowRanks(int difficulty) {
    int mission = (curDungeonId - 1) / difficulties * difficulties + difficulty + 1;
    noRank->SetActive(false);
    for (auto& slot : rankSlots) slot->node->SetActive(false);
    Answer best = co_await Ask({.script = "CooperativeDungeon/ranking",
                                .root = "cooperativeDungeonRanking",
                                .form = {{"idx", std::to_string(mission)}}});
    const JSONNode list = best.data["list"];
    noRank->SetActive(best && !list.Count());
    for (int i = 0; best && i < std::min(list.Count(), rankSlots.Count()); i++) {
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
    bool inParty = PartyLink::partyState != PartyState::NONE;  // then the panels of all members close, too
    if (inParty && PartyLink::EmitCooperativeSelect) PartyLink::EmitCooperativeSelect(0, 0);
    BenchScreen::OnBack();
}

void CooperativeDungeonStartScreen::OnStartButtonClick() {
    if (busy || !Press()) return;
    if (PartyLink::partyState == PartyState::NONE)
        return void(DynamicErrorScreen::Say("If there is a party, only the party leader can enter."));
    auto* mission = CooperativeDungeon::FindMission(curDungeonId);
    if (!mission || !HasEnoughPlayers(*mission)) return;
    StartTask(Work(CooperativeDungeon::Enter(*mission)));
}

void CooperativeDungeonRankSlot::SetSlot(int rank, const List<std::string>& members, const std::string& record) {
    constexpr const char* trophies[] = {"icon_1stTrophy", "icon_2ndTrophy", "icon_3rdTrophy"};
    bool best = rank >= 1 && rank <= int(std::size(trophies));
    trophy->node->SetActive(best);
    if (best) trophy->sprite = Sprites::Find("renewuiresource", trophies[rank - 1]);
    rankText->text = best ? "" : std::to_string(rank);
    for (int i = 0; i < names.Count(); i++) names[i]->text = i < members.Count() ? members[i] : "";
    for (int more = names.Count(); more < members.Count(); more++) names.back()->text += ", " + members[more];
    recordText->text = record;
}
