#include "game/flow/signin/AccountLogin.h"

#include "engine/core/Loop.h"
#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/device/Device.h"
#include "engine/net/events/EventClient.h"
#include "engine/ui/Controls.h"
#include "game/assets/MemoryManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/PlayTime.h"
#include "game/core/text/Localization.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/Character_Generator.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/flow/signin/Login.h"
#include "game/flow/signin/ServerSelectListener.h"
#include "game/flow/title/TitleScreen.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AccountLogin, Component, UseAccountType, ShowSelectServer, AccountType, googleLoginBtn, gameCenterLoginBtn,
       kakaoLoginBtn, ServerSelectBtn)
CALLS(AccountLogin, Google_Login, GuestLogin)

static constexpr const char* loginTypeKey = "LoginType";
constexpr int googleLogin = 1, guestLogin = 2;

void AccountLogin::OnCreated() {
    instance = this;
    GameInformation::devideServer = ShowSelectServer;
    GameInformation::alreadyLogin = false;
}

void AccountLogin::InitializeLogin() {
    Skip::LoadAccountStat();
    switch (Settings::GetInt(loginTypeKey)) {
        case googleLogin: {
            constexpr bool fromButton = false;
            return LoginGoogle(fromButton);
        }
        case guestLogin:
            return GuestLogin();
        default:
            OpenLoginButtons();
    }
}

void AccountLogin::OpenLoginButtons() {
    if (auto title = TitleScreen_Brantovo::Get(); title && title->statusBar->ChildCount())
        title->statusBar->Child(0)->SetActive(false);
    gameCenterLoginBtn->node->SetActive(false);
    googleLoginBtn->node->SetActive(true);
    kakaoLoginBtn->node->SetActive(true);
}
void AccountLogin::HideLoginButton() { googleLoginBtn->interactable = kakaoLoginBtn->interactable = false; }
void AccountLogin::ResetButton() { googleLoginBtn->interactable = kakaoLoginBtn->interactable = true; }
void AccountLogin::SetLoginType(bool google) { Settings::SetInt(loginTypeKey, google ? googleLogin : guestLogin); }

void AccountLogin::Google_Login() {
    constexpr bool fromButton = true;
    LoginGoogle(fromButton);
}
// Without the button, a player whose phone does not sign in any more goes on as a guest.
void AccountLogin::LoginGoogle(bool fromButton) {
    HideLoginButton();
    if (!PhoneService::Games().Call("sign in")) {
        if (!fromButton) return GuestLogin();
        ResetButton();
        return void(DynamicErrorScreen::Say("Account sign-in isn't available here. Please play as a guest."));
    }
    if (fromButton) Settings::SetInt(loginTypeKey, googleLogin);
    AccountType = "Gmail";
    auto player = PhoneService::Games().SignedInPlayer();
    StartTask(CheckLogin(player.id, AccountType, player.name, player.address));
}

void AccountLogin::GuestLogin() {
    std::string phone = Device::Id();
    if (phone.empty()) {  // without a stored id the player would lose his characters
        OpenLoginButtons();
        ResetButton();
        return void(DynamicErrorScreen::Say(
            "There's no room on your phone to save your account. Please free up some space and try again."));
    }
    HideLoginButton();
    Settings::SetInt(loginTypeKey, guestLogin);
    StartTask(CheckLogin(phone, "Guest", Device::Name(), "Guest_Email"));
}

Task AccountLogin::CheckLogin(std::string emailID, std::string accountType, std::string emailUsername,
                              std::string email_address) {
    GameInformation::EmailAdress = email_address;
    UIScreenManager::Instance()->Show("LoadingWindowPanel");
    std::string ending = UseAccountType ? AccountType : "";
    co_await ServerFunction::Login().CheckLogin(emailID + ending, accountType, emailUsername + ending,
                                                email_address + ending);
    if (HandleRefusedSignIn()) co_return;
    if (GameInformation::devideServer) {
        co_await ServerDataLoad();
        co_return;
    }
    co_await CharacterData();
    co_await Character_Generator::Update_Plyer_Playtime(GameInformation::CharacterPlayer,
                                                        GameInformation::Player_PlayTime);
}

