#include "game/events/EventScreens.h"

#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/records/BuildData.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/events/EventItemInventoryDataHandler.h"
#include "game/events/EventManager.h"
#include "game/events/EventServerFunction.h"
#include "game/flow/hub/Greetings.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/rewards/Reward.h"
#include "game/net/Ask.h"
#include "game/social/daily/DailyRewardsScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(EventListPanel, ListScreen)
FIELDS(AttendenceEventScreen, BenchScreen, attendenceCheckImages)
CALLS(AttendenceEventScreen, InitData)
FIELDS(ItemExchangeEventScreen, ListScreen, currentCoinText)
CALLS(ItemExchangeEventScreen, InitData)
FIELDS(SpecialEventPanel, BenchScreen)
CALLS(SpecialEventPanel, OnURLButtonAction)

constexpr int coin = 935, daysEvent = 93;
static auto& Events() { return EventManager::Instance(); }

// --- The list of events

bool OpenEvent(int id) {
    auto& events = Events();
    int place = events.eventIDList.IndexOf(id);
    if (place < 0) return false;
    if (auto exchange = events.GetEventData<ItemExchangeEventDataHandler>(id)) {
        std::string panel = exchange->ScreenName;
        return PanelEntrances::Press(panel, [=] { UIScreenManager::Instance()->CallScreen(panel, "InitData", {id}); });
    }
    int type = events.eventTypeList[place];
    if (type == EventManager::Roulette) return PanelEntrances::Press("RouletteEventPanel_SummerPet");
    return type == EventManager::MegaEvent && PanelEntrances::Press("SelectEventPanel");
}

struct ListedEvent {
    int id;
    const char *title, *picture;
};
constexpr int visit = 0;  // stands for the gift for a visit, which is no event and has no id

static List<ListedEvent> ListedEvents() {
    List<ListedEvent> all;
    auto& events = Events();
    for (int i = 0; i < events.eventIDList.Count(); i++) {
        const int id = events.eventIDList[i], type = events.eventTypeList[i];
        if (type == EventManager::ItemExchange) all.Add({id, "The fair", "icon_gift"});
        if (type == EventManager::Roulette) all.Add({id, "The wheel of summer", "wheel"});
        if (type == EventManager::MegaEvent) all.Add({id, "The witches' chests", "chest"});
    }
    const bool isGiftOffered = SpecialEventPanel::waits || GameInformation::isSpecialEvent;
    if (isGiftOffered) all.Add({visit, "Drop by for a gift", "dia"});
    return all;
}

void EventListPanel::Redraw() {
    rows->Show(ListedEvents(), [](ListRow& row, const ListedEvent& event) {
        row.Picture("Icon", Sprites::Find("renewuiresource", event.picture));
        row.Say("Title", Localization::Localize(event.title));
        row.OnTap("Open", [id = event.id] {
            if (id == visit)
                PanelEntrances::Press("SpecialEventPanel");
            else
                OpenEvent(id);
        });
    });
}

// --- Stamps for days of attendance

// Some costumes are cut for each gender, and so have two pictures.
static std::string PictureName(const AttendenceEventDataHandler::Data& item) {
    constexpr int costumes = 8, eventItems = 80;
    constexpr int firstCutForEachGender = 937, lastCutForEachGender = 1100;
    bool isCutForEachGender = item.inventoryType == costumes && item.equipmentTypeID != eventItems &&
                              item.itemID >= firstCutForEachGender && item.itemID <= lastCutForEachGender;
    if (!isCutForEachGender) return item.spriteName;
    return item.spriteName + (GameInformation::CharacterPlayer ? "_F" : "_M");
}

static List<Reward> GiftsOf(const AttendenceEventDataHandler& event, int day) {
    List<Reward> gifts;
    for (auto& item : event.datas)
        if (item.day == day)
            gifts.Add(Reward::Of(Reward::InventoryNumbers, item.inventoryType, PictureName(item), item.quantity,
                                 item.starGrade));
    return gifts;
}

