// Leads the player to a place where a thing can be obtained.
#include "engine/template/Templates.h"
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

static void GoToRecipe(const std::string& material) {
    Manager().ForceHide("RequirementNavPanel");
    MaterialProcessingScreen::OpenFor(GemCosts::MaterialIdOf(material));
}

static Task Visit(std::string panel, std::string operation, std::string thing) {
    co_await PanelEntrances::Visit(panel);
    if (thing.empty())
        Manager().CallScreen(panel, operation);
    else
        Manager().CallScreen(panel, operation, {thing});
}
// For a player who looks at a stage's results. Shops and extraction open above them; the results' own buttons lead to
// the map and the bags. All other sources can only be reached from the village.
static void GoFromResults(const Source& source, const std::string& thing) {
    constexpr const char* results = "DropSystemPanel";
    static const std::map<int, const char*> buttons{{Source::Stage, "OnClickReturnWorldMapButton"},
                                                    {Source::Companions, "OnClickCompanionInventory"},
                                                    {Source::Inventory, "OnClickItemInventoryButton"},
                                                    {Source::Dismantling, "OnClickItemInventoryButton"},
                                                    {Source::Skills, "OnClickSkillInventoryButton"}};
    auto visit = [](Task way) { CoroutineHandler::Instance()->RunCoroutine(std::move(way)); };
    auto button = buttons.find(source.type);
    bool opensAbove =
        source.type == Source::Merchant || source.type == Source::ItemMall || source.type == Source::Extraction;
    if (!opensAbove && button == buttons.end())
        return void(DynamicErrorScreen::Say("It's only available in the lobby."));
    Manager().ForceHide("RequirementNavPanel");
    if (source.type == Source::Merchant) return visit(Visit("MerchantPanel", "OnMaterialsClick", ""));
    if (source.type == Source::ItemMall) return visit(Visit("ItemMallPanel", "Find", thing));
    if (source.type == Source::Extraction) return ItemExtractionScreen::OpenFor(thing);
    // Closes the panels above the results.
    for (auto& panel : List<Ref<ActiveScreen>>(Manager().GetActiveScreenList())) {
        if (!panel) continue;
        if (panel->ScreenName() == results) break;
        Manager().ForceHide(panel->ScreenName());
    }
    Manager().CallScreen(results, button->second);
}

void Source::Go(const std::string& thing) const {
    static const std::map<int, const char*> doors{
        {Companions, "OnCompanionButtonClick"}, {Inventory, "OnInventoryClick"}, {Dismantling, "OnInventoryClick"},
        {Skills, "OnSkillsButtonClick"},        {Arena, "OnArenaButtonClick"},   {Friends, "OnFriendButtonClick"}};
    if (type == Recipe) return GoToRecipe(thing);
    if (type == Smelting) {
        Manager().ForceHide("RequirementNavPanel");
        return void(Manager().Show("CraftingPanel"));
    }
    if (Manager().IsVisible("DropSystemPanel")) return GoFromResults(*this, thing);
    auto door = doors.find(type);
    // These doors are buttons of the village. All other sources can also be reached from the mine.
    bool canGo = Manager().IsVisible("LobbyHUDPanel") || (door == doors.end() && Manager().IsVisible("MinePanel"));
    if (!canGo) return void(DynamicErrorScreen::Say("It's only available in the lobby."));
    if (type == Stage) return void(GoTo(Landmark::WorldMap, stage));
    if (type == Raids) return void(GoTo(Landmark::Raids));
    if (type == Extraction) {
        Manager().ForceHide("RequirementNavPanel");
        return ItemExtractionScreen::OpenFor(thing);
    }
    Manager().AllBack();
    if (type == Blacksmith)
        PanelEntrances::Press("BlacksmithPanel");
    else if (type == Merchant)
        PanelEntrances::Press("MerchantPanel", [] { Manager().CallScreen("MerchantPanel", "OnMaterialsClick"); });
    else if (type == ItemMall)
        PanelEntrances::Press("ItemMallPanel", [thing] { Manager().CallScreen("ItemMallPanel", "Find", {thing}); });
    else if (type == Tickets)
        PanelEntrances::Press("PackgeItemPanel", [] {
            Manager().CallScreen("PackgeItemPanel", "Init", {PackgeItemScreen::LegendTicket});
        });
    else if (door != doors.end())
        Manager().CallScreen("LobbyHUDPanel", door->second);
}
