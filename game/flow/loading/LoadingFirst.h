// What each destination of the loading scene needs: one row for each scene.
#pragma once
#include "game/core/Game.h"

class timerLoadingScreen;

struct LoadingDestination {
    const char* scene;
    std::function<void()> begin;    // at once
    std::function<Task()> prepare;  // before the scene is loaded
};

class LoadingFirst : public Component {
public:
    static std::vector<LoadingDestination>& Destinations();    // later features add theirs
    static Ref<LoadingFirst> Add(timerLoadingScreen& screen);  // for the scene where the player has arrived

    void Init(timerLoadingScreen& screen);

    // For who comes to a stage without the loading scene: first all that the fight needs.
    static Task PrepareStage();
    static void EnterStage();

    // What a destination waits for. Each loads only what is not there yet.
    using Loads = std::vector<std::function<Task()>>;
    static inline Loads companionTeamLoads;  // bags and companions load by themselves
    static inline Loads optionalLobbyLoads;  // extras: the village opens without those that fail

private:
    Task CorRun();
    const LoadingDestination* destination = nullptr;
    Ref<timerLoadingScreen> m_pTimerLoadingScreen;
};
