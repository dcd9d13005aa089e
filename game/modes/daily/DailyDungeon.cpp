#include "game/modes/daily/DailyDungeon.h"

#include "game/core/records/DailyDungeonData.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Dungeons.h"
#include "game/flow/Ways.h"
#include "game/items/buying/Need.h"
#include "game/items/inventory/renewInventory.h"
#include "game/modes/worldmap/PartyStart.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/PartyOrders.h"

using namespace GameInformation;

static DailyDungeonData& Chosen() { return DailyDungeonData::Instance(); }

// --- Today's dungeon

static void Open(const JSONNode& data) {
    Chosen().day = data["Today"].AsInt();
    Chosen().selectDay = std::max(Chosen().day, 1);
}
static void UpdateDay(const JSONNode& paid) {  // the day may have changed since the panel opened
    if (paid.HasKey("Today") && paid["Today"].AsInt() != Chosen().day) Open(paid);
}

Task DailyDungeon::Load() {
    Answer today = co_await Ask(
        {.script = "DayDungen/renew_DayDungen_Data", .root = "DayDungen_Data", .take = [](const JSONNode& data) {
             Open(data);
             for (std::size_t i = 0; i < Chosen().requiredKeyNum.size(); i++) {
                 Chosen().requiredKeyNum[i] = data["key"][int(i)].AsInt();
                 Chosen().monsterLevelByDifficulty[i] = data["monsterLevel"][int(i)].AsInt();
             }
         }});
    if (!today) Fail("the daily dungeon stays closed");
}
static const bool opens = PanelEntrances::Add({.panels = {"DailyDungeonStartPanel"}, .load = DailyDungeon::Load});

static void ReadEntryCounts(const JSONNode& data) {
    DailyTicketCount = data["ticket"].AsInt();
    DailyFreeCount = data["free"].AsInt();
}
Task DailyDungeon::LoadEntryCounts() {
    co_await Ask(
        {.script = "DayDungen/DayDungen_Ticket", .root = "DayDungen_Ticket", .quiet = true, .take = ReadEntryCounts});
}

// --- Entering

static const bool paidWordsResetRegistered = ResetOnPlaceChange([] { DailyDungeon::paidWords.clear(); });

void DailyDungeon::StartFight(const std::string& room) {
    auto* dungeon = GameDictionary::GetDailyDungeonInfo(Chosen().selectDay, Chosen().grade, Chosen().difficulty);
    englishMapName = "Daily Dungeon : " + (dungeon ? dungeon->dungeonName : "");
    Ways::To("Forest", ForestType::DAILYDUNGEON, room);
}

// The answer has a list of the members' names, and lists with one value for each of them. Returns the list `name` as a
// map from a member's name to his value.
static std::map<std::string, int> Column(const JSONNode& paid, const char* name) {
    std::map<std::string, int> column;
    for (int i = 0; i < paid["party"].Count(); i++) column[paid["party"][i].AsText()] = paid[name][i].AsInt();
    return column;
}

static Task Pay(bool party, bool again) {
    constexpr int somebodyCannot = -203;
    if (party && !co_await Ways::CreatePartyRoom("DailyDungeon")) co_return;
    Answer paid = co_await Ask({.script = "DayDungen/DayDungen_UseTicket",
                                .root = "DayDungen_UseTicket",
                                .form = party ? FormFields{{"party", PartyLink::Names()}} : FormFields(),
                                .bags = renewInventory::Materials,
                                .words = {{somebodyCannot, "There's a party member who can't."}}});
    if (!paid) co_return void(party ? Ways::LeavePartyRoom() : void());
    UpdateDay(paid.data);
    if (party) {
        auto tickets = Column(paid.data, "ticket"), free = Column(paid.data, "free");
        DailyTicketCount = tickets[FinalUsername];
        DailyFreeCount = free[FinalUsername];
        FirebaseAnalyticsManager::SelectContent(2);
        if (PartyLink::EmitStartDailyDungeon) PartyLink::EmitStartDailyDungeon(PartyLink::room, tickets, free, again);
    } else
        ReadEntryCounts(paid.data);
    DailyDungeon::StartFight(party ? PartyLink::room : "");
}

Task DailyDungeon::Enter() {
    using Question = DynamicYesNoConfirmationScreen;
    constexpr int ticket = 731;
    if (!PartyOrders::MayChooseDestination()) co_return;
    bool again = IsStage(Scenes::Active());
    if (DailyFreeCount < 1) co_await LoadEntryCounts();  // a new day may have brought free entries
    if (DailyFreeCount < 1 && DailyTicketCount < 1) {
        if (again) co_return void(DynamicErrorScreen::Say("There is not enough opportunity to enter."));
        if (co_await Question::AskYesNo("Not enough tickets. Would you like to purchase it?"))
            OfferMissingMaterials({{ticket, 1}}, [] { CoroutineHandler::Instance()->RunCoroutine(LoadEntryCounts()); });
        co_return;
    }
    if (DailyFreeCount < 1 &&
        !co_await Question::AskYesNo("There are no free items available. Would you like to use a ticket?"))
        co_return;
    auto isAlone = [] { return PartyLink::partyState == PartyState::NONE; };
    if (isAlone() && !again &&
        !co_await Ways::ConfirmMonsterLevel(Chosen().monsterLevelByDifficulty.at(std::size_t(Chosen().difficulty))))
        co_return;
    if (PartyLink::partyDungeonType == PartyLink::cooperative && !PartyOrders::MayEnterSoloMode()) co_return;
    if (PartyOrders::MayChooseDestination())
        co_await Ways::RunDetached(Pay(!isAlone(), again));  // the player may have joined a party while he was asked
}

Task DailyDungeon::EnterWithStamina() {
    if (!co_await PartyStart::CanAllMembersPay(-1)) co_return;
    Answer paid = co_await Ask({.script = "DayDungen/dayDungeon_StaminaSet",
                                .root = nullptr,
                                .form = {{"difficulty", std::to_string(Chosen().difficulty)}}});
    if (!paid) co_return;
    UpdateDay(paid.data);
    PlayerStamina = paid.data["stamina"].AsInt();
    StartFight();
}

Task DailyDungeon::CheckStaminaParty() {
    if (!Chosen().selectDay) co_await Load();  // 0 as long as the panel was never opened
    if (co_await PartyStart::PayAndStartParty("DailyDungeon", Chosen().difficulty)) StartFight(PartyLink::room);
}
