#include "game/items/blacksmith/BlacksmithUpgradeEquipmentScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/formulas/EquipmentFormulas.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/BlackSmith.h"
#include "game/items/buying/Need.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/detail/ThingWork.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/Selling.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Hud.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BlacksmithUpgradeEquipmentScreen, SmithBench, materialSlotList, upgradePercentTextList, autoButton,
       oneTouchButton, itemNameLabel)
CALLS(BlacksmithUpgradeEquipmentScreen, AutoSelectButtonClick, OnOneTouchButtonClick)

constexpr int highestLevel = 70, highestMaterialLevel = 74, maxMaterials = 5;

void BlacksmithUpgradeEquipmentScreen::OnCreated() {
    for (auto& slot : materialSlotList)
        slot->SetClickEvent([this, slot] {
            SoundManager::PlayButtonTapSFX();
            if (Thing material = slot->thing) Take(material);
        });
}

void BlacksmithUpgradeEquipmentScreen::Show() {
    using namespace GameInformation;
    constexpr int upgradeGuide = 0;
    SmithBench::Show();
    if (TutorialDone() && !IsItemUpgradeDone)
        StartTask(ServerFunction::BlackSmith().BlackSmithTutorialCheck(upgradeGuide));
}

// The marker points at the buttons only until the player has seen this panel once after the tutorial.
void BlacksmithUpgradeEquipmentScreen::OnDestroyed() {
    GameInformation::IsItemUpgradeDone |= GameInformation::TutorialDone();
    SmithBench::OnDestroyed();
}

const char* BlacksmithUpgradeEquipmentScreen::WhyCannotUpgrade(const EquipmentItem& piece) {
    return piece.itemLevel > highestLevel                        ? "This Equipment can no more Strengthens."
           : piece.itemUpgradeLevel >= piece.itemMaxUpgradeLevel ? "Max Upgrade Level reached."
                                                                 : nullptr;
}

// --- Materials

bool BlacksmithUpgradeEquipmentScreen::CanBeMaterial(const Thing& thing) const {
    return thing.Kind() == kind && thing.Id() != id && !thing.IsWorn() && !IsMaterial(thing) &&
           thing.Piece()->itemLevel <= highestMaterialLevel;
}

List<Thing> BlacksmithUpgradeEquipmentScreen::Others() const {
    List<Thing> things = InventoryDataHandler::Instance().Things(kind);
    std::erase_if(things, [&](auto& thing) { return !CanBeMaterial(thing); });
    return things;
}

static int EquipmentPlaceOf(const Thing& thing) { return thing.armorItemData ? int(thing.armorItemData->itemType) : 0; }

// Leaves out pieces that are better than the worn ones, because the player would rather wear them. They stay in the
// list only if the upgraded piece is for the same place and has at least their level and grade.
List<Thing> BlacksmithUpgradeEquipmentScreen::Candidates() const {
    Thing main = Main();
    List<Thing> things = Others();
    std::erase_if(things, [&](auto& thing) {
        auto &piece = *thing.Piece(), &own = *main.Piece();
        bool isMainAsGood = EquipmentPlaceOf(thing) == EquipmentPlaceOf(main) && piece.itemLevel <= own.itemLevel &&
                            piece.itemGrade <= own.itemGrade;
        return !isMainAsGood && Compared(thing) > 0;
    });
    return things;
}

void BlacksmithUpgradeEquipmentScreen::ToggleMaterial(const Thing& thing) {
    if (thing.Kind() != kind || thing.Piece()->itemLevel > highestMaterialLevel)
        DynamicErrorScreen::Say("Use weapons for weapons and armour for armour, up to level 74.");
    else if (IsMaterial(thing))
        materials.Remove(thing.Id());
    else if (materials.Count() >= maxMaterials)
        DynamicErrorScreen::Say("Material slot is full.");
    else if (thing.IsWorn())
        DynamicErrorScreen::Say("Mounted equipment cannot be used as a material.");
    else
        Add({thing});
}

