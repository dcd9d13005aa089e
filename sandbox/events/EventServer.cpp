#include "sandbox/events/EventServer.h"

#include <chrono>

#include "engine/core/Base.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Players.h"

namespace sandbox {

static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void EventGuest::Emit(std::string_view event, const Json& data) {
    Json frame = Json::Array();
    frame.Add(event);
    frame.Add(data);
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
    int id = ++lastGuestId;
    guests[id] = {id, "", {}, link, Now(), Now() + 25};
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
        if (other->id > guest.id) return;
        other->taken = other->name;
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
    constexpr double atOnce = 5, aSecond = 1;
    double now = Now();
    guest.lines = std::min(atOnce, guest.lines + (now - guest.counted) * aSecond);
    guest.counted = now;
    if (guest.lines < 1) return false;
    guest.lines--;
    return true;
}

void EventServer::RemoveGuest(int id) {
    auto found = guests.find(id);
    if (found == guests.end()) return;
    EventGuest guest = found->second;
    guests.erase(found);
    for (auto& watcher : Watchers()) engine::Guard("event server", [&] { watcher.gone(*this, guest); });
    // The account may still be played on a phone that had this name before: asks that phone for its name again.
    for (auto& [other, one] : guests)
        if (one.name.empty() && !guest.name.empty() && one.taken == guest.name) one.Emit("YOUR_NAME");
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
    if (frame == "40") {
        guest.link->Send("40{\"sid\":\"" + std::to_string(id) + "\"}");
        return guest.Emit("YOUR_NAME");
    }
    if (!frame.starts_with("42")) return;
    std::size_t start = frame.find('[');
    if (start == std::string::npos) return;
    std::string number = frame.substr(2, start - 2);
    engine::JSONNode all = engine::JSONNode::Parse(std::string_view(frame).substr(start));
    EventCall call{world, *this, guest, all[1], {}};
    auto handler = Handlers().find(all[0].Value());
    if (handler == Handlers().end()) {
        if (guest.notes.emplace("unanswered", "").second)  // logs this only once for each guest, to spare the disk
            engine::Log("event server: nobody answers " + all[0].Value());
    } else if (!guest.name.empty() || handler->second.acceptsUnnamedGuests)
        try {
            handler->second.run(call);
        } catch (const std::exception& failure) {
            auto still = guests.find(id);
            if (still != guests.end() && still->second.notes.emplace("failed", "").second)
                engine::LogError("event server: " + std::string(all[0].Value()) + ": " + failure.what());
            return;
        }
    if (number.empty() || !call.acknowledgement || !guests.count(id)) return;
    Json answer = Json::Array();
    answer.Add(*call.acknowledgement);
    guest.link->Send("43" + number + answer.Text());
}

void EventServer::Poll() {
    constexpr double maxSilence = 85, betweenPings = 25;
    double now = Now();
    std::vector<int> silent;
    for (auto& [id, guest] : guests) {
        if (now - guest.lastMessageTime > maxSilence) silent.push_back(id);
        if (now > guest.nextPingTime) {
            guest.nextPingTime = now + betweenPings;
            guest.link->Send("2");
        }
    }
    for (int id : silent) {
        guests[id].link->Close();
        RemoveGuest(id);
    }
    for (auto& watcher : Watchers()) engine::Guard("event server", [&] { watcher.polled(*this); });
}

}  // namespace sandbox
