// How a match in the arena has ended: reports it, and shows what it has moved. The field's core has set
// `ArenaHandler::judg` before it opens this.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/items/BenchScreen.h"

class ArenaClearScreen : public BenchScreen {
public:
    Ref<Text> medal, arenaRating, arenaRank, playerName, playerLevel;
    Ref<Image> playerFace;
    Ref<Node> victory, defeat, result, enemyInfoPanel;

    void OnClickMain();
    void OnClickRematching();
    void OnFirstFrame() override;
    bool HasNoWayBack() const override { return true; }

private:
    Task ReportResult();
    Task ShowResult();
    Task Cheer();
};
