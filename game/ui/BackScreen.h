// The bar with which the player goes back.
#pragma once
#include "game/ui/ActiveScreen.h"

class BackScreen : public ActiveScreen {
public:
    Ref<Text> titleText;
    Ref<Node> BackButton;
    bool isChangeOrderLayer = false;  // the guide's hand also lifts the player and the portal
    int Count = 0;                    // how many screens one press closes; 0: all but the first

    void Show() override;
    void SetTitleText(std::string_view title);
    void OnBackButtonClick();
    void Close() {
        if (onClosed) onClosed(*this);
    }
    // What the hub, the chat and the guide do after a press.
    static inline std::function<void(BackScreen&)> onPressed, onClosed, onShown;
};

class AllBackScreen : public ActiveScreen {
public:
    void OnAllBackButtonClick() { OnBackAll(); }
};
