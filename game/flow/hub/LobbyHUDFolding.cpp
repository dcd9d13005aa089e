// Opening and folding away the hub's menus.
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/hub/LobbyGrowthHints.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/people/MoveMentScreen.h"
#include "game/items/companions/CompanionInventoryScreen.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

void LobbyHUDScreen::OnShowHUDToggleClick() {
    if (FullChattingView == 1) return;  // the chat covers the button
    SoundManager::PlaySFX("ButtonTap");
    hudContainer->SetActive(showHUDToggle->isOn);
    if (showHUDToggle->isOn) {
        node->Get<LobbyGrowthHints>()->Slide(false);
        OnMoveMnetHUDCloseButtonClick();  // folds the emotes
    }
}
void LobbyHUDScreen::OnHUDCloseButtonClick() {
    if (showHUDToggle->isOn)
        showHUDToggle->SetIsOn(false);  // this calls OnShowHUDToggleClick
    else
        hudContainer->SetActive(false);
    node->Get<LobbyGrowthHints>()->Slide(false);
}
bool LobbyHUDScreen::FoldMenus() {
    if (MoveMentScreen::FoldIfOpen()) return true;
    auto growth = node->Get<LobbyGrowthHints>();
    if (!hudContainer->Active() && !growth->growupOpen) return false;
    OnHUDCloseButtonClick();
    return true;
}
void LobbyHUDScreen::OnMoveMnetHUDCloseButtonClick() { MoveMentScreen::FoldIfOpen(); }

void LobbyHUDScreen::OnButtonsOpen() {
    SoundManager::PlaySFX("ButtonTap");
    const bool opens = !BasicButtons->IsActiveIgnoringParents();
    BasicButtons->SetActive(opens);
    buttonOpenBtn->SetActive(!opens);
    buttonCloseBtn->SetActive(opens);
}

// Only plays the sound: the tapped button is a toggle, which has changed by itself. While it is on, ChatContent.cpp
// folds the chat away.
void LobbyHUDScreen::OnChatButtonClick() {
    if (!TutorialDone()) return;
    SoundManager::PlaySFX("ButtonTap");
}
void LobbyHUDScreen::ForceChatButtonClick() { chatToggleButton->SetIsOn(!chatToggleButton->isOn); }

// Hides the frames of chosen companions: they would be seen through the shop, which opens over their list.
void LobbyHUDScreen::HidenChoiceAnimationPrefab() {
    auto list = UIScreenManager::Instance()->Open<CompanionInventoryScreen>("CompanionInventoryPanel");
    if (!list) return;
    for (auto& slot : list->petInventorySlotList)
        if (slot->chosenFrame) slot->chosenFrame->SetActive(false);
}
