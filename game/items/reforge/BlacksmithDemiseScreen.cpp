#include "game/items/reforge/BlacksmithDemiseScreen.h"

#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithDemiseScreen, GreatWork, materialSlot, optionHelpBox)
CALLS(BlacksmithDemiseScreen, OnMaterialClick, OnHelpBoxClick)

constexpr int lowest = 121, highest = 160, levelsBelow = 5, diamonds = 1500;
static const char* const worn = "Mounted equipment cannot be used as a material.";

std::string BlacksmithDemiseScreen::Refusal(const EquipmentItem& piece) const {
    if (piece.itemStatus == ItemStatus::EQUIPPED) return worn;
    return piece.displayType && piece.itemLevel >= lowest && piece.itemLevel <= highest ? "" : "Invalid request.";
}

bool BlacksmithDemiseScreen::Fits(const Thing& main, const Thing& other) const {
    auto piece = main.Piece(), old = other.Piece();
    bool samePlace = !main.armorItemData || main.armorItemData->itemType == other.armorItemData->itemType;
    return samePlace && old->itemID != piece->itemID && old->itemLevel + levelsBelow == piece->itemLevel &&
           old->displayType == piece->displayType;
}

bool BlacksmithDemiseScreen::Take(const Thing& thing) {
    Thing main = Main();
    if (!main || thing == main || !Wants(thing)) return GreatWork::Take(thing);
    SoundManager::PlayButtonTapSFX();
    if (thing.Kind() == kind && thing.Id() == material)
        material = 0;
    else if (thing.IsWorn())
        DynamicErrorScreen::Say(worn);
    else if (thing.Kind() != kind || !Fits(main, thing))
        DynamicErrorScreen::Say("Invalid request.");
    else if (thing.Piece()->itemUpgradeLevel <= main.Piece()->itemUpgradeLevel)  // nothing to inherit
        DynamicErrorScreen::Say("You cannot use equipped item as a material.");
    else if (!material)
        material = thing.Id();
    UIScreenManager::Redraw();
    return true;
}

BagMark BlacksmithDemiseScreen::MarkOf(const Thing& thing) const {
    return material && thing.Kind() == kind && thing.Id() == material ? BagMark::Selected : GreatWork::MarkOf(thing);
}

List<ItemViewer::Block> BlacksmithDemiseScreen::Blocks() const {
    Thing main = Main();
    if (!main) return GreatWork::Blocks();
    return {{"Select materials", InventoryDataHandler::Instance().Things(kind),
             [this, main](const Thing& thing) { return !thing.IsWorn() && Fits(main, thing); }}};
}

void BlacksmithDemiseScreen::OnMainClick() {
    material = 0;
    GreatWork::OnMainClick();
}
void BlacksmithDemiseScreen::OnMaterialClick() {
    if (busy) return;
    material = 0;
    UIScreenManager::Redraw();
}
void BlacksmithDemiseScreen::OnHelpBoxClick(bool open) { optionHelpBox->SetActive(open); }

GreatWork::Plan BlacksmithDemiseScreen::MakePlan(const Thing& main) const {
    Thing old = Material();
    if (!old) return {.lacks = "There is no material item."};
    Plan plan{.result = main.Copy(), .diamonds = diamonds};
    if (!Raise(plan.result, old.Piece()->itemUpgradeLevel)) plan.lacks = "Invalid request.";
    return plan;
}

void BlacksmithDemiseScreen::Redraw() {
    if (!Main() || !Material()) material = 0;
    GreatWork::Redraw();
    materialSlot->Show(Material());
    materialSlot->SetClickEvent([this] { OnMaterialClick(); });
}

Task BlacksmithDemiseScreen::Carry(Thing main) {
    Thing before = main.Copy();
    Answer answer =
        co_await Ask({.script = "Generate_Items/Blacksmith/MakingAccessories/SuccessionProcess",
                      .root = "SuccessionProcess",
                      .form = {{"mainId", std::to_string(id)},
                               {"targetId", std::to_string(material)},
                               {"inventoryType", std::to_string(kind)}},
                      .bags = kind == ItemSlot::Weapon ? renewInventory::Weapons : renewInventory::Armor,
                      .words = {{-20, "Invalid data in inventory."}},
                      .take = [](const JSONNode& data) { GameInformation::SetPlayerGem(data["dia"].AsInt()); }});
    if (!answer) co_return;
    material = 0, LetGo();
    co_await Finish(before, true, {}, "UpgradeSucessPanel");
}
