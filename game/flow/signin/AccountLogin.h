// The sign-in: finds the player's account, then shows its characters, or the choice of a server before them.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class AccountLogin : public Component {
public:
    bool UseAccountType = false;    // adds the account type to the end of account ids
    bool ShowSelectServer = false;  // the player chooses one of several game servers
    std::string AccountType;
    // Buttons to sign in: with this phone's games service, with that of another kind of phone (never shown), or as a
    // guest.
    Ref<Button> googleLoginBtn, gameCenterLoginBtn, kakaoLoginBtn;
    Ref<Node> ServerSelectBtn;

    static Ref<AccountLogin> Get() { return instance; }
    void InitializeLogin();  // signs in as last time, or shows the buttons
    void OpenLoginButtons();
    void HideLoginButton();
    void ResetButton();
    void Google_Login();
    void GuestLogin();
    static void SetLoginType(bool google);

    Task CheckLogin(std::string emailID, std::string accountType, std::string emailUsername, std::string email_address);
    // Loads the characters and shows them. Where that fails, the player can try again.
    Task CharacterData();

    void OnCreated() override;

private:
    void LoginGoogle(bool fromButton);
    bool HandleRefusedSignIn();  // true: refused, and the player has read why
    Task ServerDataLoad();
    void OfferToTryAgain();  // the characters could not be loaded
    static inline Ref<AccountLogin> instance;
};