std::string BlacksmithUpgradeEquipmentScreen::WhyTooGoodToUseUp(const List<Thing>& things) const {
    ItemGrade usualGrade = Main().Piece()->itemGrade;
    bool isHighGrade = false, isUpgraded = false, hasGems = false;
    for (auto& thing : things) {
        const EquipmentItem& piece = *thing.Piece();
        isHighGrade |= piece.itemGrade > usualGrade;
        isUpgraded |= piece.itemUpgradeLevel > 0;
        hasGems |= HasGems(piece);
    }
    return Selling::JoinWarnings({{isHighGrade, "High Grade"}, {isUpgraded, "Upgraded"}, {hasGems, "GemStone"}});
}

void BlacksmithUpgradeEquipmentScreen::AddWithoutAsking(const List<Thing>& things) {
    for (auto& thing : things)
        if (materials.Count() < maxMaterials && CanBeMaterial(thing)) materials.Add(thing.Id());
    UIScreenManager::Redraw();
}

void BlacksmithUpgradeEquipmentScreen::Add(List<Thing> things) {
    std::string warnings = WhyTooGoodToUseUp(things);
    if (warnings.empty()) return AddWithoutAsking(things);

    auto onYes = [panel = Ref(this), things, upgraded = Main()] {
        // While the question was open, the panel may have closed or changed to another piece.
        bool isStillWanted = panel && panel->Main() == upgraded;
        if (isStillWanted) panel->AddWithoutAsking(things);
    };
    auto question = DynamicYesNoConfirmationScreen::Ask("", onYes);
    question->messageLabel->text =
        warnings + "\n" + Localization::Localize("There is an item with that condition. Would you like to go on?");
}

// First come pieces without upgrades and gems. Among them: those of the piece's own level and grade, then weaker ones
// from the best down, then better ones from the worst up. Armour for the same place comes before other armour.
List<Thing> BlacksmithUpgradeEquipmentScreen::SortByUsefulness(List<Thing> candidates) const {
    const Thing main = Main();
    const int mainLevel = main.Piece()->itemLevel, mainGrade = int(main.Piece()->itemGrade);
    auto sortingKey = [&](const Thing& material) {  // the piece with the smallest key comes first
        const EquipmentItem& piece = *material.Piece();
        const int level = piece.itemLevel, grade = int(piece.itemGrade);
        const bool isEqual = level == mainLevel && grade == mainGrade;
        const bool isWeaker = !isEqual && level <= mainLevel && grade <= mainGrade;
        const bool isBetter = !isEqual && !isWeaker;
        const int worstOrBestFirst = isBetter ? 1 : -1;
        const bool isPrecious = piece.itemUpgradeLevel > 0 || HasGems(piece);
        const bool isForOtherPlace = EquipmentPlaceOf(material) != EquipmentPlaceOf(main);
        return std::tuple(isPrecious, isBetter, isWeaker, worstOrBestFirst * grade, worstOrBestFirst * level,
                          isForOtherPlace, EquipmentPlaceOf(material));
    };
    std::stable_sort(candidates.begin(), candidates.end(),
                     [&](auto& one, auto& other) { return sortingKey(one) < sortingKey(other); });
    return candidates;
}

void BlacksmithUpgradeEquipmentScreen::AutoSelectButtonClick() {
    if (busy || !Main() || materials.Count() >= maxMaterials) return;
    SoundManager::PlayButtonTapSFX();
    List<Thing> candidates = Candidates();
    if (candidates.empty()) {
        bool canWearOne = std::ranges::any_of(
            Others(), [](auto& thing) { return RequiredLevelOf(thing) <= GameInformation::PlayerLevel; });
        return void(DynamicErrorScreen::Say(canWearOne ? "You have better gear in your bag. Put it on first."
                                                       : "No items meet the criteria."));
    }
    candidates = SortByUsefulness(std::move(candidates));
    candidates.resize(std::size_t(std::min(candidates.Count(), maxMaterials - materials.Count())));
    Add(candidates);
}

