#include "game/items/blacksmith/ThingBench.h"

#include "game/core/state/Tutorial.h"
#include "game/items/blacksmith/NominationScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ThingBench, BenchScreen)
CALLS(ThingBench, OnMainClick)

bool ThingBench::Wants(const Thing& thing) const {
    auto piece = thing.Piece();
    return piece && !piece->isCostume;
}

bool ThingBench::Take(const Thing& thing) {
    if (!Wants(thing)) return false;
    if (busy) return true;
    if (thing == Main()) {
        OnMainClick();
    } else if (std::string why = WhyNot(thing); !why.empty()) {
        DynamicErrorScreen::Say(why);
    } else {
        kind = thing.Kind(), id = thing.Id();
        Chosen(thing);
        UIScreenManager::Redraw();
    }
    return true;
}

void ThingBench::Receive(const Thing& thing) {
    if (busy) return;
    LetGo();
    Take(thing);
}

void ThingBench::OnMainClick() {
    if (busy) return;
    LetGo();
    UIScreenManager::Redraw();
}

BagMark ThingBench::MarkOf(const Thing& thing) const {
    return id && thing.Kind() == kind && thing.Id() == id ? BagMark::Selected : BagMark::None;
}

bool ThingBench::Refuses(const Thing& thing) const { return Wants(thing) && !WhyNot(thing).empty(); }

void ThingBench::OnFirstFrame() {
    BenchScreen::OnFirstFrame();
    if (Main() || !Recommends() || !GameInformation::TutorialDone()) return;
    Recommend(BestPieces([this](const Thing& thing) { return IsReady(thing); }),
              [self = Ref<ThingBench>(this)](const Thing& thing) {
                  if (self) self->Receive(thing);
              });
}

// --- The way back

void ThingBench::OnBack() {
    if (busy) return;
    BenchScreen::OnBack();
    CloseLoneBag();
}

void CloseLoneBag() {
    constexpr const char* bag = "InventorySystemPanel";
    auto screens = UIScreenManager::Instance();
    auto& open = screens->GetActiveScreenList();
    if (open.Count() > 1 && open[0]->ScreenName() == bag && !open[1]->isModal) screens->ForceHide(bag);
}
