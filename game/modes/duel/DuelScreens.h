// The duels' panels, one after the other: the kinds, the opponents, both sides' stats, the bars during the fight, and
// the result.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/items/ListScreen.h"
#include "game/modes/duel/Duel.h"

class ArenaScreen : public BenchScreen {  // on the panel "ArenaPanel"
public:
    Ref<Text> goldValueLabel, gemValueLabel, arenaPointsValueLabel;
    // Set before this panel opens: it then goes on to that kind of duel at once.
    static inline bool isFromAchievementAiVsAi = false, isFromAchievementCompBrawlMode = false,
                       isFromAchievementTeamBattleMode = false;
    void OnAiVsAiButtonClick() { StartTask(Work(Open(DuelKind::AiVsAi))); }
    void OnCompanionBrawlButtonClick() { StartTask(Work(Open(DuelKind::CompanionBrawl))); }
    void OnPVPButtonClick() { StartTask(Work(Open(DuelKind::TeamBattle))); }
    void OnGoldPlusButtonClick();
    void OnArenaPointsPlusButtonClick();
    void OnSettingsButtonClick();
    void InitializePlayerCurrencies();
    void Redraw() override { InitializePlayerCurrencies(); }
    void Show() override;

private:
    Task Open(int kind);  // loads the player's rank, then shows the opponents
};

class DuelListScreen : public ListScreen {  // on "AiVsAiPanel", "CompanionBrawlPanel" and "TeamBattlePanel"
public:
    Ref<Text> classValueLabel, rankValueLabel, reputationValueLabel;
    Ref<Text> goldValueLabel, gemValueLabel, arenaPointsValueLabel;
    void OnRefreshButtonClick();
    void OnSettingsButtonClick();
    void OnSetupTeamButtonClick();
    void GetPlayersInfo() { StartTask(Work(ShowViewOnlyPlayers())); }
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    void ShowOwnRank();
    void ShowOwnMoney();
    void ShowOpponent(ListRow& row, const Duelist& opponent);
    void Challenge(const Duelist& opponent);
    Task Refresh();
    Task ShowViewOnlyPlayers();
    Task SetupTeam();
    List<Duelist> opponents;
};

class DuelConfirmScreen : public BenchScreen {
public:
    void OnStartButtonClick();
    void Redraw() override;
};

class PVPHUDScreen : public ActiveScreen {  // on "PVPHUDPanel" and "PVPPetHUDPanel"
public:
    void OnFrame() override;
    void OnBack() override {}
};

class PVPEndScreen : public BenchScreen {
public:
    Ref<Node> clearedBanner, unclearedBanner;
    Ref<Text> verdict, reputationPoints, currentRankPoints;
    // `clockVerdict`: the score as text if the duel ended because its time was up, otherwise "".
    void ShowResult(bool won, const std::string& clockVerdict);
    void OnRematchButtonClick();
    void OnBackToLobbyButtonClick();
    void OnBack() override {}
};
