// The loading scene for newcomers whom the guide leads: its runner shows the real progress, not the time that passes.
#pragma once
#include "game/core/Game.h"
#include "game/core/state/Tutorial.h"

class timerLoadingScreen;

class timerLoadingScreen_Tutorial : public Component {
public:
    enum EToScene { LOBBY, WORLDMAP, FOREST, END };
    static void ResetToSceneValue() { GameInformation::g_arrToScene = {}; }
    static void SetTutorialValue(EToScene to) {
        ResetToSceneValue();
        GameInformation::g_arrToScene[to] = true;
    }
    static int GetToSceneIndex();  // returns the first destination that is set, otherwise the village, and clears all

    void Init(timerLoadingScreen& screen);
    void OnFrame() override;

private:
    Task LoadCharacterAndScene();
    void SelectToScene();
    void Show(float progress);

    Ref<timerLoadingScreen> m_pTimerLoadingScreen;
    float loadingG = 0;
};
