// Leads the player to a place where a thing can be obtained.
#include "engine/template/Templates.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/tables/Shop.h"
#include "game/economy/offers/PackgeItemScreen.h"
#include "game/flow/hub/Landmarks.h"
#include "game/items/buying/Need.h"
#include "game/items/crafting/ItemExtractionScreen.h"
#include "game/items/crafting/MaterialProcessingScreen.h"
#include "game/items/gems/GemCosts.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

constexpr const char* results = "DropSystemPanel";  // shown after a stage

static void GoToRecipe(const std::string& material) {
    Manager().ForceHide("RequirementNavPanel");
    MaterialProcessingScreen::OpenFor(GemCosts::MaterialIdOf(material));
}
static void GoToSmelting() {
    Manager().ForceHide("RequirementNavPanel");
    Manager().Show("CraftingPanel");
}
static void GoToExtraction(const std::string& stone) {
    Manager().ForceHide("RequirementNavPanel");
    ItemExtractionScreen::OpenFor(stone);
}

static Task VisitPanel(std::string panel, std::string operation, std::string thing) {
    co_await PanelEntrances::Visit(panel);
    if (thing.empty())
        Manager().CallScreen(panel, operation);
    else
        Manager().CallScreen(panel, operation, {thing});
}

// --- From a stage's results

static void OpenShopAboveResults(Task visit) {
    Manager().ForceHide("RequirementNavPanel");
    CoroutineHandler::Instance()->RunCoroutine(std::move(visit));
}

static void ClosePanelsAboveResults() {
    Manager().ForceHide("RequirementNavPanel");
    List<Ref<ActiveScreen>> panels = Manager().GetActiveScreenList();  // the upper ones come first
    for (auto& panel : panels) {
        if (!panel) continue;
        if (panel->ScreenName() == results) return;
        Manager().ForceHide(panel->ScreenName());
    }
}

static void GoToStageFromResults(int stage) {
    if (!MayEnterStage(stage)) return;
    ClosePanelsAboveResults();
    Manager().Open<DropSystemScreen>(results)->GoToStage(stage - 1);
}

// Returns the function behind the results' button that leads to such a source; null if there is none.
static const char* ResultsButtonFor(int sourceType) {
    switch (sourceType) {
        case Source::Companions:
            return "OnClickCompanionInventory";
        case Source::Inventory:
        case Source::Dismantling:
            return "OnClickItemInventoryButton";
        case Source::Skills:
            return "OnClickSkillInventoryButton";
        default:
            return nullptr;
    }
}

static void SayOnlyInVillage() { DynamicErrorScreen::Say("It's only available in the lobby."); }

// Shops and extraction open above the results; the results' own buttons lead to the bags. Except for stages, all other
// sources can only be reached from the village.
static void GoFromResults(const Source& source, const std::string& thing) {
    if (source.type == Source::Merchant)
        return OpenShopAboveResults(VisitPanel("MerchantPanel", "OnMaterialsClick", ""));
    if (source.type == Source::ItemMall) return OpenShopAboveResults(VisitPanel("ItemMallPanel", "Find", thing));
    if (source.type == Source::Extraction) return GoToExtraction(thing);
    if (source.type == Source::Stage) return GoToStageFromResults(source.stage);
    const char* button = ResultsButtonFor(source.type);
    if (!button) return SayOnlyInVillage();
    ClosePanelsAboveResults();
    Manager().CallScreen(results, button);
}

// --- From the village or the mine

// Returns the function behind the village's button that leads to such a source; null if there is none.
static const char* VillageButtonFor(int sourceType) {
    switch (sourceType) {
        case Source::Companions:
            return "OnCompanionButtonClick";
        case Source::Inventory:
        case Source::Dismantling:
            return "OnInventoryClick";
        case Source::Skills:
            return "OnSkillsButtonClick";
        case Source::Arena:
            return "OnArenaButtonClick";
        case Source::Friends:
            return "OnFriendButtonClick";
        default:
            return nullptr;
    }
}

static void OpenShopOrSmith(int sourceType, const std::string& thing) {
    if (sourceType == Source::Blacksmith) PanelEntrances::Press("BlacksmithPanel");
    if (sourceType == Source::Merchant)
        PanelEntrances::Press("MerchantPanel", [] { Manager().CallScreen("MerchantPanel", "OnMaterialsClick"); });
    if (sourceType == Source::ItemMall)
        PanelEntrances::Press("ItemMallPanel", [thing] { Manager().CallScreen("ItemMallPanel", "Find", {thing}); });
    if (sourceType == Source::Tickets)
        PanelEntrances::Press("PackgeItemPanel", [] {
            Manager().CallScreen("PackgeItemPanel", "Init", {PackgeItemScreen::LegendTicket});
        });
}

void Source::Go(const std::string& thing) const {
    if (type == Recipe) return GoToRecipe(thing);
    if (type == Smelting) return GoToSmelting();
    if (Manager().IsVisible(results)) return GoFromResults(*this, thing);

    const char* button = VillageButtonFor(type);
    bool isInVillage = Manager().IsVisible("LobbyHUDPanel"), isInMine = Manager().IsVisible("MinePanel");
    bool canGo = isInVillage || (isInMine && !button);
    if (!canGo) return SayOnlyInVillage();

    if (type == Stage) return void(GoTo(Landmark::WorldMap, stage));
    if (type == Raids) return void(GoTo(Landmark::Raids));
    if (type == Extraction) return GoToExtraction(thing);
    Manager().AllBack();
    if (button)
        Manager().CallScreen("LobbyHUDPanel", button);
    else
        OpenShopOrSmith(type, thing);
}
