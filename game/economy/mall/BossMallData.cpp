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
ItemMallData* BossMallData::Find(int product) {
    for (auto* products : productsByType)
        for (auto& one : *products)
            if (one.slotId == product) return &one;
    return nullptr;
}

void BossMallData::ResetBossMall_Items(const JSONNode& answer) {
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

    startTime = DateTime::Parse(answer["openDate"].AsText());
    endTime = DateTime::Parse(answer["closeDate"].AsText());
    JSONNode balances = answer["itemInfo"], list = answer["list"];
    for (int i = 0; i < balances.Count(); i++)
        if (balances[i]["Equipment_ID"].AsInt() == garnet)  // the other currencies are materials, counted in the bag
            GameInformation::playerGarnet = balances[i]["Item_Count"].AsInt();
    for (auto* products : productsByType) products->clear();
    for (int i = 0; i < list.Count(); i++) {
        Product product;
        ReadFields(product, list[i], fields);
        product.slotCurrencyLabel = PriceLabel(product);
        if (product.itemType >= 1 && product.itemType <= int(std::size(productsByType)))
            productsByType[product.itemType - 1]->Add(std::move(product));
    }
}

CHARACTER_SECTION(bossRaidMarket) { BossMallData::ResetBossMall_Items(section); }
