// The bar with which the player goes back, and a back button that a panel makes for itself.
#pragma once
#include "game/ui/ActiveScreen.h"

class BackScreen : public ActiveScreen {
public:
    Ref<Text> titleText;
    Ref<Node> BackButton;
    int Count = 0;  // how many screens one press closes; 0: all but the first

    void SetTitleText(std::string_view title);
    void OnBackButtonClick();
    void RunBackButtonMine();  // in the mine: gives the character its mining tool back
    void SavingCompanionStatus(std::string CompanionData);

    // Run after each press, so that the village can show its buttons again.
    static inline std::vector<std::function<void()>> onBackPressed;
};

class AllBackScreen : public ActiveScreen {
public:
    void OnAllBackButtonClick() { OnBackAll(); }
};

class BackButton : public Component {
public:
    Ref<Node> Create(float x, float y, float width, float height, std::function<void()> action, Ref<Node> parent);
    // Closes the panel at this index of `LoadedScreenNames()`. Without `onlyThisOne`, closes all from there down to
    // index 1.
    void BackToPrevScreen(int screenNumber, bool onlyThisOne);
    Ref<Node> m_pObj;
};