const char* BlacksmithUpgradeEquipmentScreen::WhatIsMissing() const {
    return materials.empty() ? "Select materials to use in upgrading" : nullptr;
}

// --- Drawing

// Returns the price of one try, in gold.
static std::int64_t PriceOf(const EquipmentItem& piece, int upgrade) {
    if (!GameInformation::TutorialDone()) return 0;  // the upgrade in the tutorial is free
    constexpr float pricePerGradeAndLevel = 4.729f;
    int level = piece.itemLevel, grade = int(piece.itemGrade);
    int growth = level * std::max(level, 10);  // what each upgrade adds to the price of the next one
    float base = float(level * grade) * pricePerGradeAndLevel + float(growth * (upgrade + 1)) * pricePerGradeAndLevel;
    return PriceWithSmithSkill(double(level >= 30 ? base * 2 : base));
}

static int ChancePercent(const EquipmentItem& piece, const EquipmentItem& material) {
    float plain = GameFormulas::EquipmentChanceUpgradePercentage(piece, material);
    return int(std::nearbyint(ChanceWithSmithSkill(Improving, plain) * 100));
}

// The highest possible price: each material is a try that costs gold even if it fails, and a success makes the next try
// dearer.
std::int64_t BlacksmithUpgradeEquipmentScreen::MaxTotalPriceFrom(int upgradeLevel, int firstMaterial) const {
    const EquipmentItem& piece = *Main().Piece();
    int tries = std::max(1, materials.Count());  // without materials, the panel shows the price of one try
    if (firstMaterial >= tries || upgradeLevel >= piece.itemMaxUpgradeLevel) return 0;
    bool isSure =
        materials.empty() || ChancePercent(piece, *Thing::Find(kind, materials[firstMaterial]).Piece()) >= 100;
    std::int64_t after = MaxTotalPriceFrom(upgradeLevel + 1, firstMaterial + 1);
    if (!isSure) after = std::max(after, MaxTotalPriceFrom(upgradeLevel, firstMaterial + 1));
    return PriceOf(piece, upgradeLevel) + after;
}

static Thing AfterNextUpgrade(const Thing& thing) {
    Thing next = thing.Copy();
    if (auto& weapon = next.weaponItemData) {
        weapon->attackMinValue = GameFormulas::WeaponUpgradeAttackMax(weapon->attackMinValue);
        weapon->attackMaxValue = GameFormulas::WeaponUpgradeAttackMax(weapon->attackMaxValue);
    } else
        next.armorItemData->defValue =
            GameFormulas::ArmorUpgradeDef(next.armorItemData->itemUpgradeLevel, next.armorItemData->defValue);
    next.Piece()->itemUpgradeLevel++;
    return next;
}

void BlacksmithUpgradeEquipmentScreen::Redraw() {
    SmithBench::Redraw();
    autoButton->interactable = oneTouchButton->interactable = bool(Main());
    bool isNext = Main() && materials.empty() && !Candidates().empty();
    autoButton->node->Get<Image>()->sprite = Sprites::Find("renewuiresource", isNext ? "button_orange" : "button_Blue");
}

void BlacksmithUpgradeEquipmentScreen::Draw(const Thing& main) {
    std::erase_if(materials, [&](int material) { return !Thing::Find(kind, material); });
    for (int i = 0; i < materialSlotList.Count(); i++) {
        Thing material = i < materials.Count() ? Thing::Find(kind, materials[i]) : Thing();
        materialSlotList[i]->Show(material);
        upgradePercentTextList[i]->text =
            material ? std::to_string(ChancePercent(*main.Piece(), *material.Piece())) + "%" : "";
    }
    itemNameLabel->text = Localization::LocalizeItemName(main.Name());
    ShowStrengthBeforeAndAfter(main, AfterNextUpgrade(main));
    beforeValueLabel->text =
        Localization::Localize(main.weaponItemData ? "ATK" : "ARMOR") + " " + beforeValueLabel->text;
    price = MaxTotalPriceFrom(main.Piece()->itemUpgradeLevel, 0);
    if (tutorialPanel)
        tutorialPanel->PointAt(GameInformation::IsItemUpgradeDone ? Ref<Node>()
                               : materials.empty()                ? autoButton->node
                                                                  : startButton->node);
}

