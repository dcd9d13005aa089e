#include "game/core/tables/Shop.h"

#include "game/core/tables/TableReader.h"

using Product = BuyItemInfo::BuyItemGroupData;
constexpr AnswerField<Product> product[] = {
    {"groupId", &Product::prodId},  {"currencyType", &Product::currencyType}, {"price", &Product::price},
    {"eventId", &Product::eventId}, {"discountType", &Product::discountType}, {"name", &Product::name}};

using Tier = BuyItemInfo::DiscountData;
constexpr AnswerField<Tier> tier[] = {{"minCount", &Tier::minCount}, {"discount", &Tier::discount}};

using Day = DictionaryAttendanceComp;
constexpr AnswerField<Day> attendance[] = {{"Reward_Type", &Day::Reward_Type},
                                           {"Equipment_ID", &Day::Equipment_ID},
                                           {"StarGrade_ID", &Day::StarGrade_ID},
                                           {"Quantity", &Day::Quantity}};

void GameDictionary::ReadShop(TableReader& tables) {
    tables.Fill(attendanceCompInfoList, "AttendanceCompensation", attendance, TableReader::Severity::Fatal);
    buyItemInfo = {};
    tables.Each("itemNewListGroup",
                [](const JSONNode& row) { buyItemInfo.AddBuyItemData(TableReader::Record(row, product)); });
    tables.Each("itemNewDiscount", [](const JSONNode& row) {
        buyItemInfo.AddDiscountData(row["discountType"].AsInt(), TableReader::Record(row, tier));
    });
    buyItemInfo.SortDiscountData();
}

void BuyItemInfo::AddBuyItemData(BuyItemGroupData product) {
    if (!buyItemData.Contains(product.prodId)) buyItemData.Add(product.prodId, product);
}
void BuyItemInfo::AddDiscountData(int discountType, DiscountData tier) {
    discountData.GetOrAdd(discountType).Add(tier);
}
void BuyItemInfo::SortDiscountData() {
    for (auto& [type, tiers] : discountData) std::ranges::stable_sort(tiers, std::greater(), &DiscountData::minCount);
}
int BuyItemInfo::CheapestProductId(std::string_view material) const {
    int cheapest = 0;
    for (auto& [id, product] : buyItemData)
        if (product.name == material && (!cheapest || product.price < GetPrice(cheapest))) cheapest = id;
    return cheapest;
}
float BuyItemInfo::GetDiscount(int discountType, int count) const {
    auto& tiers = discountData[discountType];
    for (auto& tier : tiers)
        if (tier.minCount <= count) return tier.discount;
    return tiers[tiers.Count() - 1].discount;
}
