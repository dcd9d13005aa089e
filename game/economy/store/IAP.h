// Requests about products that cost money: what is sold, and what a payment to the phone's store brings. To sell
// something, call Store::Buy.
#pragma once
#include "engine/device/Device.h"
#include "game/net/ServerFunction.h"

struct IAP_Instance : ServerRequestArea {
    using Purchase = StoreService::Purchase;
    static inline bool g_firstLoad = false, g_firstLoad2 = false;  // whether the two lists of products are loaded
    // Loads the packages, unless they are loaded already. False: the server refused.
    TaskOf<bool> LoadPackage();
    // Does the same for products that are sold for a limited time.
    TaskOf<bool> LoadPackage2();
    Task Item(bool reload);  // loads both lists; `reload`: also if they are loaded already
    Task LoadProducts() { return Item(false); }
    Task ReloadProducts() { return Item(true); }

    TaskOf<bool> GoogleChechk();                        // whether this account may buy; if not, the player has read why
    TaskOf<int> ServerPurchasePHP2(Purchase purchase);  // gives what was paid for; returns the answer's code
    TaskOf<bool> ServerPurchasePHP(Purchase purchase, std::string PaymentSequence, std::string AccessToken);
};
