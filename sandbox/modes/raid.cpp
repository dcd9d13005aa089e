#include <algorithm>
#include <chrono>
#include <ctime>

#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Belongings.h"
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

// --- The market

static Json TellRaidMarket(ScriptCall& call, const Character& character) {
    constexpr int garnet = 831, demonsHorn = 846, golemFragment = 847, argosHorn = 574;
    struct Product {
        int type, id, price, currency, most;
        const char *name, *description, *icon;
    };
    constexpr Product products[] = {
        {1, 1, 20, garnet, -1, "Bag of Gold", "10,000 gold.", "Gold 02c"},
        {2, 2, 15, garnet, 10, "Moon Stone", "Opens a socket.", "Moon Stone"},
        {2, 3, 30, garnet, 5, "Sun Stone", "Opens a strong socket.", "Sun Stone"},
        {3, 4, 40, garnet, 1, "Blessed gold potion", "More gold for an hour.", "buff_gold"},
        {4, 5, 12, demonsHorn, 1, "Demon Sword", "Cut from a demon's horn.", "Demon Sword"},
        {4, 6, 12, golemFragment, 1, "Golem Shirt", "Heavier than it looks.", "Golem Shirt"},
        {5, 7, 50, garnet, 3, "Argos Horn", "Calls for a great blade.", "Argos Horn"}};
    constexpr int saleDays = 7, daySeconds = 86400;
    Counters counters = Counters::Of(call.store, character);
    Belongings belongings = Belongings::Of(call.store, character);
    auto date = [](std::time_t time) {
        char text[32];
        std::strftime(text, sizeof text, "%Y-%m-%d 00:00:00", std::localtime(&time));
        return std::string(text);
    };
    Json market = Json::Object();
    std::time_t now = std::time(nullptr), open = now - now / daySeconds % saleDays * daySeconds;
    market["openDate"] = date(open), market["closeDate"] = date(open + saleDays * daySeconds);
    market["retCode"] = 1, market["itemInfo"] = Json::Array();
    for (int currency : {garnet, demonsHorn, golemFragment, argosHorn}) {
        Json balance;
        balance["Equipment_ID"] = currency, balance["Item_Count"] = belongings.Held(currency);
        market["itemInfo"].Add(std::move(balance));
    }
    for (auto& product : products) {
        int bought = counters["raid market/" + std::to_string(product.id)];
        Json row;
        row["type"] = product.type, row["id"] = product.id, row["price"] = product.price;
        row["itemName"] = product.name, row["itemDesc"] = product.description, row["iconName"] = product.icon;
        row["buyCount"] = bought, row["maxCount"] = product.most, row["needItem"] = product.currency;
        row["buyPossible"] = product.most < 0 || bought < product.most ? 1 : 0;
        market["list"].Add(std::move(row));
    }
    return market;
}
ENTRY_PART { call.answer["bossRaidMarket"] = TellRaidMarket(call, character); }
SCRIPT("BossRaid/bossRaidMarketList", "bossRaidMarket") {
    call.answer = TellRaidMarket(call, Players::Playing(call, Players::Of(call)));
}

}  // namespace sandbox
