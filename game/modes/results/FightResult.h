// What a fight has come to: the time it took, what it has brought, the two ways on. A new panel is made of the pieces
// in results.ui, and a class below this one says what "Again" is.
#pragma once
#include "game/items/BenchScreen.h"
#include "game/items/rewards/Reward.h"

void ShowRewardTiles(Ref<Node> row, const List<Reward>& rewards);  // its first child is the pattern

class FightResult : public BenchScreen {
public:
    Ref<Text> clearTimeText;
    Ref<Node> tiles;

    void SetClearTime(float seconds);
    void SetRewards(const List<Reward>& rewards);
    void OnClickLobbyButton();  // a party's leader takes all along
    void OnClickReplayButton();
    void PartyReturnLobby();  // its leader goes

    void Show() override;
    bool HasNoWayBack() const override { return true; }

    static inline bool isBagFull = false;  // something had no place; the next result says so, once

protected:
    virtual Task Again() { return {}; }                             // the mode's way in
    void PressLater(float seconds, void (FightResult::*button)());  // one of the buttons, by itself
    TaskHandle soon;                                                // `Stop` it, and the player chooses

private:
    Task AnimateClearTime(int seconds);
    void ShowClearTime(int hours, int minutes, int seconds);
};
