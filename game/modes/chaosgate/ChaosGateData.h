// How a run through the chaos gate stands.
#pragma once

struct ChaosGateData {
    static ChaosGateData& Instance() {
        static ChaosGateData run;
        return run;
    }
    int m_nChaosGatePoint = 0, m_nCurWave = 0, m_nCurChaosKill = 0, m_nReachWave = 0;
    int m_nCycleLevel = 1;  // its monsters have come round so often
    bool m_bLuluSpawn = false;
    int m_nRewardLulu = 0, m_nRewardGoldLulu = 0, m_nLuluSpawnCount = 0;

    void Init() { *this = {}; }
};
