#include "game/items/sources/RequirementNavScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/tables/Recipes.h"
#include "game/core/tables/Shop.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Shop.h"
#include "game/economy/merchant/MerchantGoods.h"
#include "game/items/crafting/ItemExtractionScreen.h"
#include "game/items/crafting/MaterialProcessingScreen.h"
#include "game/items/gems/GemCosts.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/UIScreenManager.h"

FIELDS(RequirementNavScreen, ActiveScreen, requirement, requirementNameLabel, requirementDescLabel, nowhere, Window,
       itemRequirementSlots)
CALLS(RequirementNavScreen, OnCloseButtonClick)
FIELDS(ItemRequirementSlot, Component, navigationLabel)
CALLS(ItemRequirementSlot, OnGoButtonClick)

static std::string Translated(std::string_view key) { return Localization::Localize(key); }

// --- The sources of a material, from the tables

static List<Source> ReadSources(const std::string& types, const std::string& stages, char between) {
    List<Source> sources;
    for (auto& word : Split(types, '.')) {
        int type = ToIntOr0(word);
        if (type == Source::Stage) {
            for (auto& stage : Split(stages, between))
                if (ToIntOr0(stage) > 0) sources.Add({type, ToIntOr0(stage)});
        } else if (type)
            sources.Add({type});
    }
    return sources;
}

struct MaterialInfo {
    List<Source> sources;
    std::string description;
};

static List<Source> ReadMaterialSources(const std::string& types, const std::string& stages) {
    List<Source> sources = ReadSources(types, stages, '.');
    for (auto& source : sources)  // from the bags means: out of old pieces in them
        if (source.type == Source::Inventory) source.type = Source::Dismantling;
    return sources;
}

// Both take the material's row in the tables.
static MaterialInfo FragmentInfo(int row) {
    auto& tables = InventoryDataHandler::Instance();
    return {.sources = ReadMaterialSources(tables.availableFragmentNavigationTypes[row],
                                           tables.availableFragmentStageDrops[row]),
            .description = Format("{0}\n{1}: {2} {3}", Translated("Turn 100 into a gem."), Translated("Bonus"),
                                  Translated(tables.availableGemstoneDesc[row]), Translated("UP."))};
}
static MaterialInfo EnhancementMaterialInfo(int row) {
    auto& tables = InventoryDataHandler::Instance();
    const std::string& material = tables.availableEnhancementMaterials[row];
    MaterialInfo info{.sources = ReadMaterialSources(tables.availableEnhancementNavigationTypes[row],
                                                     tables.availableEnhancementStageDrops[row]),
                      .description = tables.availableEnhancementMaterialDesc[row]};
    // Transcendental materials come only from the sources that are added below.
    if (material.find("Transcendental") != material.npos) info.sources.clear();
    if (ItemExtractionScreen::Makes(material)) info.sources.Add({Source::Extraction});
    return info;
}
static MaterialInfo FindInTables(const std::string& material) {
    auto& tables = InventoryDataHandler::Instance();
    int fragment = tables.availableGemStoneFragments.IndexOf(material);
    int enhancement = tables.availableEnhancementMaterials.IndexOf(material);
    if (fragment >= 0) return FragmentInfo(fragment);
    if (enhancement >= 0) return EnhancementMaterialInfo(enhancement);
    return {};
}

static void AddWorkshops(MaterialInfo& info, const std::string& material) {
    if (material.find("Evolution Stone") != material.npos) info.sources.Add({Source::Smelting});
    if (MaterialProcessingScreen::Makes(GemCosts::MaterialIdOf(material))) info.sources.Add({Source::Recipe});
}

static void AddMerchant(MaterialInfo& info, const std::string& material) {
    for (auto& good : MerchantGoods::goods[MerchantGoods::Materials]) {
        if (good.item.itemName != material) continue;
        info.sources.insert(info.sources.begin(), {Source::Merchant});  // listed first, because it costs little gold
        if (info.description.empty()) info.description = good.item.itemDescription;
    }
}

static void AddShops(MaterialInfo& info, const std::string& material) {
    if (GameDictionary::buyItemInfo.ProductOf(material)) info.sources.Add({Source::ItemMall});
    auto& ticketShop = GameDictionary::exchangeLimitedShopData;
    if (ticketShop && std::ranges::count(ticketShop->exchangeList, material, &CreateRaidEquipInfo::resultEquipName))
        info.sources.Add({Source::Tickets});
}

static MaterialInfo FindMaterial(const std::string& material) {
    MaterialInfo info = FindInTables(material);
    AddWorkshops(info, material);
    AddMerchant(info, material);
    AddShops(info, material);
    return info;
}

// --- The panel

void RequirementNavScreen::Fill(const List<Source>& sources) {
    for (int i = 0; i < itemRequirementSlots.Count(); i++) {
        itemRequirementSlots[i]->node->SetActive(i < sources.Count());
        if (i < sources.Count()) itemRequirementSlots[i]->Show(sources[i]);
    }
    nowhere->SetActive(sources.empty());
    constexpr float head = 276, row = 80;
    constexpr int mostRows = 4;  // more can be scrolled
    Window->SetSize({Window->Size().x, head + row * float(std::clamp(sources.Count(), 1, mostRows))});
}

