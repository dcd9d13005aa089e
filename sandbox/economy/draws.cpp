// Draws: who draws often gets better ones.
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"

namespace sandbox {

constexpr int gold = 309, diamonds = 731;

ENTRY_PART {
    struct Price {
        int id, amount, currency, count;
    };
    struct Draw {
        int type;
        const char *title, *icon;
        Price prices[2];
    };
    constexpr Draw draws[] = {
        {1, "Equipment draw", "Lottery_Equipment", {{1, 20000, gold, 1}, {2, 300, diamonds, 10}}},
        {3, "Companion draw", "Lottery_Companion", {{3, 50, diamonds, 1}, {4, 450, diamonds, 10}}},
        {6, "Accessory draw", "Lottery_Accessory", {{5, 40000, gold, 1}, {6, 400, diamonds, 10}}}};
    constexpr int drawsALevel = 50, levels = 5;
    Counters counters = Counters::Of(call.store, character);
    for (auto& draw : draws) {
        int drawn = counters["draw/" + std::to_string(draw.type)], level = drawn / drawsALevel;
        Json row;
        row["item_Type"] = draw.type, row["title"] = draw.title, row["icon"] = draw.icon;
        row["level"] = level < levels ? level + 1 : 0, row["curCnt"] = drawn % drawsALevel;
        row["maxCnt"] = drawsALevel;
        for (auto& price : draw.prices) {
            Json one;
            one["itemID"] = price.id, one["amount"] = price.amount, one["needItem"] = price.currency;
            one["cnt"] = price.count, one["ticketCount"] = 0;
            row["list"].Add(std::move(one));
        }
        call.answer["gachaLevel"].Add(std::move(row));
    }
}

}  // namespace sandbox
