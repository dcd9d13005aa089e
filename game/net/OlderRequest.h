// Requests to older scripts, which know the account by its number and answer in plain text. If an answer is lost, the
// request is sent again with the same number, and the server repeats its answer.
#pragma once
#include "game/net/WWWUtility.h"

namespace OlderRequest {
FormFields Sign(FormFields fields = {});  // adds idnum, chargen and codec before the fields
Task Post(std::string script, FormFields fields, EchoFunction onAnswer);
}  // namespace OlderRequest
