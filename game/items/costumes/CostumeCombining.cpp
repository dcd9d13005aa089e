// Combining auras, followers and a few costumes: several of them become a better one.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Recipes.h"
#include "game/core/text/Localization.h"
#include "game/items/buying/Need.h"
#include "game/items/costumes/CostumeBench.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/Selling.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/results/Result.h"
#include "game/items/slots/SmithSlots.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CostumeCombining, CostumeBench, otherText)
FIELDS(BlacksmithAuraCombinedScreen, CostumeCombining)
FIELDS(BlackSmithCostumeCombineScreen, CostumeCombining)
FIELDS(BlacksmithFollowerCombinedScreen, CostumeCombining, totalCountText, gradeDropdown)
CALLS(BlacksmithFollowerCombinedScreen, OnAutoSelectButtonClick)

using Type = CostumeCombineData::CostumeType;
constexpr const char* cannot = "This item cannot be Combined in general.";

static const CostumeCombineData* FindRecipe(Type type, int equipmentId) {
    for (auto& recipe : GameDictionary::costumeCombineDatas.GetOrAdd(type))
        if (recipe.possibleInputIdList.Contains(equipmentId)) return &recipe;
    return nullptr;
}

static Thing NewestCostume(const std::string& name) {  // the one that was just made; older ones may have upgrades
    Thing newest;
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Costume)) {
        // Clothes that are cut for men or women have "_M" or "_F" behind their name in the bag.
        const bool isMeant = thing.Name() == name || thing.Name().starts_with(name + "_");
        if (isMeant && thing.Id() > newest.Id()) newest = thing;
    }
    return newest;
}

std::string CostumeCombining::Lacks() const {
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Costume))
        if (!chosen.Contains(thing.Id()) && !WhyRefused(*thing.armorItemData)) return "Select Item to Upgrade";
    return CostumeBench::Lacks();  // no other costume fits
}

static Request CombineRequest(const List<Thing>& pieces, int recipe) {
    std::string ids;
    for (auto& piece : pieces) ids += (ids.empty() ? "" : ",") + std::to_string(piece.Id());
    return {.script = "Generate_Items/Blacksmith/Generate_Equipment/costumeCombine",
            .root = "costumeCombine",
            .form = {{"items", ids}, {"combineId", std::to_string(recipe)}},
            .bags = renewInventory::Costumes};
}

Task CostumeCombining::ShowMadeCostume(const std::string& name, int count, bool isLast) {
    Thing costume = NewestCostume(name);
    std::string text = costume ? Bonuses(*costume.armorItemData) : "";
    if (count > 1) text = "x " + std::to_string(count) + "\n" + text;
    return ShowResult("CostumeResultPanel", {.after = costume,
                                             .afterText = text,
                                             .moreResultsFollow = !isLast,
                                             .workSound = AudioNames::UPGRADE_AND_GIVINGOPTION});
}

Task CostumeCombining::CarryOutWork(List<Thing> pieces) {
    if (GameInformation::Tutorialing) co_return;  // the tutorial only shows this panel
    int setSize = MinCount(), wholeSets = pieces.Count() / setSize;
    pieces.resize(std::size_t(wholeSets * setSize));  // what is left over is not used up
    if (!co_await Selling::ConfirmImprovementLoss(pieces)) co_return;

    Answer answer = co_await Ask(CombineRequest(pieces, Recipe(*pieces[0].armorItemData)));
    // The answer can name a product to advertise, also if nothing was made.
    auto advertise = [product = answer.data["popupItemName"].AsText()] { OfferProduct("FollowerPopUp", product); };
    if (!answer) co_return advertise();
    // The answer doesn't tell how strong the character is without a costume that it wore.
    const bool wasWorn = std::ranges::any_of(pieces, &Thing::IsWorn);
    if (wasWorn) CoroutineHandler::Instance()->RunCoroutine(GameStatsInfo::UpdateStatsInfoToPHP());

    JSONNode madeCostumes = answer.data["list"];
    for (int i = 0; i < madeCostumes.Count(); i++) {
        bool isLast = i + 1 == madeCostumes.Count();
        co_await ShowMadeCostume(madeCostumes[i]["equipmentName"].AsText(), madeCostumes[i]["count"].AsInt(), isLast);
    }
    if (auto result = UIScreenManager::Instance()->Open<ResultScreen>("CostumeResultPanel"))
        result->closeAction = advertise;  // not before the player has seen the last result
}

