// Kept in "/Channel.sv": the hub channel that the player was in last.
#pragma once
#include <string>

struct ChannelInfo {
    std::string ChannelName;
};
void LeaveChannel(const std::string& next);  // before `currentChannel` changes; the file, if there, names the next
