// The costume smith: upgrading costumes, changing the bonuses of auras, combining several costumes into one.
#include "sandbox/core/Tables.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

using engine::JSONNode;
constexpr int badRequest = -10, highest = -28;

// Uses up one material of the stack that the request names, and returns its kind. Refuses if it is none of `kinds`.
static int UseCharm(ScriptCall& call, Deal& deal, std::initializer_list<int> kinds) {
    for (auto& stack : deal.own.materials)
        if (stack.id == call.Number("charmId") && std::find(kinds.begin(), kinds.end(), stack.kind) != kinds.end()) {
            int kind = stack.kind;
            deal.Use(kind, 1);
            return kind;
        }
    call.Refuse(-22);
}
static const CostumeKind& KindOf(ScriptCall& call, const OwnedCostume& costume) {
    if (auto* kind = Catalogue::Find(Catalogue::Costumes(), costume.kind)) return *kind;
    call.Refuse(badRequest);
}

SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/costumeUpgrade", "costumeUpgrade") {
    constexpr int ordinary = 885;
    constexpr int perfect = 1135;
    constexpr int dark = 1136;
    constexpr double darkChances[] = {1, 1, .9, .8, .5, .4, .3, .2, .1, .05};
    Deal deal(call);
    OwnedCostume& costume = deal.Costume("itemId");
    bool isDark = std::string(KindOf(call, costume).name).find("Dark") != std::string::npos;
    if (costume.upgrade >= CostumeKind::maxUpgrades) call.Refuse(highest);
    int stone = UseCharm(call, deal, {isDark ? dark : ordinary, perfect});
    double chance = isDark ? darkChances[costume.upgrade] : CostumeKind::upgradeChance;
    bool success = deal.Luck(stone == perfect ? 1 : chance);
    costume.upgrade = success ? costume.upgrade + 1 : std::max(0, costume.upgrade - 1);
    call.answer["sof"] = success ? 1 : 0;
    deal.SaveAndAnswer(CostumeBag | MaterialBag);
}

static Line DrawBonus(Deal& deal, int number) {
    using enum CostumeKind::Bonus;
    constexpr int types[] = {Attack, Health, Mana, CriticalDamage, Gold, Experience, FinalAttack, Defense};
    constexpr int tosses = int(std::size(types)) - 1;
    std::size_t which = 0;  // most often near the middle of `types`, seldom at its ends
    for (int toss = 0; toss < tosses; toss++)
        if (deal.Luck(.5)) which++;
    return {.number = number, .type = types[which], .value = deal.Luck(.3) ? .06 : .03};
}
static void TakeBackChange(ScriptCall& call, OwnedCostume& aura) {
    if (aura.linesBefore.empty()) call.Refuse(badRequest);
    aura.lines = aura.linesBefore;
    aura.linesBefore.clear();
}
// Gives the aura two new bonuses. With the better charm, the player can take that back.
static void ChangeBonuses(ScriptCall& call, Deal& deal, OwnedCostume& aura) {
    constexpr int betterCharm = 871, ordinaryCharm = 872;
    bool canBeTakenBack = UseCharm(call, deal, {betterCharm, ordinaryCharm}) == betterCharm;
    aura.linesBefore = canBeTakenBack ? Belongings::BonusLines(aura, 0) : std::vector<Line>();
    aura.lines.clear();
    for (int number : {1, 2}) aura.lines.push_back(DrawBonus(deal, number));
}

SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/costumeOptionChange", "costumeOptionChange") {
    Deal deal(call);
    OwnedCostume& aura = deal.Costume("itemId");
    if (std::string(KindOf(call, aura).place) != "AURAEFFECT") call.Refuse(badRequest);
    bool takesBackLastChange = call.Number("cancel");
    if (takesBackLastChange) {
        TakeBackChange(call, aura);
        return deal.SaveAndAnswer(CostumeBag);
    }
    ChangeBonuses(call, deal, aura);
    deal.SaveAndAnswer(CostumeBag | MaterialBag);
}

enum RecipeColumn { RecipeId, RecipeType, TotalCount, Inputs, Outputs };  // inputs and outputs begin with their kind
static JSONNode FindRecipe(ScriptCall& call, int id) {
    JSONNode recipes = ReadTopicTables("recipes")["combineInfo"];
    for (int i = 1; i < recipes.Count(); i++)
        if (recipes[i][RecipeId].AsInt() == id) return recipes[i];
    call.Refuse(badRequest);
}
static bool IsInputOf(const JSONNode& recipe, int kind) {
    for (int i = 0; i < recipe[Inputs].Count(); i++)
        if (recipe[Inputs][i][0].AsInt() == kind) return true;
    return false;
}

constexpr int feather = 1137;
// Uses up these costumes, also worn ones, and returns how many feathers are among them. Refuses a costume that the
// recipe does not take.
static int UseIngredients(ScriptCall& call, Deal& deal, const JSONNode& recipe, const std::vector<int>& ids) {
    constexpr bool alsoWorn = true;
    int feathers = 0;
    for (int id : ids) {
        int kind = deal.UseUp(deal.own.costumes, id, alsoWorn).kind;
        if (!IsInputOf(recipe, kind)) call.Refuse(badRequest);
        if (kind == feather) feathers++;
    }
    return feathers;
}
static const CostumeKind& ResultOf(ScriptCall& call, const JSONNode& recipe) {
    int id = recipe[Outputs][0][0].AsInt();
    if (auto* kind = Catalogue::Find(Catalogue::Costumes(), id)) return *kind;
    call.Refuse(badRequest);
}
// After combining, the game expects the bag of costumes one level deeper than in other answers.
static void NestCostumeBag(Json& answer) {
    Json& bag = answer["ArmorCostumeInventory"];
    Json inner = std::exchange(bag, Json());
    bag["ArmorCostumeInventory"] = std::move(inner);
}

// Makes one new costume of every two that the player gives.
SCRIPT("Generate_Items/Blacksmith/Generate_Equipment/costumeCombine", "costumeCombine") {
    constexpr int withFeathers = 1;  // the type of recipes that need a feather for each new costume
    Deal deal(call);
    std::vector<int> ids = deal.Numbers("items");
    if (ids.empty() || ids.size() % 2) call.Refuse(badRequest);
    int newCostumes = int(ids.size() / 2);
    JSONNode recipe = FindRecipe(call, call.Number("combineId"));
    int feathers = UseIngredients(call, deal, recipe, ids);
    bool needsFeathers = recipe[RecipeType].AsInt() == withFeathers;
    if (needsFeathers && feathers != newCostumes) call.Refuse(badRequest);
    const CostumeKind& made = ResultOf(call, recipe);
    deal.Give(made.id, newCostumes);
    Json row;
    row["equipmentName"] = made.name;
    row["count"] = newCostumes;
    call.answer["list"].Add(std::move(row));
    deal.SaveAndAnswer(CostumeBag);
    NestCostumeBag(call.answer);
}

}  // namespace sandbox
