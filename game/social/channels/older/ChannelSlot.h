// One channel by itself, with a light: red for a busy one. The list has rows of its own.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/core/Game.h"

class ChannelSlot : public Component {
public:
    Ref<Text> channelLabel;
    Ref<Node> redStatusImage, greenStatusImage;
    int channelNumber = 0, channelCap = 0;
    std::string channelString;  // its room

    void SetChannelInfo(const std::string& name, int number);
    void SetChannelAvailable();
    void SetChannelBusy();
};
