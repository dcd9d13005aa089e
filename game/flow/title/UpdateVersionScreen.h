// Says that there is a newer version.
#pragma once
#include "game/ui/ActiveScreen.h"

class UpdateVersionScreen : public ActiveScreen {
public:
    Ref<Node> Update;  // only where this edition has a store page
    void OnCreated() override;
    void OnExitButtonClick();
    void OnUpdateButtonClick();
};
