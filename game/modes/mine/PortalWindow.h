// The way from the village to the mine or the jungle.
#pragma once
#include "game/ui/ActiveScreen.h"

class PortalWindow : public ActiveScreen {
public:
    void OnMiningButtonClick() { Choose("Mine"); }
    void OnForestButtonClick() { Choose("Jungle"); }
    void OnNoButtonClick();

private:
    void Choose(const char* place);
    static void Initialize(const char* place);
};

class OpenPortalWindow : public Component {  // the entrance of a cave: asks a player who walks in where to go
public:
    void OnTriggerEnter(Shape& other) override;
};
