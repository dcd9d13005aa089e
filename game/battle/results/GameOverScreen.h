// The player has died: he can revive for diamonds, or go back to the village.
#pragma once
#include "game/ui/ActiveScreen.h"

class GameOverScreen : public ActiveScreen {
public:
    Ref<Text> reviveAmount, partyGameover;
    Ref<Node> Revive, Note;
    static inline std::function<void()> reviveForFree;  // set in the arena, where a revival costs nothing

    void Show() override;
    void OnFrame() override;
    void OnDestroyed() override;
    bool IgnoresBackKey() const override { return true; }
    void OnReviveClick();
    static bool IsRevivalPending();  // the player has chosen to revive, and the server has not answered yet
    void OnBackToVillageClick();

private:
    Task Rise();
    bool isReviveClicked = false;
};
