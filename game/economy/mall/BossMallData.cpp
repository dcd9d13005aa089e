#include "game/economy/mall/BossMallData.h"

#include "game/core/records/AnswerFields.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/text/Localization.h"
#include "game/net/CharacterData.h"

constexpr int garnet = 831, demonsHorn = 846, golemFragment = 847, argosHorn = 574;

std::string BossMallData::PriceLabel(const ItemMallData& product) {
    static const Dict<int, const char*> currencies{
        {demonsHorn, "Demons Horn"}, {golemFragment, "Golem Fragment"}, {argosHorn, "Argos Horn"}};
    std::string currency = Localization::Localize(currencies.Get(product.moneyType, "garnet"));
    constexpr int unlimited = -1;
    if (product.maxRemainCount == unlimited) return Format("{0} {1}", product.price, currency);
    const int timesLeft = product.maxRemainCount - product.curRemainCount;  // here it counts the purchases made
    return Format(Localization::Localize("{0}{1}/Total of {2} times"), product.price, currency, timesLeft);
}

static constexpr List<ItemMallData>* productsByType[] = {&BossMallData::GoldItems, &BossMallData::MaterialItems,
                                                         &BossMallData::BuffItems, &BossMallData::EquipmentItems,
                                                         &BossMallData::RaidCurrency};
ItemMallData* BossMallData::Find(int slotId) {
    for (auto* products : productsByType)
        for (auto& product : *products)
            if (product.slotId == slotId) return &product;
    return nullptr;
}

static void ReadGarnets(const JSONNode& balances) {  // the other currencies are materials, counted in the bag
    for (int i = 0; i < balances.Count(); i++)
        if (balances[i]["Equipment_ID"].AsInt() == garnet)
            GameInformation::playerGarnet = balances[i]["Item_Count"].AsInt();
}

static ItemMallData ReadProduct(const JSONNode& row) {
    using Product = ItemMallData;
    static constexpr AnswerField<Product> fields[] = {{"type", &Product::itemType},
                                                      {"id", &Product::slotId},
                                                      {"price", &Product::price},
                                                      {"itemName", &Product::slotTitle1},
                                                      {"itemDesc", &Product::slotDescription},
                                                      {"iconName", &Product::slotIconName},
                                                      {"buyCount", &Product::curRemainCount},
                                                      {"maxCount", &Product::maxRemainCount},
                                                      {"buyPossible", &Product::buyPossible},
                                                      {"needItem", &Product::moneyType}};
    Product product;
    ReadFields(product, row, fields);
    product.slotCurrencyLabel = BossMallData::PriceLabel(product);
    return product;
}

void BossMallData::ResetBossMall_Items(const JSONNode& answer) {
    isPeriodKnown = DateTime::TryParse(answer["openDate"].AsText(), startTime) &&
                    DateTime::TryParse(answer["closeDate"].AsText(), endTime);
    ReadGarnets(answer["itemInfo"]);
    for (auto* products : productsByType) products->clear();
    const JSONNode rows = answer["list"];
    for (int i = 0; i < rows.Count(); i++) {
        ItemMallData product = ReadProduct(rows[i]);
        const bool isTypeKnown = product.itemType >= 1 && product.itemType <= int(std::size(productsByType));
        if (isTypeKnown) productsByType[product.itemType - 1]->Add(std::move(product));
    }
}

CHARACTER_SECTION(bossRaidMarket) { BossMallData::ResetBossMall_Items(section); }
