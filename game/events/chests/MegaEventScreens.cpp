#include "game/events/chests/MegaEventScreens.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/economy/offers/DescriptionPopup.h"
#include "game/events/EventHandlers.h"
#include "game/events/EventItemInventoryDataHandler.h"
#include "game/events/EventPopups.h"
#include "game/items/areas/Numbers.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(SelectEventPanel, BenchScreen, eventCurrency)
CALLS(SelectEventPanel, OnEventScreenButtonClick, OnEventCurrencyPlusClick)
FIELDS(MegaEventLotteryScreen, ListScreen, Title, eventCurrencyText1, oneTimeButtonText, tenTimesButtonText,
       leftArrowButton, rightArrowButton, nextMaterialButton, materialItemImage, oneTimeButton, tenTimesButton)
CALLS(MegaEventLotteryScreen, OnArrowButtonClick, OnMaterialArrowButtonClick, OnLotteryButtonClick, LeaveEvent,
      OnEventCurrencyPlusClick, OnExchangeScreenButtonClick)
FIELDS(MegaEventExchangeScreen, BenchScreen, materialCountText, materialItem, betterItem, exchangeItemButton1)
CALLS(MegaEventExchangeScreen, OnExchangeButtonClick, LeaveEvent, OnEventCurrencyPlusClick, OnLotteryScreenButtonClick)

constexpr int eventItem = 744, costumes = 8;
constexpr const char *oldBroom = "WeaponCostume_NormalBroom", *betterBroom = "WeaponCostume_HalloweenBroom";

static int EventItemCount() {
    int held = 0;
    for (auto& item : EventItemInventoryDataHandler::Instance().eventItemList)
        if (item.equipmentID == eventItem) held += item.count;
    return held;
}
static Task LoadEventItems() { co_await EventItemInventoryDataHandler::Instance().GetEventItemInventory(); }

void SelectEventPanel::Show() {
    BenchScreen::Show();
    StartTask(Work(LoadEventItems()));
}
void SelectEventPanel::Redraw() { eventCurrency->text = std::to_string(EventItemCount()); }

void SelectEventPanel::OnEventScreenButtonClick(bool lottery) {
    if (!busy) PanelEntrances::Press(lottery ? "MegaEventLotteryScreen" : "MegaEventExchangeScreen");
}

// --- Buttons that lead to the other panel, back to the village and to the shop

static void ReplacePanel(ActiveScreen& from, const char* to) {
    Ref<ActiveScreen> left = &from;
    PanelEntrances::Press(to, [left] {
        if (left) UIScreenManager::Instance()->ForceHide(left->ScreenName());
    });
}
void MegaEventLotteryScreen::OnExchangeScreenButtonClick() {
    if (!busy) ReplacePanel(*this, "MegaEventExchangeScreen");
}
void MegaEventExchangeScreen::OnLotteryScreenButtonClick() {
    if (!busy) ReplacePanel(*this, "MegaEventLotteryScreen");
}
static void CloseAllPanels() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->AllBack();
}
void MegaEventLotteryScreen::LeaveEvent() {
    if (!busy) CloseAllPanels();
}
void MegaEventExchangeScreen::LeaveEvent() {
    if (!busy) CloseAllPanels();
}
void SelectEventPanel::OnEventCurrencyPlusClick() {
    if (!busy) OpenEventItemShop();
}
void MegaEventLotteryScreen::OnEventCurrencyPlusClick() {
    if (!busy) OpenEventItemShop();
}
void MegaEventExchangeScreen::OnEventCurrencyPlusClick() {
    if (!busy) OpenEventItemShop();
}

// Tells the server how many of the event's pictures the player has seen. Nothing calls it yet.
Task CheckAnimationPlaying(int animationStep) {
    static int animationProgress = 0;
    FormFields form;
    if (animationProgress < animationStep) form = Numbers({{"check", animationStep}});
    co_await Ask(
        {.script = "Event/EventAnimationCheck", .root = nullptr, .form = form, .take = [](const JSONNode& data) {
             animationProgress = data["animationCheck"].AsInt();
         }});
}

// --- Chests

int MegaEventLotteryScreen::Chest::Left() const {
    int left = 0;
    for (auto& prize : prizes) left += prize.left;
    return left;
}

