#include "sandbox/items/AccessoryOptions.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

// The index of a name is the option's number.
static const std::vector<std::string_view> names[] = {
    {"", "HitRate", "CriticalRate", "CriticalDamage", "SkillDamage", "Stun", "Freeze", "Poison", "GoldBonus",
     "ExpBonus", "Dodge", "ReturnDamage", "ATK"},
    {"", "HitRate", "CriticalRate", "CriticalDamage", "SkillDamage", "Armor", "Dodge", "ReturnDamage"},
    {"", "HitRate", "CriticalRate", "CriticalDamage", "SkillDamage", "Stun", "Freeze", "Poison", "GoldBonus",
     "ExpBonus", "Dodge", "ReturnDamage", "BossATK", "ATK"}};

double AccessoryOption::At(double part) const { return std::max(1., std::round(least + (most - least) * part)); }

std::vector<AccessoryOption> AccessoryOption::All(Of of, int grade) {
    static const auto tables = ReadTopicTables("accessories")["accessoryOptionInfoList"];
    auto table = tables[int(of)];
    auto& known = names[int(of)];
    std::vector<AccessoryOption> all;
    for (int i = 1; i < table.Count(); i++) {
        auto name = std::ranges::find(known, table[i][1].AsText());
        if (table[i][0].AsInt() == grade && name != known.end())
            all.push_back({int(name - known.begin()), table[i][2].AsDouble(), table[i][3].AsDouble()});
    }
    return all;
}

double AccessoryOption::ValueWhenNew(const AccessoryKind& kind, int type, int number) {
    constexpr double rows = 3;
    auto all = All(kind.IsForCompanions() ? Of::Companions : Of::Characters, kind.grade);
    auto option = std::ranges::find(all, type, &AccessoryOption::type);
    return option == all.end() ? 1 : option->At(number / (rows + 1));
}

}  // namespace sandbox
