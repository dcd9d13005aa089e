// The Start button: takes the selected character into play, or asks for the name of a new one.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class Character_Button : public Component {
public:
    Ref<Node> userNamePanel;
    bool isDelete = false;  // a character is being deleted: no start meanwhile

    static inline Ref<Character_Button> charButton;
    void StartPlay();
    void CloseUserNamePanel() { userNamePanel->SetActive(false); }
    // Tells the server which character plays, and learns whether it must see the intro first.
    static Task NewChangeCharacter();

    // Requests that must end before the chosen character enters play, such as for the stories it can see.
    static inline std::vector<std::function<Task()>> tasksBeforePlay;

    void OnCreated() override { charButton = this; }
    void OnFrame() override;

private:
    static Task ReportChosenCharacter();
    Task Enter();
    static Task WaitUntilChosen(TaskHandle choice);
    static void StayInSelection(const std::string& reason);
    static inline bool shouldShowIntro = false;   // for a new character
    static inline bool isChoiceAccepted = false;  // the server has accepted the chosen character
};
