#include "game/flow/older/timerLoadingScreen_Tutorial.h"

#include <cmath>

#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

FIELDS(timerLoadingScreen_Tutorial, Component)

void timerLoadingScreen_Tutorial::Init(timerLoadingScreen& screen) {
    m_pTimerLoadingScreen = &screen;
    if (isDoneIntro) return;
    g_eAccountLoading = EBitAccountLoading::COMPLETE;  // so that PrepareHub does not load the character again
    StartTask(LoadCharacterAndScene());
}

void timerLoadingScreen_Tutorial::OnFrame() {
    if (!g_bTutorialStart) return;
    loadingG = std::min(std::max(loadingG, m_pTimerLoadingScreen->loadingSlider->value), 1.f);
    m_pTimerLoadingScreen->MoveProgressRunner(loadingG);
    if (isDoneIntro && !m_pTimerLoadingScreen->m_pLoadingFirst) SelectToScene();
}

int timerLoadingScreen_Tutorial::GetToSceneIndex() {
    auto first = std::ranges::find(g_arrToScene, true);
    int to = first == g_arrToScene.end() ? LOBBY : int(first - g_arrToScene.begin());
    ResetToSceneValue();
    return to;
}

// Loads what the scene needs in the same way as the ordinary loading scene.
void timerLoadingScreen_Tutorial::SelectToScene() {
    constexpr const char* scenes[END] = {"Lobby", "WorldMap", "Forest"};
    timerLoadingScreen& screen = *m_pTimerLoadingScreen;
    SceneName = scenes[GetToSceneIndex()];
    screen.m_bLoaindgBarComplete = true;  // this screen does not wait for the runner
    screen.m_pLoadingFirst = LoadingFirst::Add(screen);
    screen.m_pLoadingFirst->Init(screen);
}

Task timerLoadingScreen_Tutorial::LoadCharacterAndScene() {
    m_pTimerLoadingScreen->downloadingDescription->text = "Constructing . . . " + Localization::Localize("Village");
    timerLoadingScreen::FromCharSelToLobby = false;
    co_await m_pTimerLoadingScreen->AccountCharacterStatus(true);
    // Loading has failed, and the player goes back to the character selection.
    if (!timerLoadingScreen::FromCharSelToLobby) co_return;
    Show(.75f);
    Show(.875f);
    isDoneIntro = true;  // from now on OnFrame leads to the next scene
    Scenes::Load(SceneName);
}

void timerLoadingScreen_Tutorial::Show(float progress) {
    auto& screen = *m_pTimerLoadingScreen;
    screen.loadingSlider->SetValue(progress);
    screen.loadingText->text = Localization::Localize(screen.loadingTextName->text) + " " +
                               std::to_string(int(std::ceil(progress * 100))) + "%";
}

Task timerLoadingScreen::GetTutorialData() {
    Tutorial_ID = 0;
    co_await WWWUtility::Post("Login/renew_Initial_Characters_Data", {{"uuid", userUniqueID}},
                              [](const std::string& text) {
                                  Tutorial_ID = WWWUtility::Open(text, "Initial_Tutorial")["Tutorial_ID"].AsInt();
                              });
}
