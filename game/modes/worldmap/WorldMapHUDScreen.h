// Over the world map: the way back to the village, what the player has, and why a stage is closed.
#pragma once
#include "game/ui/ActiveScreen.h"

class WorldMapHUDScreen : public ActiveScreen {
public:
    Ref<Text> staminaValueLabel, StarCountText;

    void OnFrame() override;
    void OnBackButtonClick();
    void BackToLobby();
    void OnSettingsButtonClick();
    void OnMapsButtonClick();  // all maps at once

private:
    int stamina = -1, stars = -1;  // as they are shown
};

class WorldMapNoticeScreen : public ActiveScreen {
public:
    void OnOkButtonClick();
    void OnBack() override;
};
