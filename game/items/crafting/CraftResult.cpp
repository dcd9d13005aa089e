#include "game/items/crafting/CraftResult.h"

#include "game/core/text/Localization.h"
#include "game/items/areas/Numbers.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/results/Result.h"

std::string NameWithCount(std::string_view name, int count) {
    return Localization::LocalizeItemName(name) + (count > 1 ? " x" + std::to_string(count) : "");
}
Thing MaterialForDisplay(std::string_view name, int count) {
    auto material = Shared<MaterialItem>::New();
    material->materialName = name;
    material->materialCount = count;
    return Thing::Of(material);
}

Task ShowCraftResults(List<CraftResult> materials, std::string_view sound) {
    for (int i = 0; i < materials.Count(); i++) {
        const CraftResult& material = materials[i];
        co_await ShowResult("CraftResultPanel",
                            {.success = material.success,
                             .after = MaterialForDisplay(material.name, material.count),
                             .afterText = material.count > 1 ? "x" + std::to_string(material.count) : " ",
                             .moreResultsFollow = i + 1 < materials.Count(),
                             .sound = sound});
    }
}

TaskOf<Answer> MakeByRecipe(int exchangePairId, int exchangeCount, int otherBags) {
    return Ask({.script = "Generate_Items/Exchange/renew_ExchangeMakingItem",
                .root = "ExchangeMakingItem",
                .form = Numbers({{"exchangePairId", exchangePairId}, {"exchangeCount", exchangeCount}}),
                .bags = renewInventory::Materials | otherBags,
                .words = {{-1001, "Insufficient Event Item."},
                          {-160, "Insufficient Event Item."},
                          {-194, "Items in use, colleagues cannot be exchanged."},
                          {-9797, "It's impossible to evolve because my colleague has accessories."}},
                .failedAttemptCodes = {exchangeFailedCode}});
}
