#include "game/economy/mall/ShopNotices.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/economy/mall/Goods.h"
#include "game/economy/mall/MallCatalogue.h"
#include "game/economy/mall/Shop.h"
#include "game/economy/store/Store.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/detail/Previews.h"
#include "game/items/rewards/Reward.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ShopNoticeScreen, BenchScreen, m_TitleName, redExplanation, itemExplanation, notice, purchaseButtonText,
       itemIcon, contents)
CALLS(ShopNoticeScreen, OnPurchaseButtonClick, OnClouseButtonClic)
FIELDS(ShopNoticeExcludeDescriptionScreen, BenchScreen, m_TitleName, RedExplanation, ItemExplanation,
       PurchaseButtonText, PurchaseCountText, ItemIcon)
CALLS(ShopNoticeExcludeDescriptionScreen, OnClickAddItem, OnClickMinusItem, OnPurchaseButtonClick, OnCloseButtonClick)

using SHOP::ShopItem;

// --- Products that cost money

// Returns the text that tells how the player gets the product: it works at once, lies in the bag or comes by mail.
static const char* ArrivalText(const ShopItem& product) {
    if (product.itemID.find("buff") != std::string::npos) return "It kicks in right away.";
    if (UIScreenManager::Instance()->IsVisible("PackgeItemPanel")) return "You'll find it in your bag.";
    return product.SpriteName == "Ad_Skip_Package" ? "It kicks in right away." : "You'll get it by mail.";
}

constexpr const char* comparisonPanel = "EquipmentDataPreviewPanel";
static void CompareWithWorn(const ShopItem& item) {  // shows its pieces beside what is worn
    auto preview = UIScreenManager::Instance()->Show(comparisonPanel).As<EquipmentDataPreviewScreen>();
    if (!preview) return;
    List<EquipmentDataPreviewScreen::Offer> pieces;
    for (auto& piece : item.ItemList) pieces.Add({piece.Type, piece.optionValue1, piece.optionValue2});
    constexpr bool isCentred = false, darkensOthers = false;  // the player must see the question beside it
    preview->SetPositionWindow(isCentred);
    preview->ActiveDim(darkensOthers);
    preview->SetDataForShopItem(pieces);
}

static bool IsGear(const ShopItem& item) {
    constexpr const char* gearPackage = ".pack.05";  // a part of such packages' ids
    return item.itemID.find(gearPackage) != item.itemID.npos;
}

void ShopNoticeScreen::Offer(const ShopItem& item) {
    auto screen = ShowPanel<ShopNoticeScreen>("ShopNoticePanel");
    if (!screen || screen->busy) return;
    screen->product = item.itemID;
    screen->ShowProduct(item);
    screen->ShowContents(item);
    if (IsGear(item)) CompareWithWorn(item);
}

void ShopNoticeScreen::ShowProduct(const ShopItem& item) {
    m_TitleName->text = item.TitleName;
    itemIcon->sprite = PictureOf(ToMallData(item));
    redExplanation->text = item.PuchaseCountString();
    notice->text = Localization::Localize(ArrivalText(item));
    purchaseButtonText->text =
        Format("{0} {1} {2}", Localization::Localize("Buy"), GameManager::ReturnMoneyCode(), item.Price);
}

void ShopNoticeScreen::ShowContents(const ShopItem& item) {
    const int parts = item.ItemList.Count();
    const bool fitsIntoCells = parts > 0 && parts <= contents.Count();
    itemIcon->node->SetActive(!fitsIntoCells);
    // The text lists what is in it only if the cells don't show that.
    itemExplanation->text = fitsIntoCells && !item.Explanation.empty() ? item.Explanation : About(item);
    for (int i = 0; i < contents.Count(); i++) {
        contents[i]->node->SetActive(i < parts);
        if (i >= parts) continue;
        auto& part = item.ItemList[i];
        Reward::Of(Reward::AchievementNumbers, 0, part.Name, part.Count).Show(*contents[i]);
    }
}
void ShopNoticeScreen::OnBack() {
    if (!busy) UIScreenManager::Instance()->ForceHide(comparisonPanel);
    BenchScreen::OnBack();
}

void ShopNoticeScreen::OnPurchaseButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Buy(product)));
}
Task ShopNoticeScreen::Buy(std::string product) {
    if (!co_await Store::Buy(product)) co_return;
    UIScreenManager::Instance()->ForceHide(comparisonPanel);
    ActiveScreen::OnBack();
}

// --- Materials, which are sold in packs of thirty

void ShopNoticeExcludeDescriptionScreen::Offer(const ItemMallData& product) {
    constexpr const char* panel = "ShopNoticeExcludeDescriptionPanel";
    auto screen = ShowPanel<ShopNoticeExcludeDescriptionScreen>(panel);
    if (!screen || screen->busy) return;
    screen->product = product;
    screen->count = 1;
    screen->Redraw();
}

void ShopNoticeExcludeDescriptionScreen::Redraw() {
    MallCatalogue::RefreshProduct(product);
    // The name alone: the card's title also has the count.
    std::string name = Localization::Localize(product.slotTitle2.empty() ? product.slotTitle1 : product.slotTitle2);
    m_TitleName->text = name;
    ItemIcon->sprite = PictureOf(product);
    RedExplanation->text =
        Format("{0} ({1}/{2})", Localization::Localize("Left to buy"), product.curRemainCount, product.maxRemainCount);
    ItemExplanation->text = name + " " + WithUnit(each * count, "Piece");
    PurchaseButtonText->text = Localization::Localize("Buy") + ": " + PriceOf(product, count);
    PurchaseCountText->text = std::to_string(count);
}

void ShopNoticeExcludeDescriptionScreen::OnClickAddItem() {
    SoundManager::PlayButtonTapSFX();
    if (count >= product.curRemainCount) return void(DynamicErrorScreen::Say("No more purchases are available."));
    count++;
    Redraw();
}
void ShopNoticeExcludeDescriptionScreen::OnClickMinusItem() {
    SoundManager::PlayButtonTapSFX();
    if (count <= 1) return void(DynamicErrorScreen::Say("You can only buy one or more."));
    count--;
    Redraw();
}
void ShopNoticeExcludeDescriptionScreen::OnPurchaseButtonClick() {
    if (!busy) StartTask(Work(Buy()));
}
Task ShopNoticeExcludeDescriptionScreen::Buy() {
    constexpr bool comesByMail = true;
    if (!co_await ServerFunction::Shop().Buy(product.slotId, count, comesByMail)) co_return;
    SoundManager::PlaySFX("BuySell");
    LobbyBadges::OnMailReceived();
    UIScreenManager::Instance()->CallScreen("ItemMallPanel", "ResetView");
    DynamicErrorScreen::Say("success_buy_from_itemmall_text");
    ActiveScreen::OnBack();
}
