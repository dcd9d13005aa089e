// Closing the own trade stall.
#include "engine/net/rooms/RoomClient.h"
#include "game/core/state/Party.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

static void DeleteListing(Question&) {
    constexpr int close = 0;
    using namespace GameInformation;
    RoomClient::Game().Call(myPhotonView, "OpenCloseListing", RoomTarget::AllBuffered, {close, playerViewID});
    if (LobbyGenerator::isInstance())
        for (auto& companion : LobbyGenerator::instance->petLobbyEquipped) companion->SetActive(true);
    Manager().ForceHide("OtherPlayerTradeEditPanel");
    Manager().Show("OtherPlayerTradePanel");
}

static const bool answered = Question::Yes(&Question::isDeleteListing, DeleteListing);
