#include "game/items/growth/CompanionStrengthenScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/CompanionInventoryScreen.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/inventory/Selling.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionStrengthenScreen, CompanionBench, valueNames, values, gains, petMaterialSlotList,
       petStrengthenProbabilityList, autoButton, StrengthenButton, ExclamationObj)
CALLS(CompanionStrengthenScreen, OnAutoButtonClick, OnStrengthenButtonClick, OnOneTouchMaxButtonClick, LetGoOfLast)

constexpr int most = 5;
constexpr const char* result = "CompanionStrengthenResultPanel";
static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static PetInventoryDataHandler& All() { return PetInventoryDataHandler::Instance(); }

void CompanionStrengthenScreen::Show() {
    using namespace GameInformation;
    constexpr int guide = 6;
    CompanionBench::Show();
    if (TutorialDone() && !IsCompanionStrengthenDone)
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::BlackSmith().BlackSmithTutorialCheck(guide));
}

void CompanionStrengthenScreen::OnCreated() {
    for (auto& slot : petMaterialSlotList)
        slot->SetClickEvent([this, slot] {
            if (slot->thing && !busy) Take(Thing(slot->thing));
        });
}

std::int64_t CompanionStrengthenScreen::GetStrengthenGold(int rank, int upgrade) {
    constexpr int each[] = {0, 1000, 2500, 5000, 5000, 7500};
    if (rank == 6) return 30000 * rank + 713400LL * upgrade + 683400;
    return rank > 0 && rank < int(std::size(each)) ? std::int64_t(rank + upgrade) * each[rank] : 0;
}

int CompanionStrengthenScreen::Chance(int grade, int materialGrade) {
    constexpr int chances[] = {100, 50, 25, 15, 10, 5};
    return chances[std::clamp(grade - materialGrade, 0, int(std::size(chances)) - 1)];
}

// --- The companions that are used up

bool CompanionStrengthenScreen::IsUnusable(const Thing& thing) const {
    return thing.petItemData && thing.Id() != id && IsInTeam(*thing.petItemData);
}

void CompanionStrengthenScreen::ToggleMaterial(const PetItem& pet) {
    if (IsMaterial(pet.itemID))
        materials.Remove(pet.itemID);
    else if (materials.Count() >= most)
        DynamicErrorScreen::Say("Material slot is full.");
    else if (CanBeUsedUp(pet))
        Add({pet.itemID});
}

void CompanionStrengthenScreen::LetGoOfLast() {
    if (busy || materials.empty()) return;
    materials.pop_back();
    UIScreenManager::Redraw();
}

void CompanionStrengthenScreen::Add(List<int> chosen) {
    bool isHigh = false;
    bool isUpgraded = false;
    bool hasGrown = false;
    bool hasRunes = false;
    for (int material : chosen) {
        auto pet = All().Find(material);
        isHigh |= pet->petGrade > Main()->petGrade;
        isUpgraded |= pet->petStrengthenLevel > 0;
        hasGrown |= pet->HasRaisedStats();
        hasRunes |= pet->HasRunes();
    }
    std::string warnings = Selling::JoinWarnings(
        {{isHigh, "High Grade"}, {isUpgraded, "Upgraded"}, {hasGrown, "Peer Growth"}, {hasRunes, "RuneStone"}});
    Ref<CompanionStrengthenScreen> screen(this);
    auto add = [screen, chosen, main = id] {
        if (!screen || screen->id != main || screen->busy) return;
        for (int material : chosen)
            if (screen->materials.Count() < most && !screen->IsMaterial(material) && All().Find(material))
                screen->materials.Add(material);
        UIScreenManager::Redraw();
    };
    if (warnings.empty()) return add();
    DynamicYesNoConfirmationScreen::Ask("", add)->messageLabel->text =
        warnings + "\n" +
        Localization::Localize("You have a colleague with that condition. Do you want to use it as a material?");
}

