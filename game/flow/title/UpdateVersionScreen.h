// Says that there is a newer version.
#pragma once
#include "game/ui/ActiveScreen.h"

class UpdateVersionScreen : public ActiveScreen {
public:
    void OnExitButtonClick();
    void OnUpdateButtonClick();
};
