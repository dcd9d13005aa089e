// The channels of the village, in the mine its own, with how many are in each: as the room service tells.
#pragma once
#include "game/core/state/Channels.h"

struct HubChannel {
    int number = 1, players = 0;
    GameInformation::ChannelState State() const { return GameInformation::GetChannelState(players); }
    bool IsFull() const { return State() == GameInformation::ChannelState::Full; }
};

struct HubChannels {
    static constexpr int MaxChannelCount = 50;
    static List<HubChannel> All();                                 // those with room first
    static HubChannel PickUncrowded(const List<HubChannel>& all);  // not yet crowded, or with the fewest
    static std::string RoomNameOf(int channel);                    // in this place
    static void Choose(int channel);                               // also for the next start
    static void Move(int channel, bool withParty = false);         // without a party; together: where temples begin
    static int ChannelNumberOf(const std::string& room);           // 0: it has none
    static std::string Icon(GameInformation::ChannelState state);  // of the user interface's resources
};

struct ChannelStaticFunction {
    static std::string TranslationChannelName(const std::string& channel, bool isShort);
};
