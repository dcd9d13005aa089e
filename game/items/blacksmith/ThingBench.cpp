#include "game/items/blacksmith/ThingBench.h"

#include "game/core/state/Tutorial.h"
#include "game/items/blacksmith/NominationScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ThingBench, BenchScreen)
CALLS(ThingBench, OnMainClick)

bool ThingBench::AcceptsKind(const Thing& thing) const {
    auto piece = thing.Piece();
    return piece && !piece->isCostume;
}

bool ThingBench::Take(const Thing& thing) {
    if (!AcceptsKind(thing)) return false;
    if (busy) return true;
    if (thing == Main()) {
        OnMainClick();
    } else if (std::string why = WhyRefused(thing); !why.empty()) {
        DynamicErrorScreen::Say(why);
    } else {
        kind = thing.Kind();
        id = thing.Id();
        Chosen(thing);
        UIScreenManager::Redraw();
    }
    return true;
}

void ThingBench::StartWithThing(const Thing& thing) {
    if (busy) return;
    ClearMainThing();
    Take(thing);
}

void ThingBench::OnMainClick() {
    if (busy) return;
    ClearMainThing();
    UIScreenManager::Redraw();
}

BagItemMark ThingBench::BagItemMarkFor(const Thing& thing) const {
    return id && thing.Kind() == kind && thing.Id() == id ? BagItemMark::Selected : BagItemMark::None;
}

bool ThingBench::IsUnusable(const Thing& thing) const { return AcceptsKind(thing) && !WhyRefused(thing).empty(); }

void ThingBench::OnFirstFrame() {
    BenchScreen::OnFirstFrame();
    if (Main() || !RecommendsEquipment() || !GameInformation::TutorialDone()) return;
    ShowRecommendations(BestPieces([this](const Thing& thing) { return CanRecommend(thing); }),
                        [self = Ref<ThingBench>(this)](const Thing& thing) {
                            if (self) self->StartWithThing(thing);
                        });
}

// --- Closing

void ThingBench::OnBack() {
    if (busy) return;
    BenchScreen::OnBack();
    CloseBagIfNoPanelUsesIt();
}

void CloseBagIfNoPanelUsesIt() {
    constexpr const char* bag = "InventorySystemPanel";
    auto screens = UIScreenManager::Instance();
    auto& open = screens->GetActiveScreenList();  // the upper ones come first
    // Panels that stand beside the bag are modal.
    if (open.Count() > 1 && open[0]->ScreenName() == bag && !open[1]->isModal) screens->ForceHide(bag);
}
