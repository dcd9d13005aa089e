#include "game/items/accessories/AccessoryUpgrade.h"

#include "engine/data/Format.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Accessories.h"
#include "game/items/accessories/MaterialCards.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/ReadOnlyValue.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;

FIELDS(AccessoryUpgrade, GreatWork, normalPart, ultimatePart, shieldMark, EnrollmentButton, materialSlots, expBar,
       expText, charmSlots, charmMarks, shieldSlot)
CALLS(AccessoryUpgrade, OnEnrollmentButtonClick, ChooseCharm, OnUpgradeShieldItemClick)

namespace {
struct Charm {
    int kind;
    const char* name;
    bool costsGold, alwaysSucceeds;
};
}  // namespace
constexpr Charm charms[] = {{563, "ReinforeCharm", true, false},
                            {823, "Gold_ReinforeCharm", false, false},
                            {886, "Perfect_ReinforeCharm", false, true}};
constexpr int experience[] = {1, 500, 3000, 10000};  // needed for one level, by grade
constexpr int minBreakableUpgradeLevel = 5, pricePerMaterial = 10000;
constexpr int maxMaterials = 10;
constexpr const char* maxLevelMessage = "Upgrade is already at its highest.";
constexpr const char* maxUltimateLevelMessage = "The enhancement is MAX and cannot be made any further.";

const char* AccessoryUpgrade::WhyCannotUpgrade(const AccessoryItem& accessory) {
    if (accessory.ItemUpgradeLevel < accessory.itemMaxUpgradeLevel) return nullptr;
    return accessory.Grade > Grade::Unique ? maxUltimateLevelMessage : maxLevelMessage;
}

bool* AccessoryUpgrade::Guide() const {
    return IsUltimate(Main()) ? &GameInformation::IsItemAccUltimateUpgradeDone : &GameInformation::IsItemAccUpgradeDone;
}

// --- Materials

bool AccessoryUpgrade::CanBeUsedUp(const Thing& thing) const { return !thing.IsWorn() && !(thing == Main()); }

static int MaterialExperienceByGrade(AccessoryItem::AccessoryGrade grade) {
    if (auto* given = GameDictionary::accExpList.Find(grade)) return *given;
    int place = int(grade) - 1;
    return place >= 0 && place < int(std::size(ReadOnlyValue::AccessoryEXP)) ? ReadOnlyValue::AccessoryEXP[place] : 0;
}
int AccessoryUpgrade::Experience(const AccessoryItem& main) const {
    int sum = main.ItemUpgradeExp;
    for (int other : materials)
        if (Thing thing = Thing::Find(kind, other)) sum += MaterialExperienceByGrade(thing.accessoryData->Grade);
    return sum;
}
bool AccessoryUpgrade::NeedsNoMoreMaterials() const {
    Thing main = Main();
    if (!main || IsUltimate(main)) return true;
    const AccessoryItem& accessory = *main.accessoryData;
    return accessory.ItemUpgradeLevel + Experience(accessory) / experience[int(accessory.Grade)] >=
           accessory.itemMaxUpgradeLevel;
}
float AccessoryUpgrade::Progress() const {
    if (NeedsNoMoreMaterials()) return 1;
    const AccessoryItem& main = *Main().accessoryData;
    int experiencePerLevel = experience[int(main.Grade)];
    return float(Experience(main) % experiencePerLevel) / float(experiencePerLevel);
}

bool AccessoryUpgrade::Take(const Thing& thing) {
    if (thing.materialItemData) return TakeCharmOrShield(thing.materialItemData->material_EquipmentID);
    if (!AcceptsKind(thing)) return false;
    Thing main = Main();
    // An ultimate upgrade uses up no accessories, so the thing can only replace the chosen one.
    bool choosesMain = !main || IsUltimate(main) || thing == main;
    if (choosesMain) {
        materials.clear();
        return AccessoryWork::Take(thing);
    }
    ToggleMaterial(thing);
    return true;
}

