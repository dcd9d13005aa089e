// A panel that works on things, mostly beside the bag. The bag offers a tapped thing to the open panels, newest first,
// until one takes it. For example:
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

enum class BagItemMark { None, Selected, Checked };

class BenchScreen : public ActiveScreen {
public:
    // A thing was tapped in the bag. False: it is not for this panel.
    virtual bool Take(const Thing& thing) { return false; }
    virtual void StartWithThing(const Thing& thing) { Take(thing); }  // begins anew with this thing; OpenWith calls it
    virtual BagItemMark BagItemMarkFor(const Thing& thing) const { return BagItemMark::None; }
    virtual bool IsUnusable(const Thing& thing) const { return false; }  // true: the bag shows the thing pale
    virtual int Tabs() const { return ~0; }                       // bits of the bags whose tabs stay usable beside it
    virtual bool StaysOpenForNextPanel() const { return false; }  // a result that leads to another panel leaves it open

    virtual Task Reload();  // loads anew what the panel shows; also runs at midnight, when daily counts begin again

    static void OpenWith(const std::string& panel, Thing thing);

    // --- For the bag: the answers of all open benches together
    static bool Offer(const Thing& thing);  // true: a panel has taken the thing, or is busy and ignores the tap
    static BagItemMark Mark(const Thing& thing);
    static bool IsUnusableForOpenPanels(const Thing& thing);
    static int AllowedBagTabs();

    void OnBackButtonClick();  // ignored while busy; if no bench is left open, the panel below runs `CloseRun`
    void OnBack() override;    // ignored while busy
    void OnFirstFrame() override;
    void OnDestroyed() override;

protected:
    void PlayMusic(std::string_view name);  // until this panel closes; then the village's music plays again
    Task Work(Task work);  // runs the task; until it ends, the panel is busy: no taps, no start, no way back

private:
    struct BusyGuard;
    Task ReloadAtMidnight();
    Thing thingToStartWith;
    bool playsOwnMusic = false;
};
