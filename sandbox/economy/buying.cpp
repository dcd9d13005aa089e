// Buys materials of the mall, one kind or several at once, from a panel for which the player has too few. A large
// number costs less for each.
#include <cmath>

#include "sandbox/core/Tables.h"
#include "sandbox/economy/Goods.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr int optionStoneIdOffset = 400;  // requests call these stones 6 to 13, but 13 is also a draw of the mall

static const bool optionStonesRegistered = Goods::Add({{Good::Mall, 406, {{Gems, 80}}, {{692}}},
                                                       {Good::Mall, 407, {{Gems, 340}}, {{692, 5}}},
                                                       {Good::Mall, 408, {{Gems, 60}}, {{691}}},
                                                       {Good::Mall, 409, {{Gems, 250}}, {{691, 5}}},
                                                       {Good::Mall, 410, {{Gems, 45}}, {{693}}},
                                                       {Good::Mall, 411, {{Gems, 190}}, {{693, 5}}},
                                                       {Good::Mall, 412, {{Gems, 40}}, {{694}}},
                                                       {Good::Mall, 413, {{Gems, 175}}, {{694, 5}}}});

static int DiscountTypeOf(int product) {
    enum Column { Id, DiscountType = 5 };
    static const auto products = ReadTopicTables("shop")["itemNewListGroup"];
    for (int i = 1; i < products.Count(); i++)  // the first row names the columns
        if (products[i][Id].AsInt() == product) return products[i][DiscountType].AsInt();
    return -1;
}
static double Discount(int type, int count) {
    enum Column { Type, MinCount, Part };
    static const auto rows = ReadTopicTables("shop")["itemNewDiscount"];
    double discount = 0;
    for (int i = 1; i < rows.Count(); i++)  // the first row names the columns
        if (rows[i][Type].AsInt() == type && rows[i][MinCount].AsInt() <= count)
            discount = std::max(discount, rows[i][Part].AsDouble());
    return discount;
}

static const Good* FindMaterial(int product) {  // as requests number it; null if the mall sells no such material
    constexpr int firstStone = 6, lastStone = 13;
    bool isOptionStone = product >= firstStone && product <= lastStone;
    const Good* good = Goods::Find(Good::Mall, isOptionStone ? product + optionStoneIdOffset : product);
    bool isMaterial = good && !good->gives.empty() && good->gives[0].Bag() == MaterialBag;
    return isMaterial ? good : nullptr;
}

struct Order {
    Parcel parcel;
    int count = 0;     // of all materials together
    double price = 0;  // in diamonds, without the discount
};
static void AddMaterial(ScriptCall& call, Order& order, int product, int count) {
    constexpr int maxAtOnce = 99999;
    const Good* good = FindMaterial(product);
    if (!good || count < 1 || count > maxAtOnce) call.Refuse(Goods::badRequest);
    Amount amount = good->gives[0];
    amount.count *= count;
    order.parcel.amounts.push_back(amount);
    order.count += count;
    order.price += double(good->costs[0].count) * count;
}
static int DiscountedPrice(const Order& order, int discountType) {
    // Rounded as the game does it, so that the player pays the price that he has read.
    return int(std::nearbyint(float(1 - Discount(discountType, order.count)) * float(order.price)));
}
static Json MaterialToJson(const Amount& amount) {
    constexpr int materialType = 5;
    Json row;
    row["equipmentId"] = amount.kind;
    row["inventoryType"] = materialType;
    row["equipmentName"] = amount.Name();
    row["starGrade"] = 0;
    row["itemCount"] = amount.count;
    return row;
}

// Buys so many of each product: `counts` has one number for each.
static void Buy(ScriptCall& call, const std::vector<int>& products, const std::vector<int>& counts) {
    if (products.empty() || products.size() != counts.size()) call.Refuse(Goods::badRequest);
    Deal deal(call);
    Order order;
    int discountType = DiscountTypeOf(products[0]);
    for (std::size_t i = 0; i < products.size(); i++) {
        bool hasSameDiscount = DiscountTypeOf(products[i]) == discountType;
        if (!hasSameDiscount) call.Refuse(Goods::badRequest);  // no panel sells such a mixture
        AddMaterial(call, order, products[i], counts[i]);
    }
    call.answer["list"] = Json::Array();
    for (auto& amount : order.parcel.amounts) call.answer["list"].Add(MaterialToJson(amount));
    deal.PayDiamonds(DiscountedPrice(order, discountType));
    deal.GiveAll(order.parcel);
    RegenerateStamina(deal.character);
    deal.SaveAndAnswer(MaterialBag);
    call.answer["gold"] = deal.character.gold;
    call.answer["diamond"] = deal.character.gems;
    call.answer["stamina"] = deal.character.stamina;
}

SCRIPT("ItemMall_SP/BuyItem/buyItem", "BuyNewItem") { Buy(call, {call.Number("prodId")}, {call.Number("count")}); }
SCRIPT("ItemMall_SP/BuyItem/buyItemMulti", "BuyNewItemMulti") {
    Deal deal(call);
    Buy(call, deal.Numbers("prodIds"), deal.Numbers("counts"));
}

}  // namespace sandbox
