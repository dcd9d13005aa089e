// A panel that works on things, mostly beside the bag. The bag offers a tapped thing to the open panels, newest first,
// until one takes it. For example:
//
//   Task SmithScreen::Upgrade() {  // started with StartTask(Work(Upgrade()))
//       Answer answer = co_await ServerFunction::BlackSmith().ProcessStrengthen(kind, main, materials);
//       if (!answer) co_return;  // refused; a message has told the player why
//       co_await ShowResult("UpgradeSucessPanel", {.after = Thing::Find(kind, main)});
//   }
//
// A panel keeps kind and id of a thing, never the thing itself, and looks the thing up in its Redraw.
#pragma once
#include "game/items/Thing.h"
#include "game/ui/ActiveScreen.h"

enum class BagItemMark { None, Selected, Checked };

class BenchScreen : public ActiveScreen {
public:
    // Called when a thing was tapped in the bag. Returns false if the thing is not for this panel; then the bag offers
    // it to the next open one.
    virtual bool Take(const Thing& thing) { return false; }
    virtual void StartWithThing(const Thing& thing) { Take(thing); }  // begins anew with this thing; OpenWith calls it
    virtual BagItemMark BagItemMarkFor(const Thing& thing) const { return BagItemMark::None; }
    virtual bool IsUnusable(const Thing& thing) const { return false; }  // true: the bag shows the thing pale
    virtual int Tabs() const { return ~0; }  // bits of the bags whose tabs stay usable beside this panel
    // true: stays open when the player goes on to another panel
    virtual bool StaysOpenForNextPanel() const { return false; }

    virtual Task Reload();  // loads anew what the panel shows; also runs at midnight, when daily counts begin again

    static void OpenWith(const std::string& panel, Thing thing);

    // --- For the bag: these functions ask all open panels of this class
    static bool Offer(const Thing& thing);  // true: a panel has taken the thing, or is busy and ignores the tap
    static BagItemMark Mark(const Thing& thing);
    static bool IsUnusableForOpenPanels(const Thing& thing);
    static int AllowedBagTabs();

    void OnBackButtonClick();  // ignored while busy; if no BenchScreen is left, the panel below runs `CloseRun`
    void OnBack() override;    // ignored while busy
    void OnFirstFrame() override;
    void OnDestroyed() override;

protected:
    void PlayMusic(std::string_view name);  // until this panel closes; then the village's music plays again
    // Runs the task. Until it ends, the panel is busy: it ignores taps, its start button and the back key.
    Task Work(Task work);

private:
    struct BusyGuard;
    Task ReloadAtMidnight();
    Thing thingToStartWith;
    bool playsOwnMusic = false;
};
