// The player has fallen: up again for diamonds, or home.
#pragma once
#include "game/ui/ActiveScreen.h"

class GameOverScreen : public ActiveScreen {
public:
    Ref<Text> reviveAmount, partyGameover;

    void Show() override;
    void OnBack() override {}  // there are only two ways
    void OnReviveClick();
    void OnBackToVillageClick();

private:
    Task Rise();
    bool isReviveClicked = false;
};
