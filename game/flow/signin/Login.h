// The two requests that turn the phone's player into an account.
#pragma once
#include "game/net/ServerFunction.h"

struct Login_Instance : ServerArea {
    virtual Task IncreaseDualLoginCount(std::string emailID, std::string email_address) = 0;
    virtual Task CheckLogin(std::string emailID, std::string accountType, std::string emailUsername,
                            std::string email_address) = 0;
};
