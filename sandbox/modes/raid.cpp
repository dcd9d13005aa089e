#include <algorithm>
#include <chrono>

#include "sandbox/modes/Raids.h"

namespace sandbox {

static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void Raids::Tell(const Raid& raid, std::string_view event, const Json& data) {
    for (auto& [id, look] : raid.looks)
        if (auto guest = server.guests.find(id); guest != server.guests.end()) guest->second.Emit(event, data);
}

void Raids::Dress(EventGuest& guest, Json look) {
    std::string room = server.world.rooms.core.RoomOf(guest.name);
    if (room.empty()) return;
    Leave(guest.id);
    Raid& raid = raids[room];
    if (raid.looks.empty()) raid.began = Now();
    raid.looks[guest.id] = std::move(look);
    Json all;
    all["List"] = Json::Array();
    for (auto& [id, one] : raid.looks) all["List"].Add(one);
    Tell(raid, "PlayerSetEquipment", all);
}

void Raids::Leave(int guest) {
    for (auto& [room, raid] : raids) raid.looks.erase(guest);
    std::erase_if(raids, [](auto& one) { return one.second.looks.empty(); });
}

void Raids::End(const std::string& room, bool won) {
    auto raid = raids.extract(room);
    if (raid.empty()) return;
    Json end;
    end["retCode"] = won ? 1 : -1;
    Tell(raid.mapped(), "BOSSRAID_END", end);
}

void Raids::Poll() {
    std::vector<std::string> over;
    for (auto& [room, raid] : raids)
        if (Now() - raid.began > lasts) over.push_back(room);
    for (auto& room : over) End(room, false);
}

static const bool watches = [] {
    EventServer::Watchers().push_back(
        {[](EventServer&, EventGuest&) {},
         [](EventServer& server, const EventGuest& guest) { Raids::Of(server).Leave(guest.id); },
         [](EventServer& server) { Raids::Of(server).Poll(); }});
    return true;
}();

EVENT("BOSSRAID_PlayerSetEquipment") {
    constexpr int pieces = 15, longest = 1000;
    std::string equipment = call.data["equipment"].AsText();
    if (equipment.size() > longest || std::ranges::count(equipment, ',') != pieces - 1) return;
    Json look;
    look["equipment"] = equipment, look["gender"] = call.data["gender"].AsInt() ? 1 : 0;
    look["viewID"] = call.data["viewID"].AsInt();
    Raids::Of(call.server).Dress(call.from, std::move(look));
}

EVENT("BOSSRAID_USEROUT") { Raids::Of(call.server).Leave(call.from.id); }

// The queue for the next raid. Nobody leads players together here, so all are told that they wait.
SCRIPT("BossRaid/BossRaidReadyToMatch", "") { call.plain = call.Number("addOrDelete") == 1 ? "1" : "0"; }

}  // namespace sandbox
