#include "game/economy/mall/ItemMallConfirmPurchaseScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/economy/draws/DrawScreen.h"
#include "game/economy/mall/Goods.h"
#include "game/economy/mall/MallCatalogue.h"
#include "game/economy/mall/Shop.h"
#include "game/events/EventItemInventoryDataHandler.h"
#include "game/items/rewards/Reward.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ItemMallConfirmPurchaseScreen, BenchScreen, headerText, itemPrice, ItemCount, about, ItemIcon, countButtons,
       minusButton, addButton, keypad)
CALLS(ItemMallConfirmPurchaseScreen, OnYesButtonClick, onAddClick, onMinusClick, onMaxButtonClick, ItemImageClick)

constexpr const char* panel = "ItemMallConfirmPurchasePanel";
constexpr int firstDrawId = 13, lastDrawId = 15, pieceDrawId = 42;  // ids in the mall's catalogue

static bool IsCompanionDraw(const ItemMallData& product) {
    return product.slotId >= firstDrawId && product.slotId <= lastDrawId;
}
// False for what is sold one at a time: draws, goods that last a day, and event goods for gold.
static bool CanBuySeveral(const ItemMallData& product) {
    constexpr std::pair<int, int> single[] = {{firstDrawId, 18}, {30, 32}, {39, pieceDrawId}, {92, 95}};
    for (auto [first, last] : single)
        if (product.slotId >= first && product.slotId <= last) return false;
    return !(product.itemType == MallCatalogue::Events && product.slotCurrencyIcon == "Gold") && product.price > 0;
}

void ItemMallConfirmPurchaseScreen::Offer(const ItemMallData& product, Purchase buyAction) {
    auto screen = ShowPanel<ItemMallConfirmPurchaseScreen>(panel);
    if (!screen || screen->busy) return;
    screen->product = product;
    screen->buyAction = std::move(buyAction);
    screen->canCalculate = !screen->buyAction && CanBuySeveral(product);
    screen->nPurchaseCount = 1;
    screen->Redraw();
}

void ItemMallConfirmPurchaseScreen::Redraw() {
    if (!buyAction) {
        MallCatalogue::RefreshProduct(product);
        nPurchaseCount = std::min(nPurchaseCount, MaxCount());
    }
    headerText->text = TitleOf(product);
    ItemIcon->sprite = PictureOf(product);
    itemPrice->text = PriceOf(product, nPurchaseCount);
    ItemCount->text = canCalculate ? std::to_string(nPurchaseCount) : "";
    countButtons->SetActive(canCalculate);
    minusButton->interactable = nPurchaseCount > 1;
    addButton->interactable = nPurchaseCount < MaxCount();
    about->text = canCalculate ? "" : Localization::Localize(product.slotDescription);
}

// --- How many

int ItemMallConfirmPurchaseScreen::MaxCount() const {
    return product.maxRemainCount > 0 ? std::clamp(product.curRemainCount, 1, nMaxItemCanBuy) : nMaxItemCanBuy;
}
void ItemMallConfirmPurchaseScreen::SetCount(int count) {
    SoundManager::PlayButtonTapSFX();
    nPurchaseCount = std::clamp(count, 1, MaxCount());
    Redraw();
}
void ItemMallConfirmPurchaseScreen::onMaxButtonClick() {
    std::int64_t purse =
        product.slotCurrencyIcon == "Gold" ? GameInformation::PlayerGold() : GameInformation::PlayerGem();
    SetCount(int(std::min<std::int64_t>(purse / std::max(product.price, 1), nMaxItemCanBuy)));
}
void ItemMallConfirmPurchaseScreen::ItemImageClick() {
    constexpr int first = 55, last = 57;  // the keypad does not open for these products
    if (product.slotId >= first && product.slotId <= last) return;
    if (canCalculate && !busy) keypad->Ask(MaxCount(), [this](std::int64_t count) { SetCount(int(count)); });
}

// --- Buying

void ItemMallConfirmPurchaseScreen::OnYesButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    keypad->CloseKeypad();
    StartTask(Work(Buy()));
}

// Each list in the answer is one text with commas. `kind`: what all of them are; 0: the answer has a list of kinds.
static List<Reward> ReadDrawnItems(const JSONNode& data, int kind) {
    List<Reward> all;
    auto names = Split(data["dispName"].AsText(), ','), grades = Split(data["dispGrade"].AsText(), ',');
    auto kinds = Split(data["dispInventoryType"].AsText(), ',');
    if (names.Count() < 2 && data.HasKey("name")) {  // a single draw has fields of its own
        names = {data["name"].AsText()};
        grades = {data["grade"].AsText()};
    }
    for (std::size_t i = 0; i < names.size(); i++) {
        auto number = [&](auto& list) { return i < list.size() ? std::atoi(std::string(list[i]).c_str()) : 0; };
        all.Add(Reward::Of(Reward::InventoryNumbers, kind ? kind : number(kinds), std::string(names[i]), 1,
                           number(grades)));
    }
    return all;
}

// Stamina that was bought during automatic runs starts the next run. In a party the leader does.
static void ContinueAutoRepeat(int staminaBefore) {
    using namespace GameInformation;
    if (PlayerStamina != staminaBefore && isAutoRepeat && PartyLink::partyState != PartyState::MEMBER)
        UIScreenManager::Instance()->CallScreen("DropSystemPanel", "OnReplayButtonClick");
}

TaskOf<bool> ItemMallConfirmPurchaseScreen::Draw() {
    auto& shop = ServerFunction::Shop();
    bool drawsCompanions = IsCompanionDraw(product);
    Answer answer =
        drawsCompanions ? co_await shop.BuyCompanion(product.slotId) : co_await shop.BuyEquipment(product.slotId);
    if (!answer) co_return false;
    node->Child(0)->SetActive(false);  // otherwise the question would be seen between the cards
    co_await ShowDrawResults(ReadDrawnItems(answer.data, drawsCompanions ? ItemSlot::Companion : 0));
    co_return true;
}

TaskOf<bool> ItemMallConfirmPurchaseScreen::RequestPurchase() {
    if (buyAction) co_return co_await buyAction(nPurchaseCount);
    if (IsCompanionDraw(product) || product.slotId == pieceDrawId) co_return co_await Draw();
    int staminaBefore = GameInformation::PlayerStamina;
    if (!co_await ServerFunction::Shop().Buy(product.slotId, nPurchaseCount)) co_return false;
    SoundManager::PlaySFX("BuySell");
    if (product.itemType == MallCatalogue::Events)
        co_await EventItemInventoryDataHandler::Instance().GetEventItemInventory();
    ContinueAutoRepeat(staminaBefore);
    co_return true;
}

void ItemMallConfirmPurchaseScreen::OnMessageClosed() {
    if (!busy) UIScreenManager::Instance()->ForceHide(ScreenName());
}

Task ItemMallConfirmPurchaseScreen::Buy() {
    if (!co_await RequestPurchase()) co_return;
    UIScreenManager::Instance()->CallScreen("ItemMallPanel", "ResetView");
    ActiveScreen::OnBack();
}
