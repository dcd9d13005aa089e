#include "sandbox/events/EventServer.h"

#include <chrono>

#include "engine/core/Base.h"
#include "sandbox/Protocol.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Players.h"

namespace sandbox {

constexpr double pingInterval = 25;  // seconds

static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void EventGuest::Emit(std::string_view event, const Json& data) {
    std::string text = data.Text();
    if (!Protocol::KeepKnownOfEvent(std::string(event), text)) return;
    Json frame = Json::Array();
    frame.Add(event);
    frame.Add(Json::Raw(std::move(text)));
    link->Send("42" + frame.Text());
}
void EventGuest::Emit(std::string_view event) {
    Json frame = Json::Array();
    frame.Add(event);
    link->Send("42" + frame.Text());
}

std::map<std::string, EventServer::Handler>& EventServer::Handlers() {
    static auto& handlers = *new std::map<std::string, Handler>;
    return handlers;
}

void EventServer::Open(std::shared_ptr<WebConnection> link) {
    lastGuestId++;
    int id = lastGuestId;
    guests[id] = {.id = id, .link = link, .lastMessageTime = Now(), .nextPingTime = Now() + pingInterval};
    link->onTextReceived = [this, id](const std::string& frame) { ReceiveFrame(id, frame); };
    link->onClosed = [this, id] { RemoveGuest(id); };
    link->Send("0{\"sid\":\"" + std::to_string(id) +
               "\",\"upgrades\":[],\"pingInterval\":25000,\"pingTimeout\":60000,\"maxPayload\":1000000}");
}

std::vector<EventServer::Watcher>& EventServer::Watchers() {
    static auto& watchers = *new std::vector<Watcher>;
    return watchers;
}
void EventServer::IdentifyGuest(EventGuest& guest, const std::string& name, std::string_view uuid) {
    if (guest.name == name || !Players::OwnsCharacter(world.store, uuid, name)) return;
    if (EventGuest* other = FindGuest(name)) {
        bool isOtherNewer = other->id > guest.id;
        if (isOtherNewer) return;
        other->formerName = other->name;
        other->name.clear();
    }
    guest.name = name;
    guest.named = Now();
    for (auto& watcher : Watchers()) watcher.named(*this, guest);
}

void EventServer::Forget(const std::string& name) {
    EventGuest* guest = FindGuest(name);
    if (!guest) return;
    EventGuest before = *guest;
    guest->name.clear();
    for (auto& watcher : Watchers()) engine::Guard("event server", [&] { watcher.gone(*this, before); });
}

bool EventServer::TryUseChatAllowance(EventGuest& guest) {
    constexpr double atOnce = 5, perSecond = 1;
    double now = Now();
    guest.allowedLines = std::min(atOnce, guest.allowedLines + (now - guest.allowanceTime) * perSecond);
    guest.allowanceTime = now;
    if (guest.allowedLines < 1) return false;
    guest.allowedLines--;
    return true;
}

void EventServer::RemoveGuest(int id) {
    auto found = guests.find(id);
    if (found == guests.end()) return;
    EventGuest guest = found->second;
    guests.erase(found);
    for (auto& watcher : Watchers()) engine::Guard("event server", [&] { watcher.gone(*this, guest); });
    // The account may still be played on a phone that had this name before: asks that phone for its name again.
    if (guest.name.empty()) return;
    for (auto& [otherId, other] : guests)
        if (other.name.empty() && other.formerName == guest.name) other.Emit("YOUR_NAME");
}

EventGuest* EventServer::FindGuest(std::string_view name) {
    for (auto& [id, guest] : guests)
        if (guest.name == name && !name.empty()) return &guest;
    return nullptr;
}
void EventServer::EmitToAll(std::string_view event, const Json& data) {
    for (auto& [id, guest] : guests) guest.Emit(event, data);
}

void EventServer::ReceiveFrame(int id, const std::string& frame) {
    auto found = guests.find(id);
    if (found == guests.end()) return;
    EventGuest& guest = found->second;
    guest.lastMessageTime = Now();
    if (frame == "40") {  // the game wants to connect
        guest.link->Send("40{\"sid\":\"" + std::to_string(id) + "\"}");
        guest.Emit("YOUR_NAME");
    } else if (frame.starts_with("42"))
        ReceiveEvent(guest, frame);
}

// Reads a frame like 42["CHAT",{...}]. If a number follows the 42, the game waits for an answer with this number.
void EventServer::ReceiveEvent(EventGuest& guest, const std::string& frame) {
    std::size_t start = frame.find('[');
    if (start == std::string::npos) return;
    int id = guest.id;
    std::string number = frame.substr(2, start - 2);
    engine::JSONNode event = engine::JSONNode::Parse(std::string_view(frame).substr(start));
    EventCall call{world, *this, guest, event[1], {}};
    bool failed = !RunHandler(call, event[0].Value());
    bool stillThere = guests.count(id);  // the handler may have removed the guest
    if (failed || number.empty() || !call.acknowledgement || !stillThere) return;
    Json answer = Json::Array();
    answer.Add(*call.acknowledgement);
    guest.link->Send("43" + number + answer.Text());
}

// Whether the guest has not had this trouble before. Only then it is logged, to spare the disk.
static bool IsNewTrouble(EventServer& server, int guestId, const char* trouble) {
    auto guest = server.guests.find(guestId);
    return guest != server.guests.end() && guest->second.notes.emplace(trouble, "").second;
}

// Runs the event's handler if there is one that this guest may use. Returns false if it threw.
bool EventServer::RunHandler(EventCall& call, const std::string& event) {
    const int guestId = call.from.id;  // the handler may remove the guest
    auto handler = Handlers().find(event);
    if (handler == Handlers().end()) {
        if (IsNewTrouble(*this, guestId, "unanswered")) engine::Log("event server: nobody answers " + event);
        return true;
    }
    const bool mayUse = !call.from.name.empty() || handler->second.acceptsUnnamedGuests;
    if (!mayUse) return true;
    try {
        handler->second.run(call);
        return true;
    } catch (const std::exception& failure) {
        if (IsNewTrouble(*this, guestId, "failed")) engine::LogError("event server: " + event + ": " + failure.what());
        return false;
    }
}

void EventServer::Poll() {
    constexpr double maxSilence = 85;
    double now = Now();
    std::vector<int> silent;
    for (auto& [id, guest] : guests) {
        if (now - guest.lastMessageTime > maxSilence) silent.push_back(id);
        if (now > guest.nextPingTime) {
            guest.nextPingTime = now + pingInterval;
            guest.link->Send("2");  // a ping, which the game answers
        }
    }
    for (int id : silent) {
        guests[id].link->Close();
        RemoveGuest(id);
    }
    for (auto& watcher : Watchers()) engine::Guard("event server", [&] { watcher.polled(*this); });
}

}  // namespace sandbox