bool AccessoryUpgrade::TakeCharmOrShield(int material) {
    for (int i = 0; i < int(std::size(charms)); i++)
        if (charms[i].kind == material) {
            ChooseCharm(i);
            return true;
        }
    if (material != shield) return false;
    OnUpgradeShieldItemClick();
    return true;
}

void AccessoryUpgrade::ToggleMaterial(const Thing& thing) {
    const AccessoryItem& other = *thing.accessoryData;
    if (materials.Contains(thing.Id())) {
        std::erase(materials, thing.Id());
        UIScreenManager::Redraw();
    } else if (thing.IsWorn())
        DynamicErrorScreen::Say("Mounted equipment cannot be used as a material.");
    else if (NeedsNoMoreMaterials())
        DynamicErrorScreen::Say(maxLevelMessage);
    else if (other.Grade >= Grade::Unique || other.ItemUpgradeLevel) {
        Question::Ask(other.Grade >= Grade::Unique
                          ? "This item is above the Unique. Do you want to include in the material?"
                          : "Enhanced ornaments. Would you like to use it as a material?",
                      [bench = Ref(this), thing] {
                          if (bench) bench->AddMaterial(thing);
                      });
    } else
        AddMaterial(thing);
}

void AccessoryUpgrade::AddMaterial(const Thing& thing) {
    if (materials.Count() < maxMaterials && !NeedsNoMoreMaterials() && CanBeUsedUp(thing) &&
        !materials.Contains(thing.Id()))
        materials.Add(thing.Id());
    UIScreenManager::Redraw();
}

// Leaves out the best accessory for each place where the character wears one.
List<Thing> AccessoryUpgrade::SpareAccessories() const {
    List<Thing> all = All();
    std::ranges::stable_sort(all, std::greater(), [](const Thing& thing) {
        const AccessoryItem& one = *thing.accessoryData;
        return std::tuple(one.Grade, one.ItemUpgradeLevel, thing.IsWorn());
    });
    for (auto& place : equipmentPlaces)
        if (auto best = std::ranges::find_if(all, [&](auto& thing) { return place.Fits(thing); }); best != all.end())
            all.erase(best);
    std::erase_if(all, [this](auto& thing) { return !CanBeUsedUp(thing); });
    return all;
}

// Returns those up to the grade Unique, the lowest grades first. Better ones are only used up if the player taps them.
static List<Thing> UpToUnique(const List<Thing>& accessories) {
    using enum AccessoryItem::AccessoryGrade;
    List<Thing> sorted;
    for (auto grade : {Normal, Rare, Unique})
        for (auto& thing : accessories)
            if (thing.accessoryData->Grade == grade) sorted.Add(thing);
    return sorted;
}
static List<Thing> WithoutUpgrades(List<Thing> accessories) {
    std::erase_if(accessories, [](auto& thing) { return thing.accessoryData->ItemUpgradeLevel; });
    return accessories;
}
static List<Thing> BelowUnique(List<Thing> accessories) {
    constexpr auto unique = AccessoryItem::AccessoryGrade::Unique;
    std::erase_if(accessories, [](auto& thing) { return thing.accessoryData->Grade >= unique; });
    return accessories;
}

void AccessoryUpgrade::OnEnrollmentButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!Main()) return void(DynamicErrorScreen::Say(TextWithoutThing()));
    if (NeedsNoMoreMaterials()) return;

    List<Thing> candidates = UpToUnique(SpareAccessories());
    List<Thing> plain = WithoutUpgrades(candidates), cheap = BelowUnique(plain);
    if (!cheap.empty())
        for (auto& thing : cheap) AddMaterial(thing);
    else if (!plain.empty())
        OfferBetterMaterials(candidates);
    else
        SayWhyNoneIsChosen();
}

