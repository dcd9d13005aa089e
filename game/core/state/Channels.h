// Channels of the village, game servers, the connection.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/runtime/StateResets.h"

namespace GameInformation {

// How crowded a channel is; the icons are named after it: "icon_SmoothChannel".
enum class ChannelState { Smooth, Complex, Full };

inline int currentServerId = 0;  // the game server the player selected (from the server list's "serverId")
inline std::string currentServerName;
inline bool devideServer = false;   // the title scene offers a server selection
inline std::string currentChannel;  // the channel whose chat is shown: "Channel2", in the mine "MineChannel2"
inline int ChannelNumber = 0;       // the channel that the player chose last; 0: none
inline bool isMining = false;       // the player is gathering in the mine

// A channel is "Complex" from the first of these numbers of players on, and "Full" from the second on.
inline std::array<int, 2> ChannelPlayerCount{25, 40};
// Key: a server's id. Value: the id of the server that has taken over its players.
inline std::map<int, int> activeServerDictionary;
ChannelState GetChannelState(int playerCount);
// Turns a room's name into the channel's name that players read.
inline std::function<std::string(const std::string& room)> ChannelName;
// The name of a channel's room, as "0:Channel2". The mine's rooms have a kind of their own: "0:MineChannel2".
inline std::string ChannelRoomName(const std::string& kind = "Channel", int number = ChannelNumber) {
    auto serves = activeServerDictionary.find(currentServerId);
    int server = serves == activeServerDictionary.end() ? currentServerId : serves->second;
    return std::to_string(server) + ":" + kind + std::to_string(std::max(1, number));
}
std::string HubRoomName();  // the village's room: that of the chosen channel, or the temple's hall

inline const bool channelResetRegistered = ResetWhenCharacterLeaves(currentChannel, ChannelNumber);
inline const bool serversResetRegistered = ResetOnAccountChange(activeServerDictionary);

}  // namespace GameInformation