enum Grade { Special = 1, Rare = 2, Normal = 3 };  // other numbers also mean a normal prize
static int GradeOf(int number) { return number == Special || number == Rare ? number : Normal; }

// `prices` has one for each material that opens the chest; their numbers are the same.
MegaEventLotteryScreen::Chest MegaEventLotteryScreen::ReadChest(const JSONNode& pool, const JSONNode& prices) {
    Chest chest;
    chest.number = pool["poolIdx"].AsInt();
    chest.cost = prices[0][0]["itemCount"].AsInt();
    for (int i = 0; i < prices.Count(); i++) chest.materials.Add(prices[i][0]["Equipment_Name"].AsText());
    const JSONNode items = pool["items"];
    for (int i = 0; i < items.Count(); i++)
        chest.prizes.Add({.type = items[i]["inventoryType"].AsInt(),
                          .count = items[i]["itemCount"].AsLong(),
                          .left = items[i]["gachaCount"].AsInt(),
                          .times = items[i]["maxGachaCount"].AsInt(),
                          .grade = items[i]["gradeLevel"].AsInt(),
                          .name = items[i]["Equipment_Name"].AsText()});
    std::ranges::stable_sort(chest.prizes, {}, [](const Prize& prize) { return GradeOf(prize.grade); });
    return chest;
}

TaskOf<bool> MegaEventLotteryScreen::Load(int) {
    Answer answer = co_await Ask({.script = "ItemMall_SP/Shop/GachaPoolList", .root = nullptr});
    if (!answer) co_return false;
    const JSONNode pools = answer.data["poolList"], needs = answer.data["needItems"];
    totalListNum = answer.data["totalPoolCount"].AsInt();
    chests.clear();
    for (int i = 0; i < pools.Count(); i++) chests.Add(ReadChest(pools[i], needs[i]["group"]));
    currentListNum = chests.Count();
    currentGroupNum = 0;
    co_await LoadEventItems();
    co_return true;
}

static const char* GradeName(int number) {
    if (number == Special) return "Special";
    return number == Rare ? "Rare" : "Normal";
}

void MegaEventLotteryScreen::ShowPrize(ListRow& row, const Prize& prize) {
    const Reward reward = Reward::Of(Reward::InventoryNumbers, prize.type, prize.name, prize.count);
    row.Say("Name", ShowRewardInRow(reward, *row.Widget("Item")->Get<ItemSlot>()));
    row.Say("Grade", Localization::Localize(GradeName(prize.grade)));
    row.Say("Left", Format(Localization::Localize("{0} remaining"), Format("{0}/{1}", prize.left, prize.times)));
    row.Show("Out", !prize.left);
}

void MegaEventLotteryScreen::Redraw() {
    if (chests.empty()) return;
    const Chest& shown = chests[currentListNum - 1];
    Title->text = Format("{0} {1}/{2}", Localization::Localize("Chest"), currentListNum, totalListNum);
    eventCurrencyText1->text = std::to_string(EventItemCount());
    leftArrowButton->SetActive(currentListNum > 1);
    rightArrowButton->SetActive(currentListNum < chests.Count());
    oneTimeButton->interactable = shown.Left() >= 1;
    tenTimesButton->interactable = shown.Left() >= 10;
    nextMaterialButton->SetActive(shown.materials.Count() > 1);
    if (currentGroupNum < shown.materials.Count())
        materialItemImage->sprite = Sprites::Find("materialbundle", shown.materials[currentGroupNum]);
    oneTimeButtonText->text = "× " + std::to_string(shown.cost);
    tenTimesButtonText->text = "× " + std::to_string(shown.cost * 10);
    rows->Show(shown.prizes, ShowPrize);
}

void MegaEventLotteryScreen::OnArrowButtonClick(int step) {
    if (busy || currentListNum + step < 1 || currentListNum + step > chests.Count()) return;
    currentListNum += step;
    currentGroupNum = 0;
    SoundManager::PlayButtonTapSFX();
    rows->ScrollToTop();
    Redraw();
}
void MegaEventLotteryScreen::OnMaterialArrowButtonClick() {
    if (busy) return;
    currentGroupNum = (currentGroupNum + 1) % chests[currentListNum - 1].materials.Count();
    SoundManager::PlayButtonTapSFX();
    Redraw();
}
void MegaEventLotteryScreen::OnLotteryButtonClick(int count) {
    if (!busy && !chests.empty()) StartTask(Work(Draw(count)));
}

