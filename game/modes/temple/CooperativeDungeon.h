// The temple, a dungeon for parties. What the leader taps on its panel is also chosen on the members' panels.
#pragma once
#include "game/modes/results/FightResult.h"

struct CooperativeDungeonData;

struct CooperativeDungeon {
    static const CooperativeDungeonData* FindMission(int id);
    // Called in the leader's game: every member pays a ticket, or nobody; then the fight begins for all.
    static Task Enter(const CooperativeDungeonData& mission);
    static void StartFight();         // begins the mission in `curCooperativeDungeonData`
    static void ResetDailyEntries();  // on a new day all missions can be entered again
};

class CooperativeDungeonRankSlot : public Component {  // a row of the ranking
public:
    Ref<Image> trophy;
    Ref<Text> rankText, recordText;
    List<Ref<Text>> names;
    void SetSlot(int rank, const List<std::string>& members, const std::string& record);
};

class CooperativeDungeonStartScreen : public BenchScreen {
public:
    List<Ref<Image>> mainTabs, difficultTabs, rankTabs;
    Ref<Text> remainText, curTicketText, useTicketText, startButtonText, nameText, guideText, ruleText;
    Ref<Text> partyText;  // what a party's member waits for
    Ref<Image> mainPicture;
    Ref<Node> infoWindow, rankWindow, rewardWindow;
    List<Ref<Node>> rewardItems;  // one for each difficulty
    List<Ref<CooperativeDungeonRankSlot>> rankSlots;
    Ref<Node> noRank;

    void OnChooseDungeonButtonClick(int tab);
    void OnChooseDifficultyButtonClick(int tab);
    void ChooseDungeonForMember(int tab);    // chooses a dungeon, by the player's own tap or his leader's
    void ChooseDifficultyForMember(int id);  // the mission's number, from 1
    void OnRewardButtonClick();
    void OnRankButtonClick();
    void OnChooseRankDifficultyButtonClick(int tab);
    void OnInfoButtonClick(bool open);
    void OnPartyButtonClick();
    void OnStartButtonClick();
    Task Reload() override;
    void Show() override;
    void OnFrame() override;
    void Redraw() override;
    void OnBack() override;

private:
    Task ShowRanks(int difficulty);
    int curDungeonId = 1;
};
