// The tower of despair: floor by floor, alone. Who is slow burns.
#pragma once
#include "game/core/state/Scenes.h"
#include "game/modes/results/FightResult.h"
#include "game/net/Ask.h"

struct Mode;

struct DespairTower {
    static constexpr int ticket = 734;
    static List<Reward> RewardsOf(int floor);
    static TaskOf<Answer> Ranking();  // the best, and how often one may still enter today
    static Task Enter();              // the entry is taken as the floor's monster is asked for
    static void StartFight();
    static TaskOf<Answer> Claim();                           // what the current floor has won
    static Task SendMessage(std::string value);              // to the server's log: what went wrong
    static Mode BaseMode(GameInformation::ForestType type);  // what tower and territory have in common
    static void HideReviveOption();  // whoever has fallen here, or in the territory, cannot get up again
};

class DespairTowerLobbyScreen : public BenchScreen {
public:
    Ref<Text> towerName, tickCount, startButtonText;
    List<Ref<Text>> rankingName, towerFloorName;  // the first three; the floors around the own one
    Ref<Node> towerStartButton, rewardItems, rewardSoldout;

    void OnClickRewardChange(int button);  // 1 to 5, from the highest floor down
    void OnStartButtonClick();
    Task Reload() override { return RankingCheck(); }
    void Show() override;
    void Redraw() override;

private:
    Task RankingCheck();
    int shown = 3;
};

class DespairClearScreen : public FightResult {
public:
    void SetOccReward(bool isHeld);  // of a stage of the territory, or that it was won too late
};
