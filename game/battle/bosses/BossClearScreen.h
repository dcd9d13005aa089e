// The victory over a single boss: who has done how much, what it was worth; then back to the village by itself.
#pragma once
#include "game/ui/ActiveScreen.h"

class BossClearScreen : public ActiveScreen {
public:
    Ref<Node> PlayerDealList, PlayerInfoContainer, Slot1;

    // What the raid's driver tells: the damage of each in `currentBossRoom`, in that order, and the boss's whole
    // health.
    static inline List<double> damageDealt;
    static inline double TotalMonsterBossHP = 0;

    void Show() override;
    bool HasNoWayBack() const override { return true; }

private:
    void SetPlayerInfo();
    Task SetPlayerDeal();
    void ShowDamageShares();
};
