// The victory over a single boss: each player's share of the damage and the gold won. After some seconds it leads back
// to the village by itself.
#pragma once
#include "game/ui/ActiveScreen.h"

class BossClearScreen : public ActiveScreen {
public:
    Ref<Node> PlayerDealList, PlayerInfoContainer, Slot1;

    // Set by the mode before it opens this panel: the damage of each player in `currentBossRoom`, in that order, and
    // the damage of all together.
    static inline List<double> damageDealt;
    static inline double TotalMonsterBossHP = 0;

    void Show() override;
    bool IgnoresBackKey() const override { return true; }

private:
    void SetPlayerInfo();
    Task SetPlayerDeal();
    void ShowDamageShares();
};
