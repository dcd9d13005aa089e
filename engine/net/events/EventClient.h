// Named events to and from the event server, in order, on the main thread.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Component.h"
#include "engine/data/Json.h"

namespace engine {

class EventClient {
public:
    EventClient();
    ~EventClient();
    static EventClient& Game();  // the one of the whole run, polled by the loop

    void SetAddress(const std::string& hostAndPort) { address = hostAndPort; }
    void Connect();  // comes back by itself after a loss, until it is closed
    void Close();
    bool IsOpen() const { return open; }

    // `json` is the event's data, "" for none. False if it could not go out; before the first opening it waits and
    // counts as sent. The acknowledgement brings its first value as text, if it comes within 5 seconds.
    using Acknowledged = std::function<void(const std::string& value)>;
    bool Emit(std::string_view name, std::string_view json = {}, Acknowledged acknowledged = {});
    // For what must be heard: says it again every two seconds, also on the next line, until `heard`.
    Task EmitUntilHeard(std::string name, std::string json, std::function<bool()> heard);

    // Any number for one name. With an owner, it ends with it.
    using Handler = std::function<void(const JSONNode& data)>;
    int On(std::string_view name, Handler handler, Ref<Component> owner = {});
    void Off(int handler);
    void Off(std::string_view name);

    void Poll();
    static std::function<void(const std::string& line)> trace;  // every event, for looking into things

private:
    struct Link;
    struct RegisteredHandler {
        int id;
        std::string name;
        Handler handler;
        Ref<Component> owner;
        bool owned;
    };
    struct AwaitedAcknowledgement {
        Acknowledged call;
        double until;
    };
    void Send(const std::string& frame);
    void Receive(const std::string& frame);
    void OnConnectionLost(const std::string& why);

    std::string address;
    std::unique_ptr<Link> link;
    bool shouldBeConnected = false, open = false, wasOpen = false;
    double nextReconnectTime = 0, lastMessageTime = 0;
    std::vector<std::string> queue;
    std::vector<RegisteredHandler> handlers;
    std::map<int, AwaitedAcknowledgement> awaited;
    int lastHandlerId = 0, lastAcknowledgementId = 0;
};

}  // namespace engine