// --- Carrying out the upgrade

static void SetStrengthFromAnswer(const Thing& thing, const JSONNode& data, const char* when, int attempt) {
    std::string key = std::string("disp_") + when;
    if (auto& weapon = thing.weaponItemData) {
        weapon->attackMinValue = data[key + "_atkmin"][attempt].AsDouble();
        weapon->attackMaxValue = data[key + "_atkmax"][attempt].AsDouble();
    } else
        thing.armorItemData->defValue = data[key + "_def"][attempt].AsDouble();
}

Task BlacksmithUpgradeEquipmentScreen::Begin() {
    Thing piece = Main().Copy();
    bool isFirst = !GameInformation::IsItemUpgradeDone;
    if (GameInformation::TutorialDone()) GameInformation::IsItemUpgradeDone = true;
    Answer answer = co_await ServerFunction::BlackSmith().ProcessStrengthen(kind, id, materials);
    if (!answer) co_return;
    co_await ShowAttemptResults(piece, answer.data, isFirst);
}

// The server has already taken the gold for all tries. This lets the player's displayed gold shrink only when each try
// is shown.
struct DelayedCosts {
    void ShowCostsUpToAttempt(int attempt, const JSONNode& gold) const {
        if (int tries = gold.Count(); attempt < tries)
            Hud::setUndisplayedGoldCosts(gold[attempt].AsLong() - gold[tries - 1].AsLong());
    }
    ~DelayedCosts() { Hud::setUndisplayedGoldCosts(0); }
};

enum AttemptState { NoGold, Made };  // what "disp_isOk" says of a try
static List<int> AttemptsInState(AttemptState state, const JSONNode& results) {
    List<int> attempts;
    for (int i = 0; i < results["disp_chance"].Count(); i++)
        if (results["disp_isOk"][i].AsInt() == state) attempts.Add(i);
    return attempts;
}

// Gives the piece the values that it has after this try.
Result BlacksmithUpgradeEquipmentScreen::ApplyAttempt(const Thing& piece, const JSONNode& results, int attempt) const {
    enum { Success, Failure };
    bool success = results["SuccOrFail"][attempt].AsInt() == Success;
    Thing before = piece.Copy();
    SetStrengthFromAnswer(before, results, "base", attempt);
    if (success) {
        SetStrengthFromAnswer(piece, results, "up", attempt);
        piece.Piece()->itemUpgradeLevel++;
    }
    List<std::string> next = ThingWork::PanelsForNextWork(piece);
    std::erase(next, ScreenName());  // this panel is still open below the result
    return {.success = success, .before = before, .after = piece.Copy(), .next = next};
}

// Shows the tries one after the other, with the values of the server's answer.
Task BlacksmithUpgradeEquipmentScreen::ShowAttemptResults(Thing piece, JSONNode results, bool isFirstUpgrade) {
    List<int> made = AttemptsInState(Made, results);
    DelayedCosts gold;
    for (int attempt : made) {
        gold.ShowCostsUpToAttempt(attempt, results["disp_curGold"]);
        Result shown = ApplyAttempt(piece, results, attempt);
        shown.moreResultsFollow = attempt != made.back();
        shown.pointsAtNextWork = isFirstUpgrade;
        co_await ShowResult("UpgradeSucessPanel", std::move(shown));
    }
    bool hasRunOutOfGold = !AttemptsInState(NoGold, results).empty();
    if (!hasRunOutOfGold) co_return;
    SoundManager::PlaySFX("Restrict");
    ServerFunction::Error::GoldErrorPopup();
}

void BlacksmithUpgradeEquipmentScreen::OnOneTouchButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (Thing main = Main(); main && !busy) OpenWith("OneTouchMaxUIPanel", main);
}
