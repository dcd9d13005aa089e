// What costs money, as our server knows it: what is sold, and what it gives once the phone's store has been paid. Who
// sells something calls Store::Buy.
#pragma once
#include "engine/device/Device.h"
#include "game/net/ServerFunction.h"

struct IAP_Instance : ServerArea {
    using Purchase = StoreService::Purchase;
    static inline bool g_firstLoad = false, g_firstLoad2 = false;  // the two lists are loaded
    TaskOf<bool> LoadPackage();                                    // each only until then
    TaskOf<bool> LoadPackage2();
    Task Item(bool reload);  // both, once unless told otherwise

    TaskOf<bool> GoogleChechk();                        // whether this account may buy; the player knows why not
    TaskOf<int> ServerPurchasePHP2(Purchase purchase);  // gives what was paid for; the answer's code
    TaskOf<bool> ServerPurchasePHP(Purchase purchase, std::string PaymentSequence, std::string AccessToken);
};
