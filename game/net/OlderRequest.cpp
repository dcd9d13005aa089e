#include "game/net/OlderRequest.h"

#include "game/core/Settings.h"
#include "game/core/state/Account.h"

using namespace GameInformation;

FormFields OlderRequest::Sign(FormFields more) {
    std::string account = std::to_string(UserIDRandNumber), place = std::to_string(CharacterPlayer);
    FormFields form{{"idnum", account},
                    {"chargen", place},
                    {"codec", Md5Sum(account + place + GameSettings::Get("request.passcode"))}};
    form.insert(form.end(), more.begin(), more.end());
    return form;
}
