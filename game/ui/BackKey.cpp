#include "game/ui/BackKey.h"

#include "engine/ui/Controls.h"
#include "engine/ui/SceneView.h"
#include "game/ui/LoadingWindowScreen.h"
#include "game/ui/UIScreenManager.h"

static bool StaysOpenOnBackKey(ActiveScreen& screen) {
    return screen.isRootScreen || screen.ScreenName() == UIScreenManager::Instance()->firstScreenName ||
           screen.IgnoresBackKey();
}

static bool CloseDropDown() {  // false: no list of choices was open
    bool isOpen = std::ranges::any_of(Node::FindComponents<DropDown>(),
                                      [](auto& field) { return bool(field->node->Find("Options")); });
    if (isOpen) DropDown::CloseUnlessTouched({});
    return isOpen;
}

static List<Ref<Button>> TappableButtons(const ActiveScreen& screen) {
    auto buttons = screen.node->GetAllInChildren<Button>();
    std::erase_if(buttons,
                  [](auto& button) { return !button->node->Active() || !SceneView::IsTappable(*button->node); });
    return buttons;
}

// Looks from the last one on, as a window inside the panel lies on top.
static Ref<Button> FindCloseButton(const List<Ref<Button>>& buttons) {
    auto found = std::find_if(buttons.rbegin(), buttons.rend(), [](auto& button) { return button->isWayBack; });
    return found == buttons.rend() ? Ref<Button>() : *found;
}

bool BackKey::CloseTopmostWindow() {
    const bool hasClosedSmallWindow = CloseDropDown() || closeChat();
    if (hasClosedSmallWindow) return true;
    // The topmost panel that can be closed. It is closed only if no open panel shows a close button: of two panels side
    // by side, the lower one may have the only such button.
    Ref<ActiveScreen> topmost;
    for (auto& screen : UIScreenManager::Instance()->TappableScreens()) {
        if (auto loadingWindow = screen.As<LoadingWindowScreen>()) {
            // No other window closes meanwhile. After some seconds, the player may ask to leave instead of waiting.
            const bool mustWait = !loadingWindow->IsTakingLong();
            return mustWait;  // if false, the caller offers to leave
        }
        if (StaysOpenOnBackKey(*screen)) continue;
        const auto buttons = TappableButtons(*screen);
        if (Ref<Button> closeButton = FindCloseButton(buttons)) {
            closeButton->Press();
            return true;
        }
        const bool coversOthers = !screen->isSiblingsInteractable;
        if (!topmost && (!buttons.empty() || coversOthers)) topmost = screen;
    }
    if (!topmost || isHandShown()) return false;
    topmost->OnBack();
    return true;
}