// Returns the companions that can still be chosen as materials. Those in a team cannot.
List<Shared<PetItem>> CompanionStrengthenScreen::Others() const {
    List<Shared<PetItem>> others;
    for (auto& pet : All().petInventorySlotArray)
        if (pet->itemID && pet->itemID != id && !IsMaterial(pet->itemID) && !IsInTeam(*pet)) others.Add(pet);
    return others;
}

// Returns the companions of `Others` that the team does not need: the best ones are kept for its free places.
List<Shared<PetItem>> CompanionStrengthenScreen::SpareCompanions() const {
    return CompanionTeam::SpareCompanions(Others(), Main().get());
}

// Chooses companions to use up. Those up to the main companion's grade come first, the highest grade before the others;
// then those of higher grades, the lowest first. In both groups companions that nobody has improved go first, and among
// equals those of the lowest level. It chooses no more than surely lead to the highest strengthening level.
void CompanionStrengthenScreen::OnAutoButtonClick() {
    auto main = Main();
    SoundManager::PlayButtonTapSFX();
    if (busy || !main || materials.Count() >= most) return;
    List<Shared<PetItem>> others = SpareCompanions();
    if (others.empty() && !Others().empty())
        return void(DynamicErrorScreen::Say("Your team has room for the rest. Tap any you'd still like to use up."));
    if (others.empty()) return void(DynamicErrorScreen::Say("No companion meet the criteria."));
    auto rank = [&](const PetItem& pet) {
        bool isHigh = pet.petGrade > main->petGrade, grown = pet.HasRaisedStats(), runes = pet.HasRunes();
        int grade = int(pet.petGrade), level = pet.petStrengthenLevel;
        bool isPlain = level < 1 && !grown && !runes;
        return isHigh ? std::tuple(true, !isPlain, grade, level, grown, runes, pet.petLevel)
                      : std::tuple(false, !isPlain, -grade, 0, false, false, pet.petLevel);
    };
    std::stable_sort(others.begin(), others.end(), [&](auto& one, auto& other) { return rank(*one) < rank(*other); });
    int steps = main->petMaxStrengthenLevel - main->petStrengthenLevel;
    auto count = [&](const PetItem& pet) {
        if (Chance(int(main->petGrade), int(pet.petGrade)) == 100) steps--;
    };
    for (int material : materials) count(*All().Find(material));
    List<int> chosen;
    for (auto& pet : others)
        if (steps > 0 && chosen.Count() < most - materials.Count()) {
            chosen.Add(pet->itemID);
            count(*pet);
        }
    if (!chosen.empty()) Add(chosen);
}

// --- Drawing

// Returns the highest possible price: each material is a try that is paid for even if it fails, and a success makes the
// next tries dearer.
std::int64_t CompanionStrengthenScreen::MaxTotalPriceFrom(int level, int firstMaterial) const {
    auto main = Main();
    if (firstMaterial >= std::max(1, materials.Count()) || level >= main->petMaxStrengthenLevel) return 0;
    bool isSure =
        materials.empty() || Chance(int(main->petGrade), int(All().Find(materials[firstMaterial])->petGrade)) == 100;
    std::int64_t after = MaxTotalPriceFrom(level + 1, firstMaterial + 1);
    if (!isSure) after = std::max(after, MaxTotalPriceFrom(level, firstMaterial + 1));
    return GetStrengthenGold(int(main->petGrade), level) + after;
}

namespace {
struct Gain {
    const char* type;
    float hp, defense, attack;
};
struct StatLine {
    const char* name;
    std::string value, gain;
};
}  // namespace
constexpr Gain strengthenGains[] = {{"Archer", .02f, .01f, .11f},       {"Assassin", .03f, .015f, .11f},
                                    {"Fighter", .04f, .04f, .08f},      {"Tanker", .08f, .08f, .05f},
                                    {"Mage", .03f, .03f, .12f},         {"SupportBuff", .05f, .03f, .03f},
                                    {"SupportDeBuff", .05f, .03f, .03f}};

