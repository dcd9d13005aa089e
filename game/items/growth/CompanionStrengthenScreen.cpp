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
#include "game/items/companions/CompanionFigure.h"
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

constexpr int maxMaterials = 5;
constexpr const char* resultPanel = "CompanionStrengthenResultPanel";
static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static PetInventoryDataHandler& All() { return PetInventoryDataHandler::Instance(); }

void CompanionStrengthenScreen::Show() {
    using namespace GameInformation;
    constexpr int lesson = 6;
    CompanionBench::Show();
    if (TutorialDone() && !IsCompanionStrengthenDone)
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::BlackSmith().BlackSmithTutorialCheck(lesson));
}

void CompanionStrengthenScreen::OnCreated() {
    for (auto& slot : petMaterialSlotList)
        slot->SetClickEvent([this, slot] {
            if (Thing material = slot->thing; material && !busy) Take(material);
        });
}

std::int64_t CompanionStrengthenScreen::GetStrengthenGold(int rank, int upgrade) {
    constexpr int pricePerLevel[] = {0, 1000, 2500, 5000, 5000, 7500};  // by rank
    if (rank == 6) return 30000 * rank + 713400LL * upgrade + 683400;
    return rank > 0 && rank < int(std::size(pricePerLevel)) ? std::int64_t(rank + upgrade) * pricePerLevel[rank] : 0;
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
    else if (materials.Count() >= maxMaterials)
        DynamicErrorScreen::Say("Material slot is full.");
    else if (!RefuseTeamMember(pet))
        Add({pet.itemID});
}

void CompanionStrengthenScreen::LetGoOfLast() {
    if (busy || materials.empty()) return;
    materials.pop_back();
    UIScreenManager::Redraw();
}

// Returns what is valuable about the companions, such as "[High Grade] [Upgraded]"; "" if nothing is.
std::string CompanionStrengthenScreen::Warnings(const List<int>& chosen) const {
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
    return Selling::JoinWarnings(
        {{isHigh, "High Grade"}, {isUpgraded, "Upgraded"}, {hasGrown, "Peer Growth"}, {hasRunes, "RuneStone"}});
}

void CompanionStrengthenScreen::Add(List<int> chosen) {
    Ref<CompanionStrengthenScreen> screen(this);
    auto add = [screen, chosen, main = id] {
        if (!screen || screen->id != main || screen->busy) return;
        for (int material : chosen)
            if (screen->materials.Count() < maxMaterials && !screen->IsMaterial(material) && All().Find(material))
                screen->materials.Add(material);
        UIScreenManager::Redraw();
    };
    std::string warnings = Warnings(chosen);
    if (warnings.empty()) return add();
    auto question = DynamicYesNoConfirmationScreen::Ask("", add);
    question->messageLabel->text =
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

// Says in which order companions are chosen to be used up: the smallest value first. Those up to the main companion's
// grade come first, the highest grade before the others; then those of higher grades, the lowest first. In both groups
// companions that nobody has improved go first, and among equals those of the lowest level.
static auto OrderAsMaterial(const PetItem& pet, const PetItem& main) {
    bool isHigh = pet.petGrade > main.petGrade, grown = pet.HasRaisedStats(), runes = pet.HasRunes();
    int grade = int(pet.petGrade), level = pet.petStrengthenLevel;
    bool isImproved = level >= 1 || grown || runes;
    // Up to the main companion's grade, it makes no difference how they were improved.
    return isHigh ? std::tuple(true, isImproved, grade, level, grown, runes, pet.petLevel)
                  : std::tuple(false, isImproved, -grade, 0, false, false, pet.petLevel);
}

void CompanionStrengthenScreen::OnAutoButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (busy || !Main() || materials.Count() >= maxMaterials) return;
    if (SpareCompanions().empty())
        return void(DynamicErrorScreen::Say(
            Others().empty() ? "No companion meet the criteria."
                             : "Your team has room for the rest. Tap any you'd still like to use up."));
    List<int> chosen = ChooseMaterials();
    if (!chosen.empty()) Add(chosen);
}

static bool IsSure(const PetItem& main, const PetItem& material) {
    return CompanionStrengthenScreen::Chance(int(main.petGrade), int(material.petGrade)) == 100;
}

// Returns companions to use up, but no more than surely lead to the highest strengthening level.
List<int> CompanionStrengthenScreen::ChooseMaterials() const {
    auto main = Main();
    int missingLevels = main->petMaxStrengthenLevel - main->petStrengthenLevel;
    for (int material : materials)
        if (IsSure(*main, *All().Find(material))) missingLevels--;
    List<Shared<PetItem>> others = SpareCompanions();
    std::stable_sort(others.begin(), others.end(), [&main](auto& one, auto& other) {
        return OrderAsMaterial(*one, *main) < OrderAsMaterial(*other, *main);
    });
    List<int> chosen;
    for (auto& pet : others) {
        if (missingLevels <= 0 || materials.Count() + chosen.Count() >= maxMaterials) break;
        chosen.Add(pet->itemID);
        if (IsSure(*main, *pet)) missingLevels--;
    }
    return chosen;
}

