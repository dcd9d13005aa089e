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

class OpenPortalWindow : public Component {  // a cave mouth: whoever walks in is asked where to go
public:
    void OnTriggerEnter(Shape& other) override;
};
