#include "game/items/ListScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ListScreen, BenchScreen)
CALLS(ListScreen, Choose)

void ListScreen::Show() {
    if (Ref<Node> row = node->FindDeep("tabs")) tabs = row->GetAllInChildren<Button>(true);
    if (Ref<Node> list = node->FindDeep("rows")) rows = list->Get<Rows>();
    for (auto& list : node->GetAllInChildren<Rows>(true)) list->waits = true;
    BenchScreen::Show();
}

void ListScreen::OnFirstFrame() {
    BenchScreen::OnFirstFrame();
    begun = true;
    StartTask(Follow());
}

void ListScreen::Choose(int next) {
    if (begun) SoundManager::PlayButtonTapSFX();
    wanted = next;
    MarkChosen(tabs, wanted);
    if (begun) StartTask(Follow());
}

Task ListScreen::Renew() {
    (loading ? again : anew) = true;
    co_await Follow();
}

TaskOf<bool> ListScreen::Load(int) { co_return true; }

// One load at a time; the one under way goes on with what is wanted by then.
Task ListScreen::Follow() {
    asked = true;
    if (loading) {
        co_await Until([this] { return !loading; });
        co_return;
    }
    struct Loading {
        Ref<ListScreen> screen;
        ~Loading() {
            if (screen.Reachable()) screen->loading = false;
        }
    } until{this};
    loading = true;
    while (std::exchange(asked, false)) {
        int next = wanted;
        bool isLoaded = co_await Load(next);
        if (!Ref(this)) co_return;  // the answer has closed it
        anew = std::exchange(again, false) || (anew && !isLoaded);
        if (isLoaded) {
            if (std::exchange(tab, next) != next || !loaded)
                for (auto& list : node->GetAllInChildren<Rows>(true)) list->waits = false, list->ToTop();
            loaded = true;
        } else if (wanted == next)
            wanted = tab;
    }
    MarkChosen(tabs, tab);
    UIScreenManager::Redraw();
}
