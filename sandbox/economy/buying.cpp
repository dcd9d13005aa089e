// Materials for diamonds, one kind or several at once; many together are cheaper.
#include <cmath>

#include "sandbox/core/Tables.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int wrongRequest = -10;

struct Product {
    int material = 0, price = 0, discount = 0;
    const char* name = "";
};
static Product Find(ScriptCall& call, int id) {
    static const auto rows = ReadTopic("shop")["itemNewListGroup"];  // the first names the columns
    for (int i = 1; i < rows.Count(); i++) {
        if (rows[i][0].AsInt() != id) continue;
        for (auto& material : Catalogue::Materials())
            if (rows[i][1].AsText() == material.name)
                return {material.id, rows[i][3].AsInt(), rows[i][5].AsInt(), material.name};
    }
    call.Refuse(wrongRequest);
}

static double Discount(int type, int count) {
    static const auto rows = ReadTopic("shop")["itemNewDiscount"];
    double discount = 0;
    for (int i = 1; i < rows.Count(); i++)
        if (rows[i][0].AsInt() == type && rows[i][1].AsInt() <= count)
            discount = std::max(discount, rows[i][2].AsDouble());
    return discount;
}

static void Buy(ScriptCall& call, const std::vector<int>& products, const std::vector<int>& counts) {
    constexpr int mostOfOne = 99999;
    if (products.empty() || products.size() != counts.size()) call.Refuse(wrongRequest);
    Deal deal(call);
    std::int64_t price = 0;
    int all = 0;
    call.answer["list"] = Json::Array();
    for (std::size_t i = 0; i < products.size(); i++) {
        Product product = Find(call, products[i]);
        if (counts[i] < 1 || counts[i] > mostOfOne) call.Refuse(wrongRequest);
        price += std::int64_t(product.price) * counts[i], all += counts[i];
        deal.Give(product.material, counts[i]);
        Json row;
        row["equipmentId"] = product.material, row["inventoryType"] = 5, row["equipmentName"] = product.name;
        row["starGrade"] = 0, row["itemCount"] = counts[i];
        call.answer["list"].Add(std::move(row));
    }
    double less = Discount(Find(call, products[0]).discount, all);
    deal.Pay(0, int(std::nearbyint(float(1 - less) * float(price))));
    RefillStamina(deal.character);
    deal.Tell(MaterialBag);
    call.answer["gold"] = deal.character.gold, call.answer["diamond"] = deal.character.gems;
    call.answer["stamina"] = deal.character.stamina;
}

SCRIPT("ItemMall_SP/BuyItem/buyItem", "BuyNewItem") { Buy(call, {call.Number("prodId")}, {call.Number("count")}); }
SCRIPT("ItemMall_SP/BuyItem/buyItemMulti", "BuyNewItemMulti") {
    Deal deal(call);
    Buy(call, deal.Numbers("prodIds"), deal.Numbers("counts"));
}

}  // namespace sandbox
