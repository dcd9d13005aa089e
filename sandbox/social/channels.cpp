// How many players are in each channel of the village, on the player's game server. The number of the server begins the
// names of the channels' rooms.
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Players.h"

namespace sandbox {

static std::vector<int> PlayersPerChannel(ScriptCall& call) {
    constexpr int maxChannels = 50;
    auto& rooms = call.world.rooms.core;
    Account& account = Players::Of(call);
    auto character = Players::Find(call.store, account, account.place);
    std::string own = character ? rooms.RoomOf(character->name) : "";
    auto colon = own.find(":Channel");  // the room is called "2:Channel7" on server 2
    std::string server = colon == own.npos ? std::to_string(account.server) : own.substr(0, colon);
    std::vector<int> counts;
    for (int number = 1; number <= std::min(call.Number("max"), maxChannels); number++)
        counts.push_back(int(rooms.PlayersIn(server + ":Channel" + std::to_string(number)).size()));
    return counts;
}

SCRIPT("Channel/renew_PlayerChannel_Status", "ChannelStatus") {
    Json& all = call.answer["chInfo"] = Json::Array();
    for (int number = 1; int count : PlayersPerChannel(call)) {
        Json row;
        row["Channel_No"] = number;
        row["Player_Count"] = count;
        all.Add(std::move(row));
        number++;
    }
}
SCRIPT("Channel/PlayerChannel_Status", "") {
    for (int number = 1; int count : PlayersPerChannel(call)) {
        call.plain += (number > 1 ? "@" : "") + std::to_string(number) + "," + std::to_string(count);
        number++;
    }
}

}  // namespace sandbox