void AttendenceEventScreen::OpenAttendenceEvent(int id) {
    auto days = Events().GetEventData<AttendenceEventDataHandler>(id);
    if (!days || !Templates::Find(days->ScreenName)) return;
    auto screens = UIScreenManager::Instance();
    screens->Show(days->ScreenName);
    if (auto screen = screens->GetActiveScreen<AttendenceEventScreen>()) screen->InitData(id);
}

static void DropStamp(Node& stamp) {
    auto player = stamp.GetOrAdd<ClipPlayer>();
    player->AddClip("StampFalls", Clips::Find("StampFalls"));
    player->Play("StampFalls");
    SoundManager::PlaySFX("AttendanceReward");
}

void AttendenceEventScreen::InitData(int id) {
    eventId = id;
    auto event = Events().GetEventData<AttendenceEventDataHandler>(id);
    if (event && !event->TodayAttendence) {  // no day is reached yet, so the next greeting opens instead
        UIScreenManager::Instance()->ForceHide(ScreenName());
        return Greetings::ShowSpecialEventScreen();
    }
    const int daysReached = event ? std::min(event->MyCount, attendenceCheckImages.Count()) : 0;
    for (int i = 0; i < daysReached; i++) attendenceCheckImages[i]->SetActive(true);
    for (int i = 0; i < attendenceCheckImages.Count(); i++) {
        const int day = i + 1;
        Ref<Node> card = attendenceCheckImages[i]->Parent();
        card->Find("Number")->Get<Text>()->text = Format(Localization::Localize("Day {0}"), day);
        const auto gifts = event ? GiftsOf(*event, day) : List<Reward>();
        if (!gifts.empty()) gifts[0].Show(*card->Find("Gift")->Get<ItemSlot>());
        const bool isToday = day == daysReached;
        if (isToday) card->Get<Image>()->sprite = Sprites::Find("renewuiresource", "button_Selected");
    }
    if (daysReached > 0) DropStamp(*attendenceCheckImages[daysReached - 1]);
}

void AttendenceEventScreen::OnBack() {
    if (auto days = Events().GetEventData<AttendenceEventDataHandler>(eventId)) days->Attendence();
    BenchScreen::OnBack();
    if (!DailyRewardsScreen::RunNextBackAction()) Greetings::ShowSpecialEventScreen();
}

// --- Exchanges for coins, and the days that bring coins

TaskOf<bool> ItemExchangeEventScreen::Load(int) {
    co_await InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials);
    co_return true;
}

void ItemExchangeEventScreen::Redraw() {
    currentCoinText->text = std::to_string(InventoryDataHandler::Instance().OwnedMaterialCount(coin));
    constexpr int exchanges = 0;
    if (tab == exchanges)
        ShowExchanges();
    else
        ShowAttendanceDays();
}

constexpr int cellsForItems = 2;
static void ShowItems(ListRow& row, const std::string& cells, const List<Reward>& items) {
    for (int i = 0; i < cellsForItems; i++) {
        std::string cell = cells + std::to_string(i);
        row.Show(cell, i < items.Count());
        if (i < items.Count()) items[i].Show(*row.Widget(cell)->Get<ItemSlot>());
    }
}

static List<Reward> RewardsOf(const List<ItemExchangeData>& items) {
    List<Reward> all;
    for (auto& item : items)
        all.Add(Reward::Of(Reward::InventoryNumbers, item.inventoryType, item.itemName, item.count, item.starGrade));
    return all;
}

struct ExchangeOffer {
    int pair, left;
    List<Reward> costs, gives;
    List<bool> lacks;  // for each cost: the character owns too few. Only materials are counted here

    bool IsSoldOut() const { return left < 1; }
    bool CanBeMade() const { return !IsSoldOut() && !lacks.Contains(true); }
};

