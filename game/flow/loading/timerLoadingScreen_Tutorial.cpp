#include "game/flow/loading/timerLoadingScreen_Tutorial.h"

#include <cmath>

#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/flow/loading/timerLoadingScreen.h"

using namespace GameInformation;

FIELDS(timerLoadingScreen_Tutorial, Component)

void timerLoadingScreen_Tutorial::SetTutorialValue(EToScene scene) {
    ResetToSceneValue();
    g_arrToScene.at(std::size_t(scene)) = true;
}

timerLoadingScreen_Tutorial::EToScene timerLoadingScreen_Tutorial::GetToSceneIndex() {
    for (std::size_t i = 0; i < g_arrToScene.size(); i++)
        if (g_arrToScene[i]) {
            ResetToSceneValue();
            return EToScene(i);
        }
    return EToScene::LOBBY;
}

void timerLoadingScreen_Tutorial::Init(timerLoadingScreen& screen) {
    m_pTimerLoadingScreen = &screen;
    if (isDoneIntro) return;
    g_eAccountLoading = EBitAccountLoading::COMPLETE;  // the hub need not ask as well
    StartTask(EnterPlay());
}

void timerLoadingScreen_Tutorial::OnFrame() {
    if (!g_bTutorialStart) return;
    loadingG = std::min(std::max(loadingG, m_pTimerLoadingScreen->loadingSlider->value), 1.f);
    m_pTimerLoadingScreen->MoveRunner(loadingG);
    SelectToScene();
}

void timerLoadingScreen_Tutorial::SelectToScene() {
    if (leaving) return;
    EToScene to = GetToSceneIndex();
    constexpr const char* names[] = {"Village", "World Map", "Dungeon"};
    m_pTimerLoadingScreen->downloadingDescription->text = std::string("Constructing . . . ") + names[int(to)];
    if (to == EToScene::WORLDMAP)
        StartTask(Go("WorldMap"));
    else if (ToLobby)
        StartTask(Go("Lobby"));
    else if (toForest)
        StartTask(Go("Forest"));
    if (to == EToScene::LOBBY) ChannelNumber = 0;
}

// What the destination needs is the same on every road.
Task timerLoadingScreen_Tutorial::Go(std::string scene) {
    leaving = true;
    for (auto& destination : LoadingFirst::Destinations())
        if (destination.scene == scene) {
            if (destination.begin) destination.begin();
            if (destination.prepare) co_await destination.prepare();
        }
    if (scene == "WorldMap" && !PartyID.empty()) currentRoom = currentChannel + partyMasterName;
    ToLobby = false;
    SceneName = scene;
    if (scene == "Forest") {
        CurMap = timerLoadingScreen::Stage[1];
        co_await Seconds(1);
    }
    Scenes::Load(scene);
}

Task timerLoadingScreen_Tutorial::EnterPlay() {
    timerLoadingScreen::FromCharSelToLobby = false;
    co_await m_pTimerLoadingScreen->AccountCharacterStatus(true);
    if (!timerLoadingScreen::FromCharSelToLobby) co_return;  // it failed, and the scene leads back
    Show(.75f);
    Show(.875f);
    Scenes::Load(SceneName);
}

void timerLoadingScreen_Tutorial::Show(float part) {
    auto& screen = *m_pTimerLoadingScreen;
    screen.loadingSlider->SetValue(part);
    screen.loadingText->text =
        Localization::Localize(screen.loadingTextName->text) + " " + std::to_string(int(std::ceil(part * 100))) + "%";
}
