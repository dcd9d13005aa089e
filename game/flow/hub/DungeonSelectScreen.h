// Where to go: a row of dungeons, of which the opener shows some.
#pragma once
#include "game/ui/ActiveScreen.h"

class DungeonSelectScreen : public ActiveScreen {
public:
    enum class DungeonType { NONE, CHAOSGATE, DAILYDUNGEON, ADVENTURE, COOPERATION, EQUIPMENT };
    List<Ref<Node>> dungeonButtons;
    Ref<Text> titleText, contentsText;

    void SetButtonIndex(const std::vector<int>& indexes);  // those to show
    void OnClickDungeonButton(int type);
    static bool Enter(DungeonType type);  // false: the player knows why not
    void OnCloseClick();
};
