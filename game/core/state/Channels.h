// Channels of the hub, game servers, the connection.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/runtime/StateResets.h"

namespace GameInformation {

enum class ChannelState { Smooth, Complex, Full };  // "icon_SmoothChannel" and so on

inline int currentServerId = 0;        // the game server the player selected (from the server list's "serverId")
inline std::string currentServerName;  // that server's name
inline bool devideServer = false;      // the title scene offers a server selection
inline std::string currentChannel;     // whose talk is heard: the village's, in the mine that of the mine
inline int ChannelNumber = 0;          // of the channel that was chosen last; 0: none
inline bool isMining = false;          // the player is gathering in the mine

inline std::array<int, 2> ChannelPlayerCount{25, 40};  // players from which a channel is busy, and full
inline std::map<int, int> activeServerDictionary;      // which server serves another
ChannelState GetChannelState(int playerCount);
inline std::function<std::string(const std::string& room)> ChannelName;  // as players read it
// Its room on the server that serves the current one; the mine has others, "0:MineChannel2".
inline std::string ChannelRoomName(const std::string& kind = "Channel", int number = ChannelNumber) {
    auto serves = activeServerDictionary.find(currentServerId);
    int server = serves == activeServerDictionary.end() ? currentServerId : serves->second;
    return std::to_string(server) + ":" + kind + std::to_string(std::max(1, number));
}
std::string HubRoomName();  // the one that the village is entered in: the chosen channel's, or the temple's hall

inline const bool channelResetRegistered = ResetWhenCharacterLeaves(currentChannel, ChannelNumber);
inline const bool serversResetRegistered = ResetWithAccount(activeServerDictionary);

}  // namespace GameInformation