static List<ExchangeOffer> ExchangeOffers(const ItemExchangeEventDataHandler& event) {  // those sold out come last
    List<ExchangeOffer> open, soldOut;
    for (auto& [id, pair] : event.dataPairDic) {
        ExchangeOffer offer{id, pair.maxCount - pair.buyCount, RewardsOf(pair.inputData), RewardsOf(pair.outputData)};
        for (auto& cost : pair.inputData)
            offer.lacks.Add(cost.inventoryType == ItemSlot::Material &&
                            cost.count > InventoryDataHandler::Instance().OwnedMaterialCount(cost.itemID));
        (offer.left > 0 ? open : soldOut).Add(offer);
    }
    for (auto& offer : soldOut) open.Add(offer);
    return open;
}

static void ShowOffer(ListRow& row, const ExchangeOffer& offer) {
    static constexpr Color lacking{1, .54f, .5f, 1};
    ShowItems(row, "Cost", offer.costs);
    ShowItems(row, "Item", offer.gives);
    for (int i = 0; i < std::min(offer.lacks.Count(), cellsForItems); i++)
        row.Widget("Cost" + std::to_string(i))->Get<ItemSlot>()->itemCountText->color =
            offer.lacks[i] ? lacking : White;
    if (!offer.gives.empty()) row.Say("Name", offer.gives[0].Words());
    row.Say("Left", Format(Localization::Localize("{0} remaining"), std::max(0, offer.left)));
    row.Say("Label", Localization::Localize(offer.IsSoldOut() ? "Sold out" : "Exchange"));
    row.Picture("Take", Sprites::Find("renewuiresource", offer.CanBeMade() ? "button_orange" : "button_grey"));
}
static void RefuseExchange(bool isSoldOut) {
    SoundManager::PlaySFX("Negative");
    if (isSoldOut)
        EventServerFunction::EventError::OverExchange();
    else
        DynamicErrorScreen::Say("Insufficient Event Item.");
}

void ItemExchangeEventScreen::ShowExchanges() {
    auto handler = Events().GetEventData<ItemExchangeEventDataHandler>(eventId);
    if (!handler) return;
    rows->Show(ExchangeOffers(*handler), [this](ListRow& row, const ExchangeOffer& offer) {
        ShowOffer(row, offer);
        row.OnTap("Take", [this, pair = offer.pair, canBeMade = offer.CanBeMade(), isSoldOut = offer.IsSoldOut()] {
            if (busy) return;
            if (canBeMade)
                StartTask(Work(EventExecute(pair)));
            else
                RefuseExchange(isSoldOut);
        });
    });
}

Task ItemExchangeEventScreen::EventExecute(int pair) {
    co_await EventServerFunction::Execute(
        eventId, EventManager::ItemExchange, pair, [id = eventId, pair](const JSONNode& answer) {
            auto handler = Events().GetEventData<ItemExchangeEventDataHandler>(id);
            if (answer["retCode"].AsInt() != 1 || !handler) return;
            handler->dataPairDic[pair].buyCount = answer["buyCount"].AsInt();
            EventItemInventoryDataHandler::Instance().SetExchangeItemCount(answer["ItemCount"].AsInt());
            GameInformation::EventAlarmCheck = answer["eventCheck"].AsInt() == 1;
            if (answer.HasKey("EventInfoList")) {  // the answer brings new exchanges in place of the old ones
                handler->dataPairDic.Clear();
                handler->Init(answer["EventInfoList"], answer["EventInfoUser"]);
            }
            SoundManager::PlaySFX("TradePurchase");
            DynamicErrorScreen::Say("The exchange was successful.");
        });
}

