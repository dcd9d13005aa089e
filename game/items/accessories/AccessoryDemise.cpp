#include "game/items/accessories/AccessoryDemise.h"

#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/tables/Accessories.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AccessoryDemise, GreatWork, materialSlot, optionHelpBox)
CALLS(AccessoryDemise, OnMaterialClick, OnHelpBoxClick)

constexpr int diamonds = 500, lost = 3;  // levels that are not inherited
static const char *const tooLow = "Only accessories above Ganghwa level 4 can be inherited.",
                         *const otherPlace = "Only accessories from the same area can be inherited.",
                         *const notNew = "Only unenhanced accessories can be inherited.";

std::string AccessoryDemise::Unfit(const AccessoryItem& one) const {
    if (one.Grade <= Grade::Legendary) return "Only mythical grades can be inherited.";
    return one.ItemUpgradeLevel ? notNew : "";
}

std::string AccessoryDemise::WhyNotInherited(const AccessoryItem& main, const Thing& other) const {
    const AccessoryItem& old = *other.accessoryData;
    if (old.IsCompanions()) return "You cannot choose your colleague's accessories as materials.";
    if (int(old.Grade) + 1 != int(main.Grade))
        return main.Grade == Grade::Myth           ? "It can be inherited to a Legendary grade."
               : main.Grade == Grade::Transcendent ? "It can be inherited to a mythical class."
                                                   : "It can be inherited to a transcendent class.";
    if (old.AccessoryType != main.AccessoryType) return otherPlace;
    if (old.ItemUpgradeLevel <= lost) return tooLow;
    return other.IsWorn() ? "Mounted equipment cannot be used as a material." : "";
}

bool AccessoryDemise::Take(const Thing& thing) {
    Thing main = Main();
    if (!main || thing == main || !Wants(thing)) return AccessoryWork::Take(thing);
    SoundManager::PlayButtonTapSFX();
    if (thing.Id() == material)
        material = 0;
    else if (std::string why = WhyNotInherited(*main.accessoryData, thing); !why.empty())
        return DynamicErrorScreen::Say(why), true;
    else if (!material)
        material = thing.Id();
    UIScreenManager::Redraw();
    return true;
}
BagMark AccessoryDemise::MarkOf(const Thing& thing) const {
    return material && thing.Kind() == kind && thing.Id() == material ? BagMark::Checked : GreatWork::MarkOf(thing);
}

List<ItemViewer::Block> AccessoryDemise::Blocks() const {
    Thing main = Main();
    if (!main) return AccessoryWork::Blocks();
    return {{"Select materials", All(),
             [this, main](const Thing& thing) { return WhyNotInherited(*main.accessoryData, thing).empty(); }}};
}

void AccessoryDemise::OnMainClick() {
    material = 0;
    GreatWork::OnMainClick();
}
void AccessoryDemise::OnMaterialClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    material = 0;
    UIScreenManager::Redraw();
}
void AccessoryDemise::OnHelpBoxClick(bool open) {
    SoundManager::PlayButtonTapSFX();
    optionHelpBox->SetActive(open);
}

GreatWork::Plan AccessoryDemise::MakePlan(const Thing& main) const {
    Thing old = Material();
    if (!old) return {.lacks = "There is no material item."};
    Plan plan{.result = main.Copy(), .diamonds = diamonds};
    AccessoryItem& heir = *plan.result.accessoryData;
    heir.ItemUpgradeLevel = old.accessoryData->ItemUpgradeLevel - lost;
    if (auto* steps = GameDictionary::accUltimateInfoList.Find(heir.Grade))
        for (int i = 0; i < std::min(heir.ItemUpgradeLevel, steps->Count()); i++)
            heir.MainOption.Value += double((*steps)[i].stat);
    return plan;
}

void AccessoryDemise::Redraw() {
    if (!Main() || !Material()) material = 0;
    GreatWork::Redraw();
    materialSlot->Show(Material());
    materialSlot->SetClickEvent([this] { OnMaterialClick(); });
}

Task AccessoryDemise::Carry(Thing main) {
    Thing before = main.Copy();
    Answer answer =
        co_await Ask({.script = "Generate_Items/Blacksmith/MakingAccessories/SuccessionProcess",
                      .root = "SuccessionProcess",
                      .form = {{"mainId", std::to_string(id)},
                               {"targetId", std::to_string(material)},
                               {"inventoryType", std::to_string(kind)}},
                      .bags = Changed(main),
                      .words = {{-678, tooLow},
                                {-677, "Only Legendary grades can be inherited."},
                                {-676, notNew},
                                {-675, otherPlace},
                                {-20, "Invalid data in inventory."}},
                      .take = [](const JSONNode& data) { GameInformation::SetPlayerGem(data["dia"].AsInt()); }});
    if (!answer) co_return;
    material = 0, LetGo();
    co_await Ended("AccUpgradeSucessPanel", {.before = before,
                                             .after = Thing::Find(before.Kind(), before.Id()),
                                             .next = {"BlacksmithAccessoryGivingOptions"}});
}
