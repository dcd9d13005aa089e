// Channels of the hub, game servers, the connection.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/runtime/Endings.h"

namespace GameInformation {

enum class ChannelState { Smooth, Complex, Full };  // "icon_SmoothChannel" and so on

inline int currentServerId = 0;           // the game server the player selected (from the server list's "serverId")
inline std::string currentServerName;     // that server's name
inline bool devideServer = false;         // the title scene offers a server selection
inline std::string channelToConnect;      // the room name of the channel to join next
inline std::string currentChannel;        // the channel the player is in
inline std::string prevToChannel;         // the hub channel held before a guild war moved the player
inline int ChannelNumber = 0;             // the number of the channel the player chose
inline bool isConnectedToSocket = false;  // set once the chat's event-server connection has been set up, never cleared
inline int totalFailedJoinRoom = 0;       // the number of channel joins refused because the room was full
inline bool isMining = false;             // the player is gathering in the mine

inline std::array<int, 2> ChannelPlayerCount{25, 40};  // players from which a channel is busy, and full
inline std::map<int, int> activeServerDictionary;      // which server serves another
ChannelState GetChannelState(int playerCount);
inline std::string FirstChannel() {  // the room of the current server's first hub channel
    auto serves = activeServerDictionary.find(currentServerId);
    return std::to_string(serves == activeServerDictionary.end() ? currentServerId : serves->second) + ":Channel1";
}

inline const bool channelEnds = EndsOnTheWayOut(channelToConnect, currentChannel, prevToChannel, ChannelNumber);
inline const bool serversEnd = EndsWithAccount(activeServerDictionary);

}  // namespace GameInformation
