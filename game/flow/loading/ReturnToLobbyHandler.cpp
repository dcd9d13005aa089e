#include "game/flow/loading/ReturnToLobbyHandler.h"

#include "game/core/stage/GameManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/flow/loading/timerLoadingScreen_Tutorial.h"

void ReturnToLobbyHandler::Run() {
    GameInformation::ToLobby = true;
    if (!GameManager::IsTutorial()) return;
    timerLoadingScreen_Tutorial::SetTutorialValue(timerLoadingScreen_Tutorial::EToScene::LOBBY);
}
