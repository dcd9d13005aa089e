#include "game/social/channels/older/ChannelSlot.h"

#include "game/social/channels/HubChannels.h"

FIELDS(ChannelSlot, Component, channelLabel, redStatusImage, greenStatusImage, channelNumber, channelCap, channelString)

void ChannelSlot::SetChannelInfo(const std::string& name, int number) {
    channelString = name;
    channelNumber = number;
    channelLabel->text = ChannelStaticFunction::TranslationChannelName(name, false);
}
void ChannelSlot::SetChannelAvailable() {
    greenStatusImage->SetActive(true);
    redStatusImage->SetActive(false);
}
void ChannelSlot::SetChannelBusy() {
    greenStatusImage->SetActive(false);
    redStatusImage->SetActive(true);
}
