// The scene between two scenes: a picture, a runner that crosses the screen as the loading bar, and meanwhile whatever
// the destination needs. The runner's way is also the shortest time that the scene is seen.
#pragma once
#include "game/core/Game.h"

class LoadingFirst;

class timerLoadingScreen : public Component {
public:
    Ref<Image> loadingPanel, Tips;
    Ref<Slider> loadingSlider;
    Ref<Text> loadingText, loadingTextName, downloadingDescription;
    Ref<Node> Newloading;  // the runner

    static constexpr const char* Stage[] = {"Lobby", "Battle"};
    static inline bool FromCharSelToLobby = false;  // the character has just been loaded
    static inline Ref<timerLoadingScreen> instance;

    bool m_bLoaindgBarComplete = false;
    bool toleratesBadAnswers = false;  // not to the characters, where the server refuses something now
    Ref<LoadingFirst> m_pLoadingFirst;

    // Asks for the character's state and loads it; a new one is made first. Whatever fails leads to `Error`.
    Task AccountCharacterStatus(bool forTutorial = false);
    Task ToIntroScene();  // asks whether the character may see the introduction

    // Not part of the way into play; for whoever wants to tell or know only this.
    static Task TimeIn_Online();    // the character has come online
    static Task GetTutorialData();  // how far the guide is

    // Gives up: back to the characters, where the player reads what a popup says by now. Nothing of this one is kept.
    static void Error(const std::string& reason);
    static void ErrorPush(const std::string& /*url*/, const std::string& /*doit*/, const std::string& Message) {
        Error(Message);
    }
    void StopLoading();  // whatever runs here

    void MoveRunner(float progress);  // towards where it stands when so much is done

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    Task CorLoadingG();
    Task LoadCharacter(bool forTutorial);
    Task AddNew_DATA_To_TABLES();
    Task renew_ProcessAttendanceComp();
    float loadingG = 0;
    bool over = false;
};
