// Drinking potions.
#include "game/battle/hud/ControllerScreen.h"

void ControllerScreen::OnPotionSlot1Click() {}
void ControllerScreen::OnPotionSlot2Click() {}
void ControllerScreen::ShowHPPotion() {}
void ControllerScreen::ShowMPPotion() {}
void ControllerScreen::ResetHPPotion() {}
void ControllerScreen::ResetMPPotion() {}
