#include "game/events/wheel/RouletteEventScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/events/EventPopups.h"
#include "game/events/wheel/RouletteEventManager.h"
#include "game/items/areas/Numbers.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Hud.h"
#include "game/ui/Rows.h"

FIELDS(RouletteEventScreen, BenchScreen, m_Roulette, multiTimesToggle, m_CurrentCoinText, m_FirstCostumeCount,
       dungeonCountText, itemTexts, petExButton, petEvolButton, tabs, pages)
CALLS(RouletteEventScreen, Choose, RouletteButtonAction, CostumeExchangeAction, OnExchangeButtonClick)

using Wheel = RouletteEventManager;
constexpr int coin = 701, moonStone = 855, point = 856, firstEventItem = 857;
enum ExchangeId { EventItemsForCoin = 197, PointsForMoonStone, Evolution, Companion };
enum ReportedStep { Opened = 1, WheelTurned, FirstCostume };  // the number after `FirstCostume` is the second costume's

int RouletteEventScreen::OwnedCount(int kind) const {
    auto eventItemCount = counts.find(kind);
    return eventItemCount == counts.end() ? InventoryDataHandler::Instance().OwnedMaterialCount(kind)
                                          : eventItemCount->second;
}
bool RouletteEventScreen::HasAllEventItems() const {
    for (int i = 0; i < things; i++)
        if (!OwnedCount(firstEventItem + i)) return false;
    return true;
}

void RouletteEventScreen::Show() {
    BenchScreen::Show();
    MarkChosenButton(tabs, 0);
    FirebaseAnalyticsManager::RouletteEvent(Opened);
    StartTask(Work(RouletteCheck()));
}

Task RouletteEventScreen::RouletteCheck() {
    co_await InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials);
    if (!co_await LoadCounts()) ActiveScreen::OnBack();
}
TaskOf<bool> RouletteEventScreen::LoadCounts() {
    constexpr int ofClears = 0, ofCompanion = 864, ofEvolution = 865;
    Answer answer = co_await Ask({.script = "Event/EventRouletteCheck",
                                  .root = "eventRouletteCheck",
                                  .form = Numbers({{"eventId", Wheel::eventID}})});
    if (!answer) co_return false;
    const JSONNode result = answer.data["result"];
    for (int i = 0; i < result.Count(); i++) {
        int id = result[i]["ItemId"].AsInt(), count = result[i]["Item_Count"].AsInt();
        counts[id] = count;
        if (id == ofClears) clears = count;
        if (id == ofCompanion) hasCompanion = count == 1;
        if (id == ofEvolution) hasEvolvedCompanion = count == 1;
    }
    co_return true;
}

void RouletteEventScreen::Redraw() {
    int points = OwnedCount(point);
    for (int i = 0; i < itemTexts.Count(); i++) itemTexts[i]->text = std::to_string(OwnedCount(firstEventItem + i));
    m_CurrentCoinText->text = std::to_string(OwnedCount(coin));
    m_FirstCostumeCount->text =
        points < LimitCount1 ? Format("<color=#FF8A80>{0}/{1}</color>", points, LimitCount1) : std::to_string(points);
    dungeonCountText->text = Format("{0}/{1}", clears, stageClearsForCompanion);
    petExButton->interactable = !hasCompanion && clears >= stageClearsForCompanion;
    petEvolButton->interactable = hasCompanion && !hasEvolvedCompanion && OwnedCount(moonStone) > 0;
}

void RouletteEventScreen::Choose(int page) {
    SoundManager::PlayButtonTapSFX();
    MarkChosenButton(tabs, page);
    for (int i = 0; i < pages.Count(); i++) pages[i]->SetActive(i == page);
}

// --- The wheel

static void OfferToBuyCoins() {
    EventPopUpScreen::Say("You don't have enough Roulette Coins. Buy some?", nullptr, OpenEventItemShop);
}

void RouletteEventScreen::RouletteButtonAction() {
    constexpr int many = 10;
    if (busy) return;
    if (!OwnedCount(coin)) return OfferToBuyCoins();
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Spin(multiTimesToggle->isOn ? many : 1)));  // the server knows what many turns cost
}

// The purse must not tell what the wheel gives before it stands still.
struct PurseBeforeSpin {
    PurseBeforeSpin() { Hud::keepsPurse = true; }
    ~PurseBeforeSpin() {
        Hud::keepsPurse = false;
        if (GameInformation::GoldRenewal) GameInformation::GoldRenewal();
    }
};

static List<Reward> ReadPrizes(const JSONNode& results) {  // one for each spin, without the blanks
    List<Reward> prizes;
    for (int i = 0; i < results.Count(); i++) {
        const std::string name = results[i]["equipmentName"].AsText();
        const bool isBlank = name.find("Fail") != name.npos;
        if (isBlank) continue;
        prizes.Add(Reward::Of(Reward::InventoryNumbers, results[i]["inventoryType"].AsInt(), name,
                              results[i]["itemCount"].AsLong()));
    }
    return prizes;
}

constexpr int tooFewCoins = -1005;  // an answer's code
static TaskOf<Answer> AskForSpins(int spinCount) {
    return Ask({.script = "Event/EventPlayRoulette",
                .root = "eventPlayRoulette",
                .form = Numbers({{"eventId", Wheel::eventID}, {"count", spinCount}}),
                .bags = renewInventory::Materials | renewInventory::Consumables,
                .failedAttemptCodes = {tooFewCoins}});
}

