// Says that there is a newer version.
#pragma once
#include "game/ui/ActiveScreen.h"

class UpdateVersionScreen : public ActiveScreen {
public:
    Ref<Node> Update;  // the button to the store; hidden if this edition has no store page
    void OnCreated() override;
    void OnExitButtonClick();
    void OnUpdateButtonClick();
};
