#include "sandbox/items/smith/Smith.h"

#include <cmath>

#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

Smith::Stone Smith::StoneNeeded(int equipment, Process process, int step, int position) {
    enum Column { Equipment, OfProcess, Step, Position, StoneKind, StoneCount = 6 };
    static const auto rows = ReadTopicTables("smith")["Equipment_Smelting"];
    for (int i = 1; i < rows.Count(); i++)  // the first row names the columns
        if (rows[i][Equipment].AsInt() == equipment && rows[i][OfProcess].AsInt() == process &&
            rows[i][Step].AsInt() == step && rows[i][Position].AsInt() == position)
            return {rows[i][StoneKind].AsInt(), rows[i][StoneCount].AsInt()};
    return {};
}

std::int64_t Smith::ReducedPrice(const Deal& deal, double base) {
    return std::llrint(base * (1 - deal.own.CraftBonusPercent(Saving) / 100.));
}
double Smith::RaisedChance(const Deal& deal, int craft, double base) {
    return std::min(base * (1 + deal.own.CraftBonusPercent(craft) / 100.), 1.);
}

bool Smith::DrawSuccess(Deal& deal, double chance) {
    deal.counters["today/upgraded"]++;
    return deal.Luck(chance);
}

static void RunScriptForType(ScriptCall& call, const Smith::ScriptsByType& kinds) {
    constexpr int badRequest = -10;
    auto found = kinds.find(call.Number("inventoryType"));
    if (found == kinds.end()) call.Refuse(badRequest);
    found->second(call);
}
SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/Upgrade_Equipment_V2/new_Process_UpgradingEquipment",
       "upgradEquipment") {
    RunScriptForType(call, Smith::upgradeScripts);
}
SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/OneTouchUpgrade", "OneTouchUpgrade") {
    RunScriptForType(call, Smith::oneTouchUpgradeScripts);
}

}  // namespace sandbox
