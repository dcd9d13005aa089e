#include "game/ui/BackKey.h"

#include "engine/ui/Controls.h"
#include "engine/ui/SceneView.h"
#include "game/ui/UIScreenManager.h"

static bool IsInReach(Node& button) {
    SceneView::Hit hit = SceneView::At(SceneView::OnScreen(button));
    for (Ref<Node> at = hit.node; at; at = at->Parent())
        if (at.Get() == &button) return hit.usable;
    return false;
}

static bool IsWayBack(const std::string& button) {
    for (const char* name : {"CloseButton", "closeButton", "closeBtn", "close", "Close", "backButton", "BackButton",
                             "Back", "exitButton", "OkayButton", "NoButton", "No"})
        if (button == name) return true;
    return false;
}

bool BackKey::ClosesPanel() {
    auto screens = UIScreenManager::Instance();
    Ref<ActiveScreen> newest;  // of two side by side, one has the way back for both
    for (auto& screen : List<Ref<ActiveScreen>>(screens->GetActiveScreenList())) {
        if (!screen || screen->isRootScreen || screen->ScreenName() == screens->firstScreenName) continue;
        if (screen->OnlyForwards()) continue;
        bool isInReach = false;
        for (auto& button : screen->node->GetAllInChildren<Button>()) {
            if (!button->node->Active() || !IsInReach(*button->node)) continue;
            isInReach = true;
            if (IsWayBack(button->node->name)) return button->Press(), true;
        }
        if (isInReach && !newest) newest = screen;
    }
    if (newest) return newest->OnBack(), true;
    return UIScreenManager::working;  // what is under way ends first
}
