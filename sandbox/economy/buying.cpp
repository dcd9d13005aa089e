// Buys materials of the mall, one kind or several at once, from a panel for which the player has too few. A large
// number costs less for each.
#include <cmath>

#include "sandbox/core/Tables.h"
#include "sandbox/economy/Goods.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr int optionStoneIdOffset = 400;  // requests call these stones 6 to 13, but 13 is also a draw of the mall

static const bool sold = Goods::Add({{Good::Mall, 406, {{Gems, 80}}, {{692}}},
                                     {Good::Mall, 407, {{Gems, 340}}, {{692, 5}}},
                                     {Good::Mall, 408, {{Gems, 60}}, {{691}}},
                                     {Good::Mall, 409, {{Gems, 250}}, {{691, 5}}},
                                     {Good::Mall, 410, {{Gems, 45}}, {{693}}},
                                     {Good::Mall, 411, {{Gems, 190}}, {{693, 5}}},
                                     {Good::Mall, 412, {{Gems, 40}}, {{694}}},
                                     {Good::Mall, 413, {{Gems, 175}}, {{694, 5}}}});

static int DiscountTypeOf(int product) {
    static const auto products = ReadTopicTables("shop")["itemNewListGroup"];
    for (int i = 1; i < products.Count(); i++)
        if (products[i][0].AsInt() == product) return products[i][5].AsInt();
    return -1;
}
static double Discount(int type, int count) {
    static const auto rows = ReadTopicTables("shop")["itemNewDiscount"];
    double discount = 0;
    for (int i = 1; i < rows.Count(); i++)
        if (rows[i][0].AsInt() == type && rows[i][1].AsInt() <= count)
            discount = std::max(discount, rows[i][2].AsDouble());
    return discount;
}

static void Buy(ScriptCall& call, const std::vector<int>& products, const std::vector<int>& counts) {
    constexpr int firstStone = 6, lastStone = 13, maxAtOnce = 99999;
    if (products.empty() || products.size() != counts.size()) call.Refuse(Goods::badRequest);
    Deal deal(call);
    Parcel parcel;
    double price = 0;
    int all = 0, type = DiscountTypeOf(products[0]);
    call.answer["list"] = Json::Array();
    for (std::size_t i = 0; i < products.size(); i++) {
        bool isStone = products[i] >= firstStone && products[i] <= lastStone;
        const Good* good = Goods::Find(Good::Mall, products[i] + (isStone ? optionStoneIdOffset : 0));
        if (!good || good->gives.empty() || good->gives[0].Bag() != MaterialBag) call.Refuse(Goods::badRequest);
        if (counts[i] < 1 || counts[i] > maxAtOnce) call.Refuse(Goods::badRequest);
        if (DiscountTypeOf(products[i]) != type) call.Refuse(Goods::badRequest);  // no panel sells such a mixture
        Amount amount = good->gives[0];
        amount.count *= counts[i];
        all += counts[i];
        price += double(good->costs[0].count) * counts[i];
        parcel.amounts.push_back(amount);
        Json row;
        row["equipmentId"] = amount.kind;
        row["inventoryType"] = 5;
        row["equipmentName"] = amount.Name();
        row["starGrade"] = 0;
        row["itemCount"] = amount.count;
        call.answer["list"].Add(std::move(row));
    }
    deal.Pay(0, int(std::nearbyint(float(1 - Discount(type, all)) * float(price))));
    deal.Open(parcel);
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
