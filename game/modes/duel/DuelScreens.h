// The duels' panels: which kind, against whom, both sides' numbers, bars while they fight, and the result.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/items/ListScreen.h"
#include "game/modes/duel/Duel.h"

class ArenaScreen : public BenchScreen {  // "ArenaPanel"
public:
    void OnAiVsAiButtonClick() { StartTask(Work(Open(0))); }
    void OnCompanionBrawlButtonClick() { StartTask(Work(Open(1))); }
    void OnPVPButtonClick() { StartTask(Work(Open(2))); }
    void Show() override;
    void OnBack() override;

private:
    Task Open(int kind);  // once the player's rank is known
};

class DuelListScreen : public ListScreen {  // "AiVsAiPanel", "CompanionBrawlPanel", "TeamBattlePanel"
public:
    Ref<Text> classValueLabel, rankValueLabel, reputationValueLabel;
    void OnRefreshButtonClick();
    void OnSetupTeamButtonClick();
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    void Challenge(const Duelist& opponent);
    List<Duelist> opponents;
};

class DuelConfirmScreen : public BenchScreen {
public:
    void OnStartButtonClick();
    void Redraw() override;
};

class PVPHUDScreen : public ActiveScreen {  // "PVPHUDPanel", "PVPPetHUDPanel"
public:
    void OnFrame() override;
    void OnBack() override {}
};

class PVPEndScreen : public BenchScreen {
public:
    Ref<Node> clearedBanner, unclearedBanner;
    Ref<Text> reputationPoints, currentRankPoints;
    void ShowResult(bool won);
    void OnRematchButtonClick();
    void OnBackToLobbyButtonClick();
    void OnBack() override {}
};
