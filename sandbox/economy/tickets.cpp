// The ticket shop, which sells things for legendary tickets from the tower. The game reads its offers from the same
// table.
#include "engine/core/Base.h"
#include "sandbox/core/Tables.h"
#include "sandbox/economy/Goods.h"

namespace sandbox {

static const bool ticketShopRegistered = Goods::Add([] {
    enum Column { Id, List = 3 };
    enum ItemColumn { IsGiven, Kind, Count = 3 };
    std::vector<Good> all;
    auto rows = ReadTopicTables("recipes")["itemExchangeLimitedShopList"]["list"];
    for (int i = 1; i < rows.Count(); i++) {  // the first row names the columns
        Good good{.shelf = Good::Exchanges, .id = rows[i][Id].AsInt()};
        auto items = rows[i][List];
        for (int k = 0; k < items.Count(); k++) {
            auto& side = items[k][IsGiven].AsInt() ? good.gives : good.costs;
            side.push_back({items[k][Kind].AsInt(), items[k][Count].AsLong()});
        }
        all.push_back(std::move(good));
    }
    return all;
});

}  // namespace sandbox
