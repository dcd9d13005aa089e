// The tower of despair: one player alone, floor by floor. If he is slow, fire takes his health.
#pragma once
#include "game/core/state/Scenes.h"
#include "game/modes/results/FightResult.h"
#include "game/net/Ask.h"

struct Mode;

struct DespairTower {
    static int Tickets();  // how many the player has
    static List<Reward> RewardsOf(int floor);
    static TaskOf<Answer> Ranking();  // loads the best players, and how often this one may still enter today
    // Checks whether the player may enter, then begins the fight. The server takes the entry or ticket later: when the
    // game asks it for the floor's monster.
    static Task Enter();
    static void StartFight();
    static TaskOf<Answer> Claim();                           // gets the reward of the current floor
    static Task SendMessage(std::string value);              // writes to the server's log what went wrong
    static Mode BaseMode(GameInformation::ForestType type);  // the rules that the tower and the territory share
    static void HideReviveOption();  // for the tower and the territory, where a fallen character can't be revived
};

class DespairTowerLobbyScreen : public BenchScreen {
public:
    Ref<Text> towerName, tickCount, startButtonText;
    List<Ref<Text>> rankingName, towerFloorName;  // the best three players; the floors around the player's own
    Ref<Node> towerStartButton, rewardItems, rewardSoldout;

    void OnClickRewardChange(int button);  // shows the rewards of one of the five floors on the panel; 1 is the highest
    void OnStartButtonClick();
    Task Reload() override { return RankingCheck(); }
    void Show() override;
    void Redraw() override;

private:
    Task RankingCheck();
    void ShowFloors();
    void ShowRewards(int floor);
    int chosenButton = 3;
};

class DespairClearScreen : public FightResult {
public:
    void SetOccReward(bool isHeld);  // shows a territory stage's points, or "Time Out" if it was won too late
};
