#include "game/items/accessories/AccessoryEvolution.h"

#include "engine/data/Format.h"
#include "game/core/sound/AudioNames.h"
#include "game/core/text/Localization.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/ReadOnlyValue.h"

FIELDS(AccessoryEvolution, GreatWork)

const char* AccessoryEvolution::WhyCannotEvolve(const AccessoryItem& accessory) {
    switch (accessory.Grade) {
        case Grade::Legendary:
            return "Legendary ornaments can not be upgraded.";
        case Grade::Myth:
            return "You can't get promoted to a mythical accessory.";
        case Grade::Transcendent:
            return "Transcendental accessories cannot be promoted.";
        case Grade::Epic:
            return "Epic accessories cannot be promoted.";
        default:
            return accessory.ItemUpgradeLevel < accessory.itemMaxUpgradeLevel ? "Upgrade is not Max." : nullptr;
    }
}

// --- Grades in the colours of their tiles

static std::string ColoredName(AccessoryItem::AccessoryGrade grade, const char* pattern) {
    static constexpr const char* colors[] = {"#FFFFFFFF", "#CFE0DCFF", "#CC9BF5FF", "#F7A1BAFF", "#FFD66BFF"};
    int place = int(grade) < int(std::size(colors)) ? int(grade) : 0;
    return Format(pattern, colors[place], Localization::Localize(std::string(EnumName(grade))));
}

static AccessoryItem::AccessoryGrade NextGrade(const Thing& accessory) {
    return AccessoryItem::AccessoryGrade(int(accessory.accessoryData->Grade) + 1);
}

void AccessoryEvolution::Redraw() {
    GreatWork::Redraw();
    if (Thing main = Main()) {
        chanceText->text = ColoredName(NextGrade(main), "<color={0}>{1}</color>");
        resultSlot->strengthText->text = "???";
        resultSlot->SetItemImage(Sprites::Find("renewuiresource", "help"));
    }
}

GreatWork::WorkPreview AccessoryEvolution::PreviewWork(const Thing& main) const {
    WorkPreview plan{.result = main.Copy(),
                     .gold = ReadOnlyValue::AccessoryEvolvePrice[int(main.accessoryData->Grade) - 1]};
    plan.result.accessoryData->SetGrade(NextGrade(main));
    plan.result.accessoryData->ItemUpgradeLevel = 0;
    plan.result.accessoryData->ItemName = "";  // a different accessory comes out; only the server knows which
    if (!main.accessoryData->PossibleEvolution)
        plan.lacks = "You have already used all of the upgrades.";  // at most two promotions to Legendary a month
    return plan;
}

void AccessoryEvolution::Begin() {
    std::string question = Localization::Localize("Do you want to evolve the 0 item?");  // 0 stands for the name
    if (auto place = question.find('0'); place != std::string::npos)
        question.replace(place, 1, Localization::Localize(Main().Name()));
    DynamicYesNoConfirmationScreen::Ask(question, [bench = Ref(this)] {
        if (bench && !bench->busy && bench->Main()) bench->GreatWork::Begin();
    });
}

Request AccessoryEvolution::EvolutionRequest(const Thing& main) const {
    return {.script = "Generate_Items/Blacksmith/MakingAccessories/renew_GetAdvancementAccessory",
            .root = "AdvancementAccessory",
            .form = {{"targetid", std::to_string(id)},
                     {"accessory_type", std::to_string(main.accessoryData->AccessoryType)}},
            .bags = BagsAffectedBy(main)};
}

static std::string PromotionText(const Thing& before) {
    const char* pattern = "<color={0}>[{1}]</color>";
    std::string oldGrade = ColoredName(before.accessoryData->Grade, pattern);
    std::string newGrade = ColoredName(NextGrade(before), pattern);
    return Format(Localization::Localize("Item {0} has been promoted to grade {1}."), oldGrade, newGrade);
}

Task AccessoryEvolution::CarryOutWork(Thing main) {
    Thing before = main.Copy();
    bool isFirst = !GameInformation::IsItemAccEvolutionDone;
    Answer answer = co_await Ask(EvolutionRequest(main));
    if (!answer) co_return;
    ClearMainThing();
    Thing after = Thing::Find(before.Kind(), before.Id());
    constexpr bool withGems = true;
    co_await FinishAccessoryWork("AccEvolutionNoticePanel",
                                 {.after = after,
                                  .afterText = PromotionText(before) + "\n" + UpgradeSlot::Strength(after, withGems),
                                  .pointsAtNextWork = isFirst,
                                  .sound = AudioNames::SUCCESS_GET_ITEM_SOUND,
                                  .workSound = AudioNames::EVOLUTION_SOUND});
}
