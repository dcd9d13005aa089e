// Requests of an older kind: signed with the account's number, answered in plain text.
#pragma once
#include "game/net/WWWUtility.h"

namespace OlderRequest {
FormFields Sign(FormFields more = {});  // idnum, chargen, codec, then `more`
inline Task Post(std::string script, FormFields more, EchoFunction echo) {
    return WWWUtility::Run(WWWUtility::Url(script), Sign(std::move(more)), std::move(echo));
}
}  // namespace OlderRequest
