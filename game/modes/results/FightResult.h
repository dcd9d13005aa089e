// The panel after a fight: how long it took, what it has brought, and the buttons "village" and "again". A mode derives
// its own panel from this class, builds it from the pieces in results.ui, and says in `Again` how the fight is
// repeated.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/items/rewards/Reward.h"

void ShowRewardTiles(Ref<Node> row, const List<Reward>& rewards);  // copies the row's first child for each reward

class FightResult : public BenchScreen {
public:
    Ref<Text> clearTimeText;
    Ref<Node> tiles;

    void SetClearTime(float seconds);
    void SetRewards(const List<Reward>& rewards);
    void OnClickLobbyButton();  // to the village; a party's leader takes the members along
    void OnClickReplayButton();
    void PartyReturnLobby();  // to the village, for this player alone; also called when his party's leader goes there

    void Show() override;
    bool IgnoresBackKey() const override { return true; }

    static inline bool isBagFull = false;  // a reward found no room in the bag: the next result panel says so, once

protected:
    virtual Task Again() { return {}; }  // begins the same fight again
    // Presses one of the buttons by itself after `seconds`.
    void PressButtonAfter(float seconds, void (FightResult::*button)());
    // The task of `PressButtonAfter`. `Stop` it to let the player choose a button himself.
    TaskHandle buttonPressTask;

private:
    Task AnimateClearTime(int allSeconds);
    void ShowClearTime(int hours, int minutes, int seconds);
};
