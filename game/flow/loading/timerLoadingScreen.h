// The scene between two scenes: a picture, and a runner as the loading bar, while the destination's data is loaded. It
// is shown at least until the runner has crossed the screen.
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
    bool toleratesBadAnswers = false;  // true: a bad answer does not lead back to the character selection
    Ref<LoadingFirst> m_pLoadingFirst;

    // Asks for the character's state, then loads the character. A new character is first made on the server. Every
    // failure leads to `Error`.
    Task AccountCharacterStatus(bool forTutorial = false);
    Task ToIntroScene();  // prepares a new character on the server for its introduction

    // Requests that loading itself does not make.
    static Task TimeIn_Online();    // tells the server that the character is online
    static Task GetTutorialData();  // asks the server how far the player is in the tutorial

    // Stops loading and goes back to the character selection. There the player reads the open message, or a general
    // one.
    static void Error(const std::string& reason);
    static void ErrorPush(const std::string& /*url*/, const std::string& /*doit*/, const std::string& Message) {
        Error(Message);
    }
    void StopLoading();  // stops all tasks of this screen

    void ShowBlack();  // instead of the landscape

    // A fight's scene loads the rest itself, and goes on with the same bar. This part of it is full by then: 0 if no
    // loading scene came before.
    static inline float partBeforeFight = 0;
    void ShowProgress(float progress);        // 0 to 1
    void MoveProgressRunner(float progress);  // moves the runner towards its position for this progress (0 to 1)

    void OnCreated() override;
    void OnFirstFrame() override;

private:
    void ShowWhoLeads();
    Task CorLoadingG();
    Task LoadCharacter(bool forTutorial);
    Task WaitForCharacterOnServer();
    Task AddNew_DATA_To_TABLES();
    Task renew_ProcessAttendanceComp();
    static inline std::string tip;       // name of the picture
    static inline bool isBlack = false;  // the last loading screen showed no landscape
    float loadingG = 0;
    bool hasFailed = false;
};
