// The player has fallen: up again for diamonds, or home.
#pragma once
#include "game/ui/ActiveScreen.h"

class GameOverScreen : public ActiveScreen {
public:
    Ref<Text> reviveAmount, partyGameover;
    Ref<Node> Revive, Note;
    static inline std::function<void()> elsewhere;  // gets the player up where no stage runs

    void Show() override;
    void OnFrame() override;
    void OnDestroyed() override;
    bool HasNoWayBack() const override { return true; }
    void OnReviveClick();
    static bool IsRevivalPending();  // to get up: the answer is on its way
    void OnBackToVillageClick();

private:
    Task Rise();
    bool isReviveClicked = false;
};