void AccessoryUpgrade::SayWhyNoneIsChosen() const {
    List<Thing> all = All();
    auto usable = std::ranges::count_if(all, [this](auto& thing) { return CanBeUsedUp(thing); });
    bool areBestOnesKept = usable > SpareAccessories().Count();
    DynamicErrorScreen::Say(areBestOnesKept ? "You have better gear in your bag. Put it on first."
                                            : "There are no items available to register.");
}

void AccessoryUpgrade::OfferBetterMaterials(List<Thing> candidates) {
    auto question = Question::Ask("It is a high grade or enhanced ornament.", [bench = Ref(this), candidates] {
        for (auto& thing : candidates)
            if (bench) bench->AddMaterial(thing);
    });
    if (question)
        question->InitializeMessage("It is a high grade or enhanced ornament.",
                                    "Would you like to use it as a material?");
}

void AccessoryUpgrade::OnMainClick() {
    if (busy) return;
    materials.clear();
    AccessoryWork::OnMainClick();
}

BagItemMark AccessoryUpgrade::BagItemMarkFor(const Thing& thing) const {
    return thing.accessoryData && materials.Contains(thing.Id()) ? BagItemMark::Checked
                                                                 : AccessoryWork::BagItemMarkFor(thing);
}
int AccessoryUpgrade::Tabs() const {
    return renewInventory::Accessories | (IsUltimate(Main()) ? renewInventory::Materials : 0);
}

List<ItemViewer::Block> AccessoryUpgrade::Blocks() const {
    Thing main = Main();
    if (!main || IsUltimate(main)) return AccessoryWork::Blocks();
    auto isBefore = [](const Thing& one, const Thing& other) {
        return one.accessoryData->Grade < other.accessoryData->Grade;
    };
    return {{"Select materials", All(), [this](const Thing& thing) { return CanBeUsedUp(thing); }, isBefore}};
}

// --- Charms and the shield

void AccessoryUpgrade::ChooseCharm(int index) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    charm = std::clamp(index, 0, int(std::size(charms)) - 1);
    UIScreenManager::Redraw();
}

void AccessoryUpgrade::OnUpgradeShieldItemClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    Thing main = Main();
    if (hasShield || !main) {
        hasShield = false;
        UIScreenManager::Redraw();
    } else if (main.accessoryData->ItemUpgradeLevel >= minBreakableUpgradeLevel)
        SetShield();
    else
        Question::Ask("If the Upgrade value is less than +5, the shield has no effect. Do you want to use it?",
                      [bench = Ref(this)] {
                          if (bench) bench->SetShield();
                      });
}
void AccessoryUpgrade::SetShield() {
    hasShield = InventoryDataHandler::Instance().OwnedMaterialCount(shield) > 0;
    if (!hasShield)
        OfferMissingMaterials({{shield, 1}}, [bench = Ref(this)] {
            if (bench && bench->Main() && InventoryDataHandler::Instance().OwnedMaterialCount(shield))
                bench->SetShield();
        });
    UIScreenManager::Redraw();
}

// --- Preview and drawing

static DictionaryAccUltimateInfo UpgradeStepOf(const AccessoryItem& one) {
    if (auto* steps = GameDictionary::accUltimateInfoList.Find(one.Grade); steps && steps->Count())
        return (*steps)[std::min(one.ItemUpgradeLevel, steps->Count() - 1)];
    int step = std::min(one.ItemUpgradeLevel, int(std::size(ReadOnlyValue::AccessoryStat)) - 1);
    return {ReadOnlyValue::AccessoryPercentage[step], ReadOnlyValue::AccessoryStat[step],
            ReadOnlyValue::AccessoryGold[step]};
}

GreatWork::WorkPreview AccessoryUpgrade::PreviewWork(const Thing& main) const {
    if (const char* why = WhyCannotUpgrade(*main.accessoryData)) return {.lacks = why};
    return IsUltimate(main) ? PreviewUltimateUpgrade(main) : PreviewUsualUpgrade(main);
}

