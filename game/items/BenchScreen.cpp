#include "game/items/BenchScreen.h"

#include "game/core/runtime/ServerTime.h"
#include "game/core/sound/SoundManager.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BenchScreen, ActiveScreen)
CALLS(BenchScreen, OnBackButtonClick)

constexpr int allTabs = ~0;

static List<Ref<BenchScreen>> OpenBenches() {  // newest first
    List<Ref<BenchScreen>> benches;
    if (UIScreenManager::isInstance())
        for (auto& screen : UIScreenManager::Instance()->GetActiveScreenList())
            if (auto bench = screen.As<BenchScreen>()) benches.Add(bench);
    return benches;
}

void BenchScreen::OpenWith(const std::string& panel, Thing thing) {
    if (!DynamicErrorScreen::RequirePanel(panel)) return;
    auto screens = UIScreenManager::Instance();
    // `Show` returns nothing for a panel that was open already. A new one takes the thing in its first frame.
    if (auto opened = screens->Show(panel).As<BenchScreen>())
        opened->thingToStartWith = std::move(thing);
    else if (auto alreadyOpen = screens->Open<BenchScreen>(panel); alreadyOpen && !alreadyOpen->busy)
        alreadyOpen->StartWithThing(thing);
}

void BenchScreen::OnFirstFrame() {
    if (Thing thing = std::exchange(thingToStartWith, {})) StartWithThing(thing);
    if (auto bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel"))
        bag->TurnToPageWithUsableThings();
    UIScreenManager::Redraw();  // the bag's tabs depend on the open panels
    StartTask(ReloadAtMidnight());
}

Task BenchScreen::Reload() { co_return; }
Task BenchScreen::ReloadAtMidnight() {
    DateTime day = ServerNow().Date();
    for (;;) {
        DateTime today = ServerNow().Date();
        if (today != day) {
            day = today;
            co_await Reload();
        }
        co_await Seconds(1);
    }
}

void BenchScreen::PlayMusic(std::string_view name) {
    SoundManager::PlayBGM(name);
    playsOwnMusic = true;
}
void BenchScreen::OnDestroyed() {
    ActiveScreen::OnDestroyed();
    if (playsOwnMusic) SoundManager::PlayVillageMusic();
}

// --- What the bag asks

bool BenchScreen::Offer(const Thing& thing) {
    for (auto& bench : OpenBenches())
        if (bench->busy || bench->Take(thing)) return true;
    return false;
}

BagItemMark BenchScreen::Mark(const Thing& thing) {
    for (auto& bench : OpenBenches())
        if (BagItemMark mark = bench->BagItemMarkFor(thing); mark != BagItemMark::None) return mark;
    return BagItemMark::None;
}

bool BenchScreen::IsUnusableForOpenPanels(const Thing& thing) {
    for (auto& bench : OpenBenches()) {
        if (bench->IsUnusable(thing)) return true;
        if (bench->Tabs() != allTabs) return false;  // this panel gets the tap, so those below do not matter
    }
    return false;
}

int BenchScreen::AllowedBagTabs() {
    int tabs = allTabs;
    for (auto& bench : OpenBenches()) tabs &= bench->Tabs();
    return tabs;
}

// --- Closing

void BenchScreen::OnBack() {
    if (busy) return;
    ActiveScreen::OnBack();
    UIScreenManager::Redraw();
}

void BenchScreen::OnBackButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    OnBack();
    // Once all panels of this kind are closed, the panel that they had covered is told so.
    auto& left = UIScreenManager::Instance()->GetActiveScreenList();
    if (OpenBenches().empty() && !left.empty()) left[0]->CloseRun();
}

// --- Running a task, during which the panel is busy

// Makes the panel busy while it exists. Other panels keep what they show until then, and are redrawn afterwards.
struct BenchScreen::BusyGuard {
    Ref<BenchScreen> bench;
    explicit BusyGuard(BenchScreen& screen) : bench(&screen) {
        bench->busy = true;
        UIScreenManager::working++;
    }
    ~BusyGuard() {
        UIScreenManager::working--;
        if (bench.StillExists()) bench->busy = false;
        UIScreenManager::Redraw();
    }
};

Task BenchScreen::Work(Task work) {
    if (busy) co_return;
    BusyGuard busyUntilTheEnd(*this);
    co_await std::move(work);
}