// --- Drawing

// Returns the highest possible price: each material is a try that is paid for even if it fails, and a success makes the
// next tries dearer.
std::int64_t CompanionStrengthenScreen::MaxTotalPriceFrom(int level, int firstMaterial) const {
    auto main = Main();
    int tries = std::max(1, materials.Count());  // without materials, the price of a single try is shown
    if (firstMaterial >= tries || level >= main->petMaxStrengthenLevel) return 0;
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

static Gain GainOf(const std::string& petType) {
    auto known = std::ranges::find(strengthenGains, petType, &Gain::type);
    return known == std::end(strengthenGains) ? Gain{} : *known;
}

static std::string LargeNumberText(double value) {
    constexpr bool isColored = true;
    return GameFormulas::DetailWindowDamageViewType(value, isColored);
}

static double Growth(double value, double share) {  // in rounded numbers, as they are shown
    return std::nearbyint(value * (1 + share)) - std::nearbyint(value);
}
static std::string GrowthText(double value, double share) { return "+ " + LargeNumberText(Growth(value, share)); }
static std::string HundredthText(float value) { return value > 0 ? Format("+ {0:0.00}", value * .01f) : ""; }

static StatLine DamageLine(const PetItem& pet, const Gain& gain) {
    // A weak companion's highest damage can stay the same; then the lowest one shows the growth.
    bool doesMaxGrow = Growth(pet.petAttackMax, gain.attack) > 0;
    return {"Damage", LargeNumberText(pet.petAttackMin) + "-" + LargeNumberText(pet.petAttackMax),
            GrowthText(doesMaxGrow ? pet.petAttackMax : pet.petAttackMin, gain.attack)};
}

static List<StatLine> StatLines(const PetItem& pet) {
    Gain gain = GainOf(pet.petType);
    List<StatLine> lines{{"HP", LargeNumberText(pet.petMaxHP), GrowthText(pet.petMaxHP, gain.hp)},
                         {"Defense", LargeNumberText(pet.petDefense), GrowthText(pet.petDefense, gain.defense)}};
    bool fights = pet.petType != "SupportBuff";
    if (!fights) return lines;
    lines.Add(DamageLine(pet, gain));
    lines.Add({"Critical rate", Format("{0:0.00}%", pet.petCritRate), HundredthText(pet.petCritRate)});
    lines.Add({"Critical damage", Format("{0}%", pet.CritDamage() + CompanionFigure::basicCritDamage),
               HundredthText(pet.petCritDamageMultiplier)});
    return lines;
}

void CompanionStrengthenScreen::Draw(const PetItem& pet) {
    std::erase_if(materials, [&](int material) { return material == id || !All().Find(material); });
    DrawMaterials(pet);
    constexpr int firstMaterial = 0;
    price = MaxTotalPriceFrom(pet.petStrengthenLevel, firstMaterial);
    ShowAsUsable(*StrengthenButton, !materials.empty());
    DrawStats(pet);
    PointAtNextButton();
    bool isFull = pet.petStrengthenLevel >= pet.petMaxStrengthenLevel;
    if (isFull && wasBelowMaxLevel) hasJustReachedMaxLevel = true;  // `OnFrame` then leads the player on
    wasBelowMaxLevel = !isFull;
}

void CompanionStrengthenScreen::DrawMaterials(const PetItem& main) {
    for (int i = 0; i < petMaterialSlotList.Count(); i++) {
        auto material = i < materials.Count() ? All().Find(materials[i]) : nullptr;
        petMaterialSlotList[i]->Show(Thing::Of(material));
        petStrengthenProbabilityList[i]->text =
            material ? std::to_string(Chance(int(main.petGrade), int(material->petGrade))) + "%" : "";
    }
}

void CompanionStrengthenScreen::DrawStats(const PetItem& pet) {
    List<StatLine> lines = StatLines(pet);
    for (int i = 0; i < values.Count(); i++) {
        StatLine line = i < lines.Count() ? lines[i] : StatLine{.name = ""};
        valueNames[i]->text = Localization::Localize(line.name);
        values[i]->text = line.value;
        gains[i]->text = line.gain;
    }
}

// A marker points at the next button. If the panel is not new to the player, the marker appears only once materials are
// chosen; before that, a sign shows that there are companions to use up.
void CompanionStrengthenScreen::PointAtNextButton() {
    bool canChooseFirst = materials.empty() && !SpareCompanions().empty();
    bool isNew = !GameInformation::IsCompanionStrengthenDone;
    Ref<Node> next;
    if (!materials.empty())
        next = StrengthenButton;
    else if (canChooseFirst && isNew)
        next = autoButton;
    bool isGuided = GameInformation::TutorialDone();  // before that, the tutorial itself shows the way
    ExclamationObj->SetActive(isGuided && canChooseFirst && !isNew);
    tutorialPanel->PointAt(isGuided ? next : Ref<Node>());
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

static Result SuccessOf(const Thing& pet, const JSONNode& tries, int attempt) {
    bool fights = pet.petItemData->petType != "SupportBuff";
    Thing stronger = pet.Copy();
    stronger.petItemData->petStrengthenLevel++;
    return {.before = pet.Copy(),
            .after = stronger,
            .beforeText = StatsText(tries, "base", attempt, fights),
            .afterText = StatsText(tries, "up", attempt, fights)};
}

static Result FailureOf(const Thing& pet) {
    auto comfort = Shared<MaterialItem>::New();  // what a failed try gives
    comfort->materialName = "Life Fragment";
    comfort->materialCount = 1;
    return {.success = false,
            .before = pet.Copy(),
            .after = Thing::Of(comfort),
            // Two empty lines, as high as the stats of a success, keep both names side by side.
            .beforeText = Localization::Localize(pet.Name()) + "\n\n",
            .afterText = Localization::Localize(comfort->materialName),
            .loss = "StrengthenFailReward"};
}

enum TryState { TooPoor, Made, AtHighest };  // what the server says of a try: it was made, or why it wasn't
static TryState StateOfTry(const JSONNode& tries, int attempt) { return TryState(tries["disp_isOk"][attempt].AsInt()); }

// Shows the results one after the other. `pet`: the companion before the first try.
static Task ShowResults(Thing pet, JSONNode tries) {
    enum { Success, Failure };
    List<int> made;
    for (int i = 0; i < tries["disp_chance"].Count(); i++)
        if (StateOfTry(tries, i) == Made) made.Add(i);
    for (int attempt : made) {
        bool isSuccess = tries["SuccOrFail"][attempt].AsInt() == Success;
        Result result = isSuccess ? SuccessOf(pet, tries, attempt) : FailureOf(pet);
        result.moreResultsFollow = attempt != made.back();
        if (isSuccess) pet.petItemData->petStrengthenLevel++;
        co_await ShowResult(resultPanel, std::move(result));
    }
}

static void SayWhyTriesWereLeftOut(const JSONNode& tries) {
    TryState last = Made;  // the last state that is another one
    for (int i = 0; i < tries["disp_chance"].Count(); i++)
        if (StateOfTry(tries, i) != Made) last = StateOfTry(tries, i);
    if (last == TooPoor) ServerFunction::Error::GoldErrorPopup();
    if (last == AtHighest) DynamicErrorScreen::Say("Companion has reached maximum strengthening level.");
}

// Each material is a try of its own.
Task CompanionStrengthenScreen::Strengthen() {
    Thing before = Thing::Of(Main()).Copy();
    Answer answer = co_await ServerFunction::BlackSmith().ProcessStrengthen(ItemSlot::Companion, id, materials);
    if (!answer) co_return;
    BuffManager::CallPower();  // the combat power can have changed
    co_await ShowResults(before, answer.data);
    if (auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel"))
        list->ShowPageWithCompanion(id);
    SayWhyTriesWereLeftOut(answer.data);
}

void CompanionStrengthenScreen::OnOneTouchMaxButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (auto main = Main(); main && !busy) OpenWith("OneTouchMaxUIPanel", Thing::Of(main));
}

// --- At the highest strengthening level

void CompanionStrengthenScreen::OnFrame() {  // waits until the results are closed
    bool isResultOpen = Manager().IsVisible(resultPanel) || Manager().IsVisible("UpgradeSucessPanel");
    if (!hasJustReachedMaxLevel || busy || isResultOpen) return;
    hasJustReachedMaxLevel = false;
    OnMaxLevelReached();
}

void CompanionStrengthenScreen::OnMaxLevelReached() {
    constexpr int highestGradeToEvolve = 4;
    if (int(Main()->petGrade) > highestGradeToEvolve) return OnBack();
    if (!CompanionDetailScreen::CanEvolve(*Main())) {
        OnBack();
        return void(DynamicErrorScreen::Say("Successfully reinforced"));
    }
    StartTask(OfferEvolution());  // opens the question at once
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
