#include "game/net/OlderRequest.h"

#include "engine/data/Digest.h"
#include "game/core/Settings.h"
#include "game/core/state/Account.h"

using namespace GameInformation;

FormFields OlderRequest::Sign(FormFields fields) {
    std::string account = std::to_string(UserIDRandNumber), place = std::to_string(CharacterPlayer);
    FormFields form{{"idnum", account},
                    {"chargen", place},
                    {"codec", Md5Sum(account + place + GameSettings::Get("request.passcode"))}};
    form.insert(form.end(), fields.begin(), fields.end());
    return form;
}

Task OlderRequest::Post(std::string script, FormFields fields, EchoFunction onAnswer) {
    FormFields form = Sign(std::move(fields));
    form.push_back({"uuid", userUniqueID});
    form.push_back({"request", RandomHex(16)});
    return WWWUtility::Run(WWWUtility::Url(script), std::move(form), std::move(onAnswer));
}
