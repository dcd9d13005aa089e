// The ticket shop, which sells things for legendary tickets from the tower. The game reads its offers from the same
// table.
#include "engine/core/Base.h"
#include "sandbox/core/Tables.h"
#include "sandbox/economy/Goods.h"

namespace sandbox {

static const bool sold = Goods::Add([] {
    std::vector<Good> all;
    auto rows = ReadTopicTables("recipes")["itemExchangeLimitedShopList"]["list"];
    for (int i = 1; i < rows.Count(); i++) {  // the first row names the columns
        Good good{.shelf = Good::Exchanges, .id = rows[i][0].AsInt()};
        auto items = rows[i][3];
        for (int k = 0; k < items.Count(); k++) {
            bool isGiven = items[k][0].AsInt();
            (isGiven ? good.gives : good.costs).push_back({items[k][1].AsInt(), items[k][3].AsLong()});
        }
        all.push_back(std::move(good));
    }
    return all;
});

}  // namespace sandbox
