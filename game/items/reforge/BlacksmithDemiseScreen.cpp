#include "game/items/reforge/BlacksmithDemiseScreen.h"

#include "game/core/text/Localization.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

FIELDS(BlacksmithDemiseScreen, GreatWork, materialSlot, optionHelpBox)
CALLS(BlacksmithDemiseScreen, OnMaterialClick, OnHelpBoxClick)

constexpr int lowest = 121, highest = 160, levelsBelow = 5, diamonds = 1500;
static const char* const worn = "Mounted equipment cannot be used as a material.";

const char* BlacksmithDemiseScreen::WhyCannotInherit(const EquipmentItem& piece) {
    if (piece.itemStatus == ItemStatus::EQUIPPED) return worn;
    bool isOfRaids = piece.displayType && piece.itemLevel >= lowest && piece.itemLevel <= highest;
    return isOfRaids ? nullptr : "You can only transfer upgrades to gear from Raid 2 on.";
}

// Before an heir is chosen, the list has all pieces that can inherit; afterwards those with more upgrades than the
// heir.
bool BlacksmithDemiseScreen::IsListed(const EquipmentItem& piece) const {
    Thing main = Main();
    if (!main || piece.itemID == main.Piece()->itemID) return GreatWork::IsListed(piece);
    return piece.itemUpgradeLevel > main.Piece()->itemUpgradeLevel;
}

bool BlacksmithDemiseScreen::Fits(const Thing& main, const Thing& other) const {
    auto piece = main.Piece(), old = other.Piece();
    bool samePlace = !main.armorItemData || main.armorItemData->itemType == other.armorItemData->itemType;
    return samePlace && old->itemID != piece->itemID && old->itemLevel + levelsBelow == piece->itemLevel &&
           old->displayType == piece->displayType;
}

std::string BlacksmithDemiseScreen::WhyCannotInheritFrom(const Thing& heir, const Thing& older) const {
    if (older.IsWorn()) return worn;
    if (older.Kind() != kind || !Fits(heir, older)) return "Choose the same kind of item, one raid level below.";
    bool hasMore = older.Piece()->itemUpgradeLevel > heir.Piece()->itemUpgradeLevel;
    return hasMore ? "" : "You cannot use equipped item as a material.";  // translated: it has no more upgrades
}

BagItemMark BlacksmithDemiseScreen::BagItemMarkFor(const Thing& thing) const {
    return IsMaterial(thing) ? BagItemMark::Selected : GreatWork::BagItemMarkFor(thing);
}

List<ItemViewer::Block> BlacksmithDemiseScreen::Blocks() const {
    Thing main = Main();
    if (!main) return GreatWork::Blocks();
    return {{"Select materials", InventoryDataHandler::Instance().Things(kind),
             [this, main](const Thing& thing) { return !thing.IsWorn() && Fits(main, thing); }}};
}

GreatWork::WorkPreview BlacksmithDemiseScreen::PreviewWork(const Thing& main) const {
    Thing old = Material();
    if (!old) return {.lacks = "There is no material item."};
    WorkPreview plan{.result = main.Copy(), .diamonds = diamonds};
    if (!ApplyRaidUpgrade(plan.result, old.Piece()->itemUpgradeLevel)) plan.lacks = "Invalid request.";
    return plan;
}

Task BlacksmithDemiseScreen::CarryOutWork(Thing main) {
    constexpr const char* gemsGo = "Selected material has fragments. Do you still wish to proceed?";
    if (SmithBench::HasGems(*Material().Piece()) &&
        !co_await DynamicYesNoConfirmationScreen::AskYesNo(Localization::Localize(gemsGo)))
        co_return;
    Thing before = main.Copy();
    Answer answer =
        co_await Ask(InheritRequest(kind == ItemSlot::Weapon ? renewInventory::Weapons : renewInventory::Armor));
    if (!answer) co_return;
    material = 0;
    ClearMainThing();
    constexpr bool success = true;
    co_await FinishWork(before, success, {}, "UpgradeSucessPanel", AudioNames::UPGRADE_AND_GIVINGOPTION);
}
