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

struct Scroll {
    int kind;
    const char* name;
};
constexpr Scroll imprintScroll{834, "AccessoryCarveScroll"};
static Scroll OptionScrollFor(const AccessoryItem& one) {
    bool isRing = one.AccessoryType % 2;
    return isRing ? Scroll{564, "RingOptionScroll"} : Scroll{565, "AmuletOptionScroll"};
}

const char* AccessoryGivingOptions::WhyCannotAddOptions(const AccessoryItem& accessory) {
    return accessory.Grade < Grade::Unique ? "Option grant is only possible with unique rank or higher." : nullptr;
}
std::string AccessoryGivingOptions::WhyRefused(const Thing& thing) const {
    const AccessoryItem& one = *thing.accessoryData;
    if (!imprints) return EmptyIfNull(WhyCannotAddOptions(one));
    if (one.Grade < Grade::Myth) return "Only the Shinhwa grade can be imprinted.";
    bool hasOpenImprint = std::any_of(one.UnlimitedOptions.begin(), one.UnlimitedOptions.end(),
                                      [](auto& imprint) { return imprint.isOpen; });
    return hasOpenImprint ? "" : "No imprints have been released.";
}

GreatWork::WorkPreview AccessoryGivingOptions::PreviewWork(const Thing& main) const {
    const AccessoryItem& one = *main.accessoryData;
    Scroll scroll = imprints ? imprintScroll : OptionScrollFor(one);
    WorkPreview plan{.needs = {{scroll.kind, scroll.name, 1}}};
    auto& pricesByGrade = imprints ? GameDictionary::accUnlimitedOptionPriceList : GameDictionary::accOptionPriceList;
    auto* prices = pricesByGrade.Find(one.Grade);  // of the first try, of the second...
    if (!prices || !prices->Count()) return {.lacks = "Loading gold data did not complete successfully."};
    int tries = imprints ? one.UnlimitedOptionTryCount : one.UpgradeTryCount;
    plan.gold = PriceWithSmithSkill((*prices)[std::clamp(tries, 0, prices->Count() - 1)]);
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
    using Table = AccessoryDataView;
    bool showsOptions = !imprints, forCompanion = false;
    int rank = Table::firstRank;
    if (Thing main = Main()) {
        const AccessoryItem& one = *main.accessoryData;
        forCompanion = one.IsForCompanion();
        rank = imprints ? Table::RankOf(one.unlimitOptionGrade) : Table::RankOf(one.Grade);
    }
    optionHelpBox->Open(showsOptions, forCompanion, rank);
}

void AccessoryGivingOptions::Begin() {
    if (Lines(*Main().accessoryData, imprints).empty()) return AccessoryWork::Begin();
    DynamicYesNoConfirmationScreen::Ask("This rerolls every option, for better or worse. Continue?",
                                        [bench = Ref(this)] {
                                            if (bench && !bench->busy && bench->Main()) bench->AccessoryWork::Begin();
                                        });
}

Request AccessoryGivingOptions::ImprintRequest(const Thing& main) const {
    return {.script = "Generate_Items/Blacksmith/MakingAccessories/HighOptionChange",
            .root = "HighOptionChange",
            .form = {{"itemId", std::to_string(id)}, {"charmId", std::to_string(StackOf(imprintScroll.kind))}},
            .bags = BagsAffectedBy(main),
            .words = {{-20, "This data is not valid."}}};
}
Request AccessoryGivingOptions::OptionRequest(const Thing& main) const {
    const AccessoryItem& one = *main.accessoryData;
    return {.script = "Generate_Items/Blacksmith/MakingAccessories/renew_GetGivingOptionsAccessories",
            .root = "GivingOptionsAccessories",
            .form = {{"targetid", std::to_string(id)},
                     {"accessory_type", std::to_string(one.AccessoryType)},
                     {"optionscroll", std::to_string(OptionScrollFor(one).kind)}},
            .bags = BagsAffectedBy(main)};
}

std::string AccessoryGivingOptions::ResultText(const AccessoryItem& accessory, bool imprints) {
    std::string text = imprints ? ImprintGrade(accessory) : "";
    for (auto& line : Lines(accessory, imprints)) text += (text.empty() ? "" : "\n") + line;
    return text;
}

Task AccessoryGivingOptions::CarryOutWork(Thing main) {
    Thing before = main.Copy();
    Answer answer = co_await Ask(imprints ? ImprintRequest(main) : OptionRequest(main));
    if (!answer) co_return;
    Thing after = Thing::Find(main.Kind(), main.Id());
    if (!after) co_return;
    std::string oldText = ResultText(*before.accessoryData, imprints);
    co_await FinishAccessoryWork("AccGivingOptionResultPanel", {.before = oldText.empty() ? Thing() : before,
                                                                .after = after,
                                                                .beforeText = oldText,
                                                                .afterText = ResultText(*after.accessoryData, imprints),
                                                                .workSound = AudioNames::UPGRADE_AND_GIVINGOPTION});
}
