// Sends named events to the event server and receives events from it, in order and on the main thread.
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
    static EventClient& Game();  // the game's only client, polled by the loop

    void SetAddress(const std::string& hostAndPort) { address = hostAndPort; }
    void Connect();  // connects again after each loss, until Close()
    void Close();
    bool IsOpen() const { return open; }
    double SecondsOpen() const;  // since the link was last opened; 0 while it is not

    // `json` is the event's data, "" for none. Returns false if the connection is closed or lost; before it first
    // opens, the event is queued and true is returned. `acknowledged` gets the first value of the server's answer as
    // text, if that comes within 5 seconds.
    using Acknowledged = std::function<void(const std::string& value)>;
    bool Emit(std::string_view name, std::string_view json = {}, Acknowledged acknowledged = {});
    // Sends the event every two seconds, also after a reconnect, until `heard` returns true.
    Task EmitRepeatedlyUntil(std::string name, std::string json, std::function<bool()> heard);

    // A name can have any number of handlers. A handler with an owner is removed when its owner is destroyed. Returns
    // the id that Off takes.
    using Handler = std::function<void(const JSONNode& data)>;
    int On(std::string_view name, Handler handler, Ref<Component> owner = {});
    void Off(int handler);
    void Off(std::string_view name);

    void Poll();
    // Called with each event sent or received, for debugging.
    static std::function<void(const std::string& line)> trace;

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
    int AwaitAcknowledgement(Acknowledged acknowledged);  // returns its id
    void OpenLink();
    void ReceiveFromLink();
    void Receive(const std::string& frame);
    void OnOpened();
    void OnConnectionLost(const std::string& why);
    void HandleAcknowledgement(const std::string& frame);
    void HandleEvent(const std::string& frame);

    std::string address;
    std::unique_ptr<Link> link;
    bool shouldBeConnected = false, open = false, wasOpen = false;
    double nextReconnectTime = 0, lastMessageTime = 0, openTime = 0;
    std::vector<std::string> queue;
    std::vector<RegisteredHandler> handlers;
    std::map<int, AwaitedAcknowledgement> awaited;
    int lastHandlerId = 0, lastAcknowledgementId = 0;
};

}  // namespace engine
