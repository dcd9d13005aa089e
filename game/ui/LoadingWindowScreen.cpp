#include "game/ui/LoadingWindowScreen.h"

#include <algorithm>

#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Renderer.h"
#include "game/core/state/Currency.h"
#include "game/ui/UIScreenManager.h"

FIELDS(LoadingWindowScreen, ActiveScreen)

void LoadingWindowScreen::Show() {
    ActiveScreen::Show();
    shownSince = Time::RealSecondsSinceStart();
    node->MakeLastSibling();
    auto canvas = node->GetOrAdd<Canvas>();
    canvas->overrideSorting = true;
    constexpr int usual = 6, overFigures = 7;  // the costume store's, which the window must cover, too
    canvas->order = GameInformation::CostumStoreLoading ? overFigures : usual;
    GameInformation::CostumStoreLoading = false;
}

bool LoadingWindowScreen::IsTakingLong() const {
    constexpr double longTime = 3;
    return Time::RealSecondsSinceStart() - shownSince >= longTime;
}

void LoadingWindowScreen::OnFrame() {
    node->MakeLastSibling();
    // If several loading windows are open, only the newest is seen. Otherwise their texts would lie on each other.
    auto& windows = UIScreenManager::Instance()->GetActiveScreenList();
    auto newest = std::find_if(windows.begin(), windows.end(),
                               [](auto& screen) { return dynamic_cast<LoadingWindowScreen*>(screen.Get()); });
    bool isSeen = newest == windows.end() || newest->Get() == this;
    for (Node* part : node->Children()) part->SetActive(isSeen);
    // The scene fades away while the wait goes on. A short wait must not flash.
    constexpr float atFirst = .38f, atLast = .88f, fade = .5f;
    if (auto shade = node->Find("Shade")) {
        float part = Clamp01(float(Time::RealSecondsSinceStart() - shownSince) / fade);
        shade->Get<Image>()->color.a = atFirst + (atLast - atFirst) * part;
    }
}