enum DayState { NotReached, Claimable, Claimed };  // as the server numbers them
struct AttendanceDay {
    int number, state;
    List<Reward> gifts;
};
static List<AttendanceDay> AttendanceDays() {  // those whose gift was claimed come last
    List<AttendanceDay> days;
    auto event = Events().GetEventData<AttendenceEventDataHandler>(daysEvent);
    if (!event) return days;
    for (int i = 0; i < event->canReward.Count(); i++)
        days.Add({.number = i + 1, .state = event->canReward[i], .gifts = GiftsOf(*event, i + 1)});
    std::stable_partition(days.begin(), days.end(), [](auto& day) { return day.state != Claimed; });
    return days;
}

static std::string LabelOf(int state) {
    if (state == Claimed) return Localization::Localize("Complete");
    if (state == Claimable) return Localization::Localize("Claim");
    return Localization::Localize("Not enough points.");
}

// The rows are made for exchanges: a day's gift lies where their cost is.
static void ShowDay(ListRow& row, const AttendanceDay& day) {
    ShowItems(row, "Cost", day.gifts);
    ShowItems(row, "Item", {});
    row.Widget("Cost0")->Get<ItemSlot>()->itemCountText->color = White;
    row.Say("Name", Format(Localization::Localize("Day {0}"), day.number));
    row.Say("Left", day.gifts.empty() ? "" : day.gifts[0].Words());
    row.Show("To", false);
    row.Say("Label", LabelOf(day.state));
}

void ItemExchangeEventScreen::ShowAttendanceDays() {
    rows->Show(AttendanceDays(), [this](ListRow& row, const AttendanceDay& day) {
        ShowDay(row, day);
        std::function<void()> claim = [this, number = day.number] {
            if (!busy) StartTask(Work(AttendanceRewardButtonClick(number)));
        };
        row.OnTap("Take", day.state == Claimable ? claim : nullptr);
    });
}

Task ItemExchangeEventScreen::AttendanceRewardButtonClick(int day) {
    co_await EventServerFunction::Execute(daysEvent, EventManager::Attendance, day, [day](const JSONNode& answer) {
        constexpr int taken = 2, alreadyClaimed = -1001;
        int code = answer["retCode"].AsInt();
        auto handler = Events().GetEventData<AttendenceEventDataHandler>(daysEvent);
        if ((code < 1 && code != alreadyClaimed) || !handler) return;
        handler->canReward[day - 1] = taken;
        if (code < 1) return;
        GameInformation::EventAlarmCheck = handler->canReward.Contains(Claimable);
        DynamicErrorScreen::Say(Format(Localization::Localize("complete_attendance_message_text"), day));
    });
}

// --- A visit to the game's page in the store

static const bool visitResetRegistered = ResetOnCharacterChange(SpecialEventPanel::waits);

void SpecialEventPanel::Show() {
    BenchScreen::Show();
    if (GameInformation::isSpecialEvent) waits = true;
    GameInformation::isSpecialEvent = false;
}
void SpecialEventPanel::OnURLButtonAction() {
    if (!busy) StartTask(GetDiamond());
}
static Task ClaimGiftForVisit() {
    static constexpr int alreadyClaimed = 0, gift = 20;
    auto takeDiamonds = [](const JSONNode& data) {  // if the answer doesn't say how many he has now
        using namespace GameInformation;
        if (data["retCode"].AsInt() >= 1 && !data.HasKey("Dia")) SetPlayerGem(PlayerGem() + gift);
    };
    Answer answer = co_await Ask({.script = "Check/Check_Get_Diamond",
                                  .root = "Check_Get_Diamond",
                                  .failedAttemptCodes = {alreadyClaimed},
                                  .take = takeDiamonds});
    if (answer || answer.code == alreadyClaimed) SpecialEventPanel::waits = false;
    if (answer)
        DynamicErrorScreen::OpenWebPage(ClientVersion::OPEN_URL(), [] {
            DynamicErrorScreen::Say(Format(Localization::Localize("Acquired {0} diamonds."), gift));
        });
}
Task SpecialEventPanel::GetDiamond() {
    co_await Work(ClaimGiftForVisit());
    OnBack();
}
