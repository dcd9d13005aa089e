// Shows one channel with a light, which is red if the channel is busy. The list of channels does not use it.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/core/Game.h"

class ChannelSlot : public Component {
public:
    Ref<Text> channelLabel;
    Ref<Node> redStatusImage, greenStatusImage;
    int channelNumber = 0, channelCap = 0;
    std::string channelString;  // name of the channel's room

    void SetChannelInfo(const std::string& name, int number);
    void SetChannelAvailable();
    void SetChannelBusy();
};
