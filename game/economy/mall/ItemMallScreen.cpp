#include "game/economy/mall/ItemMallScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Goods.h"
#include "game/economy/mall/ItemMallConfirmPurchaseScreen.h"
#include "game/economy/mall/MallCatalogue.h"
#include "game/economy/mall/Shop.h"
#include "game/economy/mall/ShopNotices.h"
#include "game/economy/store/IAP.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ItemMallScreen, ListScreen, titleText, slotHeaderText, playerGoldValueLabel, playerGemValueLabel,
       playerStaminValueLabel, purse, tabsView, moreTabs)
CALLS(ItemMallScreen, OnStaminaButtonClick, OnGoldButtonClick, OnDiamondButtonClick, OnMaterialButtonClick,
      OnTokenButtonClick, OnEventItemButtomClick, SetConsumablesData, ShieldITab, SetTargetData, Find, SetTitleText,
      ResetView, OnMoreTabs)

using namespace GameInformation;
static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
using Catalogue = MallCatalogue;
using Products = IAPInformation::Products;

struct ShelfInfo {
    const char* header;
    int type;                  // a `MallCatalogue::Type`
    const Products* products;  // the shelf's products for money; null if it has none
};
static const ShelfInfo shelves[] = {{"Recommended"},
                                    {"Stamina", Catalogue::Stamina},
                                    {"Gold", Catalogue::Gold},
                                    {"Diamonds", 0, &IAPInformation::GemItemList},
                                    {"Package", 0, &IAPInformation::m_shopItemList},
                                    {"Consumables", Catalogue::Consumables},
                                    {"Tokens", Catalogue::Tokens},
                                    {"Material", Catalogue::Materials},
                                    {"Companions", Catalogue::Companions},
                                    {"Equipments", Catalogue::Equipments},
                                    {"itemmall_buff1_shop_text", 0, &IAPInformation::m_BuffList},
                                    {"Buff2", Catalogue::Buffs},
                                    {"Fragments", Catalogue::Fragments},
                                    {"Option", Catalogue::Options},
                                    {"Events", Catalogue::Events},
                                    {"Costume"}};

// --- Opening and closing

void ItemMallScreen::Show() {
    ListScreen::Show();
    titleText->text = Localization::Localize("Shop");
    const bool isInVillage = Manager().IsVisible("LobbyHUDPanel");
    if (isInVillage) return;
    controller = Node::FindActive("ControllerPanel");  // a fight's controls
    if (controller) controller->SetActive(false);
}
void ItemMallScreen::OnDestroyed() {
    if (controller) controller->SetActive(true);
    ListScreen::OnDestroyed();
}
void ItemMallScreen::OnBack() {
    if (busy) return;
    // The mall may lie over a stage's result, whose buttons are hidden meanwhile, or over the mine.
    for (const char* operation : {"OnSparkle", "ShowButton"}) Manager().CallScreen("DropSystemPanel", operation);
    InventorySystemScreen::RestoreMiningTool();
    ListScreen::OnBack();
}
void ItemMallScreen::SetTitleText(std::string key) { titleText->text = Localization::Localize(key); }

// --- The shelves

TaskOf<bool> ItemMallScreen::Load(int tab) {
    if (tab == Costume) {  // costumes have a shop of their own
        Manager().Show("CostumPanel");
        Choose(Recommended);  // the tab to which the player comes back
        co_return false;
    }
    if (mustAskServer && !co_await ServerFunction::Shop().InitializeItemMallData()) co_return false;
    if (auto* products = shelves[tab].products) {
        co_await ServerFunction::IAP().LoadProducts();
        realMoneyProducts.clear();
        for (auto& [id, product] : *products) realMoneyProducts.Add(ToMallData(product));
    }
    co_return true;
}

const List<ItemMallData>& ItemMallScreen::Shelf(int tab) const {
    if (tab == Recommended) return Catalogue::recommended;
    if (shelves[tab].products) return realMoneyProducts;
    static const List<ItemMallData> none;
    auto shelf = Catalogue::products.find(shelves[tab].type);
    return shelf == Catalogue::products.end() ? none : shelf->second;
}

