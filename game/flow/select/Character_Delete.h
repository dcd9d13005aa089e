// Deletes a character, after the player has typed its name and has confirmed once more.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class Character_Delete : public Component {
public:
    Ref<Node> confirmationPanel, IDWrongPanel, DeleteConfirmationAgainPanel;
    Ref<InputField> m_inputField;
    Ref<Text> ConfirmName;

    void OnAnimationClick();  // the delete button
    void onOkClick();
    void onCancelClick();
    void onIDWrongOkClick();
    void onAgainOkClick();
    void onAgainCancelClick() { onIDWrongOkClick(); }

private:
    void ClearNameField();
    static Task Delete_Player_Character(int place);
    static void ResetDeletedCharacter(const JSONNode& answer, int place);
};