static List<Reward> ReadPrizes(const JSONNode& won) {
    List<Reward> prizes;
    for (int i = 0; i < won.Count(); i++)
        prizes.Add(Reward::Of(Reward::InventoryNumbers, won[i]["inventoryType"].AsInt(),
                              won[i]["equipmentName"].AsText(), won[i]["itemCount"].AsLong(),
                              won[i]["starGrade"].AsInt()));
    return prizes;
}

Task MegaEventLotteryScreen::Draw(int count) {
    constexpr int itemGroup = 2, tooFewItems = -1001;
    const Chest& newest = chests[chests.Count() - 1];
    const bool emptiesChest = newest.Left() == count;
    Answer answer =
        co_await Ask({.script = "ItemMall_SP/Shop/GachaPoolReward",
                      .root = nullptr,
                      .form = Numbers({{"pool", newest.number}, {"itemGroup", itemGroup}, {"count", count}}),
                      .bags = InventoryDataHandler::everything,
                      .failedAttemptCodes = {tooFewItems}});
    if (answer.code == tooFewItems)
        DynamicYesNoConfirmationScreen::Ask("You don't have enough event items. Buy some?", OpenEventItemShop);
    if (answer) {
        const char* title = emptiesChest ? "You've emptied the chest. Here's a full one!" : "";
        co_await ShowRewards(ReadPrizes(answer.data["returnItem"]), eventRewardPanel, Localization::Localize(title));
    }
    co_await Reload();
}

// --- The broom

static bool HasOldBroom() {
    for (auto& thing : InventoryDataHandler::Instance().Things(costumes))
        if (auto piece = thing.Piece(); piece && piece->itemName == oldBroom) return true;
    return false;
}
static const MegaEventDataHandler::ItemExchangeData* FindExchangeTerms() {
    const MegaEventDataHandler::ItemExchangeData* terms = nullptr;
    for (auto& row : MegaEventDataHandler::giveItems)
        if (row.equipmentID == eventItem) terms = &row;
    return terms;
}

void MegaEventExchangeScreen::Show() {
    BenchScreen::Show();
    auto load = []() -> Task {
        co_await InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Costumes);
        co_await LoadEventItems();
    };
    StartTask(Work(load()));
}

void MegaEventExchangeScreen::Redraw() {
    static constexpr Color missing{.35f, .35f, .35f, 1};
    int held = EventItemCount(), needed = FindExchangeTerms() ? FindExchangeTerms()->itemCount : 0;
    bool hasOldBroom = HasOldBroom();
    Reward::Of(Reward::InventoryNumbers, costumes, oldBroom, 1).Show(*materialItem.Get());
    materialItem->itemImage->color = hasOldBroom ? White : missing;
    Reward::Of(Reward::InventoryNumbers, costumes, betterBroom, 1).Show(*betterItem.Get());
    materialCountText->text = Format(held < needed ? "<color=#FF8A80>{0}</color> / {1}" : "{0} / {1}", held, needed);
    exchangeItemButton1->interactable = FindExchangeTerms() && held >= needed && hasOldBroom;
}

void MegaEventExchangeScreen::OnExchangeButtonClick() {
    if (!busy && FindExchangeTerms()) StartTask(Work(Exchange()));
}
Task MegaEventExchangeScreen::Exchange() {
    constexpr int once = 1;
    Answer answer = co_await MakeByRecipe(FindExchangeTerms()->pairID, once, renewInventory::Costumes);
    co_await LoadEventItems();
    if (answer) {
        co_await ShowRewards({Reward::Of(Reward::InventoryNumbers, costumes, betterBroom, 1)}, eventRewardPanel,
                             Localization::Localize("Your old broom is now a Midnight Broom!"));
    } else if (answer.code == exchangeFailedCode) {
        SoundManager::PlaySFX("Negative");
        EventPopUpScreen::Say("No luck. Same old broom.", "Ev_Fail");
        co_await Until([] { return !UIScreenManager::Instance()->IsVisible("EventPopUpScreen"); });
        co_await RealSeconds(.4);  // its "OK" lies over "Exchange": a double tap must not start another exchange
    }
}
