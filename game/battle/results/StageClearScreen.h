// What a won stage was worth: one thing after another appears, then what it has left.
#pragma once
#include <array>

#include "game/ui/ActiveScreen.h"

class StageClearScreen : public ActiveScreen {
public:
    Ref<Node> stageClearButtonContainer, playerInformationContainer, arrowButton, monsterDetail, enemiesDefeatedLabel,
        bossDetail;
    Ref<Text> clearTimeValue, maxComboValue, enemiesDefeatedValue, StageExpValue, BonusExpValue, TotalExpValue,
        goldLootValue, StageName, playerName, playerLevel;  // what stands in a row appears with it
    Ref<Node> rankSS, rankS, rankA, rankB, rankC, rankD;
    List<Ref<Node>> stars;
    Ref<Image> playerImage;
    Ref<Slider> playerSlider;  // experience
    Ref<SkeletonAnimation> levelUp;

    int stageCount = 0;  // the stage, from 0
    std::string StageRank = "D";
    int slotCounter = 0;            // the first kind in the table of monsters
    bool isRead = false;            // the drops may cover it
    bool hasShownNewLevel = false;  // the new level, too

    void Show() override;
    bool HasNoWayBack() const override { return true; }
    void OnFrame() override;
    Task CheckLeveUP(int pastLevel);  // the bar runs through the levels that were won

    void OnReplayButtonClick();
    void OnClickReturnVillageButton();
    void OnClickReturnWorldMapButton();
    void OnClickNextStageButton();
    void OnLeftArrowButtonClick() { Turn(-1); }
    void OnRightArrowButtonClick() { Turn(1); }

private:
    Task Cheer();
    Task Reveal();
    void ShowDefeatedMonsters();
    void ShowMonsterRow(int row, int kindIndex);
    void ShowDamageShares();
    void ShowComboAndExperience();
    void Rank();
    Task WaitUntilRead();
    Task MissionBackground();
    Task LevelUpAnimation();
    void Turn(int by);

    bool isClearTime = false;  // it is being counted up
    float time = 0;
    int countSpeed = 0;
};
