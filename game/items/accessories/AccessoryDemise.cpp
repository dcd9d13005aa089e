#include "game/items/accessories/AccessoryDemise.h"

#include "game/core/tables/Accessories.h"

FIELDS(AccessoryDemise, GreatWork, materialSlot, optionHelpBox)
CALLS(AccessoryDemise, OnMaterialClick, OnHelpBoxClick)

constexpr int price = 500;     // in diamonds
constexpr int lostLevels = 3;  // upgrade levels that are not inherited
static const char *const levelTooLowMessage = "Only accessories above Ganghwa level 4 can be inherited.",
                         *const otherTypeMessage = "Only accessories from the same area can be inherited.",
                         *const alreadyEnhancedMessage = "Only unenhanced accessories can be inherited.";

const char* AccessoryDemise::WhyCannotInherit(const AccessoryItem& accessory) {
    if (accessory.Grade <= Grade::Legendary) return "Only mythical grades can be inherited.";
    return accessory.ItemUpgradeLevel ? alreadyEnhancedMessage : nullptr;
}

std::string AccessoryDemise::WhyCannotInheritFrom(const Thing& heir, const Thing& other) const {
    const AccessoryItem &main = *heir.accessoryData, &old = *other.accessoryData;
    if (old.IsForCompanion()) return "You cannot choose your colleague's accessories as materials.";
    if (int(old.Grade) + 1 != int(main.Grade))
        return main.Grade == Grade::Myth           ? "It can be inherited to a Legendary grade."
               : main.Grade == Grade::Transcendent ? "It can be inherited to a mythical class."
                                                   : "It can be inherited to a transcendent class.";
    if (old.AccessoryType != main.AccessoryType) return otherTypeMessage;
    if (old.ItemUpgradeLevel <= lostLevels) return levelTooLowMessage;
    return other.IsWorn() ? "Mounted equipment cannot be used as a material." : "";
}

BagItemMark AccessoryDemise::BagItemMarkFor(const Thing& thing) const {
    return IsMaterial(thing) ? BagItemMark::Checked : GreatWork::BagItemMarkFor(thing);
}

List<ItemViewer::Block> AccessoryDemise::Blocks() const {
    Thing main = Main();
    if (!main) {
        auto blocks = AccessoryWork::Blocks();
        for (auto& block : blocks)  // companions' accessories never inherit
            block.fits = [fits = block.fits](const Thing& thing) {
                return !thing.accessoryData->IsForCompanion() && fits(thing);
            };
        return blocks;
    }
    return {{"Select materials", All(),
             [this, main](const Thing& thing) { return WhyCannotInheritFrom(main, thing).empty(); }}};
}

GreatWork::WorkPreview AccessoryDemise::PreviewWork(const Thing& main) const {
    Thing old = Material();
    if (!old) return {.lacks = "There is no material item."};
    WorkPreview plan{.result = main.Copy(), .diamonds = price};
    AccessoryItem& heir = *plan.result.accessoryData;
    heir.ItemUpgradeLevel = old.accessoryData->ItemUpgradeLevel - lostLevels;
    if (auto* steps = GameDictionary::accUltimateInfoList.Find(heir.Grade))
        for (int i = 0; i < std::min(heir.ItemUpgradeLevel, steps->Count()); i++)
            heir.MainOption.Value += double((*steps)[i].stat);
    return plan;
}

Task AccessoryDemise::CarryOutWork(Thing main) {
    Thing before = main.Copy();
    Answer answer =
        co_await Ask(InheritRequest(BagsAffectedBy(main), {{-678, levelTooLowMessage},
                                                           {-677, "Only Legendary grades can be inherited."},
                                                           {-676, alreadyEnhancedMessage},
                                                           {-675, otherTypeMessage}}));
    if (!answer) co_return;
    material = 0;
    ClearMainThing();
    co_await FinishAccessoryWork("AccUpgradeSucessPanel", {.before = before,
                                                           .after = Thing::Find(before.Kind(), before.Id()),
                                                           .workSound = AudioNames::UPGRADE_AND_GIVINGOPTION,
                                                           .progress = 1});
}
