#include "game/economy/merchant/MerchantScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Shop.h"
#include "game/economy/merchant/MerchantGoods.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

FIELDS(MerchantScreen, ListScreen, goldLabel)
CALLS(MerchantScreen, OnConsumablesClick, OnMaterialsClick)
FIELDS(MerchantPurchaseScreen, BenchScreen, titleText, itemQuantity, itemTotalPrice, maxText, minusQuantity,
       itemCurrentImage)
CALLS(MerchantPurchaseScreen, onAddClick, onMinusClick, OnMaxButtonClick, onOkayClick, onCancelClick)

// Another character needs other goods, because prices depend on the character's level.
static const bool goodsResetRegistered = ResetOnCharacterChange(MerchantGoods::goods);
static auto& GoodsFor(bool isPotion) {
    return MerchantGoods::goods[isPotion ? MerchantGoods::Consumables : MerchantGoods::Materials];
}
static const InventoryDataHandler::Bag& BagFor(bool isPotion) {
    return InventoryDataHandler::BagForKind(isPotion ? ItemSlot::Consumable : ItemSlot::Material);
}
static Sprite PictureOf(const Item& item, bool isPotion) {
    return Sprites::Find(isPotion ? "itemitembundle" : "materialbundle", item.itemName);
}

void MerchantScreen::Show() {
    ListScreen::Show();
    SoundManager::StopNPCSFX();
    bool hasVoice = GameInformation::buildType() == BuildData::LocateType::Korea;
    if (hasVoice) SoundManager::PlaySFX("Merchant");
}
void MerchantScreen::OnBack() {
    if (busy) return;
    InventorySystemScreen::RestoreMiningTool();  // this panel may lie over the mine
    ListScreen::OnBack();
}

TaskOf<bool> MerchantScreen::Load(int tab) {
    auto& shop = ServerFunction::Shop();
    // The bag is loaded because the purchase must know whether it has room.
    co_await InventoryDataHandler::Instance().LoadInventoryData(BagFor(tab == Potions).requestBit);
    co_return co_await (tab == Potions ? shop.InitializeMerchantData() : shop.InitializeMerchantTokenData());
}

void MerchantScreen::Redraw() {
    bool isPotion = tab == Potions;
    auto screens = UIScreenManager::Instance();
    goldLabel->node->Parent()->SetActive(!screens->IsVisible("LobbyHUDPanel") && !screens->IsVisible("MinePanel"));
    goldLabel->text = Format("{0:n0}", GameInformation::PlayerGold());
    rows->Show(GoodsFor(isPotion), [isPotion](ListRow& row, const MerchantGoods::merchantShopInfo& good) {
        const Item& item = good.item;
        row.Say("Title", Localization::Localize(item.itemName));
        row.Say("Words", Localization::Localize(item.itemDescription));
        row.Picture("Icon", PictureOf(item, isPotion));
        row.Say("Price",
                Format("{0:n0} {1}", MerchantPurchaseScreen::PriceOf(item, 1), Localization::Localize("Gold")));
        row.OnTap("", [item, isPotion] { MerchantPurchaseScreen::Offer(item, isPotion); });
    });
}

// --- How many

void MerchantPurchaseScreen::Offer(const Item& item, bool isPotion) {
    constexpr const char* panel = "MerchantPurchasePanel";
    SoundManager::PlayButtonTapSFX();
    // If the bag is full, this check tells the player.
    if (InventoryDataHandler::Instance().InventoryFullCheck(BagFor(isPotion).type)) return;
    auto screen = ShowPanel<MerchantPurchaseScreen>(panel);
    if (!screen || screen->busy) return;
    screen->item = item;
    screen->isPotion = isPotion;
    screen->quantityValue = 1;
    screen->Redraw();
}

std::int64_t MerchantPurchaseScreen::PriceOf(const Item& item, int count) {
    constexpr int regularCustomer = 101;
    constexpr double discountPerLevel = .04;
    auto skill = SkillsDataHandler::Instance().Find(regularCustomer);
    int level = skill ? skill->skillLevel : 0;
    return std::llround(double(item.itemPrice) * count * (1 - discountPerLevel * level));
}

void MerchantPurchaseScreen::Redraw() {
    for (auto& good : GoodsFor(isPotion))  // the goods may have been chosen before their new prices were loaded
        if (good.item.itemID == item.itemID) item = good.item;
    titleText->text = Localization::Localize(item.itemName);
    itemCurrentImage->sprite = PictureOf(item, isPotion);
    itemQuantity->text = std::to_string(quantityValue);
    minusQuantity->interactable = quantityValue > 1;
    itemTotalPrice->text = Format("{0:n0} {1}", PriceOf(item, quantityValue), Localization::Localize("Gold"));
    maxText->text = Format("{0} ({1})", Localization::Localize("Max"), most);
}

std::string MerchantPurchaseScreen::WhyNotBuyable(int quantity) const {
    if (quantity > most) return "You can only buy 25 items at a time";
    if (GameInformation::PlayerGold() < PriceOf(item, quantity)) return "Insufficient Gold.";
    return "";
}
void MerchantPurchaseScreen::SetQuantity(int quantity) {
    SoundManager::PlayButtonTapSFX();
    std::string why = quantity > quantityValue ? WhyNotBuyable(quantity) : "";  // a smaller number is always allowed
    if (!why.empty()) return void(DynamicErrorScreen::Say(why));
    quantityValue = std::max(quantity, 1);
    Redraw();
}
void MerchantPurchaseScreen::OnMaxButtonClick() {
    SoundManager::PlayButtonTapSFX();
    quantityValue = most;
    Redraw();
}

void MerchantPurchaseScreen::onOkayClick() {
    if (busy) return;
    if (GameInformation::PlayerGold() < PriceOf(item, quantityValue)) return ServerFunction::Error::GoldErrorPopup();
    StartTask(Work(Buy()));
}
Task MerchantPurchaseScreen::Buy() {
    auto& shop = ServerFunction::Shop();
    Answer answer = isPotion ? co_await shop.BuyPotions(item.itemID, quantityValue)
                             : co_await shop.BuyMaterials(item.itemID, quantityValue);
    if (!answer) co_return;
    SoundManager::PlaySFX("BuySell");
    ActiveScreen::OnBack();
}
