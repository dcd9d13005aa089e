#include "game/items/ListScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/ui/Connecting.h"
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
    StartTask(Connecting::CoverIfSlow(LoadRequestedTab()));
}

void ListScreen::Choose(int next) {
    if (hasStarted) SoundManager::PlayButtonTapSFX();
    requestedTab = next;
    MarkChosenButton(tabs, requestedTab);
    if (hasStarted) StartTask(Connecting::CoverIfSlow(LoadRequestedTab()));
}

void ListScreen::ForgetLoadedData() {
    if (isLoading)
        isAnswerOutdated = true;
    else
        mustAskServer = true;
}
Task ListScreen::Reload() {
    ForgetLoadedData();
    co_await Connecting::CoverIfSlow(LoadRequestedTab());
}
void ListScreen::ReloadInBackground() {
    ForgetLoadedData();
    StartTask(LoadRequestedTab());
}

TaskOf<bool> ListScreen::Load(int) { co_return true; }

struct ListScreen::LoadingMark {  // stays until the load ends, also by an exception
    Ref<ListScreen> screen;
    explicit LoadingMark(ListScreen& loading) : screen(&loading) { loading.isLoading = true; }
    ~LoadingMark() {
        if (screen.StillExists()) screen->isLoading = false;
    }
};

// Only one load runs at a time. If another tab is requested meanwhile, it is loaded next.
Task ListScreen::LoadRequestedTab() {
    isRequestWaiting = true;
    if (isLoading) {
        co_await Until([this] { return !isLoading; });
        co_return;
    }
    LoadingMark mark(*this);
    while (std::exchange(isRequestWaiting, false)) {
        int next = requestedTab;
        bool isLoaded = co_await Load(next);
        if (!Ref(this)) co_return;  // the answer has closed the panel
        UseAnswer(next, isLoaded);
    }
    MarkChosenButton(tabs, tab);
    UIScreenManager::Redraw();
}

void ListScreen::UseAnswer(int askedTab, bool isLoaded) {
    if (isLoaded) mustAskServer = false;
    if (std::exchange(isAnswerOutdated, false)) mustAskServer = true;
    if (isLoaded)
        ShowLoadedTab(askedTab);
    else if (requestedTab == askedTab)
        requestedTab = tab;  // back to the tab that is still shown
}

void ListScreen::ShowLoadedTab(int loadedTab) {
    bool isSameList = hasLoaded && tab == loadedTab;
    tab = loadedTab;
    hasLoaded = true;
    if (isSameList) return;  // it stays scrolled as it was
    for (auto& list : node->GetAllInChildren<Rows>(true)) {
        list->waits = false;  // from now on, an empty list says that it is empty
        list->ScrollToTop();
    }
}
