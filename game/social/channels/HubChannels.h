// The channels of the village, or of the mine while the player is there, with numbers of players from the room service.
#pragma once
#include "game/core/state/Channels.h"

struct HubChannel {
    int number = 1, players = 0;
    GameInformation::ChannelState State() const { return GameInformation::GetChannelState(players); }
    bool IsFull() const { return State() == GameInformation::ChannelState::Full; }
};

struct HubChannels {
    static constexpr int MaxChannelCount = 50;
    static List<HubChannel> All();  // the least crowded channels come first
    // Picks from the first five channels: one that is not crowded, or else the emptiest.
    static HubChannel PickUncrowdedChannel(const List<HubChannel>& all);
    // Returns the name of the channel's room: in the mine that of the mine's channel, elsewhere that of the village's.
    static std::string RoomNameOf(int channel);
    static void Choose(int channel);  // remembers the channel, also for the game's next start
    // Moves the player to the channel or, if `toTempleHall`, to the temple's hall. If this ends a party, it asks the
    // player first.
    static void Move(int channel, bool toTempleHall = false);
    static int ChannelNumberOf(const std::string& room);           // 0: the name has no number
    static std::string Icon(GameInformation::ChannelState state);  // name of a picture in "renewuiresource"
};

struct ChannelStaticFunction {
    static std::string TranslationChannelName(const std::string& channel, bool isShort);
};
