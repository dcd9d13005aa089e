#include "game/items/accessories/AccessoryWork.h"

#include "game/core/runtime/CoroutineHandler.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"

List<Thing> AccessoryWork::All() { return InventoryDataHandler::Instance().Things(ItemSlot::Accessory); }

List<ItemViewer::Block> AccessoryWork::Blocks() const {
    auto fits = [this](bool worn) {
        return [this, worn](const Thing& thing) { return thing.IsWorn() == worn && WhyRefused(thing).empty(); };
    };
    auto isBefore = [](const Thing& one, const Thing& other) {
        return std::pair(one.accessoryData->Grade, one.accessoryData->ItemUpgradeLevel) >
               std::pair(other.accessoryData->Grade, other.accessoryData->ItemUpgradeLevel);
    };
    return {{"Equipped", All(), fits(true), isBefore}, {"Accessories", All(), fits(false), isBefore}};
}

int AccessoryWork::BagsAffectedBy(const Thing& accessory) {
    int bags = renewInventory::Accessories | renewInventory::Materials;
    if (accessory.accessoryData->IsForCompanion()) bags |= InventoryDataHandler::companions;
    return bags;
}

int AccessoryWork::StackOf(int material) {
    int stack = 0;
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Material))
        if (thing.materialItemData->material_EquipmentID == material) stack = thing.Id();
    return stack;
}

// --- The guide, when the player does this work for the first time

void AccessoryWork::ReportTutorialStep() const {
    bool isFirstTime = Guide() && !*Guide();
    if (isFirstTime && TutorialId() >= 0)
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::BlackSmith().BlackSmithTutorialCheck(TutorialId()));
}
void AccessoryWork::OnFirstFrame() {
    GreatWork::OnFirstFrame();
    ReportTutorialStep();
}
void AccessoryWork::OnBack() {
    if (Guide() && !busy) *Guide() = true;
    GreatWork::OnBack();
}

void AccessoryWork::Buy(const Thing& main) {
    constexpr int count = 1;
    for (auto& material : PreviewWork(main).needs)
        if (material.IsMissing()) return OfferMissingMaterials({{material.kind, count}}, {});
}

Task AccessoryWork::FinishAccessoryWork(const char* panel, Result result) {
    if (Guide()) *Guide() = true;
    result.next = ThingWork::PanelsForNextWork(result.after);
    if (result.next.Contains("BlacksmithAccessoryUpgrade"))  // the result panel has two buttons for it
        result.next.Add(IsUltimate(result.after) ? "ToUltimate" : "ToReinforce");
    return ShowResult(panel, std::move(result));
}
