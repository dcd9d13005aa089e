#include "game/items/accessories/AccessoryGivingOptions.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Accessories.h"
#include "game/core/text/Localization.h"
#include "game/items/accessories/AccessoryDataView.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AccessoryGivingOptions, GreatWork, optionTexts, gradeText, optionHelpBox, tabs)
CALLS(AccessoryGivingOptions, OnTabClick, OnHelpBoxClick)

constexpr int carveScroll = 834;
struct Scroll {
    int kind;
    const char* name;
};
static Scroll ScrollFor(const AccessoryItem& one, bool imprints) {
    if (imprints) return {carveScroll, "AccessoryCarveScroll"};
    return one.AccessoryType % 2 ? Scroll{564, "RingOptionScroll"} : Scroll{565, "AmuletOptionScroll"};
}

const char* AccessoryGivingOptions::WhyCannotAddOptions(const AccessoryItem& accessory) {
    return accessory.Grade < Grade::Unique ? "Option grant is only possible with unique rank or higher." : nullptr;
}
std::string AccessoryGivingOptions::WhyRefused(const Thing& thing) const {
    const AccessoryItem& one = *thing.accessoryData;
    if (!imprints) return EmptyIfNull(WhyCannotAddOptions(one));
    if (one.Grade < Grade::Myth) return "Only the Shinhwa grade can be imprinted.";
    bool open =
        std::any_of(one.UnlimitedOptions.begin(), one.UnlimitedOptions.end(), [](auto& line) { return line.isOpen; });
    return open ? "" : "No imprints have been released.";
}

GreatWork::WorkPreview AccessoryGivingOptions::PreviewWork(const Thing& main) const {
    const AccessoryItem& one = *main.accessoryData;
    Scroll scroll = ScrollFor(one, imprints);
    WorkPreview plan{.needs = {{scroll.kind, scroll.name, 1}}};
    auto& prices = imprints ? GameDictionary::accUnlimitedOptionPriceList : GameDictionary::accOptionPriceList;
    auto* list = prices.Find(one.Grade);
    if (!list || !list->Count()) return {.lacks = "Loading gold data did not complete successfully."};
    int tries = imprints ? one.UnlimitedOptionTryCount : one.UpgradeTryCount;
    plan.gold = PriceWithSmithSkill((*list)[std::clamp(tries, 0, list->Count() - 1)]);
    if (!InventoryDataHandler::Instance().OwnedMaterialCount(scroll.kind))
        plan.lacks = imprints ? "There is not enough jewelry imprint change order."
                              : "No option conversion scrolling found for the machine.";
    return plan;
}

static std::string ImprintText(const AccessoryItem& accessory, const AccessoryItem::AccessoryOption& imprint) {
    if (!imprint.isOpen) {
        std::string text = Format(Localization::Localize("Reinforce to level {0} and release"), imprint.limitedLevel);
        return "<color=#B3C0C2FF>" + text + "</color>";
    }
    std::string level = Format(Localization::Localize("Reinforce to level {0}"), imprint.limitedLevel);
    return Format("{0} : {1} {2}% {3}", level, accessory.UnlimitedOptionContents(imprint.OptionKinds), imprint.Value,
                  Localization::Localize("UP."));
}

List<std::string> AccessoryGivingOptions::Lines(const AccessoryItem& accessory, bool imprints) {
    List<std::string> lines;
    if (imprints)
        for (auto& imprint : accessory.UnlimitedOptions) lines.Add(ImprintText(accessory, imprint));
    else
        for (int i = 0; i < accessory.SubOptions.Count(); i++) lines.Add(OptionText(accessory, i));
    return lines;
}

static std::string ImprintGrade(const AccessoryItem& one) {
    static constexpr const char* colors[] = {"#FFFFFFFF", "#B7B7B7FF", "#A0CBFFFF", "#CC8BFFFF"};
    return Format("<color={0}>[{1}]</color>", colors[std::clamp(int(one.unlimitOptionGrade), 0, 3)],
                  Localization::Localize(std::string(EnumName(one.unlimitOptionGrade))));
}

void AccessoryGivingOptions::Redraw() {
    GreatWork::Redraw();
    Thing main = Main();
    List<std::string> lines = main ? Lines(*main.accessoryData, imprints) : List<std::string>();
    for (int i = 0; i < optionTexts.Count(); i++) optionTexts[i]->text = i < lines.Count() ? lines[i] : "";
    gradeText->text = main && imprints ? ImprintGrade(*main.accessoryData) : "";
    gradeText->node->SetActive(!gradeText->text.empty());
    MarkChosenTab(tabs, imprints);
}

void AccessoryGivingOptions::OnTabClick(bool wantsImprints) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    imprints = wantsImprints;
    if (Thing main = Main(); main && !WhyRefused(main).empty()) ClearMainThing();
    UIScreenManager::Redraw();
}
void AccessoryGivingOptions::OnHelpBoxClick() {
    Thing main = Main();
    const AccessoryItem* one = main ? &*main.accessoryData : nullptr;
    int rank = 2;
    if (one) rank = imprints ? int(one->unlimitOptionGrade) + 1 : int(one->Grade) - 1;
    optionHelpBox->Open(!imprints, one && one->IsForCompanion(), rank);
}

void AccessoryGivingOptions::Begin() {
    if (Lines(*Main().accessoryData, imprints).empty()) return AccessoryWork::Begin();
    DynamicYesNoConfirmationScreen::Ask("This rerolls every option, for better or worse. Continue?",
                                        [bench = Ref(this)] {
                                            if (bench && !bench->busy && bench->Main()) bench->AccessoryWork::Begin();
                                        });
}

Task AccessoryGivingOptions::CarryOutWork(Thing main) {
    bool carves = imprints;
    Thing before = main.Copy();
    const AccessoryItem& one = *before.accessoryData;
    Scroll scroll = ScrollFor(one, carves);
    Request request;
    if (carves)
        request = {.script = "Generate_Items/Blacksmith/MakingAccessories/HighOptionChange",
                   .root = "HighOptionChange",
                   .form = {{"itemId", std::to_string(id)}, {"charmId", std::to_string(StackOf(scroll.kind))}},
                   .bags = Changed(main),
                   .words = {{-20, "This data is not valid."}}};
    else
        request = {.script = "Generate_Items/Blacksmith/MakingAccessories/renew_GetGivingOptionsAccessories",
                   .root = "GivingOptionsAccessories",
                   .form = {{"targetid", std::to_string(id)},
                            {"accessory_type", std::to_string(one.AccessoryType)},
                            {"optionscroll", std::to_string(scroll.kind)}},
                   .bags = Changed(main)};
    Answer answer = co_await Ask(std::move(request));
    if (!answer) co_return;
    Thing after = Thing::Find(main.Kind(), main.Id());
    if (!after) co_return;
    auto told = [carves](const AccessoryItem& it) {
        std::string text = carves ? ImprintGrade(it) : "";
        for (auto& line : Lines(it, carves)) text += (text.empty() ? "" : "\n") + line;
        return text;
    };
    std::string old = told(one);
    co_await FinishAccessoryWork("AccGivingOptionResultPanel", {.before = old.empty() ? Thing() : before,
                                                                .after = after,
                                                                .beforeText = old,
                                                                .afterText = told(*after.accessoryData),
                                                                .workSound = AudioNames::UPGRADE_AND_GIVINGOPTION});
}
