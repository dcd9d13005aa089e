// The Start button: takes the character on show into play, or asks for the name of a new one.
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
    // Tells the server which character plays; takes what it answers.
    static Task NewChangeCharacter();

    // What must be known first of the character that was chosen: the stories it has seen.
    static inline std::vector<std::function<Task()>> tasksBeforePlay;

    void OnCreated() override { charButton = this; }
    void OnFrame() override;

private:
    static Task ReportChosenCharacter();
    Task Enter();
    static inline bool shouldShowIntro = false;   // a new character does
    static inline bool isChoiceAccepted = false;  // the server has agreed
};
