// The way from the village to the mine or the jungle.
#pragma once
#include "game/ui/ActiveScreen.h"

class PortalWindow : public ActiveScreen {
public:
    void OnMiningButtonClick() { Choose(false); }
    void OnForestButtonClick() { Choose(true); }
    void OnNoButtonClick();

private:
    void Choose(bool jungle);
    static void Initialize(bool jungle);
};

class OpenPortalWindow : public Component {  // the entrance of a cave: asks a player who walks in where to go
public:
    void OnTriggerEnter(Shape& other) override;
};
