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

static void Buy(ScriptCall& call, const std::vector<int>& products, const std::vector<int>& counts) {
    constexpr int maxAtOnce = 99999, materialType = 5;
    if (products.empty() || products.size() != counts.size()) call.Refuse(Goods::badRequest);
    Deal deal(call);
    Parcel parcel;
    double price = 0;
    int totalCount = 0, discountType = DiscountTypeOf(products[0]);
    call.answer["list"] = Json::Array();
    for (std::size_t i = 0; i < products.size(); i++) {
        const Good* good = FindMaterial(products[i]);
        if (!good) call.Refuse(Goods::badRequest);
        if (counts[i] < 1 || counts[i] > maxAtOnce) call.Refuse(Goods::badRequest);
        if (DiscountTypeOf(products[i]) != discountType)
            call.Refuse(Goods::badRequest);  // no panel sells such a mixture
        Amount amount = good->gives[0];
        amount.count *= counts[i];
        totalCount += counts[i];
        price += double(good->costs[0].count) * counts[i];
        parcel.amounts.push_back(amount);
        Json row;
        row["equipmentId"] = amount.kind;
        row["inventoryType"] = materialType;
        row["equipmentName"] = amount.Name();
        row["starGrade"] = 0;
        row["itemCount"] = amount.count;
        call.answer["list"].Add(std::move(row));
    }
    // Rounded as the game does it, so that the player pays the price that he has read.
    deal.PayDiamonds(int(std::nearbyint(float(1 - Discount(discountType, totalCount)) * float(price))));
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
