// The two requests of the sign-in, which find the account of the phone's player.
#pragma once
#include "game/net/ServerFunction.h"

struct Login_Instance : ServerRequestArea {
    virtual Task IncreaseDualLoginCount(std::string emailID, std::string email_address) = 0;
    virtual Task CheckLogin(std::string emailID, std::string accountType, std::string emailUsername,
                            std::string email_address) = 0;
};
