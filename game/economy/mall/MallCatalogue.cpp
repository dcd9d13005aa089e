#include "game/economy/mall/MallCatalogue.h"

#include "engine/data/Format.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/stage/GameManager.h"

static const bool ends = ResetOnCharacterChange(MallCatalogue::products, MallCatalogue::recommended);

void MallCatalogue::Read(const JSONNode& data) {
    constexpr const char* currencies[] = {"", "Gold", "Diamond", "Friend Points", "Dollar", "None"};
    constexpr int shelves[] = {Stamina, Gold,  Costumes, Companions, Fragments, Consumables,
                               Tokens,  Buffs, Options,  Equipments, Events,    Materials};
    std::map<int, List<ItemMallData>> all;
    List<ItemMallData> best;
    std::string currency;  // a row without a known currency has that of the row before it
    JSONNode rows = data["dataList"];
    for (int i = 0; i < rows.Count(); i++) {
        JSONNode row = rows[i];
        auto title = Split(row["Title"].AsText(), '#');
        if (int code = row["Currency_ID"].AsInt(); code > 0 && code < int(std::size(currencies)))
            currency = currencies[code];
        std::string words = row["Description"].AsText();
        if (words == "Description") words.clear();  // it has none
        ItemMallData one{.itemType = row["ItemMall_TypeID"].AsInt(),
                         .slotTitle1 = std::string(title.empty() ? "" : title[0]),
                         .slotTitle2 = std::string(title.size() > 1 ? title[1] : ""),
                         .slotIconName = row["Client_Icon"].AsText(),
                         .slotIconBackgroundName = row["Icon_BG"].AsText(),
                         .slotCurrencyIcon = currency,
                         .slotDescription = words,
                         .slotId = row["ItemMall_ID"].AsInt(),
                         .price = row["Amount"].AsInt()};
        if (std::ranges::find(shelves, one.itemType) == std::end(shelves)) continue;
        one.isBestValue = row["isBestValue"].AsInt() == 1 && one.itemType != Events;
        if (currency == "Dollar")  // its price can have cents
            one.slotCurrencyLabel = Format("{0} {1}", GameManager::ReturnMoneyCode(), row["Amount"].AsText());
        one.curRemainCount = row["dayBuyCount"].AsInt();  // in spite of its name, what is left for today
        one.maxRemainCount = row["dayLimit"].AsInt();
        if (one.itemType == Materials || one.maxRemainCount > 0) one.buyPossible = one.curRemainCount > 0;
        if (one.isBestValue) best.Add(one);
        all[one.itemType].Add(one);
    }
    products = std::move(all);
    recommended = std::move(best);
}

void MallCatalogue::RefreshProduct(ItemMallData& product) {
    for (auto& one : products[product.itemType])
        if (one.slotId == product.slotId) product = one;
}
