#include "sandbox/items/AccessoryOptions.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

enum Table { OfCharacters, OfCompanions, OfImprints };

// The index of a name is the option's number.
static const std::vector<std::string_view> names[] = {
    {"", "HitRate", "CriticalRate", "CriticalDamage", "SkillDamage", "Stun", "Freeze", "Poison", "GoldBonus",
     "ExpBonus", "Dodge", "ReturnDamage", "ATK"},
    {"", "HitRate", "CriticalRate", "CriticalDamage", "SkillDamage", "Armor", "Dodge", "ReturnDamage"},
    {"", "HitRate", "CriticalRate", "CriticalDamage", "SkillDamage", "Stun", "Freeze", "Poison", "GoldBonus",
     "ExpBonus", "Dodge", "ReturnDamage", "BossATK", "ATK"}};

static std::vector<AccessoryOption> Read(Table table, int grade) {
    enum Column { Grade, Name, Min, Max };
    static const auto tables = ReadTopicTables("accessories")["accessoryOptionInfoList"];
    auto rows = tables[table];
    std::vector<AccessoryOption> all;
    for (int i = 1; i < rows.Count(); i++) {
        auto name = std::ranges::find(names[table], rows[i][Name].AsText());
        if (rows[i][Grade].AsInt() != grade || name == names[table].end()) continue;
        int number = int(name - names[table].begin());
        all.push_back({number, rows[i][Min].AsDouble(), rows[i][Max].AsDouble()});
    }
    return all;
}

double AccessoryOption::At(double part) const { return std::max(1., std::round(least + (most - least) * part)); }

std::vector<AccessoryOption> AccessoryOption::OptionsOf(const AccessoryKind& kind) {
    return Read(kind.IsForCompanions() ? OfCompanions : OfCharacters, kind.grade);
}
std::vector<AccessoryOption> AccessoryOption::ImprintsOf(const AccessoryKind& kind, int imprintGrade) {
    return kind.IsForCompanions() ? Read(OfCompanions, imprintGrade - 1) : Read(OfImprints, imprintGrade);
}

double AccessoryOption::ValueWhenNew(const std::vector<AccessoryOption>& all, int type, int number) {
    constexpr double rows = 3;  // they begin at 1/4, 2/4 and 3/4 of the way to the highest value
    auto option = std::ranges::find(all, type, &AccessoryOption::type);
    return option == all.end() ? 1 : option->At(number / (rows + 1));
}

}  // namespace sandbox
