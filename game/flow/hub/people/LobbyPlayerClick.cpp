#include "game/flow/hub/people/LobbyPlayerClick.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/flow/hub/people/VillagePeople.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"
#include "game/net/WWWUtility.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(LobbyPlayerClick, Control)

void LobbyPlayerClick::OnFirstFrame() {
    pv = node->GetInParents<NetworkView>();
    photonNetworkMovement = node->GetInParents<PhotonNetworkMovement>();
    // Otherwise the player's own character would catch taps on other players behind it.
    if (pv->IsMine()) node->SetActive(false);
}

void LobbyPlayerClick::OnDown(Pointer&) {
    const bool isInMine = SceneName == "Mine" || SceneName == "Jungle";
    const bool isLoadingWindowOpen = !OnClickNPC::OnPointerNPCClick();
    const bool isCovered = FullChattingView == 1 || isLoadingWindowOpen;
    const bool isInLesson = !TutorialDone() || Tutorialing;
    if (isInMine || isCovered || isInLesson || !pv || pv->IsMine()) return;
    auto& player = *photonNetworkMovement;
    CoroutineHandler::Instance()->RunCoroutine(
        GetPlayerState({player.viewID, player.playerID, player.playerGender, player.playerLevel, player.playerName}));
}

// Runs on the CoroutineHandler, as the tapped player may leave before the answer comes.
Task LobbyPlayerClick::GetPlayerState(TappedPlayer player) {
    Connecting covers;
    FormFields form{{"uuid", userUniqueID}, {"targetName", player.playerName}};
    co_await WWWUtility::Post("LoadPlayerData_SP/Other_Players/renew_Touch_Character", form, [=](const auto& text) {
        auto screens = UIScreenManager::Instance();
        if (SceneName != "Lobby" || Trading) return;  // a trade may have begun meanwhile
        JSONNode answer;
        if (int code = JSON::Parse(text, "touchCharacter", answer); code < 0)
            LogError("retCode " + std::to_string(code));
        screens->Show("LobbyPlayerPanel");
        if (auto window = screens->Open<LobbyPlayerScreen>("LobbyPlayerPanel"))
            window->InitializePlayerValues(player.viewID, player.playerID, player.playerGender, player.playerName,
                                           answer["isFriend"].AsInt(), answer["AtParty"].AsInt(),
                                           answer["AtGuild"].AsInt(), player.playerLevel, answer["power"].AsText());
        SoundManager::PlaySFX("ButtonTap");
    });
}
