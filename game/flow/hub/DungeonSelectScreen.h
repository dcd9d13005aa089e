// A row of dungeons to enter. The code that opens the panel says which of them are shown.
#pragma once
#include "game/ui/ActiveScreen.h"

class DungeonSelectScreen : public ActiveScreen {
public:
    enum class DungeonType { NONE, CHAOSGATE, DAILYDUNGEON, ADVENTURE, COOPERATION, EQUIPMENT };
    List<Ref<Node>> dungeonButtons;
    Ref<Text> titleText, contentsText;

    void SetButtonIndex(const std::vector<int>& indexes);  // the dungeons to show; all others are hidden
    void OnClickDungeonButton(int type);
    static bool Enter(DungeonType type);  // false: refused, and a message has said why
    void OnCloseClick();
};
