// "Channel.sv": the hub channel that the player was in last, as earlier versions of the game have written it too.
#pragma once
#include <optional>
#include <string>

struct ChannelInfo {
    std::string ChannelName;

    static std::optional<ChannelInfo> Read();
    void Write(bool createIfMissing = false) const;  // createIfMissing: also if there is no file yet
};
