// Two panels over the world map: one with the buttons, stamina and stars, and a notice that a stage is still closed.
#pragma once
#include "game/ui/ActiveScreen.h"

class WorldMapHUDScreen : public ActiveScreen {
public:
    Ref<Text> staminaValueLabel, StarCountText;

    void OnFrame() override;
    void OnBackButtonClick();
    void BackToLobby();
    void OnSettingsButtonClick();
    void OnMapsButtonClick();  // shows or hides the list of all maps

private:
    int stamina = -1, stars = -1;  // the numbers that the panel shows now
};

class WorldMapNoticeScreen : public ActiveScreen {
public:
    void OnOkButtonClick();
    void OnBack() override;
};