GreatWork::WorkPreview AccessoryUpgrade::PreviewUsualUpgrade(const Thing& main) const {
    const AccessoryItem& now = *main.accessoryData;
    WorkPreview plan{.result = main.Copy(), .gold = PriceWithSmithSkill(pricePerMaterial * materials.Count())};
    AccessoryItem& upgraded = *plan.result.accessoryData;
    int gainedLevels = Experience(now) / experience[int(now.Grade)];
    upgraded.ItemUpgradeLevel = std::min(now.ItemUpgradeLevel + gainedLevels, now.itemMaxUpgradeLevel);
    upgraded.MainOption.Value += upgraded.ItemUpgradeLevel - now.ItemUpgradeLevel;
    if (materials.empty()) plan.lacks = "I don't have any ingredients.";
    return plan;
}

GreatWork::WorkPreview AccessoryUpgrade::PreviewUltimateUpgrade(const Thing& main) const {
    DictionaryAccUltimateInfo step = UpgradeStepOf(*main.accessoryData);
    const Charm& used = charms[charm];
    WorkPreview plan{.result = main.Copy(),
                     .needs = {{used.kind, used.name, 1}},
                     .percent = used.alwaysSucceeds ? 100 : double(step.percent),
                     .gold = used.costsGold ? PriceWithSmithSkill(step.price) : 0};
    AccessoryItem& upgraded = *plan.result.accessoryData;
    upgraded.ItemUpgradeLevel++;
    upgraded.MainOption.Value += double(step.stat);
    if (!InventoryDataHandler::Instance().OwnedMaterialCount(used.kind)) plan.lacks = "Not enough material";
    return plan;
}

Ref<Node> AccessoryUpgrade::Help() const {
    if (IsUltimate(Main())) return AccessoryWork::Help();
    bool hasMaterials = std::ranges::any_of(SpareAccessories(),
                                            [](auto& thing) { return thing.accessoryData->Grade <= Grade::Unique; });
    return hasMaterials ? EnrollmentButton : Ref<Node>();
}

void AccessoryUpgrade::Redraw() {
    Thing main = Main();
    // What the player no longer owns is no longer chosen.
    std::erase_if(materials, [&](int other) { return !main || !Thing::Find(kind, other); });
    hasShield = hasShield && InventoryDataHandler::Instance().OwnedMaterialCount(shield);
    GreatWork::Redraw();
    bool isUltimate = IsUltimate(main);
    normalPart->SetActive(!isUltimate);
    ultimatePart->SetActive(isUltimate);
    constexpr float middle = -306, besideEnrollment = -204;
    Node& start = *startButton->node;
    start.SetAnchoredPosition({isUltimate ? middle : besideEnrollment, start.AnchoredPosition().y});
    expBar->fillAmount = main ? Progress() : 0;
    expText->text = main ? Format("{0:0}%", 100 * Progress()) : "";
    DrawMaterials();
    DrawCharmsAndShield();
}

void AccessoryUpgrade::DrawMaterials() {
    for (int i = 0; i < materialSlots.Count(); i++) {
        Thing other = i < materials.Count() ? Thing::Find(kind, materials[i]) : Thing();
        materialSlots[i]->Show(other);
        materialSlots[i]->SetClickEvent([this, other] {
            if (busy || !other) return;
            SoundManager::PlayButtonTapSFX();
            Take(other);  // it was chosen, so this lets go of it
        });
    }
}

void AccessoryUpgrade::DrawCharmsAndShield() {
    for (int i = 0; i < charmSlots.Count(); i++) {
        charmSlots[i]->Need(charms[i].kind, charms[i].name, 1);
        charmSlots[i]->SetClickEvent([this, i] { ChooseCharm(i); });
        charmMarks[i]->SetActive(i == charm);
    }
    shieldSlot->Need(shield, "Shield", 1);
    shieldSlot->SetClickEvent([this] { OnUpgradeShieldItemClick(); });
    shieldMark->SetActive(hasShield);
}

// --- Carrying out the upgrade

