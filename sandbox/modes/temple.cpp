// The temple, which parties enter for tickets: all pay, or nobody does.
#include "sandbox/core/Tables.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/modes/Guests.h"

namespace sandbox {

SCRIPT("UpdatePlayerData_SP/Player_Stamina/cooperative_useitem", "cooperative_useitem") {
    static const engine::JSONNode missions = ReadTopic("dungeons")["cooperativeMission"];
    constexpr int badRequest = -10, tooFewTickets = -74, usedUp = -689;
    int mission = call.Number("idx");
    if (mission < 1 || mission >= missions.Count()) call.Refuse(badRequest);
    int ticket = missions[mission][7].AsInt(), count = missions[mission][8].AsInt();
    std::string entries = "today/dungeon/" + std::to_string(mission);

    auto guests = Guest::Of(call, true);
    bool all = true;
    for (auto& guest : guests) {
        int code = guest.counters[entries] >= dailyEntries ? usedUp : guest.Held(ticket) < count ? tooFewTickets : 1;
        all &= code == 1;
        Json row;
        row["name"] = guest.character.name, row["returnValue"] = code;
        row["leftCount"] = dailyEntries - guest.counters[entries] - (code == 1);
        call.answer["resultList"].Add(std::move(row));
    }
    if (!all) return;
    for (auto& guest : guests) {
        Belongings::Take(guest.own.materials, ticket, count);
        guest.counters[entries]++;
        guest.Save(call.store);
        Entry::Begin(call, guest.character, "temple", mission);
    }
}

}  // namespace sandbox
