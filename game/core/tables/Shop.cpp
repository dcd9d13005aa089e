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

// Which material each product is: the servers send only its number. The game's own ones have 22 to 64 and 101.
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
    {65, "Perfect_ReinforeCharm"},
    {66, "Zuvev Fragment"},
    {101, "Dark Costume Enhancement Stone"},
    {111, "Red Magic Stone"},
    {112, "Blue Magic Stone"},
    {113, "Green Magic Stone"},
    {114, "Yellow Magic Stone"},
    {115, "Bright Red Magic Stone"},
    {116, "Bright Blue Magic Stone"},
    {117, "Bright Green Magic Stone"},
    {118, "Bright Yellow Magic Stone"},
    {121, "Moon Dew"},
    {122, "Forge Coal"},
    {123, "River Pearl"},
    {124, "Thunder Splinter"},
    {125, "Harvest Honey"},
    {131, "Breakthrough Stone"},
    {141, "Restructure Stone"},
    {142, "Additional Stone"},
    {143, "Alteration Stone"},
    {144, "Growing Stone"},
    {151, "Moon Stone"},
    {152, "Sun Stone"},
    {153, "Gem Hammer"},
    {161, "Daily Dungeon Ticket"},
    {162, "Temple Ticket"},
    {163, "Armoury Key"},
    {164, "Tower Ticket"},
    {171, "Bright Limit Stone"},
    {172, "Radiant Limit Stone"},
    {173, "Eternal Limit Stone"},
    {201, "Assassin Evolution Stone"},
    {202, "Tank Evolution Stone"},
    {203, "Archer Evolution Stone"},
    {204, "Support Evolution Stone"},
    {205, "Fighter Evolution Stone"},
    {206, "Mage Evolution Stone"},
    {211, "UnCommon Assassin Evolution Stone"},
    {212, "UnCommon Tank Evolution Stone"},
    {213, "UnCommon Archer Evolution Stone"},
    {214, "UnCommon Support Evolution Stone"},
    {215, "UnCommon Fighter Evolution Stone"},
    {216, "UnCommon Mage Evolution Stone"},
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
