// How a run through the chaos gate stands, and how players rank there.
#pragma once
#include <array>

#include "game/core/Game.h"

struct ChaosGateData {
    enum EGameState { NONE, PLAY, GAMEOVER };
    enum class EDataLoading { MY_RANK, TOTAL_RANK, WAVE_REWARD_DIA, POINT, END };
    struct tagRewardsInfo {
        int nID = 0;
        std::string strName;
        int nNum = 0;
    };
    struct tagPlayerData {
        std::string strID, strRanking, strPoint, strLevel;
    };

    static ChaosGateData& Instance() {
        static auto& run = *new ChaosGateData;
        return run;
    }

    // --- This run
    EGameState m_eGateState = NONE;
    static constexpr int killsPerWave = 5;
    int m_nChaosGatePoint = 0, m_nCurChaosKill = 0, m_nReachWave = 0;
    int m_nCycleLevel = 1;  // the round, from 1: a new one begins when all groups of monsters have come
    bool m_bLuluSpawn = false;
    int m_nRewardLulu = 0, m_nRewardGoldLulu = 0, m_nLuluSpawnCount = 0;
    float m_fTime = 0;  // how long the run lasted, in seconds
    List<int> fallen;   // kills of each kind in `monsterKinds`; the last number is for LuLu, who is not in that table
    int pointsPerLulu = 0;
    bool isRunAccepted = false;  // whether the server allows the run to begin
    List<tagRewardsInfo> m_listRewards;

    // --- The season
    std::string m_DateTime;
    int paidRuns = -1;            // runs left that earn rewards: today's and the bought ones; -1: not told
    tagPlayerData m_tPlayerData;  // the player's own row in the ranking
    List<tagPlayerData> m_arrTotalPlayerData;
    std::array<bool, std::size_t(EDataLoading::END)> m_arrDataLoading{};
    bool loadData = false;

    bool IsDownloadRank() const {
        auto has = [&](EDataLoading what) { return m_arrDataLoading[std::size_t(what)]; };
        return has(EDataLoading::MY_RANK) && has(EDataLoading::TOTAL_RANK) && has(EDataLoading::POINT);
    }
    // Reads the answer after a run as text: whether LuLu comes next time, then the rewards' kinds, names and amounts,
    // as in "true@1,2@Gold,Shield@5,6".
    void InitInfoData(const std::string& strData);

    void Init() {  // begins a new run; keeps `m_bLuluSpawn`, which the last run has decided
        m_eGateState = PLAY;
        m_nCycleLevel = 1;
        isRunAccepted = false;
        for (int* count : {&m_nChaosGatePoint, &m_nCurChaosKill, &m_nReachWave, &m_nRewardLulu, &m_nRewardGoldLulu,
                           &m_nLuluSpawnCount})
            *count = 0;
        m_listRewards.clear();
        fallen.clear();
    }
};
