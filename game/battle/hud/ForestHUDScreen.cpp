#include "game/battle/hud/ForestHUDScreen.h"

#include "engine/ui/Graphics.h"

FIELDS(ForestHUDScreen, ActiveScreen, playerName, playerLevel, channelText, hpNumerator, hpDenominator, mpNumerator,
       mpDenominator, goldValue, gemValue, staminaValue, expPercentage, hpSlider, mpSlider, expBar, movementHUDToggle,
       movementCloseHUDToggle, movementContainer, goldGetAnimation, partyPopUp)
CALLS(ForestHUDScreen, OnPauseClick, OnMoveMentToggleClick, OnMoveMentCloseToggleClick)

void ForestHUDScreen::Show() { ActiveScreen::Show(); }
void ForestHUDScreen::InitializePlayerData() {}
void ForestHUDScreen::InitializeEXPSlider() {}
void ForestHUDScreen::OnPauseClick() {}
void ForestHUDScreen::OnMoveMentToggleClick() {}
void ForestHUDScreen::OnMoveMentCloseToggleClick() {}
