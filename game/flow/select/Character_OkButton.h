// The name of a new character, which is checked here first, then by the server.
#pragma once
#include "game/core/Game.h"

class Character_OkButton : public Component {
public:
    Ref<InputField> nameField;

    void CheckUserName();
    static std::string WhyNameRefused(const std::string& name);  // the message for the player; "" for a good name

private:
    Task UserName(std::string name);
    TaskOf<bool> RegisterName(std::string name);  // false: the server has refused it, and the player has read why
    static void EnterPlay(const std::string& name);
    Task SaveCustomizingData();
    void ShowError(std::string_view message);
    bool isCheckingUsernameDatabase = false;
};
