#include "game/items/accessories/AccessoryEvolution.h"

#include "game/core/text/Localization.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

FIELDS(AccessoryEvolution, GreatWork)
CALLS(AccessoryEvolution, Evolut)

std::string AccessoryEvolution::Unfit(const AccessoryItem& one) const {
    switch (one.Grade) {
        case Grade::Legendary:
            return "Legendary ornaments can not be upgraded.";
        case Grade::Myth:
            return "You can't get promoted to a mythical accessory.";
        case Grade::Transcendent:
            return "Transcendental accessories cannot be promoted.";
        case Grade::Epic:
            return "Epic accessories cannot be promoted.";
        default:
            return one.ItemUpgradeLevel < one.itemMaxUpgradeLevel ? "Upgrade is not Max." : "";
    }
}

GreatWork::Plan AccessoryEvolution::MakePlan(const Thing& main) const {
    constexpr std::int64_t prices[] = {0, 1'000'000, 20'000'000, 60'000'000};
    Plan plan{.result = main.Copy(), .gold = prices[int(main.accessoryData->Grade)]};
    plan.result.accessoryData->SetGrade(Grade(int(main.accessoryData->Grade) + 1));
    plan.result.accessoryData->ItemUpgradeLevel = 0;
    return plan;
}

void AccessoryEvolution::Begin() {
    std::string question = Localization::Localize("Do you want to evolve the 0 item?");
    if (auto place = question.find('0'); place != std::string::npos)
        question.replace(place, 1, Localization::Localize(Main().Name()));
    if (auto popup = DynamicYesNoConfirmationScreen::Ask(question)) popup->isEvolution = true;
}
void AccessoryEvolution::Evolut() {
    if (!busy && Main()) GreatWork::Begin();
}

Task AccessoryEvolution::Carry(Thing main) {
    Thing before = main.Copy();
    Answer answer = co_await Ask({.script = "Generate_Items/Blacksmith/MakingAccessories/renew_GetAdvancementAccessory",
                                  .root = "AdvancementAccessory",
                                  .form = {{"targetid", std::to_string(id)},
                                           {"accessory_type", std::to_string(main.accessoryData->AccessoryType)}},
                                  .bags = Changed(main)});
    if (!answer) co_return;
    LetGo();
    List<std::string> next = {"BlacksmithAccessoryUpgrade"};
    if (before.accessoryData->Grade >= Grade::Rare) next.Add("BlacksmithAccessoryGivingOptions");
    co_await Ended(before, true, next);
}
