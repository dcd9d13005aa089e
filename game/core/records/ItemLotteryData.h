// One kind of lottery draw, with its prices.
#pragma once
#include <cstdint>
#include <string>

#include "game/core/Game.h"

struct LotteryPriceData {
    int id = 0;
    std::int64_t price = 0;
    int needItem = 0, count = 0, ticketCount = 0;
};
struct ItemLotteryData {
    int type = 0, level = 0, curr_Grade = 0, max_Grade = 0;
    std::string title, iconName;
    List<LotteryPriceData> lotteryData;
};
