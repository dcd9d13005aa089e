#include "engine/net/events/EventClient.h"

#include <boost/asio/connect.hpp>
#include <boost/asio/io_context.hpp>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <deque>

#include "engine/core/ClassInfo.h"
#include "engine/core/Loop.h"
#include "engine/core/Time.h"

namespace engine {

namespace asio = boost::asio;
namespace beast = boost::beast;
using Tcp = asio::ip::tcp;

std::function<void(const std::string&)> EventClient::trace;

// How the messages begin that client and event server exchange.
namespace start {
constexpr char hello = '0', closing = '1', ping = '2';
constexpr const char *pong = "3", *join = "40", *leave = "41", *event = "42", *acknowledgement = "43", *refusal = "44";
}  // namespace start

// The socket, and the messages that wait to be sent or read. Pending operations keep `State` alive, so a Link can be
// dropped at any time.
struct EventClient::Link {
    struct State : std::enable_shared_from_this<State> {
        explicit State(asio::io_context& io) : resolver(io), socket(io) {}
        Tcp::resolver resolver;
        beast::websocket::stream<beast::tcp_stream> socket;
        beast::flat_buffer buffer;
        std::deque<std::string> incoming, outgoing;
        std::string failure;
        bool ready = false, writing = false;

        bool Failed(beast::error_code error) {
            if (error && failure.empty()) failure = error.message();
            return bool(error);
        }
        void Start(const std::string& host, const std::string& port) {
            auto self = shared_from_this();
            resolver.async_resolve(host, port, [self, host, port](auto error, auto found) {
                if (self->Failed(error)) return;
                beast::get_lowest_layer(self->socket).expires_after(std::chrono::seconds(10));
                beast::get_lowest_layer(self->socket).async_connect(found, [self, host, port](auto error, auto) {
                    if (self->Failed(error)) return;
                    beast::get_lowest_layer(self->socket).expires_never();
                    self->socket.read_message_max(4 << 20);
                    self->socket.async_handshake(host + ":" + port, "/socket.io/?EIO=4&transport=websocket",
                                                 [self](auto error) {
                                                     if (self->Failed(error)) return;
                                                     self->ready = true;
                                                     self->Read();
                                                     self->Write();
                                                 });
                });
            });
        }
        void Read() {
            auto self = shared_from_this();
            socket.async_read(buffer, [self](auto error, std::size_t) {
                if (self->Failed(error)) return;
                self->incoming.push_back(beast::buffers_to_string(self->buffer.data()));
                self->buffer.consume(self->buffer.size());
                self->Read();
            });
        }
        void Write() {
            if (!ready || writing || outgoing.empty()) return;
            writing = true;
            auto self = shared_from_this();
            socket.text(true);
            socket.async_write(asio::buffer(outgoing.front()), [self](auto error, std::size_t) {
                self->writing = false;
                if (self->Failed(error)) return;
                self->outgoing.pop_front();
                self->Write();
            });
        }
    };

