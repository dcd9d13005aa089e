// On this panel the player chooses the kind of match: with companions, alone, or three against three.
#pragma once
#include "game/items/BenchScreen.h"

class ArenaSelectScreen : public BenchScreen {
public:
    void OnClick1VS1();
    void OnClick1CVS1C();
    void OnClick3VS3();
    void GoToLobby();
    void OnFirstFrame() override;
    void OnBack() override { GoToLobby(); }
};
