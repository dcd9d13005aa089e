// A panel that shows lists: each tab is loaded when it is chosen, and drawn by `Redraw`.
//
//   TaskOf<bool> FriendListScreen::Load(int kind) {  // sends the request for the tab of this number
//       co_return bool(co_await ServerFunction::Friend().PlayerFriendsList());
//   }
//
//   Task FriendListScreen::Accept(Friend one) {  // started with StartTask(Work(Accept(one)))
//       if (co_await ServerFunction::Friend().AcceptFriends(one, Friend_Instance::Accept)) co_await Reload();
//   }
//
// Its tabs are the buttons in the widget "tabs", its list is the widget "rows". Both may be missing.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/ui/Rows.h"

class ListScreen : public BenchScreen {
public:
    List<Ref<Button>> tabs;
    Ref<Rows> rows;
    void Choose(int tab);  // may be called at any time, also by the code that opens the panel; the last call counts
    Task Reload() override;
    void ReloadInBackground();  // after a change by others: the player doesn't wait for it, and goes on
    void Show() override;
    void OnFirstFrame() override;

protected:
    // Loads the data of a tab. If the player waits for it and it is slow, "Connecting..." covers the screen. Returns
    // false if the server refused; then the previous tab is chosen again.
    virtual TaskOf<bool> Load(int tab);
    int tab = 0;  // the loaded tab, which `Redraw` draws
    // True until the first load succeeds, and after `Reload`. Otherwise `Load` can use what another tab has loaded.
    bool mustAskServer = true;

private:
    struct LoadingMark;
    Task LoadRequestedTab();
    void UseAnswer(int askedTab, bool isLoaded);
    void ShowLoadedTab(int loadedTab);
    void ForgetLoadedData();
    int requestedTab = 0;
    bool hasStarted = false, hasLoaded = false;
    bool isLoading = false;
    bool isRequestWaiting = false;  // a tab was requested, and its load has not begun yet
    bool isAnswerOutdated = false;  // `Reload` was called during a load, which may have asked the server too early
};
