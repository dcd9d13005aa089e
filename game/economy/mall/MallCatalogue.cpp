#include "game/economy/mall/MallCatalogue.h"

#include "engine/data/Format.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/stage/GameManager.h"

static const bool productsResetRegistered = ResetOnCharacterChange(MallCatalogue::products, MallCatalogue::recommended);

static bool HasShelf(int type) {
    using Catalogue = MallCatalogue;
    constexpr int shelves[] = {Catalogue::Stamina,   Catalogue::Gold,        Catalogue::Costumes, Catalogue::Companions,
                               Catalogue::Fragments, Catalogue::Consumables, Catalogue::Tokens,   Catalogue::Buffs,
                               Catalogue::Options,   Catalogue::Equipments,  Catalogue::Events,   Catalogue::Materials};
    return std::ranges::find(shelves, type) != std::end(shelves);
}

static void ReadDailyLimit(ItemMallData& product, const JSONNode& row) {
    product.curRemainCount = row["dayBuyCount"].AsInt();  // in spite of its name, what is left for today
    product.maxRemainCount = row["dayLimit"].AsInt();
    const bool isLimited = product.itemType == MallCatalogue::Materials || product.maxRemainCount > 0;
    if (isLimited) product.buyPossible = product.curRemainCount > 0;
}

static ItemMallData ReadProduct(const JSONNode& row, const std::string& currency) {
    const List<std::string> titles = Split(row["Title"].AsText(), '#');
    const std::string description = row["Description"].AsText();
    const bool hasDescription = description != "Description";
    ItemMallData product{.itemType = row["ItemMall_TypeID"].AsInt(),
                         .slotTitle1 = titles.empty() ? "" : titles[0],
                         .slotTitle2 = titles.Count() > 1 ? titles[1] : "",
                         .slotIconName = row["Client_Icon"].AsText(),
                         .slotIconBackgroundName = row["Icon_BG"].AsText(),
                         .slotCurrencyIcon = currency,
                         .slotDescription = hasDescription ? description : "",
                         .slotId = row["ItemMall_ID"].AsInt(),
                         .price = row["Amount"].AsInt()};
    product.isBestValue = row["isBestValue"].AsInt() == 1 && product.itemType != MallCatalogue::Events;
    if (currency == "Dollar")  // its price can have cents
        product.slotCurrencyLabel = Format("{0} {1}", GameManager::ReturnMoneyCode(), row["Amount"].AsText());
    ReadDailyLimit(product, row);
    return product;
}

void MallCatalogue::Read(const JSONNode& data) {
    constexpr const char* currencies[] = {"", "Gold", "Diamond", "Friend Points", "Dollar", "None"};
    std::map<int, List<ItemMallData>> productsByType;
    List<ItemMallData> best;
    std::string currency;
    JSONNode rows = data["dataList"];
    for (int i = 0; i < rows.Count(); i++) {
        const int code = rows[i]["Currency_ID"].AsInt();
        const bool isCurrencyKnown = code > 0 && code < int(std::size(currencies));
        if (isCurrencyKnown) currency = currencies[code];  // otherwise it is that of the row before
        const ItemMallData product = ReadProduct(rows[i], currency);
        if (!HasShelf(product.itemType)) continue;
        if (product.isBestValue) best.Add(product);
        productsByType[product.itemType].Add(product);
    }
    products = std::move(productsByType);
    recommended = std::move(best);
}

void MallCatalogue::RefreshProduct(ItemMallData& product) {
    for (auto& other : products[product.itemType])
        if (other.slotId == product.slotId) product = other;
}
