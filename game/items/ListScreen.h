// A panel that shows lists: each tab is loaded when it is chosen, and drawn by `Redraw`.
//
//   TaskOf<bool> FriendListScreen::Load(int kind) { return FriendData::Load(kind); }  // one `Ask`
//
//   Task FriendListScreen::Accept(Friend one) {  // StartTask(Work(Accept(one)))
//       if (co_await ServerFunction::Friend().AcceptFriends(one, 0)) co_await Renew();
//   }
//
// Its tabs are the buttons of the widget "tabs", its list is the one called "rows"; of each there may be none.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/ui/Rows.h"

class ListScreen : public BenchScreen {
public:
    List<Ref<Button>> tabs;
    Ref<Rows> rows;
    void Choose(int tab);  // by its button, or by who opens the panel, at any time; of several the last one wins
    Task Reload() override;
    void Show() override;
    void OnFirstFrame() override;

protected:
    virtual TaskOf<bool> Load(int tab);  // false: refused, the tab before is marked again
    int tab = 0;                         // that `Redraw` draws
    bool anew = true;                    // at first, and by `Renew`: tabs that share a list ask only then

private:
    Task Follow();
    int requestedTab = 0;
    bool hasStarted = false, asked = false, loading = false, hasLoaded = false;
    bool again = false;  // renewed while it was loading
};
