#include "game/economy/market/TradeScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/economy/market/TradeToScreen.h"
#include "game/economy/trade/TradeInfoScreens.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/rewards/Reward.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

FIELDS(TradeScreen, ListScreen, isShowMyItemsLabel)
CALLS(TradeScreen, Choose, OnShowMyItems, OnRegisterButtonClick, OnResetTradeItem)
FIELDS(TradeConfirmPurchaseScreen, BenchScreen, itemName, itemStats, itemPriceGold, ItemCount, tradeSlotPurchase,
       countButtons, minusButton, addButton, buyGoldButton, buyDiamondButton, keypad)
CALLS(TradeConfirmPurchaseScreen, AddButton, MinusButton, onImageClick, OnBuyGoldButtonClick, OnBuyDiamondButtonClick)
FIELDS(TradeSuccessScreen, ActiveScreen, itemName, tradeSlotPurchase)
CALLS(TradeSuccessScreen, OnOkayButtonClick)
FIELDS(TradePriceChangeScreen, BenchScreen, currentPriceValueLabel, itemPriceValueLabel, itemPriceTotal, confirmButton,
       itemSlot, keypad)
CALLS(TradePriceChangeScreen, ShowPriceInputCalc, OnConfirmButtonClick)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static auto& Market() { return ServerFunction::Market(); }

// --- The list

constexpr int listingTypeOfTab[] = {0,
                                    MarketListing::Weapon,
                                    MarketListing::Shirt,
                                    MarketListing::Gauntlet,
                                    MarketListing::Pants,
                                    MarketListing::Shoes,
                                    MarketListing::Accessory,
                                    MarketListing::Companion,
                                    MarketListing::Potion,
                                    MarketListing::Fragment};

void TradeScreen::Show() {
    ListScreen::Show();
    SoundManager::StopNPCSFX();
    const bool hasVoice = GameInformation::buildType() == BuildData::LocateType::Korea;
    if (hasVoice) SoundManager::PlaySFX(AudioNames::GUIDE_SPEAKS);
    StartTask(CountDown());
    EventClient::Game().On(
        "MARKET_SOLD", [this](const JSONNode&) { OnSold(); }, this);
}
void TradeScreen::OnSold() {
    ReloadInBackground();
    StartTask(LobbyBadges::CheckMailAlarm());
}
void TradeScreen::Follow(MarketListing& listing) const {
    auto current = std::ranges::find(listings, listing.id, &MarketListing::id);
    if (current != listings.end()) listing = *current;
}
Task TradeScreen::CountDown() {  // offers can expire while the panel is open
    auto isOwnAndOver = [](auto& listing) { return listing.isOwn && listing.until <= Time::RealSecondsSinceStart(); };
    for (;;) {
        needsRedraw = true;
        // The player learns by letter whether an expired offer was sold.
        if (std::erase_if(listings, isOwnAndOver)) co_await LobbyBadges::CheckMailAlarm();
        co_await RealSeconds(1);
    }
}
TaskOf<bool> TradeScreen::Load(int) {
    constexpr double secondsBeforeReload = 5;  // until then, all tabs share one list
    if (!mustAskServer && Time::RealSecondsSinceStart() < loadedAt + secondsBeforeReload) co_return true;
    Answer answer = co_await Market().Item_List();
    // Some servers keep the market closed to beginners. The player has read so.
    if (answer.code == Market_Instance::levelTooLowCode) OnBack();
    if (answer) {
        listings = MarketListing::Of(answer);
        loadedAt = Time::RealSecondsSinceStart();
    }
    co_return answer || !mustAskServer;  // another tab can show the older list
}

std::string TradeScreen::AbbreviatedPrice(std::int64_t gold) {
    constexpr std::int64_t thousand = 1000;
    std::string digits = std::to_string(gold);
    if (digits.size() >= 11) return Format("{0} G", gold / (thousand * thousand * thousand));
    if (digits.size() >= 8) return Format("{0} M", gold / (thousand * thousand));
    return digits.size() >= 5 ? Format("{0} K", gold / thousand) : digits;
}

static std::string TimeLeft(double seconds) {
    if (seconds <= 0) return Localization::Localize("Expired");
    int minutes = int(seconds / 60);
    if (minutes < 60) return Format(Localization::Localize("{0} min left"), std::max(minutes, 1));
    int hours = minutes / 60;
    return hours < 24 ? Format(Localization::Localize("{0}time"), hours)
                      : Format(Localization::Localize("{0}day {1}time"), hours / 24, hours % 24);
}

void TradeScreen::Choose(int next) {
    if (next == All) isShowMyItems = false;
    ListScreen::Choose(next);
}

