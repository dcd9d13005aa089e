#include "game/core/tables/Shop.h"

#include "game/core/tables/Companions.h"
#include "game/core/tables/TableReader.h"

using Product = BuyItemInfo::BuyItemGroupData;
constexpr AnswerField<Product> product[] = {{"groupId", &Product::prodId},
                                            {"currencyType", &Product::currencyType},
                                            {"price", &Product::price},
                                            {"eventId", &Product::eventId},
                                            {"discountType", &Product::discountType}};

using Tier = BuyItemInfo::DiscountData;
constexpr AnswerField<Tier> tier[] = {{"minCount", &Tier::minCount}, {"discount", &Tier::discount}};

using Day = DictionaryAttendanceComp;
constexpr AnswerField<Day> attendance[] = {{"Reward_Type", &Day::Reward_Type},
                                           {"Equipment_ID", &Day::Equipment_ID},
                                           {"StarGrade_ID", &Day::StarGrade_ID},
                                           {"Quantity", &Day::Quantity}};

// Which material each product is: the servers send only its number. What only the local ones sell has numbers from 1000
// on, which no other server gives to something else.
constexpr std::pair<int, std::string_view> soldMaterials[] = {
    {22, "sage stone"},
    {23, "Ultimate Fusion Stone"},
    {24, "Shield"},
    {44, "AmuletOptionScroll"},
    {45, "ReinforeCharm"},
    {46, "RingOptionScroll"},
    {59, "Gold_ReinforeCharm"},
    {60, "AccessoryCarveScroll"},
    {61, "High aura change scroll"},
    {62, "Low aura change scroll"},
    {63, "Costume Enhancement Stone"},
    {64, "Ultimate stone"},
    {1065, "Perfect_ReinforeCharm"},
    {1066, "Zuvev Fragment"},
    {101, "Dark Costume Enhancement Stone"},
    {1111, "Red Magic Stone"},
    {1112, "Blue Magic Stone"},
    {1113, "Green Magic Stone"},
    {1114, "Yellow Magic Stone"},
    {1115, "Bright Red Magic Stone"},
    {1116, "Bright Blue Magic Stone"},
    {1117, "Bright Green Magic Stone"},
    {1118, "Bright Yellow Magic Stone"},
    {1121, "Moon Dew"},
    {1122, "Forge Coal"},
    {1123, "River Pearl"},
    {1124, "Thunder Splinter"},
    {1125, "Harvest Honey"},
    {1131, "Breakthrough Stone"},
    {1141, "Restructure Stone"},
    {1142, "Additional Stone"},
    {1143, "Alteration Stone"},
    {1144, "Growing Stone"},
    {1151, "Moon Stone"},
    {1152, "Sun Stone"},
    {1153, "Gem Hammer"},
    {1161, "Daily Dungeon Ticket"},
    {1162, "Temple Ticket"},
    {1163, "Armoury Key"},
    {1164, "Tower Ticket"},
    {1171, "Bright Limit Stone"},
    {1172, "Radiant Limit Stone"},
    {1173, "Eternal Limit Stone"},
    {1201, "Assassin Evolution Stone"},
    {1202, "Tank Evolution Stone"},
    {1203, "Archer Evolution Stone"},
    {1204, "Support Evolution Stone"},
    {1205, "Fighter Evolution Stone"},
    {1206, "Mage Evolution Stone"},
    {1211, "UnCommon Assassin Evolution Stone"},
    {1212, "UnCommon Tank Evolution Stone"},
    {1213, "UnCommon Archer Evolution Stone"},
    {1214, "UnCommon Support Evolution Stone"},
    {1215, "UnCommon Fighter Evolution Stone"},
    {1216, "UnCommon Mage Evolution Stone"},
};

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
int BuyItemInfo::ProductOf(std::string_view material) const {
    int product = 0;
    for (auto& [id, name] : soldMaterials)
        if (name == material) product = id;
    for (auto& evolution : GameDictionary::companionEvolveInfoList)  // these rows name the product of their stone
        if (evolution.Pet_Evolve_ReqItem_Name == material) product = evolution.Pet_Evolve_ProdID;
    return buyItemData.Contains(product) ? product : 0;
}
float BuyItemInfo::GetDiscount(int discountType, int count) const {
    if (!discountData.Contains(discountType)) return 0;
    auto& tiers = discountData[discountType];
    for (auto& tier : tiers)
        if (tier.minCount <= count) return tier.discount;
    return tiers[tiers.Count() - 1].discount;
}
