// Facts about the phone, and what the game asks it to do.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/core/Base.h"

namespace engine {

class Device {
public:
    static std::string Id();        // random, made once and kept in a private file; empty if that cannot be written
    static std::string Language();  // "Korean", "English", "Thai", "Vietnamese", "ChineseSimplified"...
    static std::string Name();
    static std::string Model();   // the maker's name for it; empty if unknown
    static std::string System();  // "Debian GNU/Linux 12 (bookworm)"
    static float Dpi();           // 0 if unknown
    static int MemoryMegabytes();
    static int GraphicsMemoryMegabytes();  // 0 if unknown
    static bool Online();                  // whether any network is up; loopback counts, as it reaches local servers
    static void SetOnlineForTests(std::optional<bool> online);  // for tests; without a value the real state counts
    static bool OpenUrl(const std::string& url);                // web pages and mails only; false if nothing was opened
    static void KeepScreenOn(bool on);
    static void ShowKeyboard(bool on);  // typed text arrives only while it is on, also from a real keyboard
};

class StoreService;

// A service of the phone's maker or another company. None is available here: each call only writes a line to the log
// and returns false. A build for a phone puts the real services in their place.
class PhoneService {
public:
    explicit PhoneService(std::string name) : name(std::move(name)) {}
    virtual ~PhoneService() = default;
    virtual bool Available() const { return false; }
    // Returns whether the call could be carried out. `details` must hold nothing private.
    virtual bool Call(const std::string& action, const std::string& details = {});
    struct Player {
        std::string id, name, address;
    };
    virtual Player SignedInPlayer() const { return {}; }  // the player's account at this service, once he has signed in

    using Message = std::map<std::string, std::string>;
    std::function<void(const Message& message)> onMessage;  // called for messages that the service sends by itself

    static PhoneService &Games(), &SocialSignIn(), &Push(), &Analytics(), &Attribution(), &Community();
    static StoreService& Billing();

private:
    std::string name;
};

// The phone's store, where players pay with money. It takes the money; our own server gives what was bought.
class StoreService : public PhoneService {
public:
    struct Purchase {
        std::string product, receipt;
    };
    explicit StoreService(std::string name = "billing") : PhoneService(std::move(name)) {}
    // Tells the phone's store which products are on sale. The store then reports unfinished purchases again.
    virtual void Offer(const List<std::string>& products) {}
    virtual bool Ready() const { return false; }
    virtual void Buy(const std::string& product);
    virtual void FinishPurchase(const Purchase& purchase) {
    }  // call it once our server has credited the purchase; until then the store reports it again
    std::function<void(const Purchase&)> onBought, onFailed;
    static inline StoreService* own = nullptr;  // what `Billing()` returns; null: a store that refuses every purchase
};

}  // namespace engine