void CostumeCombining::ShowRecipe(const List<Thing>& pieces, Type type) {
    otherText->text = pieces.Count() > 1 ? Bonuses(*pieces[1].armorItemData) : "";
    if (pieces.empty()) return;
    nowText->text = Bonuses(*pieces[0].armorItemData);
    auto* recipe = FindRecipe(type, pieces[0].armorItemData->equipmentId);
    if (!recipe || recipe->outputList.empty()) return;
    auto& combinedCostume = recipe->outputList[0];
    nextText->text = Localization::LocalizeItemName(combinedCostume.name) + "\n" + Bonuses(combinedCostume);
    constexpr int lowestGrade = 1;
    madeSlot->SetActive(true);
    madeSlot->SetItemImage(ItemSlot::Costume, combinedCostume.name, GameInformation::CharacterPlayer, lowestGrade);
}

// Asks before it takes a costume that is worn.
bool CostumeCombining::Take(const Thing& thing) {
    bool addsWornCostume = thing.Kind() == ItemSlot::Costume && thing.IsWorn() && !chosen.Contains(thing.Id()) &&
                           !WhyRefused(*thing.armorItemData);
    if (!addsWornCostume) return CostumeBench::Take(thing);
    constexpr const char *says = "This item is being equipped", *asks = "Would you like to use it as a material?";
    auto take = [bench = Ref(this), id = thing.Id()] {
        if (Thing still = Thing::Find(ItemSlot::Costume, id); bench && still) bench->CostumeBench::Take(still);
    };
    if (auto question = DynamicYesNoConfirmationScreen::Ask(says, take)) question->InitializeMessage(says, asks);
    return true;
}

// --- Auras: two of one grade

const char* BlacksmithAuraCombinedScreen::WhyCannotCombine(const ArmorItem& costume) {
    bool fits =
        costume.itemType == ArmorItem::ItemType::AURAEFFECT && costume.isCostumeUpgrade && costume.isCostumMaxGrade;
    return fits ? nullptr : cannot;
}
const char* BlacksmithAuraCombinedScreen::WhyRefused(const ArmorItem& costume) const {
    for (auto& other : Chosen())
        if (other.armorItemData->itemGrade != costume.itemGrade) return cannot;
    return WhyCannotCombine(costume);
}
int BlacksmithAuraCombinedScreen::Recipe(const ArmorItem& first) const {
    auto* recipe = FindRecipe(Type::Aura, first.equipmentId);
    return recipe ? recipe->combineId : -1;
}
void BlacksmithAuraCombinedScreen::Draw(const List<Thing>& pieces) {
    if (pieces.Count() > 0) nowText->text = Bonuses(*pieces[0].armorItemData);
    if (pieces.Count() > 1) nextText->text = Bonuses(*pieces[1].armorItemData);
}

// --- Costumes, each with a dark feather

constexpr int feather = 1137;
constexpr const char* featherName = "Dark angel feather";
static Thing FindUnwornFeather() {  // a worn one is never used up
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Costume))
        if (thing.armorItemData->equipmentId == feather && !thing.IsWorn()) return thing;
    return {};
}