static List<StatLine> StatLines(const PetItem& pet) {
    Gain gain{};
    for (auto& each : strengthenGains)
        if (pet.petType == each.type) gain = each;
    auto big = [](double value) { return GameFormulas::DetailWindowDamageViewType(value, true); };
    auto adds = [](double value, double share) {  // the gain in rounded numbers, as they are shown
        return std::nearbyint(value * (1 + share)) - std::nearbyint(value);
    };
    auto more = [&](double value, double share) { return "+ " + big(adds(value, share)); };
    List<StatLine> lines{{"HP", big(pet.petMaxHP), more(pet.petMaxHP, gain.hp)},
                         {"Defense", big(pet.petDefense), more(pet.petDefense, gain.defense)}};
    if (pet.petType == "SupportBuff") return lines;
    double growing = adds(pet.petAttackMax, gain.attack) > 0 ? pet.petAttackMax : pet.petAttackMin;
    lines.Add({"Damage", big(pet.petAttackMin) + "-" + big(pet.petAttackMax), more(growing, gain.attack)});
    auto little = [](float value) { return value > 0 ? Format("+ {0:0.00}", value) : ""; };
    lines.Add({"Critical rate", Format("{0:0.00}%", pet.petCritRate), little(pet.petCritRate * .01f)});
    lines.Add({"Critical damage", Format("{0}%", pet.CritDamage() + 125), little(pet.petCritDamageMultiplier * .01f)});
    return lines;
}

void CompanionStrengthenScreen::Draw(const PetItem& pet) {
    std::erase_if(materials, [&](int material) { return material == id || !All().Find(material); });
    for (int i = 0; i < petMaterialSlotList.Count(); i++) {
        auto material = i < materials.Count() ? All().Find(materials[i]) : nullptr;
        petMaterialSlotList[i]->Show(Thing::Of(material));
        petStrengthenProbabilityList[i]->text =
            material ? std::to_string(Chance(int(pet.petGrade), int(material->petGrade))) + "%" : "";
    }
    price = MaxTotalPriceFrom(pet.petStrengthenLevel, 0);
    Offer(*StrengthenButton, !materials.empty());
    List<StatLine> lines = StatLines(pet);
    for (int i = 0; i < values.Count(); i++) {
        bool used = i < lines.Count();
        valueNames[i]->text = used ? Localization::Localize(lines[i].name) : "";
        values[i]->text = used ? lines[i].value : "";
        gains[i]->text = used ? lines[i].gain : "";
    }
    PointAtNextButton();
    bool isFull = pet.petStrengthenLevel >= pet.petMaxStrengthenLevel;
    hasJustReachedMaxLevel |= wasBelowMaxLevel && isFull;
    wasBelowMaxLevel = !isFull;
}

// A marker points at the next button. If the panel is not new to the player, the marker appears only once materials are
// chosen; before that, a sign shows that there are companions to use up.
void CompanionStrengthenScreen::PointAtNextButton() {
    using namespace GameInformation;
    bool others = !SpareCompanions().empty();
    bool leads = TutorialDone(), isNew = !IsCompanionStrengthenDone;
    ExclamationObj->SetActive(leads && !isNew && materials.empty() && others);
    Ref<Node> next = !materials.empty() ? StrengthenButton : autoButton;
    tutorialPanel->PointAt(leads && (!materials.empty() || (isNew && others)) ? next : Ref<Node>());
}

// --- Strengthening

void CompanionStrengthenScreen::OnStrengthenButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (busy || !Main()) return;
    if (materials.empty()) return void(DynamicErrorScreen::Say("Select companion materials for strengthening."));
    if (price > GameInformation::PlayerGold()) return ServerFunction::Error::GoldErrorPopup();
    StartTask(Work(Strengthen()));
}

// The companion's stats before ("base") or after ("up") one of the tries.
static std::string StatsText(const JSONNode& tries, const char* when, int attempt, bool fights) {
    auto value = [&](const char* name) {
        double stat = tries[Format("disp_{0}_{1}", when, name)][attempt].AsDouble();
        return GameFormulas::DetailWindowDamageViewType(stat);
    };
    std::string text = Localization::Localize("HP") + " " + value("hp");
    text += "\n" + Localization::Localize("Defense") + " " + value("def");
    if (fights) text += "\n" + Localization::Localize("Damage") + " " + value("atkmin") + "~" + value("atkmax");
    return text;
}

