// The sign-in: from the phone's player to the account, and on to its characters or to the choice of a server.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class AccountLogin : public Component {
public:
    bool UseAccountType = false;    // ids carry the account type
    bool ShowSelectServer = false;  // the players are divided among servers
    std::string AccountType;
    Ref<Button> googleLoginBtn, gameCenterLoginBtn, kakaoLoginBtn;  // the phone's games service, another's, guests
    Ref<Node> ServerSelectBtn;

    static Ref<AccountLogin> Get() { return instance; }
    void InitializeLogin();  // the way that the phone remembers, or the buttons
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
    bool HandleRefusedSignIn();  // a refused or stopped account
    Task ServerDataLoad();
    static inline Ref<AccountLogin> instance;
};