void ItemMallScreen::SetTargetData(std::string target) {
    Find(target == "DailyDungeonTicket" ? "Daily Dungeon Ticket"
         : target == "FusionStone"      ? "Ultimate Fusion Stone"
                                        : target);
}
static int IndexOf(const std::string& good, const List<ItemMallData>& shelf) {  // -1: it isn't there
    for (int i = 0; i < shelf.Count(); i++)
        if (shelf[i].slotIconName == good || shelf[i].slotTitle2 == good) return i;
    return -1;
}
void ItemMallScreen::Find(std::string good) {
    productToShow = good;
    if (Catalogue::products.empty()) return Choose(Consumables);  // not loaded yet: `RevealProduct` searches again
    for (int tab = 0; tab < int(std::size(shelves)); tab++)
        if (shelves[tab].type && IndexOf(good, Shelf(tab)) >= 0) return Choose(tab);
    productToShow.clear();
    DynamicErrorScreen::Say("The item you wish to purchase is not yet available.");
}
void ItemMallScreen::RevealProduct() {
    if (productToShow.empty() || Catalogue::products.empty()) return;
    std::string good = std::exchange(productToShow, {});
    int index = IndexOf(good, Shelf(tab));
    if (index >= 0)
        rows->Reveal(index);
    else
        Find(good);  // on another shelf
}

void ItemMallScreen::Redraw() {
    HideEmptyTabs();
    ShowPurse();
    slotHeaderText->text = Localization::Localize(shelves[tab].header);
    rows->Show(Shelf(tab), [this](ListRow& row, const ItemMallData& product) { ShowProduct(row, product); });
    RevealProduct();  // scrolls to the one that another panel has asked for
}

void ItemMallScreen::HideEmptyTabs() {
    const bool isLoaded = !Catalogue::products.empty();
    for (int i = 0; i < tabs.Count(); i++) {
        // Costumes and products for money are loaded only once their tab is chosen.
        const bool isKnown = isLoaded && i != Costume && !shelves[i].products;
        tabs[i]->node->SetActive(!isKnown || !Shelf(i).empty());
    }
}

void ItemMallScreen::ShowPurse() {
    purse->SetActive(!Manager().IsVisible("LobbyHUDPanel") && !Manager().IsVisible("MinePanel"));
    playerGoldValueLabel->text = Format("{0:n0}", PlayerGold());
    playerGemValueLabel->text = Format("{0:n0}", PlayerGem());
    playerStaminValueLabel->text = Format("{0}/{1}", PlayerStamina, PlayerMaxStamina);
}

void ItemMallScreen::ShowProduct(ListRow& row, const ItemMallData& product) {
    DrawGood(row, product);
    // It costs money, but the phone's store doesn't sell it.
    const bool isMissingInStore = product.slotCurrencyIcon == "Dollar" && product.IAP_ID.empty();
    std::function<void()> buy;  // without it, the card is grey
    if (product.buyPossible && !isMissingInStore) buy = [this, product] { Offer(product); };
    row.OnTap("", buy);
}

// --- The tabs, of which the last have no room

constexpr Vec2 firstTabs{0, 1}, lastTabs{0, 0};  // where the row of tabs can be scrolled to

void ItemMallScreen::ScrollTabIntoView() {
    // All heights are measured from the top of the first tab.
    float viewTop = tabsView->content->AnchoredPosition().y, viewEnd = viewTop + tabsView->node->Size().y;
    float height = tabs[tab]->node->Size().y;
    float tabTop = -tabs[tab]->node->AnchoredPosition().y - height / 2;
    if (tabTop + height <= viewTop) tabsView->SetNormalizedPosition(firstTabs);
    if (tabTop >= viewEnd) tabsView->SetNormalizedPosition(lastTabs);
}
void ItemMallScreen::OnFrame() {
    float hidden = tabsView->content->Size().y - tabsView->node->Size().y;
    moreTabs->SetActive(hidden > 0);
    if (hidden <= 0) return;
    if (tabInView != tab) {  // it may have been chosen by another panel
        tabInView = tab;
        ScrollTabIntoView();
    }
    bool isAtEnd = tabsView->NormalizedPosition().y < .5f;
    moreTabs->Find("Sign")->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", isAtEnd ? "arrow_up" : "arrow_down");
}
void ItemMallScreen::OnMoreTabs() {
    SoundManager::PlayButtonTapSFX();
    bool isAtEnd = tabsView->NormalizedPosition().y < .5f;
    tabsView->SetNormalizedPosition(isAtEnd ? firstTabs : lastTabs);
}

// --- Buying

void ItemMallScreen::Offer(const ItemMallData& product) {
    SoundManager::PlayButtonTapSFX();
    if (!product.IAP_ID.empty()) {
        if (auto* found = shelves[tab].products->Find(product.IAP_ID)) ShopNoticeScreen::Offer(*found);
        return;
    }
    if (product.slotTitle2 == "Name Changer")
        return void(DynamicErrorScreen::Say("The item you wish to purchase is not yet available."));
    if (product.slotTitle2 == "Inventory Expansion") return void(Manager().Show("InventoryExpansionPanel"));
    if (product.itemType == Catalogue::Materials) return ShopNoticeExcludeDescriptionScreen::Offer(product);
    ItemMallConfirmPurchaseScreen::Offer(product);
}
