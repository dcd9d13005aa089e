// The loading scene for a character on its first steps: it follows the guide's destinations instead of the game's.
#pragma once
#include <array>

#include "game/core/Game.h"

class timerLoadingScreen;

class timerLoadingScreen_Tutorial : public Component {
public:
    enum class EToScene { LOBBY, WORLDMAP, FOREST, END };

    static inline std::array<bool, std::size_t(EToScene::END)> g_arrToScene{};
    static void SetTutorialValue(EToScene scene);  // this and no other
    static void ResetToSceneValue() { g_arrToScene = {}; }
    static EToScene GetToSceneIndex();  // the first that is set, and forgets them all; else the hub

    void Init(timerLoadingScreen& screen);
    void OnFrame() override;

private:
    void SelectToScene();
    Task EnterPlay();
    Task Go(std::string scene);
    void Show(float part);

    Ref<timerLoadingScreen> m_pTimerLoadingScreen;
    float loadingG = 0;
    bool leaving = false;
};