// Each material is a try of its own. The results are shown one after the other, from the server's answer.
Task CompanionStrengthenScreen::Strengthen() {
    enum { tooPoor, made, highest };
    Thing pet = Thing::Of(Main()).Copy();
    Answer answer = co_await ServerFunction::BlackSmith().ProcessStrengthen(ItemSlot::Companion, id, materials);
    if (!answer) co_return;
    BuffManager::CallPower();
    JSONNode tries = answer.data;
    int last = -1, whyEnded = made;
    for (int i = 0; i < tries["disp_chance"].Count(); i++) {
        int state = tries["disp_isOk"][i].AsInt();
        if (state == made)
            last = i;
        else
            whyEnded = state;
    }
    bool fights = pet.petItemData->petType != "SupportBuff";
    auto comfort = Shared<MaterialItem>::New();  // what a failed try gives
    comfort->materialName = "Life Fragment";
    comfort->materialCount = 1;
    for (int i = 0; i <= last; i++) {
        if (tries["disp_isOk"][i].AsInt() != made) continue;
        Result shown{.success = tries["SuccOrFail"][i].AsInt() == 0, .before = pet.Copy(), .more = i < last};
        if (shown.success) {
            pet.petItemData->petStrengthenLevel++;
            shown.after = pet.Copy();
            shown.beforeText = StatsText(tries, "base", i, fights);
            shown.afterText = StatsText(tries, "up", i, fights);
        } else {
            shown.after = Thing::Of(comfort);
            // Two empty lines, as high as the stats of a success, keep both names side by side.
            shown.beforeText = Localization::Localize(pet.Name()) + "\n\n";
            shown.afterText = Localization::Localize(comfort->materialName);
            shown.loss = "StrengthenFailReward";
        }
        co_await ShowResult(result, std::move(shown));
    }
    if (auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel"))
        list->ShowPageWithCompanion(id);
    if (whyEnded == tooPoor) ServerFunction::Error::GoldErrorPopup();
    if (whyEnded == highest) DynamicErrorScreen::Say("Companion has reached maximum strengthening level.");
}

void CompanionStrengthenScreen::OnOneTouchMaxButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (auto main = Main(); main && !busy) OpenWith("OneTouchMaxUIPanel", Thing::Of(main));
}

// --- At the highest strengthening level

void CompanionStrengthenScreen::OnFrame() {  // waits until the results are closed
    if (!hasJustReachedMaxLevel || busy || Manager().IsVisible(result) || Manager().IsVisible("UpgradeSucessPanel"))
        return;
    hasJustReachedMaxLevel = false;
    OnMaxLevelReached();
}

void CompanionStrengthenScreen::OnMaxLevelReached() {
    constexpr int lastToEvolve = 4;
    if (int(Main()->petGrade) > lastToEvolve) return OnBack();
    if (!CompanionDetailScreen::CanEvolve(*Main())) {
        OnBack();
        return void(DynamicErrorScreen::Say("Successfully reinforced"));
    }
    StartTask(OfferEvolution());
    if (auto question = Manager().Open<DynamicYesNoConfirmationScreen>("DynamicYesNoConfirmationPanel"))
        question->SetGlowing(!GameInformation::IsCompanionStrengthenDone);
}

Task CompanionStrengthenScreen::OfferEvolution() {
    bool agrees = co_await DynamicYesNoConfirmationScreen::AskYesNo(
        "The Succeeded in strengthening it. Do you want to go to Evolution?");
    OnBack();
    if (agrees) Manager().CallScreen("CompanionDetailPanel", "OnEvolveButtonClick");
}

void CompanionStrengthenScreen::OnBack() {
    using namespace GameInformation;
    if (busy) return;
    CompanionBench::OnBack();
    if (TutorialDone()) IsCompanionStrengthenDone = true;
}
