// The event server receives named events from all connected games, and sends events to them. Each event has a handler,
// written like the scripts:
//
//   EVENT("CHAT_LIST") { call.from.Emit("CHAT_LIST", ...); }
//
// An EVENT handler runs only for players whose name is proved, an EVENT_OF_ANYBODY handler also for all others.
#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <vector>

#include "engine/data/Json.h"
#include "sandbox/Json.h"
#include "sandbox/Web.h"

namespace sandbox {

class Sandbox;
class EventServer;

struct EventGuest {  // the connection of one player's game
    int id = 0;
    std::string name;                          // the character's name, once it is proved; "" before
    std::map<std::string, std::string> notes;  // data that event handlers keep about this guest
    std::shared_ptr<WebConnection> link;
    double lastMessageTime = 0, nextPingTime = 0;
    double allowedLines = 0, allowanceTime = 0;  // how many chat lines it may send now, and when that was calculated
    std::string formerName;                      // the name that it had until a newer connection took it over
    double named = 0;                            // when it got its name
    void Emit(std::string_view event, const Json& data);
    void Emit(std::string_view event);
};

struct EventCall {
    Sandbox& world;
    EventServer& server;
    EventGuest& from;
    engine::JSONNode data;
    std::optional<std::string> acknowledgement;  // set it to answer with a text, which the game shows as an error
};

class EventServer {
public:
    explicit EventServer(Sandbox& world) : world(world) {}
    void Open(std::shared_ptr<WebConnection> link);
    void Poll();
    std::map<int, EventGuest> guests;
    EventGuest* FindGuest(std::string_view name);
    void EmitToAll(std::string_view event, const Json& data);
    struct Handler {
        void (*run)(EventCall&);
        bool acceptsUnnamedGuests;
    };
    static std::map<std::string, Handler>& Handlers();

    Sandbox& world;
    // Returns the object of type T in which a feature keeps its data while the servers run. The first call makes it.
    template <class T>
    T& FeatureData() {
        auto& kept = featureData[typeid(T)];
        if (!kept) kept = std::make_shared<T>(*this);
        return *static_cast<T*>(kept.get());
    }
    struct Watcher {  // a feature that must know who comes and goes
        // the guest has got its name
        void (*named)(EventServer& server, EventGuest& guest) = [](EventServer&, EventGuest&) {};
        // the guest has lost its connection or its name
        void (*gone)(EventServer& server, const EventGuest& guest) = [](EventServer&, const EventGuest&) {};
        void (*polled)(EventServer& server) = [](EventServer&) {};
    };
    static std::vector<Watcher>& Watchers();
    // Gives the guest this name if `uuid` proves that it is his. Only the latest connection of a player has his name.
    void IdentifyGuest(EventGuest& guest, const std::string& name, std::string_view uuid);
    void Forget(const std::string& name);  // takes a deleted character's name from its connection
    // Returns whether the guest may send a chat line now, and counts it: five lines at once, then one a second.
    static bool TryUseChatAllowance(EventGuest& guest);

private:
    void ReceiveFrame(int id, const std::string& frame);
    void ReceiveEvent(EventGuest& guest, const std::string& frame);
    bool RunHandler(EventCall& call, const std::string& event);
    void RemoveGuest(int id);
    std::map<std::type_index, std::shared_ptr<void>> featureData;
    int lastGuestId = 0;
};

#define EVENT(name) SANDBOX_EVENT(name, false, __COUNTER__)
#define EVENT_OF_ANYBODY(name) SANDBOX_EVENT(name, true, __COUNTER__)
#define SANDBOX_EVENT(name, acceptsUnnamedGuests, id) SANDBOX_EVENT2(name, acceptsUnnamedGuests, id)
#define SANDBOX_EVENT2(name, acceptsUnnamedGuests, id)                                               \
    static void Event##id(::sandbox::EventCall& call);                                               \
    static const bool heard##id =                                                                    \
        ::sandbox::EventServer::Handlers().insert({name, {Event##id, acceptsUnnamedGuests}}).second; \
    static void Event##id([[maybe_unused]] ::sandbox::EventCall& call)

}  // namespace sandbox