Task RouletteEventScreen::Spin(int spinCount) {
    std::optional<PurseBeforeSpin> purseBeforeSpin(std::in_place);
    Answer answer = co_await AskForSpins(spinCount);
    if (answer.code == tooFewCoins) OfferToBuyCoins();
    const JSONNode results = answer.data["list"];
    if (!answer || !results.Count()) co_return;
    co_await LoadCounts();
    FirebaseAnalyticsManager::RouletteEvent(WheelTurned);
    List<Reward> prizes = ReadPrizes(results);
    co_await TurnWheelTo(float(results[0]["angle"].AsDouble()));
    purseBeforeSpin.reset();  // from now on the purse shows what the wheel has given
    if (!prizes.empty()) {
        co_await ShowRewards(std::move(prizes), eventRewardPanel);
        co_return;
    }
    SoundManager::PlaySFX("Negative");
    EventPopUpScreen::Say("Nothing this time.", "Ev_Fail");
}

Task RouletteEventScreen::TurnWheelTo(float angle) {
    SoundManager::PlaySFXEvent(AudioNames::WHEEL_TURNS);
    destAngle = angle;
    elapsed = 0;
    isTurning = true;
    co_await Until([this] { return !isTurning; });  // OnFrame turns it
}

// Turns the wheel: fast at first, then evenly to where it stops.
void RouletteEventScreen::OnFrame() {
    constexpr float fastSpeed = 1000;  // degrees a second
    constexpr float fastSeconds = 1.5f;
    constexpr float fullTurn = 360;
    constexpr float longWay = 4 * fullTurn;
    constexpr float secondsForLongWay = 3;
    if (!isTurning) return;
    elapsed += Time::delta;
    // A shorter way takes a second for each turn that it begins.
    const float evenSeconds = destAngle < longWay ? std::floor(destAngle / fullTurn) + 1 : secondsForLongWay;
    const float angle =
        elapsed <= fastSeconds ? fastSpeed * elapsed : destAngle * (elapsed - fastSeconds) / evenSeconds;
    isTurning = elapsed < fastSeconds + evenSeconds;
    m_Roulette->SetLocalRotation({0, 0, isTurning ? angle : destAngle});
}

// --- Exchanges

void RouletteEventScreen::CostumeExchangeAction(int costumeIndex) {
    if (busy || costumeIndex >= Wheel::pairIDs.Count()) return;
    SoundManager::PlayButtonTapSFX();
    const bool costsPoints = costumeIndex > 0;  // what the first one costs is up to the server
    if (costsPoints && OwnedCount(point) < LimitCount1)
        return void(DynamicErrorScreen::Say("Insufficient Event Item."));
    StartTask(Work(ExchangeCostume(costumeIndex)));
}

static TaskOf<Answer> AskForCostume(int costumeIndex) {
    return Ask({.script = "Event/EventExecute",
                .root = "eventExecute",
                .form = Numbers({{"EventID", Wheel::eventID},
                                 {"EventType", Wheel::eventType},
                                 {"ExecuteID", Wheel::pairIDs[costumeIndex]}}),
                .bags = InventoryDataHandler::everything,
                .words = {{-160, "Insufficient Event Item."}},
                .failedAttemptCodes = {exchangeFailedCode}});
}

Task RouletteEventScreen::ExchangeCostume(int costumeIndex) {
    constexpr int costumes = 8;
    Answer answer = co_await AskForCostume(costumeIndex);
    const bool hasFailed = answer.code == exchangeFailedCode;  // by bad luck
    if (!answer && !hasFailed) co_return;
    FirebaseAnalyticsManager::RouletteEvent(FirstCostume + costumeIndex);
    co_await LoadCounts();
    if (hasFailed) {
        SoundManager::PlaySFX("Negative");
        EventPopUpScreen::Say("The costume slipped away this time.", "Ev_Fail");
        co_return;
    }
    co_await ShowRewards({Reward::Of(Reward::InventoryNumbers, costumes, answer.data["itemName"].AsText(), 1)},
                         eventRewardPanel);
}

void RouletteEventScreen::OnExchangeButtonClick(int id) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if ((id == PointsForMoonStone && OwnedCount(point) < LimitCount1) ||
        (id == EventItemsForCoin && !HasAllEventItems()))
        return void(DynamicErrorScreen::Say("Insufficient Event Item."));
    StartTask(Work(Exchange(id)));
}

Task RouletteEventScreen::Exchange(int id) {
    const bool evolves = id == Evolution, ofCompanions = evolves || id == Companion;
    constexpr int once = 1;
    if (!co_await MakeByRecipe(id, once, ofCompanions ? InventoryDataHandler::companions : 0)) co_return;
    co_await LoadCounts();
    if (ofCompanions) {
        const int stars = evolves ? 6 : 5;
        co_await ShowRewards({{.kind = ItemSlot::Companion, .name = evolves ? "Dina of moon" : "Dina", .stars = stars}},
                             eventRewardPanel);
    }
    DynamicErrorScreen::Say(evolves ? "Dina has evolved!" : "The exchange was successful.");
}