void RequirementNavScreen::InitializeRequirementNavValues(const std::string& material) {
    constexpr int anyGender = 0, lowestGrade = 1;
    thing = material;
    MaterialInfo known = FindMaterial(material);
    requirement->SetItemImage(ItemSlot::Material, material, anyGender, lowestGrade);
    requirementNameLabel->text = Localization::LocalizeItemName(material);
    requirementDescLabel->text = Translated(known.description);
    Fill(known.sources);
    if (MerchantGoods::goods[MerchantGoods::Materials].empty()) StartTask(LoadMerchantData(material));
}
Task RequirementNavScreen::LoadMerchantData(std::string material) {
    if (co_await ServerFunction::Shop().InitializeMerchantTokenData() && thing == material)
        InitializeRequirementNavValues(material);
}

// Companions that come at random from combining two equal ones with one star less.
struct RandomCompanion {
    int stars;
    const char *combined, *description;
};
constexpr RandomCompanion randomCompanions[] = {
    {2, "One-Star Companion", "Can be randomly obtained by evolving any two of the same 1 Star companions."},
    {3, "Two-Star Companion", "Can be randomly obtained by evolving any two of the same 2 Star companions."}};

void RequirementNavScreen::InitializeCompanionRequirementNavValues(const std::string& companion, int stars,
                                                                   bool isGachaOnlyCompanion) {
    thing = companion;
    auto random = std::ranges::find(randomCompanions, stars, &RandomCompanion::stars);
    bool isRandom = random != std::end(randomCompanions);
    auto pet = Shared<PetItem>::New();
    pet->petName = companion;
    pet->petGrade = decltype(pet->petGrade)(stars);
    requirement->Show(Thing::Of(pet));
    requirementNameLabel->text = Translated(isRandom ? random->combined : companion);
    requirementDescLabel->text = Translated(isGachaOnlyCompanion ? "Companion can only be obtained via companion draw."
                                            : isRandom           ? random->description
                                                                 : "");
    auto isWanted = [&](const CompanionSource& one) {
        if (isRandom) return one.stars == stars - 1 && one.stages != "-1";
        return one.name == companion;
    };
    List<CompanionSource> known = companionSources ? companionSources() : List<CompanionSource>();
    List<Source> sources;
    for (auto& one : known) {
        if (!isWanted(one)) continue;
        for (auto& source : ReadSources(one.types, one.stages, ','))
            if (!sources.Contains(source)) sources.Add(source);
    }
    if (isRandom)  // the earliest stages first, then what is no stage
        std::stable_sort(sources.begin(), sources.end(),
                         [](auto& one, auto& other) { return one.stage && (!other.stage || one.stage < other.stage); });
    Fill(sources);
}

void RequirementNavScreen::OnCloseButtonClick() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->ForceHide(ScreenName());
}

static Ref<RequirementNavScreen> Open() {
    return UIScreenManager::Instance()->Show("RequirementNavPanel").As<RequirementNavScreen>();
}
void ShowMaterialSources(const std::string& material) {
    if (auto screen = Open()) screen->InitializeRequirementNavValues(material);
}
void ShowCompanionSources(const std::string& companion, int stars, bool isGachaOnlyCompanion) {
    if (auto screen = Open()) screen->InitializeCompanionRequirementNavValues(companion, stars, isGachaOnlyCompanion);
}

// --- Its rows

// Returns the map's name and the stage's number, such as "Forest 2-5" for the fifth stage of the second map.
static std::string StageLabel(int stage) {
    constexpr int stagesPerMap = GameManager::MAX_STAGE;
    int stagesBefore = stage - 1;
    int mapsBefore = stagesBefore / stagesPerMap, stagesBeforeOnMap = stagesBefore % stagesPerMap;
    std::string map = Translated(MapNames::GetMapNames(mapsBefore));
    return Format("{0} {1}-{2}", map, mapsBefore + 1, stagesBeforeOnMap + 1);
}

static constexpr const char* sourceNames[] = {  // in the order of `Source::Type`
    "",
    "",
    "Blacksmith",
    "Merchant",
    "Item Mall",
    "Companion",
    "Inventory",
    "Skills",
    "Arena",
    "Friends",
    "Material processing",
    "Create Evolution Stone",
    "Dismantling Weapon or Armor",
    "Item extraction",
    "Boss raid",
    "Legendary Ticket Redemption Shop"};

std::string Source::Label() const {
    if (type == Stage) return StageLabel(stage);
    return Translated(sourceNames[type]);
}

void ItemRequirementSlot::Show(const Source& from) {
    source = from;
    navigationLabel->text = source.Label();
}

void ItemRequirementSlot::OnGoButtonClick() {
    SoundManager::PlayButtonTapSFX();
    Source from = source;  // a copy, as `Go` closes this panel
    from.Go(node->GetInParents<RequirementNavScreen>()->Thing());
}