    asio::io_context io;
    std::shared_ptr<State> state = std::make_shared<State>(io);
    ~Link() {  // waits up to 40 ms until the queued messages have been sent
        for (int i = 0; i < 20 && state->ready && !state->outgoing.empty() && state->failure.empty(); i++) {
            io.poll();
            io.run_one_for(std::chrono::milliseconds(2));
        }
        beast::error_code ignored;
        beast::get_lowest_layer(state->socket).socket().close(ignored);
        io.restart();
        io.poll();
    }
};

EventClient::EventClient() = default;
EventClient::~EventClient() = default;

EventClient& EventClient::Game() {
    static auto& game = *[] {
        auto* made = new EventClient;
        Loop::On(Loop::Phase::Receive, [made] { made->Poll(); });
        return made;
    }();
    return game;
}

void EventClient::Connect() {
    if (shouldBeConnected) return;
    shouldBeConnected = true;
    wasOpen = false;
    nextReconnectTime = 0;
}

void EventClient::Close() {
    shouldBeConnected = open = wasOpen = false;
    link.reset();
    queue.clear();
    awaited.clear();
}

double EventClient::SecondsOpen() const { return open ? Time::RealSecondsSinceStart() - openTime : 0; }

void EventClient::OnConnectionLost(const std::string& why) {
    if (open) Log("event server: the link was lost: " + why);
    open = false;
    link.reset();
    nextReconnectTime = Time::RealSecondsSinceStart() + 1;
    awaited.clear();
}

void EventClient::Send(const std::string& frame) {
    if (!link) return;
    link->state->outgoing.push_back(frame);
    link->state->Write();
}

int EventClient::AwaitAcknowledgement(Acknowledged acknowledged) {
    constexpr double longestWait = 5;
    lastAcknowledgementId++;
    awaited[lastAcknowledgementId] = {std::move(acknowledged), Time::RealSecondsSinceStart() + longestWait};
    return lastAcknowledgementId;
}

static std::string ToJsonList(std::string_view name, std::string_view data) {  // like ["name",data]
    std::string list = "[";
    detail::WriteText(list, name);
    if (!data.empty()) {
        list += ',';
        list += data;
    }
    return list + ']';
}

bool EventClient::Emit(std::string_view name, std::string_view json, Acknowledged acknowledged) {
    const bool isLost = !open && wasOpen;
    if (!shouldBeConnected || isLost) return false;
    std::string frame = start::event;
    if (acknowledged) frame += std::to_string(AwaitAcknowledgement(std::move(acknowledged)));
    frame += ToJsonList(name, json);
    if (trace) trace("> " + frame);
    if (open)
        Send(frame);
    else
        queue.push_back(frame);  // sent once the connection opens
    return true;
}

Task EventClient::EmitRepeatedlyUntil(std::string name, std::string json, std::function<bool()> heard) {
    constexpr double pause = 2;
    while (!heard()) {
        Emit(name, json);
        for (double next = Time::RealSecondsSinceStart() + pause; !heard() && Time::RealSecondsSinceStart() < next;)
            co_await NextFrame();
    }
}

int EventClient::On(std::string_view name, Handler handler, Ref<Component> owner) {
    lastHandlerId++;
    handlers.push_back({.id = lastHandlerId,
                        .name = std::string(name),
                        .handler = std::move(handler),
                        .owner = owner,
                        .owned = bool(owner)});
    return lastHandlerId;
}
void EventClient::Off(int handler) {
    std::erase_if(handlers, [&](auto& one) { return one.id == handler; });
}
void EventClient::Off(std::string_view name) {
    std::erase_if(handlers, [&](auto& one) { return one.name == name; });
}

void EventClient::Receive(const std::string& frame) {
    if (frame.empty()) return;
    lastMessageTime = Time::RealSecondsSinceStart();
    if (frame[0] == start::hello) return Send(start::join);
    if (frame[0] == start::ping) return Send(start::pong);
    const bool endsConnection =
        frame[0] == start::closing || frame.starts_with(start::leave) || frame.starts_with(start::refusal);
    if (endsConnection) return OnConnectionLost("the server closed it");
    if (frame.starts_with(start::join)) return OnOpened();
    if (trace) trace("< " + frame);
    if (frame.starts_with(start::acknowledgement)) return HandleAcknowledgement(frame);
    if (frame.starts_with(start::event)) HandleEvent(frame);
}

void EventClient::OnOpened() {  // the server has let us in
    open = wasOpen = true;
    openTime = Time::RealSecondsSinceStart();
    for (auto& waiting : std::exchange(queue, {})) Send(waiting);
}

static JSONNode ReadValues(const std::string& frame) {  // the list behind the message's number
    const std::size_t list = frame.find('[');
    if (list == std::string::npos) Fail("an event has no name");
    return JSONNode::Parse(std::string_view(frame).substr(list));
}

void EventClient::HandleAcknowledgement(const std::string& frame) {
    const JSONNode value = ReadValues(frame)[0];
    const int id = std::atoi(frame.c_str() + std::strlen(start::acknowledgement));
    auto waiting = awaited.find(id);
    if (waiting == awaited.end()) return;  // it came too late
    auto call = std::move(waiting->second.call);
    awaited.erase(waiting);
    call(value.kind() == JSONNode::Kind::Text ? value.Value() : value.ToString_NoReplce());
}

void EventClient::HandleEvent(const std::string& frame) {
    const JSONNode values = ReadValues(frame);
    const std::string name = values[0].Value();
    auto isOwnerGone = [](const RegisteredHandler& handler) { return handler.owned && !handler.owner; };
    std::erase_if(handlers, isOwnerGone);
    const auto copies = handlers;  // a handler may add and remove handlers
    for (auto& copy : copies)
        if (copy.name == name && !isOwnerGone(copy)) Guard("event " + name, [&] { copy.handler(values[1]); });
}

void EventClient::OpenLink() {
    constexpr const char* usualPort = "80";
    const auto colon = address.rfind(':');
    const bool hasPort = colon != std::string::npos;
    link = std::make_unique<Link>();
    lastMessageTime = Time::RealSecondsSinceStart();
    link->state->Start(address.substr(0, colon), hasPort ? address.substr(colon + 1) : usualPort);
}

void EventClient::ReceiveFromLink() {
    asio::io_context& io = link->io;
    io.poll();
    // A test runs its frames without a pause, so it waits a little for the network.
    const bool isWaiting = !open || !awaited.empty();
    if (isWaiting && !Time::UsesSystemClock()) io.run_one_for(std::chrono::milliseconds(1));
    io.restart();
    while (link && !link->state->incoming.empty()) {  // what it receives can end the link
        const std::string frame = std::move(link->state->incoming.front());
        link->state->incoming.pop_front();
        Guard("event server", [&] { Receive(frame); });
    }
}

void EventClient::Poll() {
    constexpr double longestSilence = 25 + 60;  // seconds between the server's pings, and those that one may be late
    if (!shouldBeConnected) return;
    if (!link && Time::RealSecondsSinceStart() < nextReconnectTime) return;
    if (!link) OpenLink();
    ReceiveFromLink();
    if (link && !link->state->failure.empty())
        OnConnectionLost(link->state->failure);
    else if (link && Time::RealSecondsSinceStart() - lastMessageTime > longestSilence)
        OnConnectionLost("nothing came for too long");
    std::erase_if(awaited, [](auto& one) { return one.second.until <= Time::RealSecondsSinceStart(); });
}

}  // namespace engine
