#include "game/modes/arena/ArenaUIManager.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Input.h"
#include "game/assets/MemoryManager.h"
#include "game/core/state/Currency.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/ui/BackKey.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ArenaUIManager, Component, goldText, diaText, playerCurrency)
CALLS(ArenaUIManager, GotoLobby)

void ArenaUIManager::Show(const std::string& name) { UIScreenManager::Instance()->Show(name); }

void ArenaUIManager::SetPlayerCurrency() {
    // While a panel is buying something, the amounts stay as they are until it has shown the result.
    if (UIScreenManager::working) return;
    goldText->text = ToText(GameInformation::PlayerGold(), "N0");
    diaText->text = ToText(GameInformation::PlayerGem(), "N0");
}

void ArenaUIManager::GotoLobby() { ArenaHandler::ToLobby(); }

void ArenaUIManager::OnFrame() {
    MemoryManager::CheckDualLoginPeriodically(*this);
    SetPlayerCurrency();
    playerCurrency->MakeLastSibling();
    if (RoomClient::Game().GetState() == RoomClient::State::Disconnected) RoomClient::Game().Connect("0.1");
    if (!Input::BackPressed() || Scenes::Active() != "ArenaLobby") return;
    if (BackKey::CloseTopmostWindow()) return;
    if (!UIScreenManager::Instance()->HasPanelInFront()) GotoLobby();  // the matching panel is left by its own button
}
