// The way to each source of a thing.
#include "engine/template/Templates.h"
#include "game/core/state/Stage.h"
#include "game/core/tables/Shop.h"
#include "game/items/buying/Need.h"
#include "game/items/crafting/ItemExtractionScreen.h"
#include "game/items/crafting/MaterialProcessingScreen.h"
#include "game/items/gems/GemCosts.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/ui/Doors.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

static void GoToStage(int stage) {  // from 0 on
    using namespace GameInformation;
    if (stage > MaxStageAvailable())
        return void(DynamicErrorScreen::Say("Your haven't unlocked the dungeon required yet"));
    WorldMapStage::GoTo(stage, true);
}

static void GoToRecipe(const std::string& material) {
    Manager().ForceHide("RequirementNavPanel");
    MaterialProcessingScreen::OpenFor(GemCosts::IdOf(material));
}

void Source::Go(const std::string& thing) const {
    static const std::map<int, const char*> doors{
        {Companions, "OnCompanionButtonClick"}, {Inventory, "OnInventoryClick"}, {Dismantling, "OnInventoryClick"},
        {Skills, "OnSkillsButtonClick"},        {Arena, "OnArenaButtonClick"},   {Friends, "OnFriendButtonClick"}};
    if (type == Stage) return GoToStage(stage - 1);
    if (type == Recipe) return GoToRecipe(thing);
    if (type == Extraction) {
        Manager().ForceHide("RequirementNavPanel");
        return ItemExtractionScreen::OpenFor(thing);
    }
    if (type == Smelting) {
        Manager().ForceHide("RequirementNavPanel");
        return void(Manager().Show("CraftingPanel"));
    }
    Manager().AllBack();
    if (type == Blacksmith)
        Doors::Press("BlacksmithPanel");
    else if (type == Merchant)
        Doors::Press("MerchantPanel", [] { Manager().Tell("MerchantPanel", "OnMaterialsClick"); });
    else if (type == ItemMall)
        Doors::Press("ItemMallPanel", [thing] { Manager().Tell("ItemMallPanel", "Find", {thing}); });
    else if (auto door = doors.find(type); door != doors.end() && !Manager().Tell("LobbyHUDPanel", door->second))
        DynamicErrorScreen::Say("It's only available in the lobby.");
}
