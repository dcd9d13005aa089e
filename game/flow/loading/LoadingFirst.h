// Where the loading scene leads: one row for each destination. The first whose flag is set counts.
#pragma once
#include "game/core/Game.h"

class timerLoadingScreen;

struct LoadingDestination {
    const char* scene;
    std::function<bool()> chosen;
    std::function<void()> begin;    // at once
    std::function<Task()> prepare;  // before the scene is loaded
};

class LoadingFirst : public Component {
public:
    static std::vector<LoadingDestination>& Destinations();  // later features add theirs
    // A scene can also be named; to the introduction no flag leads.
    static Ref<LoadingFirst> Add(timerLoadingScreen& screen, std::string_view scene = {});

    void Init(timerLoadingScreen& screen);

    // For who comes to a stage without the loading scene: first all that the fight needs.
    static Task PrepareStage();
    static void EnterStage();

    // What a destination waits for. Each loads only what is not there yet.
    using Loads = std::vector<std::function<Task()>>;
    static inline Loads companionTeam, lobbyChecks;  // bags and companions load by themselves

private:
    Task CorRun();
    const LoadingDestination* destination = nullptr;
    Ref<timerLoadingScreen> m_pTimerLoadingScreen;
};
