// Kept in "/Channel.sv": the hub channel that the player was in last.
#pragma once
#include <string>

struct ChannelInfo {
    std::string ChannelName;
};
void RememberChannel(const std::string& name);  // if the file is there
