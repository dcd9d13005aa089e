// Requests of an older kind: signed with the account's number, answered in plain text. They carry a number, too: a lost
// answer is asked for again, and the server repeats it.
#pragma once
#include "game/net/WWWUtility.h"

namespace OlderRequest {
FormFields Sign(FormFields fields = {});  // idnum, chargen, codec, then `more`
Task Post(std::string script, FormFields fields, EchoFunction onAnswer);
}  // namespace OlderRequest
