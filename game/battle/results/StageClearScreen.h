// The results of a won stage: the values appear one after another, then the drops.
#pragma once
#include <array>

#include "game/ui/ActiveScreen.h"

class StageClearScreen : public ActiveScreen {
public:
    Ref<Node> stageClearButtonContainer, playerInformationContainer, arrowButton, monsterDetail, enemiesDefeatedLabel,
        bossDetail;
    Ref<Node> Coming;  // says that the drops come next
    Ref<Text> clearTimeValue, maxComboValue, enemiesDefeatedValue, StageExpValue, BonusExpValue, TotalExpValue,
        goldLootValue, StageName, playerName, playerLevel;  // each value appears together with its row
    Ref<Node> rankSS, rankS, rankA, rankB, rankC, rankD;
    List<Ref<Node>> stars;
    Ref<Image> playerImage;
    Ref<Slider> playerSlider;  // experience
    Ref<SkeletonAnimation> levelUp;

    int stageCount = 0;  // the stage's number, from 0
    std::string StageRank = "D";
    int slotCounter = 0;            // index of the first monster kind in the table
    bool isRead = false;            // the player has had time to read, so the drops may cover it
    bool hasShownNewLevel = false;  // the new level has been shown, too

    void Show() override;
    bool IgnoresBackKey() const override { return true; }
    void OnFrame() override;
    Task CheckLeveUP(int pastLevel);  // moves the experience bar through all levels that were gained

    void OnReplayButtonClick();
    void OnClickReturnVillageButton();
    void OnClickReturnWorldMapButton();
    void OnClickNextStageButton();
    void OnLeftArrowButtonClick() { Turn(-1); }
    void OnRightArrowButtonClick() { Turn(1); }

private:
    void ShowPlayer();
    void PlayFanfare();
    Task Cheer();
    void RememberStage();
    Task Reveal();
    void ShowStageAndTime();
    void StartCountingTime();
    void ShowMonstersOrDamage();
    void ShowDefeatedMonsters();
    void ShowMonsterRow(int row, int kindIndex);
    void ShowDamageShares();
    void ShowComboAndExperience();
    void ShowStars();
    void ShowRank();
    void ShowGold();
    Task WaitUntilRead();
    Task ShowNewLevelAndDrops();
    void ShowButtonsToGoOn();
    void CelebrateNewLevel();
    Task LevelUpAnimation();
    void Turn(int by);

    bool isClearTime = false;  // the time is still counting up
    float time = 0;
    int countSpeed = 0;
};