void TradeScreen::Redraw() {
    isShowMyItemsLabel->text = Localization::Localize(isShowMyItems ? "Total Items" : "My Items");
    rows->emptyText->Get<Text>()->text =
        Localization::Localize(isShowMyItems ? "Nothing here yet." : "Nothing for sale here right now.");
    List<MarketListing> listingsOfTab;
    for (auto& listing : listings) {
        const bool isOnTab = tab == All || listing.type == listingTypeOfTab[tab];
        if (isOnTab && (!isShowMyItems || listing.isOwn)) listingsOfTab.Add(listing);
    }
    rows->Show(std::move(listingsOfTab),
               [this](ListRow& row, const MarketListing& listing) { ShowListing(row, listing); });
}

static void ShowPicture(ItemSlot& cell, const MarketListing& listing) {
    constexpr int kinds[] = {ItemSlot::Empty,      ItemSlot::Weapon,   ItemSlot::Armor,     ItemSlot::Armor,
                             ItemSlot::Armor,      ItemSlot::Armor,    ItemSlot::Companion, ItemSlot::Material,
                             ItemSlot::Consumable, ItemSlot::Accessory};
    int kind = listing.type > 0 && listing.type < int(std::size(kinds)) ? kinds[listing.type] : int(ItemSlot::Empty);
    Reward look{.kind = kind, .name = listing.name, .stars = listing.stars};
    if (kind == ItemSlot::Weapon || kind == ItemSlot::Armor) {
        look.level = listing.level;
        look.display = listing.family;
    }
    // Up to this level the title counts a piece's upgrades ("+3"); above it they are red stars.
    constexpr int lastPlainLevel = 74;
    if (look.level > lastPlainLevel && !look.display) look.upgrade = listing.upgrade;
    look.Show(cell);
    cell.SetItemCount(0);
}

static void ShowPrice(ListRow& row, const MarketListing& listing) {
    const bool costsDiamonds = !listing.gold && listing.diamonds;
    std::string price = listing.gold ? TradeScreen::AbbreviatedPrice(listing.gold) : "";
    if (costsDiamonds) {
        price = std::to_string(listing.diamonds);
        row.Picture("Coin", Sprites::Find("currencybundle", "Gem"));
    }
    bool showsBoth = listing.gold && listing.count > 1;  // the price of a single one, and that of the stack
    if (showsBoth) {
        std::string priceOfOne = TradeScreen::AbbreviatedPrice(listing.PriceForQuantity(1));
        row.Say("Each", Localization::Localize("tMarket_ea") + " " + priceOfOne);
        price = Localization::Localize("tMarket_total") + " " + price;
    }
    row.Say("Price", price);
    row.Show("Coin", listing.gold > 0 || costsDiamonds);
    auto cost = row.Widget("Cost");
    constexpr float abovePriceOfOne = 18;  // alone, the price stands level with the button
    cost->SetAnchoredPosition({cost->AnchoredPosition().x, showsBoth ? abovePriceOfOne : 0});
}

// In the list, the stars stand beside the small picture, not on it.
static void ShowStarsBesidePicture(ListRow& row, ItemSlot& cell) {
    const bool hasStars = cell.starsText->node->Parent()->IsActiveIgnoringParents();
    row.Show("GradeStar", hasStars);
    row.Picture("GradeStar", cell.gradeImages[0]->sprite);
    row.Say("GradeCount", hasStars ? cell.starsText->text : "");
    cell.ShowStars(0);  // hides them
}

// The level, too, moves from the picture to the line with the time.
static void ShowLevelAndTime(ListRow& row, ItemSlot& cell, const MarketListing& listing) {
    const std::string level = cell.itemLevelText->text;
    cell.itemLevelText->text = "";
    const std::string time = TimeLeft(listing.until - Time::RealSecondsSinceStart());
    row.Say("Time", level.empty() ? time : level + "   " + time);
}

void TradeScreen::ShowListing(ListRow& row, const MarketListing& listing) {
    auto cell = row.Widget("Cell")->Get<ItemSlot>();
    ShowPicture(*cell, listing);
    ShowStarsBesidePicture(row, *cell);
    ShowLevelAndTime(row, *cell, listing);
    row.Say("Name", listing.Title());
    ShowPrice(row, listing);
    // `Work` ignores other taps until its task is done.
    row.OnTap("", [this, listing] { StartTask(Work(ShowDetails(listing))); });
    const bool isOver = listing.until <= Time::RealSecondsSinceStart();
    row.Show("Buy", !listing.isOwn && !isOver);
    row.OnTap("Buy", [this, listing] { StartTask(Work(OfferToBuy(listing))); });
    row.Show("Change", listing.isOwn && !isOver);
    row.OnTap("Change", [listing] { TradePriceChangeScreen::Open(listing); });
}

