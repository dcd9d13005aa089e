// The screen after the victory over a single boss: it shows each player's share of the damage, and the gold won. After
// some seconds it goes back to the village by itself.
#pragma once
#include "game/ui/ActiveScreen.h"

class BossClearScreen : public ActiveScreen {
public:
    Ref<Node> PlayerDealList, PlayerInfoContainer, Slot1, OK;

    // `SingleBoss.cpp` sets both before it opens this screen: the damage of each player, in the order of
    // `currentBossRoom`, and the damage of all players together.
    static inline List<double> damageDealt;
    static inline double TotalMonsterBossHP = 0;

    void Show() override;
    void Leave();
    bool IgnoresBackKey() const override { return true; }

private:
    bool isLeaving = false;
    void SetPlayerInfo();
    Task SetPlayerDeal();
    void ShowDamageShares();
    void ShowGold();
};
