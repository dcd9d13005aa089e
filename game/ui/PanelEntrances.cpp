#include "game/ui/PanelEntrances.h"

#include "engine/template/Templates.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Stats.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static auto& Rows() {
    static auto& rows = *new std::map<std::string, PanelEntrance>;
    return rows;
}

bool PanelEntrances::Add(PanelEntrance door) {
    std::string name = door.panels.at(0);
    return Rows().emplace(std::move(name), std::move(door)).second;
}

static PanelEntrance Find(const std::string& panel) {
    auto row = Rows().find(panel);
    return row == Rows().end() ? PanelEntrance{{panel}} : row->second;
}
bool PanelEntrances::Press(const std::string& panel, std::function<void()> then) {
    return Enter(Find(panel), std::move(then));
}

constexpr int loadingWindow = 1;

static Task OpenEntrance(PanelEntrance door, std::function<void()> then) {
    struct Loading {  // closes the window even if loading fails
        ~Loading() { Screens().BackLoadingScreen(loadingWindow); }
    };
    if (door.load) {
        Screens().ShowLoadingScreen(loadingWindow);
        Loading shown;
        co_await door.load();
    }
    for (auto& panel : door.panels)
        if (Templates::Find(panel)) Screens().Show(panel);
    if (door.told) door.told();
    if (then) then();
}

bool PanelEntrances::Enter(const PanelEntrance& door, std::function<void()> then) {
    auto village = Screens().GetActiveScreen("LobbyHUDPanel");
    if (!village) village = Screens().GetActiveScreen("MinePanel");
    bool isChatEnlarged = GameInformation::FullChattingView == 1;
    if (!village || isChatEnlarged) return false;
    if (door.mayEnter && !door.mayEnter()) return false;
    SoundManager::PlaySFX(door.sound);
    if (door.badge) *door.badge = false;
    if (!DynamicErrorScreen::RequirePanel(door.panels[0])) return false;
    if (onPanelEntered) onPanelEntered();
    village->StartTask(OpenEntrance(door, std::move(then)));
    return true;
}

Task PanelEntrances::Visit(std::string panel) {
    PanelEntrance door = Find(panel);
    if (!DynamicErrorScreen::RequirePanel(panel)) co_return;
    if (!door.mayEnter || door.mayEnter()) co_await OpenEntrance(door, {});
}

bool PanelEntrances::RequireLevel(int level, const char* refusal) {
    if (GameInformation::PlayerLevel >= level) return true;
    SoundManager::PlayButtonTapSFX();
    DynamicErrorScreen::Say(refusal);
    return false;
}
