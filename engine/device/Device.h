// The phone, as far as the game asks for it.
#pragma once
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/core/Base.h"

namespace engine {

class Device {
public:
    static std::string Id();        // made once at random, kept in a private file; empty if there is no room for it
    static std::string Language();  // "Korean", "English", "Thai", "Vietnamese", "ChineseSimplified"...
    static std::string Name();
    static std::string Model();   // as its maker calls it; empty if unknown
    static std::string System();  // "Debian GNU/Linux 12 (bookworm)"
    static float Dpi();           // 0 if unknown
    static int MemoryMegabytes();
    static int GraphicsMegabytes();  // 0 if unknown
    static bool Online();            // any network is up; the phone's own counts, local servers are reached by it
    static void OverrideOnline(std::optional<bool> online);  // for tests; none: as it is
    static bool OpenUrl(const std::string& url);             // web pages and mails only; false: nothing here shows them
    static void KeepScreenOn(bool on);
    static void ShowKeyboard(bool on);  // on the screen, where there is no other; without it no letters come
};

class StoreService;

// Services of a phone maker or of others that cannot be had here. Each says so, honestly, and leaves a line in the log.
// A build for a phone puts its own in place.
class PhoneService {
public:
    explicit PhoneService(std::string name) : name(std::move(name)) {}
    virtual ~PhoneService() = default;
    virtual bool Available() const { return false; }
    // Whether the call could be carried out. `details` must hold nothing private.
    virtual bool Call(const std::string& action, const std::string& details = {});
    struct Player {
        std::string id, name, address;
    };
    virtual Player SignedInPlayer() const { return {}; }  // who plays, once signed in there

    using Message = std::map<std::string, std::string>;
    std::function<void(const Message& message)> onMessage;  // what the service has to say by itself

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
    virtual void Offer(const List<std::string>& products) {}  // on entering play; then unfinished ones come again
    virtual bool Ready() const { return false; }
    virtual void Buy(const std::string& product);
    virtual void FinishPurchase(const Purchase& purchase) {
    }  // once our server has credited it; until then it comes again
    std::function<void(const Purchase&)> onBought, onFailed;
    static inline StoreService* own = nullptr;  // that `Billing()` gives
};

}  // namespace engine
