// Colours of texts and backgrounds that code sets.
#pragma once
#include "engine/core/Math.h"

struct CustomColor {
    using Color = engine::Color;
    static constexpr Color green = Color::Hex(0x15BAA8), gray = Color::Hex(0x404040), gray2 = gray,
                           half = Color::Hex(0xA0B0B0), red = Color::Hex(0xFF8A80), blue = Color::Hex(0x1B6BE3),
                           orange = Color::Hex(0xFAAA4B), orange2 = Color::Hex(0xFF8A00), black = Color::Hex(0x323232);
    static constexpr Color optionText1 = Color::Hex(0x6F6F6F), optionText2 = Color::Hex(0x7592B4),
                           optionText3 = Color::Hex(0xA26CCC), optionBack1 = Color::Hex(0xB7B7B7),
                           optionBack2 = Color::Hex(0xA0CBFF), optionBack3 = Color::Hex(0xCC8BFF);
    static constexpr Color selectedBlueColor = Color::Hex(0x55687E);
};
