// The result of a match in the arena: reports it to the server, and shows the new medals, rating and rank. The fight
// has set `ArenaHandler::judg` before this panel opens.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/items/BenchScreen.h"

class ArenaClearScreen : public BenchScreen {
public:
    Ref<Text> medal, arenaRating, arenaRank, playerName, playerLevel;
    Ref<Node> victory, defeat, result, enemyInfoPanel;

    void OnClickMain();
    void OnClickRematching();
    void OnFirstFrame() override;
    bool IgnoresBackKey() const override { return true; }

private:
    Task ReportResult();
    Task ShowResult();  // "victory" or "defeat", and then both sides
    void PlayAnimation(bool hasWon);
    void ShowPlayer();
    void ShowOpponents();
    Task Cheer();
};
