// Where a server that does not answer leaves the player: out of the game, or with the characters to choose from.
#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/assets/MemoryManager.h"
#include "game/core/figure/SkinMerge.h"
#include "game/core/records/ChatLink.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/loading/CharacterData.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/net/ServerAreas.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

void WWWUtility::GiveUp() {
    const std::string& scene = Scenes::Active();
    if (scene == "TitleScreenVersion2" || scene == "CharacterSelect")
        DynamicErrorScreen::Say("The server is not running smoothly.", ExitGame);
    else
        DynamicErrorScreen::Say("The server is not running smoothly. Return to the Character Selection window.",
                                ReturnToCharacterScreen);
    if (onGiveUp) onGiveUp();
}

void WWWUtility::ExitGame() {
    RoomClient::Game().Disconnect();
    SoundManager::PlaySFX("ButtonTap");
    isExitSelect = true;
    Skip::SaveAccountStat();
    MemoryManager::Out();
}

static Task ToCharacters() {
    co_await RealSeconds(.5);
    isCharSelect = false;
    Scenes::Load("CharacterSelect", true);
}

void WWWUtility::ReturnToCharacterScreen() {
    isCharSelect = setUp_CharacterSelect = true;
    SoundManager::PlaySFX("ButtonTap");
    bool asked =
        UIScreenManager::isInstance() && UIScreenManager::Instance()->IsVisible("DynamicYesNoConfirmationPanel");
    if (PartyLink::partyState != PartyState::NONE && !asked && PartyLink::EmitLeaveParty) PartyLink::EmitLeaveParty();
    LobbyGenerator::CancelTradeInvitation();
    ToWorldMap = toForest = isDoneIntro = false;
    ChannelNumber = 0;

    CharacterLook::TakeFromPlay();
    std::size_t costume = CharacterPlayer == 0 ? 0 : 4;
    SkinMerge::CostumCharacterSelect[costume] = SkinMerge::CostumPart1;
    SkinMerge::CostumCharacterSelect[costume + 1] = SkinMerge::CostumPart2;
    Player_PlayTime = ToInt(Time::Real()) - ToInt(LobbyGenerator::StartTimeLobby);

    for (auto* forgets : {&onReturnToCharacterScreen, &CharacterData::onReset})
        for (auto& forget : *forgets) Guard("return to the characters", forget);
    IAP_Instance::g_firstLoad = false;
    if (RoomClient::Game().IsConnected()) ChatLink::DisconnectFromChannel();
    ChatLink::hideChatUI(true);
    hasConnectedToAChannel = false;
    RoomClient::Game().Disconnect();
    SoundManager::StopBGM("BGM2Lobby");
    CoroutineHandler::Instance()->RunCoroutine(ToCharacters());
}
