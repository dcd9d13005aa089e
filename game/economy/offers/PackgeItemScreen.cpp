#include "game/economy/offers/PackgeItemScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Offers.h"
#include "game/core/tables/Recipes.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/economy/mall/Goods.h"
#include "game/economy/mall/ShopNotices.h"
#include "game/economy/offers/DescriptionPopup.h"
#include "game/economy/store/IAP.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/ui/DynamicErrorScreen.h"

FIELDS(PackgeItemScreen, ListScreen, titleText, dateText, countDownText, ticketCountText, tickets)
CALLS(PackgeItemScreen, Init)

using Exchange = CreateRaidEquipInfo;
static auto& Shop() { return GameDictionary::exchangeLimitedShopData; }
static int OwnedCount(int material) { return InventoryDataHandler::Instance().OwnedMaterialCount(material); }

void PackgeItemScreen::Init(int kind) {
    if (kind != Limited && kind != LegendTicket) return;
    curType = kind;
    if (rows) rows->ScrollToTop();
    needsRedraw = true;
}

TaskOf<bool> PackgeItemScreen::Load(int) {
    co_await ServerFunction::IAP().Item(mustAskServer);  // loads the products again, because a new month may have begun
    co_await InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials);
    co_return true;
}

// --- Drawing

static std::pair<DateTime, DateTime> Period(int kind) {
    using namespace GameInformation;
    if (kind == PackgeItemScreen::Limited) return {PackgeItem_StartTime, PackgeItem_EndTime};
    return Shop() ? std::pair(Shop()->startDate, Shop()->endDate) : std::pair<DateTime, DateTime>();
}

void PackgeItemScreen::OnFrame() {
    TimeSpan left = Period(curType).second - ServerNow();
    if (left.TotalSeconds() < 0) left = {};
    countDownText->text = Format("{0} : {1} {2:D2}:{3:D2}:{4:D2}", Localization::Localize("time remaining until end"),
                                 WithUnit(left.Days(), "Day"), left.Hours(), left.Minutes(), left.Seconds());
}

void PackgeItemScreen::Redraw() {
    auto [start, end] = Period(curType);
    const bool isTicketShop = curType == LegendTicket;
    titleText->text = Localization::Localize(isTicketShop ? "Legendary Ticket Redemption Shop" : "Package");
    dateText->text = Format("{0}.{1} ~ {2}.{3}", start.Month(), start.Day(), end.Month(), end.Day());
    tickets->SetActive(isTicketShop);
    if (isTicketShop)
        ShowTicketShop();
    else
        ShowPackages();
}

void PackgeItemScreen::ShowPackages() {
    List<SHOP::ShopItem> all;
    for (auto& [id, product] : IAPInformation::shopItemList2) all.Add(product);
    rows->Show(all, [](ListRow& row, const SHOP::ShopItem& product) {
        DrawGood(row, ToMallData(product));
        std::function<void()> offer;  // stays empty for a package that is sold out: the card then is grey
        if (product.CurCount < product.MaxCount) offer = [product] { ShopNoticeScreen::Offer(product); };
        row.OnTap("", offer);
    });
}

static std::string Gains(const Dict<int, float>& options) {  // what a costume gives: a line for each bonus
    struct Gain {
        int type;
        const char *name, *sign, *unit;
        float factor;  // from the value to the number that is shown
    };
    constexpr Gain gains[] = {
        {1, "ATK", "+", "%", 100},      {3, "HP", "+", "%", 100},         {4, "MP", "+", "%", 100},
        {5, "CRIT DMG", "+", "%", 100}, {6, "Gold Bonus", "+", "%", 100}, {7, "Experience bonus", "+", "%", 100},
        {11, "ATK", "+", "%", 100},     {22, "DEF", "+", "%", 100},       {30, "Stamina bonus", "-", "", 1}};
    std::string lines;
    for (auto& [type, value] : options)
        if (auto gain = std::ranges::find(gains, type, &Gain::type); gain != std::end(gains))
            lines += (lines.empty() ? "" : "\n") + Format("{0} {1} {2:0.##}{3}", Localization::Localize(gain->name),
                                                          gain->sign, value * gain->factor, gain->unit);
    return lines;
}

