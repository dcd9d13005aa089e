#include "game/economy/mall/Goods.h"

#include "engine/data/Format.h"
#include "game/core/stage/GameManager.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/MallCatalogue.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/Rows.h"

ItemMallData ToMallData(const SHOP::ShopItem& product) {
    return {.slotTitle2 = product.TitleName,
            .slotIconName = product.SpriteName,
            .slotCurrencyLabel = Format("{0} {1}", GameManager::ReturnMoneyCode(), product.Price),
            .slotDescription = product.Explanation,
            .buyPossible = product.canBuy,
            .IAP_ID = product.itemID};
}

std::string About(const SHOP::ShopItem& product) {
    std::string words = product.Explanation, inside = product.Contents();
    if (inside.empty() || inside == words) return words;
    return words.empty() ? inside : words + "\n" + inside;
}

std::string TitleOf(const ItemMallData& product) {
    std::string title = Localization::Localize(product.slotTitle2);
    const std::string& first = product.slotTitle1;  // often a number
    if (first.empty()) return title;
    if (title.empty()) return Localization::Localize(first);
    constexpr std::size_t maxDigits = 18;  // more could be too large for `std::stoll`
    bool isNumber = first.size() <= maxDigits && first.find_first_not_of("0123456789") == first.npos;
    return (isNumber ? Format("{0:n0}", std::stoll(first)) : first) + " " + title;
}

std::string PriceOf(const ItemMallData& product, int count) {
    if (!product.slotCurrencyLabel.empty()) return product.slotCurrencyLabel;
    if (product.price < 1)
        return Localization::Localize(product.itemType == MallCatalogue::Stamina ? "Free" : "Daily Free");
    std::string price = Format("{0:n0}", std::int64_t(product.price) * count), currency = product.slotCurrencyIcon;
    return currency.empty() || currency == "None" ? price : price + " " + Localization::Localize(currency);
}

Sprite PictureOf(const ItemMallData& product) {
    constexpr std::pair<int, const char*> bundles[] = {{ItemSlot::Weapon, "weaponbundle"},
                                                       {ItemSlot::Armor, "malearmoritembundle"},
                                                       {ItemSlot::Consumable, "itemitembundle"},
                                                       {ItemSlot::Material, "materialbundle"},
                                                       {ItemSlot::Companion, "peticonbundle"}};
    for (auto& item : GameDictionary::equipmentInfoList)
        if (item.Equipment_Name == product.slotIconName)
            for (auto& [kind, bundle] : bundles)
                if (item.Inventory_Type_ID == kind) return Sprites::Find(bundle, product.slotIconName);
    // Diamonds are sold for money, but their pictures lie with those of the mall.
    bool isOfMall = product.IAP_ID.empty() || product.slotIconName.starts_with("Gem ");
    return Sprites::Find(isOfMall ? "itemmallbundle" : "iapassetbundle", product.slotIconName);
}

void DrawGood(ListRow& row, const ItemMallData& product) {
    row.Say("Title", TitleOf(product));
    row.Picture("Icon", PictureOf(product));
    bool isLimitedPerDay = product.maxRemainCount > 0 && product.itemType;  // products for money have no type
    if (isLimitedPerDay)
        row.Say("Words", Format(Localization::Localize("{0} remaining"), product.curRemainCount));
    else
        row.Say("Words", Localization::Localize(product.slotDescription));
    if (product.buyPossible)
        row.Say("Price", PriceOf(product));
    else {
        bool isSoldOut = isLimitedPerDay || !product.IAP_ID.empty();
        row.Say("Price", Localization::Localize(isSoldOut ? "Sold out" : "cant_buy_text"));
        row.Picture("Buy", Sprites::Find("renewuiresource", "button_grey"));
    }
    row.Show("Best", product.isBestValue);
}
