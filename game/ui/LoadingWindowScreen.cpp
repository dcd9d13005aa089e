#include "game/ui/LoadingWindowScreen.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Renderer.h"
#include "game/core/state/Currency.h"
#include "game/ui/UIScreenManager.h"

FIELDS(LoadingWindowScreen, ActiveScreen)

void LoadingWindowScreen::Show() {
    ActiveScreen::Show();
    node->SetLastSibling();
    auto canvas = node->GetOrAdd<Canvas>();
    // The costume store has figures of its own, which the window must cover too.
    canvas->overrideSorting = true;
    canvas->order = std::exchange(GameInformation::CostumStoreLoading, false) ? 7 : 6;
}