static List<Exchange> TicketOffers() {
    constexpr int toOtherServer = 1054;  // an item for changing the server, useless where there is only one
    List<Exchange> all;
    if (!Shop()) return all;
    for (auto& offer : Shop()->exchangeList) {
        bool isUseful = GameInformation::devideServer || offer.baseEquipmentId != toOtherServer;
        if (isUseful && offer.gender == GameInformation::CharacterPlayer) all.Add(offer);
    }
    return all;
}

void PackgeItemScreen::ShowTicketShop() {
    List<Exchange> offers = TicketOffers();
    int ticket = offers.empty() ? 0 : offers.back().material1EquipmentId;
    ticketCountText->text = std::to_string(ticket ? OwnedCount(ticket) : 0);
    rows->Show(offers, [this](ListRow& row, const Exchange& offer) { DrawTicketOffer(row, offer); });
}

static std::string Replaced(const std::string& text, char letter, const char* replacement) {
    std::string result;
    for (char c : text) result += c == letter ? replacement : std::string(1, c);
    return result;
}

static Reward RewardOf(const Exchange& offer) {
    return Reward::Of(Reward::InventoryNumbers, offer.baseInventoryType, offer.resultEquipName,
                      offer.baseEquipmentCount);
}
static void ShowThing(ItemSlot& cell, const Exchange& offer) {
    RewardOf(offer).Show(cell);
    if (offer.resultEquipName == "Gacha Ticket") cell.SetItemImage(Sprites::Find("iapassetbundle", "Gacha_Package"));
}
static std::string TitleWithCount(const Reward& reward) {
    return reward.count > 1 ? reward.Words() + " x " + std::to_string(reward.count) : reward.Words();
}
static std::string Description(const Exchange& offer) {
    const std::string bonuses = Gains(offer.resultOptionDatas);
    return bonuses.empty() ? Localization::Localize(offer.resultEquipDec) : bonuses;
}
static std::string DescriptionInRow(const Exchange& offer) {
    constexpr const char* unbreakableSpace = "\u00A0";  // so that a line breaks only between two bonuses
    const std::string bonuses = Gains(offer.resultOptionDatas);
    const std::string description = bonuses.empty() ? Description(offer) : Replaced(bonuses, ' ', unbreakableSpace);
    return Replaced(description, '\n', ", ");
}

void PackgeItemScreen::DrawTicketOffer(ListRow& row, const Exchange& offer) {
    auto cell = row.Widget("Cell")->Get<ItemSlot>();
    row.Show("Icon", false);
    row.Show("Cell", true);
    ShowThing(*cell, offer);
    row.Say("Title", TitleWithCount(RewardOf(offer)));
    row.Say("Words", DescriptionInRow(offer));
    row.Show("Ticket", true);
    row.Say("Needed", Format("x {0}", offer.material1NeedCount));
    row.Picture("Buy", Sprites::Find("renewuiresource", "button_Blue"));  // orange is for a panel's main button
    row.OnTap("", [this, offer, cell] { ShowDetails(offer, *cell); });
}

void PackgeItemScreen::ShowDetails(const Exchange& offer, const ItemSlot& cell) {
    ShowDescription({.title = TitleWithCount(RewardOf(offer)),
                     .words = Description(offer),
                     .icon = cell.itemImage->sprite,
                     .frame = cell.backgroundImage->sprite,
                     .action = Localization::Localize("Buy"),
                     .buy = [self = Ref(this), offer] {
                         if (self) self->BuyWithTickets(offer);
                     }});
}

void PackgeItemScreen::BuyWithTickets(const Exchange& offer) {
    if (busy) return;
    const bool hasEnoughTickets = OwnedCount(offer.material1EquipmentId) >= offer.material1NeedCount;
    if (!hasEnoughTickets) return void(DynamicErrorScreen::Say("Not enough items."));
    const int bagToReload = InventoryDataHandler::Instance().BagForKind(offer.baseInventoryType).requestBit;
    StartTask(Work(BuyForPairId(offer.pairId, bagToReload)));
}

Task PackgeItemScreen::BuyForPairId(int pair, int bagToReload) {
    constexpr int count = 1;
    if (co_await MakeByRecipe(pair, count, bagToReload)) DynamicErrorScreen::Say("You have successfully purchased");
}
