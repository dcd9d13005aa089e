#include "game/items/crafting/PotionManufactureScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(PotionManufactureScreen, BenchScreen, herbs, chances, failText)
CALLS(PotionManufactureScreen, OnClickManufacture)

struct Herb {
    const char* name;
    int needed;
};
constexpr Herb needed[] = {{"Borage", 20}, {"Thyme", 5}};

static int MaterialKindOf(std::string_view name) {  // 0: the bag holds none
    for (auto& material : InventoryDataHandler::Instance().materialInventorySlot)
        if (material->materialName == name) return material->material_EquipmentID;
    return 0;
}

static int SkillLevelOf(int skill) {
    auto found = SkillsDataHandler::Instance().Find(skill);
    return found ? found->skillLevel : 0;
}

void PotionManufactureScreen::Redraw() {
    constexpr int brewing = 102, blessing = 103;
    int blessed = 1 + SkillLevelOf(blessing), superlative = 29 + 4 * SkillLevelOf(brewing);  // in percent
    chances[0]->text = Format("{0}%", blessed);
    chances[1]->text = Format("{0}%", superlative);
    failText->text = Format("{0} {1}%", Localization::Localize("Fail"), 100 - blessed - superlative);
    for (int i = 0; i < herbs.Count(); i++)
        herbs[i]->Need(MaterialKindOf(needed[i].name), needed[i].name, needed[i].needed);
}

void PotionManufactureScreen::OnClickManufacture() {
    if (busy || InventoryDataHandler::Instance().InventoryFullCheck(InventoryDataHandler::InventoryType::CONSUMABLE))
        return;
    SoundManager::PlayButtonTapSFX();
    bool enough = std::all_of(herbs.begin(), herbs.end(), [](auto& herb) { return herb->HasEnough(); });
    if (!enough) return void(DynamicErrorScreen::Say("Not enough material"));
    StartTask(Work(Brew()));
}

static Result FailedBrew() {
    auto& [first, second] = needed;
    return {.success = false,
            .before = MaterialForDisplay(first.name, first.needed),
            .after = MaterialForDisplay(second.name, second.needed),
            .beforeText = Localization::LocalizeItemName(first.name),
            .afterText = Localization::LocalizeItemName(second.name),
            .loss = "The herbs boiled away."};
}

static Thing BrewedPotion(int number) {  // empty for an unknown number
    constexpr int firstNumber = 14;      // the others follow in this order
    static constexpr const char* potions[] = {"Superlative Potion(HP)", "Superlative Potion(MP)",
                                              "Blessed Potion(Gold)", "Blessed Potion(Exp)"};
    int index = number - firstNumber;
    if (index < 0 || index >= int(std::size(potions))) return {};
    auto potion = Shared<Item>::New();
    potion->itemName = potions[index];
    potion->itemCount = 1;
    return Thing::Of(potion);
}

Task PotionManufactureScreen::Brew() {
    Answer answer = co_await ServerFunction::BlackSmith().ManuFacturingPotion();
    if (answer.code == BlackSmith_Instance::potionFailedCode) co_await ShowResult("CraftResultPanel", FailedBrew());
    if (!answer) co_return;
    Thing potion = BrewedPotion(answer.data["Potion"].AsInt());
    if (!potion) co_return;
    co_await ShowResult("CraftResultPanel", {.after = potion});
    if (auto bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel"))
        bag->OpenTab(ItemSlot::Consumable);
}