TaskOf<Thing> TradeScreen::LoadThing(int listing) {
    Thing thing = co_await Market().Item_View(listing);
    if (!thing) {
        mustAskServer = true;
        co_await Reload();
    }
    co_return thing;
}
Task TradeScreen::OfferToBuy(MarketListing listing) {
    SoundManager::PlayButtonTapSFX();
    if (Thing thing = co_await LoadThing(listing.id)) TradeConfirmPurchaseScreen::Open(listing, thing);
}
Task TradeScreen::ShowDetails(MarketListing listing) {
    SoundManager::PlayButtonTapSFX();
    Thing thing = co_await LoadThing(listing.id);
    if (thing.petItemData)
        TradeCompanionInfoScreen::Open(thing.petItemData);
    else if (thing)
        TradeItemInfoScreen::Open(thing);
}

void TradeScreen::OnShowMyItems() {
    SoundManager::PlayButtonTapSFX();
    isShowMyItems = !isShowMyItems;
    Redraw();
    rows->ScrollToTop();
}
void TradeScreen::OnRegisterButtonClick() {
    SoundManager::PlayButtonTapSFX();
    for (auto* panel : {"InventorySystemPanel", "TradeToPanel"}) Manager().Show(panel);
}

// --- Buying

void TradeConfirmPurchaseScreen::Open(const MarketListing& listing, const Thing& thing) {
    auto screen = ShowPanel<TradeConfirmPurchaseScreen>("TradeConfirmPurchasePanel");
    if (!screen) return;
    screen->listing = listing;
    screen->thing = thing;
    screen->count = listing.count;
    screen->Redraw();
}
std::string TradeConfirmPurchaseScreen::StrengthText() const {
    std::string note;  // what matters most for this player
    if (int level = RequiredLevelOf(thing); level > GameInformation::PlayerLevel)
        note = Format(Localization::Localize("Need character level {0}"), level);
    else if (thing.accessoryData && thing.accessoryData->IsForCompanion())
        note = Localization::Localize("Companion Private");
    else if (std::string better = StrengthGainText(thing); !better.empty())
        note = Format(Localization::Localize("({0} against yours)"), better);
    std::string strength = TradeItemInfoScreen::DescribeStrength(thing);
    return note.empty() ? strength : strength + "   " + note;
}
std::string TradeConfirmPurchaseScreen::PriceText() const {
    std::string gold = Format("{0:n0} {1}", listing.PriceForQuantity(count), Localization::Localize("Gold"));
    if (!listing.diamonds) return gold;
    std::string diamonds = Format(Localization::Localize("{0} Diamond"), listing.diamonds);
    return listing.gold ? gold + " / " + diamonds : diamonds;
}
void TradeConfirmPurchaseScreen::Redraw() {
    tradeSlotPurchase->Show(thing);
    tradeSlotPurchase->SetItemCount(0);  // hidden, as the chosen number stands beside it
    itemName->text = NameWithUpgrades(thing);
    itemStats->text = StrengthText();
    itemPriceGold->text = PriceText();
    ItemCount->text = Format("{0:n0} / {1:n0}", count, listing.count);
    // if one would cost 0 gold, the stack is only sold whole
    countButtons->SetActive(listing.count > 1 && listing.PriceForQuantity(1) > 0);
    minusButton->interactable = count > 1;
    addButton->interactable = count < listing.count;
    buyGoldButton->node->SetActive(listing.gold > 0);
    buyDiamondButton->node->SetActive(listing.diamonds > 0);
}
void TradeConfirmPurchaseScreen::SetCount(int newCount) {
    SoundManager::PlayButtonTapSFX();
    count = std::clamp(newCount, 1, listing.count);
    Redraw();
}
void TradeConfirmPurchaseScreen::onImageClick() {
    if (!countButtons->IsActiveIgnoringParents()) return;
    keypad->Ask(listing.count, [this](std::int64_t typed) { SetCount(int(typed)); });
}
void TradeConfirmPurchaseScreen::Buy(Market_Instance::Currency currency) {
    if (busy) return;
    bool isGold = currency == Market_Instance::Gold;
    if (isGold && GameInformation::PlayerGold() < listing.PriceForQuantity(count))
        return ServerFunction::Error::GoldErrorPopup();
    if (!isGold && GameInformation::PlayerGem() < listing.diamonds) return ServerFunction::Error::DiamondErrorPopup();
    StartTask(Work(BuyItem(currency)));
}
Task TradeConfirmPurchaseScreen::BuyItem(Market_Instance::Currency currency) {
    SoundManager::PlaySFX("TradePurchase");
    Answer offers = co_await Market().Item_List();
    if (!offers) co_return;
    // Not every server refuses to sell at a price that the buyer hasn't seen.
    const bool isGold = currency == Market_Instance::Gold;
    auto price = [=, this](const MarketListing& offer) {
        return isGold ? offer.PriceForQuantity(count) : offer.diamonds;
    };
    const bool isPriceOld = std::ranges::any_of(MarketListing::Of(offers), [&](const MarketListing& now) {
        return now.id == listing.id && price(now) != price(listing);
    });
    const int diamonds = GameInformation::PlayerGem();
    Answer answer{.code = Market_Instance::alreadySoldCode};
    if (!isPriceOld) answer = co_await Market().Buy_Item(listing.id, currency, count);
    if (answer.code == Market_Instance::alreadySoldCode) {
        ServerFunction::Error::SoldItem();
        co_return ActiveScreen::OnBack();
    }
    if (!answer) co_return;
    const bool isGemCountOld = !isGold && GameInformation::PlayerGem() == diamonds;  // not every server tells it
    if (isGemCountOld) GameInformation::SetPlayerGem(diamonds - listing.diamonds);
    LobbyBadges::OnMailReceived();
    Manager().CallScreen("TradePanel", "OnResetTradeItem");
    MarketListing bought = listing;
    bought.count = count;
    TradeSuccessScreen::Open("TradePurchaseSuccessPanel", thing, bought.Title());
    ActiveScreen::OnBack();
}

