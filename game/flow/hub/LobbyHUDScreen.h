// What lies over the village: who plays, with health, purse and level, and the buttons to everything else.
#pragma once
#include "game/ui/ActiveScreen.h"

class LobbyHUDScreen : public ActiveScreen {
public:
    Ref<Text> playerNameLabel, playerLevelLabel, playerCurrentHPLabel, playerMaxHPLabel, playerCurrentMPLabel,
        playerMaxMPLabel, goldValueLabel, gemValueLabel, staminaValueLabel, expPercentage, ChannelText;
    Ref<Image> hpSlider, mpSlider, EXPBar;
    Ref<Toggle> showHUDToggle;
    Ref<Node> hudContainer, playerCurrencyContainer;  // the folded feature buttons; the purse

    // Shows the game state as it is now. Panels call these after they have changed something.
    void InitializePlayerInfoHUD();
    void InitializeHUDLabels();
    void InitializeHPSlider();
    void InitializeMPSlider();
    void InitializeEXPSlider();
    static void Refresh(void (LobbyHUDScreen::*what)());  // of the open one, if any

    // The purse can be drawn over other panels, and moved; 0, 0 puts it back.
    void PlayerCurrencyContainerMoveSet(float x, float y);
    void PlayerCurrenyContainerHierarchyUp() { playerCurrencyContainer->SetLastSibling(); }

    void OnShowHUDToggleClick();
    void OpenPanel(std::string panel);  // a feature's button; says so where there is none yet
    void OnAdventureClick();            // out of the village, to the map

    static inline std::vector<std::function<void(LobbyHUDScreen&)>> onShown;  // badges, hints, potions, timers

    void Show() override;
    void CloseRun() override;

private:
    Vec2 originPos;
};
