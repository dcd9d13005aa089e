#include "game/core/text/Units.h"

#include "engine/data/Format.h"
#include "game/core/text/Localization.h"

std::string TierText(int number) { return Format(Localization::Localize("Tier {0}"), number); }

std::string WithUnit(const std::string& number, std::string_view unit) {
    constexpr unsigned char firstOfKoreanAndChinese = 0xE3;  // they write units without a blank
    std::string word = Localization::Localize(unit);
    bool joins = !word.empty() && static_cast<unsigned char>(word[0]) >= firstOfKoreanAndChinese;
    return number + (joins ? "" : " ") + word;
}