void AccessoryUpgrade::Begin() {
    bool isUltimate = IsUltimate(Main()), isProtected = hasShield || charms[charm].alwaysSucceeds;
    bool canBreak = isUltimate && !isProtected && Main().accessoryData->ItemUpgradeLevel >= minBreakableUpgradeLevel;
    bool usesUpImproved = !isUltimate && std::ranges::any_of(materials, [this](int other) {
        return Thing::Find(kind, other).accessoryData->ItemUpgradeLevel > 0;
    });
    auto start = [bench = Ref(this)] {
        if (bench) bench->StartUpgrade();
    };
    if (canBreak) {
        const char* says = "In the current hardening phase, jewelry can be destroyed if shield is not used.";
        if (auto question = Question::Ask(says, start))
            question->InitializeMessage(says, "Do you want to proceed with ultimate reinforcement?");
    } else if (usesUpImproved)
        Question::Ask("Enhanced accessory are used as materials. Do you want to continue?", start);
    else
        StartUpgrade();
}
void AccessoryUpgrade::StartUpgrade() {
    if (!busy && Main() && PreviewWork(Main()).lacks.empty()) AccessoryWork::Begin();
}

constexpr int failed = -33, destroyed = -34;  // the server's codes

Request AccessoryUpgrade::UltimateRequest(const Thing& main) const {
    return {.script = "Generate_Items/Blacksmith/MakingAccessories/renew_GetAccessoryEventualityReinforce",
            .root = "AccessoryEventualityReinforce",
            .form = {{"targetId", std::to_string(id)},
                     {"charmId", std::to_string(StackOf(charms[charm].kind))},
                     {"shield", hasShield ? "1" : "0"}},
            .bags = BagsAffectedBy(main),
            .failedAttemptCodes = {failed, destroyed}};
}

Request AccessoryUpgrade::UsualRequest(const Thing& main) const {
    FormFields form{{"targetid", std::to_string(id)}};
    for (int i = 0; i < maxMaterials; i++)
        form.emplace_back("tid" + std::to_string(i + 1), i < materials.Count() ? std::to_string(materials[i]) : "");
    return {.script = "Generate_Items/Blacksmith/MakingAccessories/renew_GetAccessoryReinforce",
            .root = "AccessoryReinforce",
            .form = std::move(form),
            .bags = BagsAffectedBy(main)};
}

static void SayHowItFailed(int code) {
    GameInformation::IsItemAccUltimateUpgradeDone = true;
    DynamicErrorScreen::Say(code == failed ? "Ultimate upgrade failed."
                                           : "Item was destroyed because reinforcement failed.");
}

Task AccessoryUpgrade::ShowUpgraded(const Thing& before, bool isFirstTime) {
    return FinishAccessoryWork("AccUpgradeSucessPanel", {.before = before,
                                                         .after = Thing::Find(before.Kind(), before.Id()),
                                                         .pointsAtNextWork = isFirstTime,
                                                         .skipsLightAnimation = true,
                                                         .progress = Progress()});
}

Task AccessoryUpgrade::CarryOutWork(Thing main) {
    Thing before = main.Copy();
    bool isUltimate = IsUltimate(main);
    bool isFirst = !GameInformation::IsItemAccUpgradeDone && !GameInformation::IsItemAccUltimateUpgradeDone;
    Request request = isUltimate ? UltimateRequest(main) : UsualRequest(main);

    // An upgrade with a charm plays its lights before the answer, the other one after it.
    if (isUltimate) co_await AccessoryNormalUpgradeAnimation::Get()->PlayCharmAnimation();
    Answer answer = co_await Ask(std::move(request));
    if (answer && !isUltimate) co_await AccessoryNormalUpgradeAnimation::Get()->AnimationUpdate(materials.Count());

    materials.clear();
    bool hasFailed = answer.code == failed || answer.code == destroyed;
    if (hasFailed) SayHowItFailed(answer.code);
    if (answer) co_await ShowUpgraded(before, isFirst);
}