bool AccountLogin::HandleRefusedSignIn() {
    using namespace GameInformation;
    if (!userUniqueID.empty() && !LoginError) return false;
    UIScreenManager::Instance()->ForceHide("LoadingWindowPanel");
    if (LoginError)
        DynamicErrorScreen::Say(
            Format(Localization::Localize(
                       "Stopped account (code: {0}){1}Please contact the official cafe for more information."),
                   LoginError, "\n"),
            MemoryManager::Out);
    else if (!UIScreenManager::Instance()->IsVisible("DynamicErrorPanel"))
        DynamicErrorScreen::Say("Couldn't sign in. Please try again.");
    OpenLoginButtons();
    ResetButton();
    return true;
}

using ServerDataList = List<ServerSelectListener::ServerData>;

// `servers` stays empty if the server has refused, and keeps what comes before a faulty entry.
static void ReadServers(const std::string& text, std::optional<ServerDataList>& servers) {
    JSONNode answer;
    if (JSON::Parse(text, "ServerList", answer) <= 0) return;
    servers.emplace();
    const JSONNode list = answer["serverList"];
    for (int i = 0; i < list.Count(); i++) {
        servers->Add(ServerSelectListener::ServerData(list[i]));
        GameInformation::activeServerDictionary[list[i]["serverId"].AsInt()] = list[i]["activeServerId"].AsInt();
    }
}

Task AccountLogin::ServerDataLoad() {
    using namespace GameInformation;
    auto servers = std::make_shared<std::optional<ServerDataList>>();
    co_await WWWUtility::Post("Login/ServerList", {{"uuid", userUniqueID}, {"cCode", std::to_string(int(buildType()))}},
                              [servers](const std::string& text) { ReadServers(text, *servers); });
    UIScreenManager::Instance()->ForceHide("LoadingWindowPanel");
    const bool hasAnswer = servers->has_value(), hasServers = hasAnswer && !(*servers)->empty();
    if (!hasServers) {
        // Without an answer the game ends; without any server the player can try again.
        const std::function<void()> onOkay = hasAnswer ? nullptr : std::function<void()>(Loop::Quit);
        DynamicErrorScreen::Say("Server load error", onOkay);
        OpenLoginButtons();
        ResetButton();
        co_return;
    }
    for (auto& button : {googleLoginBtn, gameCenterLoginBtn, kakaoLoginBtn}) button->node->SetActive(false);
    ServerSelectBtn->SetActive(true);
    ServerSelectBtn->Get<ServerSelectListener>()->LoadServerData(std::move(**servers));
}

Task AccountLogin::CharacterData() {
    auto isLoaded = std::make_shared<bool>(false);
    co_await CharacterLook::Load([isLoaded](const JSONNode& answer) {
        CharacterLook::ReadCharacters(answer);
        *isLoaded = true;
    });
    GameInformation::ResetStatBonus();
    UIScreenManager::Instance()->ForceHide("LoadingWindowPanel");
    if (!*isLoaded) co_return OfferToTryAgain();
    while (!Character_Generator::CharGen) co_await NextFrame();  // it is made by the scene behind the title
    Character_Generator::CharGen->SetUpCharacters();
    TitleScreen_Brantovo::Get()->ProceedToCharSelect();
}

void AccountLogin::OfferToTryAgain() {
    if (!UIScreenManager::Instance()->IsVisible("DynamicErrorPanel"))
        DynamicErrorScreen::Say("Couldn't sign in. Please try again.");
    if (GameInformation::devideServer) return ServerSelectBtn->SetActive(true);
    OpenLoginButtons();
    ResetButton();
}
