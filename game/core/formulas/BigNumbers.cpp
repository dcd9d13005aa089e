#include "game/core/formulas/BigNumbers.h"

#include <array>
#include <cmath>

#include "engine/core/Math.h"
#include "engine/data/Format.h"

namespace GameFormulas {

using namespace engine;

static double PowerOfThousand(std::size_t power) {
    static const auto powers = [] {
        std::array<double, 31> all;
        for (std::size_t i = 0; i < all.size(); i++) all[i] = std::pow(10., 3 * i);
        return all;
    }();
    return powers[power];
}

struct Band {  // a unit, as a power of 1000: 1 is K
    std::size_t thousands = 0;
    std::string Suffix() const {
        constexpr const char* single[] = {"", "K", "M", "G", "T"};
        if (thousands < 5) return single[thousands];
        std::size_t letter = thousands - 5;  // AA to AV, then BA to BC
        return letter < 22 ? std::string("A") + char('A' + letter) : std::string("B") + char('A' + letter - 22);
    }
    double Unit() const { return PowerOfThousand(thousands); }
};

static Band ChooseUnit(double value, std::size_t last) {
    Band band;
    while (band.thousands < last && value >= PowerOfThousand(band.thousands + 2)) band.thousands++;
    return band;
}
static std::string AddColorTag(const std::string& suffix, const char* color) {
    return *color ? "<color=" + std::string(color) + ">" + suffix + "</color>" : suffix;
}

constexpr std::size_t largestUnitPower = 29, largestRedUnitPower = 27;  // the units BC and BA

static std::string NumberWithUnit(double value, std::size_t last, const char* color, std::size_t coloredFrom) {
    Band band = ChooseUnit(value, last);
    std::string whole = ToText(Round(value));
    if (!band.thousands) return whole;
    // Up to G the last digits are left out, above that the number is rounded.
    std::string number =
        band.thousands <= 3 ? whole.substr(0, whole.size() - 3 * band.thousands) : ToText(Round(value / band.Unit()));
    return number + AddColorTag(band.Suffix(), band.thousands >= coloredFrom ? color : "");
}

std::string DamageViewType(double value) { return NumberWithUnit(value, largestRedUnitPower, "RED", 4); }
std::string DamageViewTypeTwo(double value) { return NumberWithUnit(value, largestUnitPower, "YELLOW", 1); }
std::string DamageViewTypeNotColor(double value) { return NumberWithUnit(value, largestUnitPower, "", 0); }

std::string DetailWindowDamageViewType(double value, bool isUseColor, bool existComma) {
    Band band = ChooseUnit(value, largestUnitPower);
    constexpr std::size_t lastWithCommas = 7;  // the unit AC
    double number = Round(value / (band.thousands ? band.Unit() : 1));
    std::string digits = existComma && band.thousands <= lastWithCommas ? ToText(number, "n0") : ToText(number);
    if (!band.thousands) return digits;
    return digits + AddColorTag(band.Suffix(), isUseColor ? "#FFA500" : "");
}
double DetailWindowRoundingUnit(double value) { return ChooseUnit(value, largestUnitPower).Unit(); }

}  // namespace GameFormulas
