// The chaos gate: the player defends a castle against monsters that come without end, until he or the castle falls.
// Here are the way in, the castle and the mode's panels.
#pragma once
#include "engine/data/Format.h"
#include "game/modes/results/FightResult.h"

class Rows;

struct ChaosGate {
    static constexpr int stage = 3000, opensAfterStage = 3 * 15 + 8;  // stage 8 of the fourth map; a map has 15 stages
    // `Repeated`: paid once, the fight begins again by itself until the player stops it.
    enum Runs { Single, Repeated };
    static Task Enter(Runs runs);
    static void StartFight();
};

class ChaosGateCastle : public Component {
public:
    int CASTLE_MAX_HP = 3000, CASTLE_DAMAGE = 100;
    int m_nHP = 0;

    int GetCastleHpRate(int nHP) const { return nHP < 1 ? 0 : 100 * nHP / CASTLE_MAX_HP; }  // percent
    void UpdateCastleAni();
    void OnCreated() override;
    void OnDestroyed() override;
    void OnTriggerEnter(Shape& other) override;

    static Ref<ChaosGateCastle> Instance() { return instance; }

private:
    static inline Ref<ChaosGateCastle> instance;
};

class ChaosGateStartScreen : public BenchScreen {
public:
    Ref<Text> weeklyText1, weeklyText2, leftTimeText, m_pMyRanking, m_pPoint, paidRuns, startButtonText;
    Ref<Image> Infinity, Start;
    List<Ref<Text>> rankTexts, rankRewardTexts;
    List<Ref<Image>> rankTabs;  // the first ten, the first hundred, all
    Ref<Rows> rows;
    Ref<Node> companionContainer, potionContainer, rewardWindow;

    void OnShowRewards();
    void OnStart();
    void OnStartInfinity();
    void OnClickRank(int tab);
    void OnPositionButtonClick(int place);
    void OnShowCompanion();
    void OnShowPotion();
    void CheckForPotionSlot() { Redraw(); }

    Task Reload() override;
    void Show() override;
    void Redraw() override;
    void OnBack() override;
    void OnFrame() override;

    static int GetWeekOfMonth(DateTime date);

private:
    void ShowDiamondsByRank();
    void ShowOwnRank();
    void ShowRewardedRuns();
    void ShowStartButtons();
    void ShowBestPlayers();
    void ReadServerTime();
    void SetWeeklyText();
    DateTime nowTime;          // the server's time when the panel asked for it
    double nowTimeReadAt = 0;  // the same moment, in `Time::RealSecondsSinceStart`
    int tab = 0, secondsSinceRead = -1;
};

class ChaosGateClearScreen : public FightResult {
public:
    List<Ref<Text>> counters;  // time, best combo, kills, waves, points, gold
    Ref<Text> grade, playerName, playerLevel;
    Ref<Image> playerImage;
    Ref<Slider> playerSlider;  // the player's experience
    Ref<Node> ReapetCheckPanel, monsterDetail, arrowButton;

    static const char* GetScore(int waves);
    void OnStopReapetButtonClick();
    void OnLeftArrowButtonClick() { ScrollKills(-1); }
    void OnRightArrowButtonClick() { ScrollKills(1); }
    void OnClickItemInventoryButton() { VisitPanel("InventorySystemPanel"); }
    void OnClickSkillInventoryButton() { VisitPanel("SkillsPanel"); }
    void OnClickCompanionInventory() { VisitPanel("CompanionInventoryPanel"); }
    void OnClickItemMall() { VisitPanel("ShopWelcomePanel"); }
    void Show() override;

protected:
    Task Again() override;

private:
    Task ShowRunResult();
    Task ShowNumbers(std::int64_t earnedGold);
    void ShowPlayer();
    void ShowKills();
    void ScrollKills(int kinds);
    void VisitPanel(const char* panel);
    int slotCounter = 0;  // index of the first monster kind that the list shows
};
