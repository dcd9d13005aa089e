#include "game/items/ListScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ListScreen, BenchScreen)
CALLS(ListScreen, Choose)

void ListScreen::Show() {
    if (Ref<Node> row = node->FindInTree("tabs")) tabs = row->GetAllInChildren<Button>(true);
    if (Ref<Node> list = node->FindInTree("rows")) rows = list->Get<Rows>();
    for (auto& list : node->GetAllInChildren<Rows>(true)) list->waits = true;
    BenchScreen::Show();
}

void ListScreen::OnFirstFrame() {
    BenchScreen::OnFirstFrame();
    hasStarted = true;
    StartTask(Follow());
}

void ListScreen::Choose(int next) {
    if (hasStarted) SoundManager::PlayButtonTapSFX();
    requestedTab = next;
    MarkChosenButton(tabs, requestedTab);
    if (hasStarted) StartTask(Follow());
}

Task ListScreen::Reload() {
    if (loading)
        again = true;
    else
        anew = true;
    co_await Follow();
}

TaskOf<bool> ListScreen::Load(int) { co_return true; }

// Loads the requested tab. Only one load runs at a time; if another tab is requested meanwhile, it is loaded next.
Task ListScreen::Follow() {
    asked = true;
    if (loading) {
        co_await Until([this] { return !loading; });
        co_return;
    }
    struct Loading {
        Ref<ListScreen> screen;
        ~Loading() {
            if (screen.StillExists()) screen->loading = false;
        }
    } until{this};
    loading = true;
    while (asked) {
        asked = false;
        int next = requestedTab;
        bool isLoaded = co_await Load(next);
        if (!Ref(this)) co_return;  // the answer has closed the panel
        anew = again || (anew && !isLoaded);
        again = false;
        if (isLoaded) {
            bool showsOtherList = tab != next || !hasLoaded;
            tab = next;
            if (showsOtherList)
                for (auto& list : node->GetAllInChildren<Rows>(true)) {
                    list->waits = false;
                    list->ScrollToTop();
                }
            hasLoaded = true;
        } else if (requestedTab == next)
            requestedTab = tab;
    }
    MarkChosenButton(tabs, tab);
    UIScreenManager::Redraw();
}