// Returns the number of the recipe that turns this costume and a feather into another one; 0 if there is none. Servers
// know these recipes, but need not send them.
static int FeatherRecipe(const ArmorItem& costume) {
    constexpr std::pair<int, int> recipes[] = {{875, 8}, {876, 9}, {933, 10}, {934, 10}};
    for (auto [equipmentId, recipe] : recipes)
        if (equipmentId == costume.equipmentId) return recipe;
    return 0;
}
const char* BlackSmithCostumeCombineScreen::WhyCannotCombine(const ArmorItem& costume) {
    return FeatherRecipe(costume) ? nullptr : "This costume can't combine";
}
// Without a feather no costume can be combined.
int BlackSmithCostumeCombineScreen::MinCount() const { return FindUnwornFeather() ? 1 : INT_MAX; }
int BlackSmithCostumeCombineScreen::Recipe(const ArmorItem& first) const { return FeatherRecipe(first); }
void BlackSmithCostumeCombineScreen::OnFirstFrame() {
    CostumeBench::OnFirstFrame();
    chosenSlots[1]->SetClickEvent([this] {
        if (!busy && !FindUnwornFeather()) ShowMaterialSources(featherName);
    });
}
void BlackSmithCostumeCombineScreen::Draw(const List<Thing>& pieces) {
    auto feathers = Shared<ArmorItem>::New();
    feathers->itemName = featherName;
    feathers->isCostume = true;
    chosenSlots[1]->Show(Thing::Of(feathers));
    chosenSlots[1]->SetItemImageAlpha(FindUnwornFeather() ? 1 : .2f);
    ShowRecipe(pieces, Type::Clothes);
    const bool lacksResult = !pieces.empty() && nextText->text.empty();
    if (lacksResult) nextText->text = Localization::Localize("ATK") + " x1500%";  // all of them give this
}
Task BlackSmithCostumeCombineScreen::CarryOutWork(List<Thing> pieces) {
    pieces.Add(FindUnwornFeather());
    co_await CostumeCombining::CarryOutWork(pieces);
}

// --- Followers: as many pairs at once as the player has chosen

void BlacksmithFollowerCombinedScreen::OnFirstFrame() {
    CostumeBench::OnFirstFrame();
    for (int grade = 1; grade <= 5; grade++)
        gradeDropdown->options.Add(std::to_string(grade) + Localization::Localize("grade_star"));
}
const char* BlacksmithFollowerCombinedScreen::WhyCannotCombine(const ArmorItem& costume) {
    bool fits = costume.itemType == ArmorItem::ItemType::FOLLOWER && FindRecipe(Type::Follower, costume.equipmentId);
    return fits ? nullptr : cannot;
}
const char* BlacksmithFollowerCombinedScreen::WhyRefused(const ArmorItem& costume) const {
    List<Thing> others = Chosen();
    bool isOther = !others.empty() && Recipe(costume) != Recipe(*others[0].armorItemData);
    return isOther ? cannot : WhyCannotCombine(costume);
}
int BlacksmithFollowerCombinedScreen::Recipe(const ArmorItem& first) const {
    auto* recipe = FindRecipe(Type::Follower, first.equipmentId);
    return recipe ? recipe->combineId : -1;
}
void BlacksmithFollowerCombinedScreen::Draw(const List<Thing>& pieces) {
    totalCountText->text = "x " + std::to_string(pieces.Count() / 2);
    ShowRecipe(pieces, Type::Follower);
}
void BlacksmithFollowerCombinedScreen::OnAutoSelectButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    chosen.clear();
    List<Thing> fitting;
    for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Costume))
        if (thing.armorItemData->itemType == ArmorItem::ItemType::FOLLOWER && !thing.IsWorn() &&
            int(thing.armorItemData->itemGrade) == gradeDropdown->value + 1)
            fitting.Add(thing);
    // They are combined in pairs. A single one stays, so that the panel says what is missing.
    if (fitting.Count() > 2 && fitting.Count() % 2) fitting.pop_back();
    const char* why = "There are no items available to register.";
    for (auto& thing : fitting)
        if (const char* refusal = WhyRefused(*thing.armorItemData))
            why = refusal;
        else
            chosen.Add(thing.Id());
    if (chosen.empty()) DynamicErrorScreen::Say(why);
    UIScreenManager::Redraw();
}
