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
    void RunBackButtonMine();  // the mine's panels: a tool for the hands again
    void SavingCompanionStatus(std::string CompanionData);

    // What the places behind the panels do about it: the village, the mine.
    static inline std::vector<std::function<void()>> onPressed;
};

class AllBackScreen : public ActiveScreen {
public:
    void OnAllBackButtonClick() { OnBackAll(); }
};

class BackButton : public Component {
public:
    Ref<Node> Create(float x, float y, float width, float height, std::function<void()> action, Ref<Node> parent);
    // Closes the panel loaded as number `nCount`, or all down from there.
    void BackToPrevScreen(int screenNumber, bool onlyThisOne);
    Ref<Node> m_pObj;
};
