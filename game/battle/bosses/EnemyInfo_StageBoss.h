// A boss's stats and its health bar. The bar has five parts that empty one after the other, and it follows the boss's
// health with a delay.
#pragma once
#include "game/battle/spawn/EnemyInfo.h"

class EnemyInfo_StageBoss : public EnemyInfo {
public:
    void OnCreated() override;
    void OnFrame() override;
    void RefillHealthBar();  // fills all five parts at once

protected:
    void Init(const std::vector<Value>& data) override;
    void Alive() override;
    void Die(int DamageType, int PetSlot) override;

private:
    void ReadRaidData(const std::vector<Value>& data);
    void ReadSummonedData(const std::vector<Value>& data);
    void LerpHp();
    void UpdateHealthBarDirection();
    void ShowOrHideHealthBar();
    void UpdateHealthBarPart();
};
