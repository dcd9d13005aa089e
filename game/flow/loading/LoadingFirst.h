// What the loading scene does for each destination: there is one LoadingDestination for each scene.
#pragma once
#include "game/core/Game.h"

class timerLoadingScreen;

struct LoadingDestination {
    const char* scene;
    std::function<void()> begin = {};    // runs when loading begins
    std::function<Task()> prepare = {};  // runs before the scene is loaded
    bool isFight = false;                // the scene then loads the rest itself, behind the same loading bar
};

class LoadingFirst : public Component {
public:
    static std::vector<LoadingDestination>& Destinations();    // other features can add theirs
    static Ref<LoadingFirst> Add(timerLoadingScreen& screen);  // adds the loader for the scene named SceneName

    void Init(timerLoadingScreen& screen);
    bool LeadsToFight() const { return destination->isFight; }

    // For coming to a stage without the loading scene: PrepareStage loads what the fight needs, then EnterStage goes
    // there.
    static Task PrepareStage();
    static void EnterStage();

    // Functions that load data before the scene is shown. Each loads only what is missing.
    using Loads = std::vector<std::function<Task()>>;
    static inline Loads companionTeamLoaders;  // load the team; bags and companions are loaded in any case
    static inline Loads optionalLobbyLoaders;  // load optional data: the village opens even if they fail

private:
    Task CorRun();
    const LoadingDestination* destination = nullptr;
    Ref<timerLoadingScreen> m_pTimerLoadingScreen;
};
