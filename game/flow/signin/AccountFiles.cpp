#include "game/flow/signin/AccountFiles.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "engine/device/Device.h"
#include "game/core/Settings.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/signin/AccountLogin.h"

using namespace GameInformation;

RECORD(CharInfo, intro, accept, CharGen, CurrentPlayTime, haveAccLogin)

// Saves a record. If the phone has no room left for it, play goes on, and the player is asked again at the next start.
template <class T>
static void Keep(const char* file, const T& record) {
    Guard("something could not be saved", [&] { SaveRecord(file, record); });
}

void Skip::SkipScene() {
    if (CharInfo info; LoadRecord("/GameCut.skip", info)) isFromGameSettings = info.intro;
}
void Skip::SaveScene() { Keep("/GameCut.skip", CharInfo{.intro = isFromGameSettings}); }

void Skip::SkipAgre() {
    if (CharInfo info; LoadRecord("/GameAgre.skip", info)) {
        IsAgreementDone = info.accept;
        CharacterPlayer = info.CharGen;
    }
}
void Skip::SaveSkip() { Keep("/GameAgre.skip", CharInfo{.accept = IsAgreementDone}); }
void Skip::SaveLastCharGen() {
    if (CharacterPlayer > 1) CharacterPlayer = 0;
    Keep("/GameAgre.skip", CharInfo{.accept = IsAgreementDone, .CharGen = CharacterPlayer});
}

void Skip::GetPlayTime() {
    if (CharInfo info; LoadRecord("/PlayTime.time", info)) Player_PlayTime = info.CurrentPlayTime;
}
void Skip::SavePlayTime() { Keep("/PlayTime.time", CharInfo{.CurrentPlayTime = Player_PlayTime}); }
static const bool savePlayTimeRegistered = [] {
    GameInformation::SavePlayTime = Skip::SavePlayTime;
    return true;
}();

void Skip::LoadAccountStat() {
    if (CharInfo info; LoadRecord("/Acc.logs", info)) alreadyLogin = info.haveAccLogin;
}
void Skip::SaveAccountStat() { Keep("/Acc.logs", CharInfo{.haveAccLogin = alreadyLogin}); }

void Skip::SignOut() {
    isLogout = true;
    alreadyLogin = false;
    SaveAccountStat();
    constexpr int askPlayer = 0;
    Settings::SetInt("LoginType", askPlayer);
    PhoneService::Games().Call("sign out");
}

struct UserInfo {
    int UserRandId = 0;
};
RECORD(UserInfo, UserRandId)
FIELDS(RandIdGenStat, Component)

void RandIdGenStat::UserID() {
    constexpr const char* file = "/UserID.sv";
    UserInfo user;
    if (LoadRecord(file, user))
        UserIDRandNumber = user.UserRandId;
    else {
        user = {Random(1, 9999998)};
        Keep(file, user);
    }
    StartTask(AccountLogin::Get()->CheckLogin(std::to_string(user.UserRandId), GameSettings::Get("test.accounttype"),
                                              Device::Name(), GameSettings::Get("test.address")));
}
