// What costs money.
#pragma once
#include "game/net/ServerFunction.h"

struct IAP_Instance : ServerArea {
    virtual Task LoadPackage() = 0;
    virtual Task LoadPackage2() = 0;
    virtual Task GoogleChechk(std::function<void(bool)> action) = 0;
    virtual Task ServerPurchasePHP(std::string id, std::string pid, std::string time, std::string tid,
                                   std::string PaymentSequence, std::string AccessToken) = 0;
    virtual Task ServerPurchasePHP2(std::string id, std::string pid, std::string time, std::string tid) = 0;

    static inline bool g_firstLoad = false, g_firstLoad2 = false;  // the two lists are loaded
    Task Item(bool reload);                                        // loads them, once unless told otherwise
};
