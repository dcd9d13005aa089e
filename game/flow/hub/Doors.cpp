#include "game/flow/hub/Doors.h"

#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/runtime/Endings.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/economy/merchant/MerchantGoods.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static auto& Rows() {
    static auto& rows = *new std::map<std::string, Door>;
    return rows;
}
static bool away = false;  // the buttons are folded for somebody
static const bool ends = EndsWithCharacter([] { ViewedPlayer::End(); });

bool Doors::Add(Door door) {
    std::string name = door.panels.at(0);
    return Rows().emplace(std::move(name), std::move(door)).second;
}

static Door Find(const std::string& panel) {
    auto row = Rows().find(panel);
    return row == Rows().end() ? Door{{panel}} : row->second;
}
bool Doors::Press(const std::string& panel, std::function<void()> then) { return Enter(Find(panel), std::move(then)); }

static Task Open(Door door, std::function<void()> then) {
    struct Loading {  // also when a load fails
        ~Loading() { Screens().BackLoadingScreen(1); }
    };
    if (door.load) {
        Screens().ShowLoadingScreen(1);
        Loading shown;
        co_await door.load();
    }
    for (auto& panel : door.panels)
        if (Templates::Find(panel)) Screens().Show(panel);
    if (door.told) door.told();
    if (then) then();
}

bool Doors::Enter(const Door& door, std::function<void()> then) {
    auto hud = Screens().Open<LobbyHUDScreen>("LobbyHUDPanel");
    if (!hud || FullChattingView == 1 || (door.mayEnter && !door.mayEnter())) return false;
    SoundManager::PlaySFX(door.sound);
    if (door.badge) *door.badge = false;
    if (!DynamicErrorScreen::IsBuilt(door.panels[0])) return false;
    hud->hudContainer->SetActive(false);
    LobbyGenerator::hideChat(true);
    hud->StartTask(Open(door, std::move(then)));
    away = true;
    return true;
}

Task Doors::Visit(std::string panel) {
    Door door = Find(panel);
    if (!DynamicErrorScreen::IsBuilt(panel)) co_return;
    if (!door.mayEnter || door.mayEnter()) co_await Open(door, {});
}

void Doors::Watch() {
    if (!(away || ViewedPlayer::otherPlayerInfoClicked) || Screens().GetActiveScreenList().Count() > 1) return;
    away = false;
    if (auto hud = Screens().Open<LobbyHUDScreen>("LobbyHUDPanel")) hud->CloseRun();
}

// --- Those that no feature has told of yet

static bool HasLevel(int level, const char* why) {
    if (PlayerLevel >= level) return true;
    SoundManager::PlayButtonTapSFX();
    return DynamicErrorScreen::Say(why), false;
}

static auto Load(int bags) {
    return [bags] { return InventoryDataHandler::Instance().LoadInventoryData(bags); };
}

static Task LoadGoods() {
    MerchantGoods::merchantShopMainButtonState = MerchantGoods::NPCMerchantShopMainButtonState::Consumables;
    MerchantGoods::m_bIsComplete_MerchantData = false;
    co_await ServerFunction::Shop().InitializeMerchantData();
    if (!MerchantGoods::m_bIsComplete_MerchantData) Fail("the merchant has nothing to show");
}

static void BagBeside() {  // it has no ground of its own there
    if (auto bag = Screens().GetActiveScreen("InventorySystemPanel"))
        if (auto ground = bag->node->ChildCount() ? bag->node->Child(0)->Get<Image>() : Ref<Image>())
            ground->SetEnabled(false);
}

static const bool rows[] = {
    Doors::Add({.panels = {"InventorySystemPanel", "EquipmentPanel"}, .badge = &InventoryAlarmCheck}),
    Doors::Add({.panels = {"BlacksmithPanel", "InventorySystemPanel"},
                .load = Load(renewInventory::Materials),
                .told = BagBeside}),
    Doors::Add({.panels = {"KarensmithPaenl", "InventorySystemPanel"},
                .load = Load(renewInventory::Materials),
                .told = BagBeside}),
    Doors::Add({.panels = {"MerchantPanel"}, .load = LoadGoods}),
    Doors::Add({.panels = {"CaptainPanel", "InventorySystemPanel"}, .told = BagBeside}),
    Doors::Add(
        {.panels = {"CharacterReinforceScreen"},
         .mayEnter = [] { return HasLevel(LobbyHUDScreen::reinforceLevel, "Available from level 10 or higher."); },
         .badge = &CharacterReinforceAlarmCheck}),
    Doors::Add({.panels = {"SelectCompanionGrowthPanel"},
                .badge = &companionGrowupAlarmCheck,
                .load = Load(renewInventory::Materials | InventoryDataHandler::companions)})};
