// The event server: named events to and from every game that is connected. A handler per event, like the scripts:
//
//   EVENT("CHAT_LIST") { from.Emit("CHAT_LIST", ...); }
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

struct EventGuest {  // one connected game
    int id = 0;
    std::string name;                          // of the character
    std::map<std::string, std::string> notes;  // what handlers remember of it
    std::shared_ptr<WebLink> link;
    double lastFrame = 0, nextPing = 0;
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
    void Open(std::shared_ptr<WebLink> link);
    void Poll();
    std::map<int, EventGuest> guests;
    EventGuest* ByName(std::string_view name);
    void EmitAll(std::string_view event, const Json& data);
    static std::map<std::string, void (*)(EventCall&)>& Handlers();

    Sandbox& world;
    template <class T>
    T& Memory() {  // what a feature keeps while the servers run
        auto& kept = memory[typeid(T)];
        if (!kept) kept = std::make_shared<T>(*this);
        return *static_cast<T*>(kept.get());
    }
    struct Watcher {                                                 // a feature that follows who comes and goes
        void (*named)(EventServer& server, EventGuest& guest);       // it has told its name
        void (*gone)(EventServer& server, const EventGuest& guest);  // and no longer hears anything
        void (*polled)(EventServer& server);
    };
    static std::vector<Watcher>& Watchers();
    void Named(EventGuest& guest);

private:
    void Receive(int id, const std::string& frame);
    void Lose(int id);
    std::map<std::type_index, std::shared_ptr<void>> memory;
    int lastGuest = 0;
};

#define EVENT(name) SANDBOX_EVENT(name, __COUNTER__)
#define SANDBOX_EVENT(name, id) SANDBOX_EVENT2(name, id)
#define SANDBOX_EVENT2(name, id)                                                                       \
    static void Event##id(::sandbox::EventCall& call);                                                 \
    static const bool heard##id = ::sandbox::EventServer::Handlers().insert({name, Event##id}).second; \
    static void Event##id([[maybe_unused]] ::sandbox::EventCall& call)

}  // namespace sandbox
