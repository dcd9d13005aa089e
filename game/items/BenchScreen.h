// A panel that works on things, mostly beside the bag. What is tapped there goes to the newest open one that wants it:
//
//   Task SmithScreen::Upgrade() {  // StartTask(Work(Upgrade()))
//       Answer answer = co_await ServerFunction::BlackSmith().ProcessStrengthen(kind, main, materials);
//       if (!answer) co_return;  // the player knows why
//       co_await ShowResult("UpgradeSucessPanel", {.after = Thing::Find(kind, main)});
//   }
//
// It keeps kind and id of a thing, never the thing itself, and looks it up in its Redraw.
#pragma once
#include "game/items/Thing.h"
#include "game/ui/ActiveScreen.h"

enum class BagMark { None, Selected, Checked };

class BenchScreen : public ActiveScreen {
public:
    virtual bool Take(const Thing& thing) { return false; }      // tapped in the bag; false: not for this panel
    virtual void StartWith(const Thing& thing) { Take(thing); }  // by OpenWith, in the first frame: begins anew
    virtual BagMark BagMarkFor(const Thing& thing) const { return BagMark::None; }
    virtual bool Refuses(const Thing& thing) const { return false; }  // a tap on it would only be told why
    virtual int Tabs() const { return ~0; }                           // bits of the bags that may be opened meanwhile
    virtual bool StaysForNextPanel() const { return false; }  // open when what was made goes on to another panel

    virtual Task Reload();  // loads anew what it shows; also at midnight, when what is counted by days begins again

    static void OpenWith(const std::string& panel, Thing thing);

    // --- For the bag: what all open ones say together
    static bool Offer(const Thing& thing);  // whether one took it; while one is at work, that one waits and has it all
    static BagMark Mark(const Thing& thing);
    static bool IsRefused(const Thing& thing);
    static int AllowedBagTabs();

    void OnBackButtonClick();  // not while busy; after the last one `CloseRun` of what lies below
    void OnBack() override;    // not while busy
    void OnFirstFrame() override;
    void OnDestroyed() override;

protected:
    void PlayMusic(std::string_view name);  // its own, until it is closed in whatever way: then the village's again
    Task Work(Task work);                   // busy until it ends, however it ends: no taps, no start, no way back

private:
    struct BusyGuard;
    Task ReloadAtMidnight();
    Thing startThing;
    bool playsOwnMusic = false;
};
