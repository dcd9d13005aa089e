// Opens a bug report in the phone's mail program, for the player to complete.
#pragma once
#include <string>

struct BugMail {
    static void SendEmail(const std::string& Message);
};
