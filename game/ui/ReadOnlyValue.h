// Further colours, and numbers for accessories that the game's tables lack.
#pragma once
#include <cstdint>

#include "engine/core/Math.h"

struct ReadOnlyValue {
    static constexpr bool LocalServer = true;  // the game server answers in JSON; older servers answer in plain text
    using Color = engine::Color;
    static constexpr Color Incolor{1, 1, 1, 1}, Outcolor = Color::Hex(0x808080),  // chosen button; the others beside it
        FocusOutcolor = Color::Hex(0x646464), TRANSLUCENT{1, 1, 1, .2f};

    // Of an accessory's ultimate upgrade, by the level that it reaches: the chance in percent, the rise of its option,
    // the price in gold.
    static constexpr float AccessoryPercentage[] = {60, 50, 45, 40, 35,   30,   25,   20,   15,    10,
                                                    8,  5,  3,  1,  0.6f, 0.3f, 0.2f, 0.1f, 0.05f, 0.02f};
    static constexpr int AccessoryStat[] = {100,  200,   300,   400,   600,   1000,  1500,  2000,   4000,   6000,
                                            8000, 10000, 15000, 20000, 30000, 50000, 80000, 100000, 500000, 999999};
    static constexpr std::int64_t AccessoryGold[] = {50000000,    67500000,    91125000,    123019000,   166075500,
                                                     224201500,   302672500,   408607500,   551620000,   744687500,
                                                     3015984000,  4071577500,  5496630000,  7420450500,  10017607500,
                                                     13523770500, 18257089500, 24647071500, 33273546000, 44919288000};

    // Values for accessories, one for each grade, from the lowest grade on.
    static constexpr int AccessoryEXP[] = {100, 300, 2000, 10000, 50000, 10};  // given by a piece that is used up
    static constexpr int AccessoryMaxEXP[] = {2500, 30000, 150000};            // experience at the highest level
    static constexpr int AccessoryEvolvePrice[] = {1000000, 20000000, 60000000, 1000000000};
    static constexpr int GoldSell[] = {9000, 75000, 240000};  // gold for making an accessory, by difficulty
};
