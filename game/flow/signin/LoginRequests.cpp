// The two requests of the sign-in, which find the account of the phone's player.
#include "engine/data/Settings.h"
#include "game/core/Settings.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/flow/signin/AccountFiles.h"
#include "game/flow/signin/Login.h"
#include "game/net/ErrorCodes.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

static const bool accountResetRegistered =
    ResetOnAccountChange(userUniqueID, UserIDRandNumber, emailID, EmailAdress, loginCount);

static void ReadAccount(const JSONNode& answer, const std::string& accountType, bool isGuest) {
    if (isGuest && answer.HasKey("emailAddress")) Settings::SetText("emil_address", answer["emailAddress"].ToString());
    SetUserUniqueID(answer["uuID"].ToString());
    if (answer.HasKey("Quorvantik_Account_ID")) UserIDRandNumber = answer["Quorvantik_Account_ID"].AsInt();
    loginType = LoginType::Guest;
    if (accountType == "Gmail") loginType = LoginType::Google;
    if (accountType == "GameCenter") loginType = LoginType::GameCenter;
    if (answer.HasKey("encryptionKey")) CEncryption::EncryptionKey = answer["encryptionKey"].ToString();
}

static void ReadLogin(const std::string& text, const std::string& accountType, bool isGuest) {
    constexpr int gameMustEnd = -687;
    JSONNode answer;
    const int code = JSON::Parse(text, "login", answer);
    const bool isBlocked = code == int(eError::BlockUser), isRefused = answer["uuID"].AsText().empty();
    if (code == gameMustEnd) return WWWUtility::ExitGame();
    if (isBlocked) LoginError = answer["code"].AsInt();
    if (code < 0) Log("Error : " + std::to_string(code));
    if (isRefused && !isBlocked) ErrorCodes::ErrorString(code);  // tells the player why
    if (isRefused) return;
    ReadAccount(answer, accountType, isGuest);
    const bool isNewAccount = answer.HasKey("FirstJoin") && answer["FirstJoin"].AsInt() == 0;
    if (isNewAccount) FirebaseAnalyticsManager::SignUp(accountType);
    FirebaseAnalyticsManager::Login(accountType);
}

struct renewLogin : Login_Instance {
    Task IncreaseDualLoginCount(std::string emailID, std::string email_address) override {
        return WWWUtility::Post("Login/renew_IncreaseDualLoginCount",
                                {{"emailid", emailID}, {"emailaddress", email_address}}, [=](const std::string& text) {
                                    JSONNode answer;
                                    if (JSON::Parse(text, "IncreaseDualLoginCount", answer) < 1)
                                        Fail("the logins of this account could not be counted");
                                    loginCount = answer["loginTemp"].AsInt();
                                    GameInformation::emailID = emailID;
                                });
    }
    Task CheckLogin(std::string emailID, std::string accountType, std::string emailUsername,
                    std::string email_address) override {
        userUniqueID.clear();
        LoginError = 0;
        bool isGuest = accountType == "Guest" || accountType == GameSettings::Get("test.accounttype");
        if (isGuest) email_address = Settings::GetText("emil_address");
        if (isGuest && email_address.empty()) email_address = "null";
        co_await IncreaseDualLoginCount(emailID, email_address);
        alreadyLogin = true;
        Skip::SaveAccountStat();
        co_await WWWUtility::Post("Login/renew_PlayerLogin",
                                  {{"emailid", emailID},
                                   {"emailusername", emailUsername},
                                   {"acctype", accountType},
                                   {"emailaddress", email_address},
                                   {"cCode", std::to_string(int(buildType()))},
                                   {"markettype", "0"}},
                                  [=](const std::string& text) { ReadLogin(text, accountType, isGuest); });
    }
};

static const bool requestsRegistered = ServerFunction::RegisterArea<Login_Instance, renewLogin>();