void TradeSuccessScreen::Open(const char* panel, const Thing& thing, const std::string& name) {
    auto screen = ShowPanel<TradeSuccessScreen>(panel);
    if (!screen) return;
    screen->itemName->text = name;
    screen->tradeSlotPurchase->Show(thing);
    screen->tradeSlotPurchase->SetItemCount(0);
}
void TradeSuccessScreen::OnOkayButtonClick() {
    SoundManager::PlayButtonTapSFX();
    OnBack();
}

// --- Changing a price

void TradePriceChangeScreen::Open(const MarketListing& listing) {
    SoundManager::PlayButtonTapSFX();
    auto screen = ShowPanel<TradePriceChangeScreen>("TradePriceChangePanel");
    if (screen) {
        screen->listing = listing;
        screen->newAmount = 0;
        screen->Redraw();
    }
}
void TradePriceChangeScreen::Redraw() {
    // The offer may have changed since the player tapped it.
    if (auto market = Manager().Open<TradeScreen>("TradePanel")) market->Follow(listing);
    ShowPicture(*itemSlot, listing);
    // As when it was put on the market, the player sets the price of a single one.
    const bool isStack = listing.count > 1;
    std::string each = isStack ? Localization::Localize("tMarket_ea") + " " : "";
    currentPriceValueLabel->text = each + Format("{0:n0}", listing.PriceForQuantity(1));
    itemPriceValueLabel->text = each + Format("{0:n0}", newAmount);
    itemPriceTotal->text =
        isStack && newAmount ? Localization::Localize("tMarket_totalgold") + "  " + Format("{0:n0}", Total()) : "";
    itemPriceValueLabel->color.a = newAmount ? 1 : .5f;
    confirmButton->sprite = Sprites::Find("renewuiresource", newAmount ? "button_orange" : "button_grey");
}
void TradePriceChangeScreen::ShowPriceInputCalc() {
    SoundManager::PlayButtonTapSFX();
    keypad->Ask(TradeToScreen::maxPrice / listing.count, [this](std::int64_t price) {
        newAmount = price;
        Redraw();
    });
}
void TradePriceChangeScreen::OnConfirmButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (!newAmount) return void(DynamicErrorScreen::Say("Please enter the new item price."));
    StartTask(Work(CheckEditPrice()));
}
Task TradePriceChangeScreen::CheckEditPrice() {
    Answer offers = co_await Market().Item_List();
    if (!offers) co_return;
    // A part of the stack may have been sold. The new price of a single one then counts for what is left.
    for (auto& offer : MarketListing::Of(offers))
        if (offer.id == listing.id) listing = offer;
    Answer answer = co_await Market().Edit_Price(listing.id, Market_Instance::Gold, Total());
    bool isSold = answer.code == Market_Instance::alreadySoldCode;
    if (!answer && !isSold) co_return;
    Manager().CallScreen("TradePanel", "OnResetTradeItem");
    if (answer) DynamicErrorScreen::Say("You have successfully changed the item price.");
    Manager().ForceHide(ScreenName());
}
