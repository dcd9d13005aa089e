// Requests about products that cost money: what is sold, and what a payment to the phone's store brings. To sell
// something, call Store::Buy.
#pragma once
#include "engine/device/Device.h"
#include "game/net/ServerFunction.h"

struct IAP_Instance : ServerRequestArea {
    using Purchase = StoreService::Purchase;
    static inline bool g_firstLoad = false, g_firstLoad2 = false;  // the two lists are loaded
    TaskOf<bool> LoadPackage();                                    // each loads its list, unless it is loaded already
    TaskOf<bool> LoadPackage2();
    Task Item(bool reload);  // loads both lists; `reload`: also if they are loaded already

    TaskOf<bool> GoogleChechk();                        // whether this account may buy; the player knows why not
    TaskOf<int> ServerPurchasePHP2(Purchase purchase);  // gives what was paid for; returns the answer's code
    TaskOf<bool> ServerPurchasePHP(Purchase purchase, std::string PaymentSequence, std::string AccessToken);
};
