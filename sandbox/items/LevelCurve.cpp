#include "sandbox/items/LevelCurve.h"

#include <algorithm>
#include <cmath>

#include "sandbox/items/Catalogue.h"

namespace sandbox {

static double At(double level, double PieceSet::*worth) {
    static const auto rows = [] {  // the ordinary sets by their levels; raid sets have no gold
        std::vector<PieceSet> rows;
        for (auto& set : Catalogue::Sets())
            if (set.gold) rows.push_back(set);
        std::sort(rows.begin(), rows.end(), [](auto& a, auto& b) { return a.level < b.level; });
        return rows;
    }();
    std::size_t row = 1;
    // beyond the last set, the curve goes on as it does between the last two
    while (row + 1 < rows.size() && rows[row].level <= level) row++;
    const PieceSet &before = rows[row - 1], &after = rows[row];
    double way = (std::max(level, 1.) - before.level) / (after.level - before.level);
    return before.*worth * std::pow(after.*worth / before.*worth, way);
}

double LevelCurve::Sword(double level) { return At(level, &PieceSet::sword); }
double LevelCurve::Armor(double level) { return At(level, &PieceSet::armor); }
double LevelCurve::Gold(double level) {
    constexpr double most = 1e10;  // the game counts prices in 32 bits, and a potion costs up to a fifth of this
    return std::min(At(level, &PieceSet::gold), most);
}

double LevelCurve::Upgrades(double level) { return std::min(level / 4, 3 + level / 15); }
double LevelCurve::TypicalPlayerSwordStrength(double level) { return Sword(level) * std::pow(1.2, Upgrades(level)); }
double LevelCurve::TypicalPlayerArmorStrength(double level) { return Armor(level) * std::pow(1.07, Upgrades(level)); }

static double VitalityAt(double level) { return std::floor(30 * std::pow(1.04, level)); }
int LevelCurve::Vitality(int level) { return int(VitalityAt(level)); }
double LevelCurve::Health(double level) { return std::nearbyint(level * VitalityAt(level) + 95); }
double LevelCurve::Defense(double armor) { return std::nearbyint(armor / 5) + 1; }

double LevelCurve::CompanionPvpDamageFactor(int level) {
    return .4 * Health(level) / (4 + level + TypicalPlayerSwordStrength(level));
}

}  // namespace sandbox
