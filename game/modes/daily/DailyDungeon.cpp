#include "game/modes/daily/DailyDungeon.h"

#include "game/core/records/DailyDungeonData.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/ServerTime.h"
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

static DateTime dateOfLoaded;  // the day whose dungeon is loaded

Task DailyDungeon::Load() {
    const DateTime date = ServerNow().Date();
    Answer today = co_await Ask(
        {.script = "DayDungen/renew_DayDungen_Data", .root = "DayDungen_Data", .take = [date](const JSONNode& data) {
             dateOfLoaded = date;
             Chosen().day = data["Today"].AsInt();  // 0 on Sundays, when the player may choose any day's dungeon
             Chosen().selectDay = std::max(Chosen().day, 1);
             for (std::size_t i = 0; i < Chosen().requiredKeyNum.size(); i++) {
                 Chosen().requiredKeyNum[i] = data["key"][int(i)].AsInt();
                 Chosen().monsterLevelByDifficulty[i] = data["monsterLevel"][int(i)].AsInt();
             }
         }});
    if (!today) Fail("the daily dungeon stays closed");
}
// The panel may never have been opened, or the day may have changed since then.
static Task LoadTodaysDungeon() {
    if (dateOfLoaded != ServerNow().Date()) co_await DailyDungeon::Load();
}
static const bool entranceRegistered =
    PanelEntrances::Add({.panels = {"DailyDungeonStartPanel"}, .load = DailyDungeon::Load});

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

// The server takes a free entry or a ticket, from each member if the form names a party.
static TaskOf<Answer> Pay(FormFields form) {
    constexpr int memberCannotEnter = -203;
    return Ask({.script = "DayDungen/DayDungen_UseTicket",
                .root = "DayDungen_UseTicket",
                .form = std::move(form),
                .bags = renewInventory::Materials,
                .words = {{memberCannotEnter, "There's a party member who can't."}}});
}

static Task PayAndEnterAlone() {
    Answer paid = co_await Pay({});
    if (!paid) co_return;
    ReadEntryCounts(paid.data);
    DailyDungeon::StartFight();
}

static Task PayAndEnterAsParty(bool isRepeated) {
    constexpr int dungeon = 2;
    if (!co_await Ways::CreatePartyRoom("DailyDungeon")) co_return;
    Answer paid = co_await Pay({{"party", PartyLink::Names()}});
    if (!paid) co_return Ways::LeavePartyRoom();
    auto tickets = Column(paid.data, "ticket"), free = Column(paid.data, "free");
    DailyTicketCount = tickets[FinalUsername];
    DailyFreeCount = free[FinalUsername];
    FirebaseAnalyticsManager::SelectContent(dungeon);
    if (PartyLink::EmitStartDailyDungeon) PartyLink::EmitStartDailyDungeon(PartyLink::room, tickets, free, isRepeated);
    DailyDungeon::StartFight(PartyLink::room);
}

// Asks the player before a ticket is used. Returns false if he has none, or wants to keep it.
static TaskOf<bool> ConfirmPrice(bool isRepeated) {
    using Question = DynamicYesNoConfirmationScreen;
    constexpr int ticket = 731;
    if (DailyFreeCount < 1) co_await DailyDungeon::LoadEntryCounts();  // a new day may have brought free entries
    if (DailyFreeCount > 0) co_return true;
    if (DailyTicketCount > 0)
        co_return co_await Question::AskYesNo("There are no free items available. Would you like to use a ticket?");
    if (isRepeated) {
        DynamicErrorScreen::Say("There is not enough opportunity to enter.");
        co_return false;
    }
    if (co_await Question::AskYesNo("Not enough tickets. Would you like to purchase it?"))
        OfferMissingMaterials({{ticket, 1}},
                              [] { CoroutineHandler::Instance()->RunCoroutine(DailyDungeon::LoadEntryCounts()); });
    co_return false;
}

Task DailyDungeon::Enter() {
    if (!PartyOrders::MayChooseDestination()) co_return;
    const bool isRepeated = IsStage(Scenes::Active());  // he is still where the last fight was
    if (!co_await ConfirmPrice(isRepeated)) co_return;
    co_await LoadTodaysDungeon();
    auto isAlone = [] { return PartyLink::partyState == PartyState::NONE; };
    if (isAlone() && !isRepeated &&
        !co_await Ways::ConfirmMonsterLevel(Chosen().monsterLevelByDifficulty.at(std::size_t(Chosen().difficulty))))
        co_return;
    // A party for the temple can't enter. If the player is its only member, it ends here, and he goes on alone.
    const bool isTempleParty = PartyLink::partyDungeonType == PartyLink::cooperative;
    if (isTempleParty && !PartyOrders::MayEnterSoloMode()) co_return;
    // The player may have joined a party while he was asked.
    if (!PartyOrders::MayChooseDestination()) co_return;
    co_await Ways::RunDetached(isAlone() ? PayAndEnterAlone() : PayAndEnterAsParty(isRepeated));
}

Task DailyDungeon::EnterWithStamina() {
    constexpr int dailyDungeon = -1;  // in place of a stage
    if (!co_await PartyStart::CanAllMembersPay(dailyDungeon)) co_return;
    co_await LoadTodaysDungeon();
    Answer paid = co_await Ask({.script = "DayDungen/dayDungeon_StaminaSet",
                                .root = nullptr,
                                .form = {{"difficulty", std::to_string(Chosen().difficulty)}}});
    if (!paid) co_return;
    PlayerStamina = paid.data["stamina"].AsInt();
    StartFight();
}

Task DailyDungeon::CheckStaminaParty() {
    co_await LoadTodaysDungeon();
    if (co_await PartyStart::PayAndStartParty("DailyDungeon", Chosen().difficulty)) StartFight(PartyLink::room);
}
