// A mail about a fault, ready to be filled in, in the phone's mail program.
#pragma once
#include <string>

struct BugMail {
    static void SendEmail(const std::string& Message);
};
