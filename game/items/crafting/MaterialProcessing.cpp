#include "game/items/crafting/MaterialProcessing.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Numbers.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

FIELDS(MaterialProcessing, BenchScreen, ItemImage, NextItemImage, ProcessingText, ButtonImage, lessButton, moreButton)
CALLS(MaterialProcessing, OnProductiondifficulty, OnMultyCountButtonClick, OnMakingButtonClick)

struct Ore {
    int id;
    const char *name, *unique;
};
constexpr Ore ores[] = {
    {357, "Iron Ore", "Unique Iron Ore"}, {358, "Mithril", "Unique Mithril"}, {359, "orihalcon", "Unique orihalcon"}};
constexpr int oresPerUniqueOre = 100, maxUniqueOresAtOnce = 10;

void MaterialProcessing::Redraw() {
    const Ore& ore = ores[iMaterialKinds - 1];
    MarkChosenButton(ButtonImage, iMaterialKinds - 1);
    ItemImage->Need(ore.id, ore.name, oresPerUniqueOre * iCount);
    NextItemImage->Show(MaterialForDisplay(ore.unique, iCount));
    ProcessingText->text = std::to_string(iCount);
    lessButton->interactable = iCount > 1;
    moreButton->interactable = iCount < maxUniqueOresAtOnce;
}
int MaterialProcessing::Tabs() const {
    return InventoryDataHandler::Instance().BagForKind(ItemSlot::Material).requestBit;
}

void MaterialProcessing::OnProductiondifficulty(int value) {
    if (busy || value == iMaterialKinds) return;
    SoundManager::PlayButtonTapSFX();
    iMaterialKinds = value;
    needsRedraw = true;
}
void MaterialProcessing::OnMultyCountButtonClick(int step) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    iCount = std::clamp(iCount + step, 1, maxUniqueOresAtOnce);
    needsRedraw = true;
}

void MaterialProcessing::OnMakingButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!ItemImage->HasEnough()) return void(DynamicErrorScreen::Say("Insufficient material."));
    if (InventoryDataHandler::Instance().InventoryFullCheck(InventoryDataHandler::InventoryType::MATERIAL)) return;
    auto text = [](const char* key) { return Localization::Localize(key); };
    DynamicYesNoConfirmationScreen::Ask("[" + Localization::LocalizeItemName(ores[iMaterialKinds - 1].unique) + "]\n" +
                                            Format(text("Do you want to create {0} times?"), iCount),
                                        [bench = Ref(this)] {
                                            UIScreenManager::Instance()->ForceHide("ItemDetailWindowPanel");
                                            if (bench) bench->StartTask(bench->Work(bench->Make()));
                                        });
}

Task MaterialProcessing::Make() {
    Ore ore = ores[iMaterialKinds - 1];
    int count = iCount;
    Answer answer = co_await Ask(
        {.script = "Generate_Items/Blacksmith/MakingAccessories/renew_GetMakingMaterial",
         .root = nullptr,
         .form = Numbers({{"count", count}, {"materialid", ore.id}, {"materialcount", ItemImage->UseCount()}}),
         .bags = renewInventory::Materials,
         .isResultCodeOptional = true});
    if (answer) co_await ShowCraftResults({{ore.unique, count}}, AudioNames::STONE_CRAFT_SUCCESS);
}

void MaterialProcessing::OnBack() {  // to the smith's menu for accessories, where it was opened
    if (busy) return;
    BenchScreen::OnBack();
    UIScreenManager::Instance()->CallScreen("BlacksmithPanel", "OnClickAccessoryMenu");
}
