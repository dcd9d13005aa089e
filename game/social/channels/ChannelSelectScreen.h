// The channels of the village to choose from: there and in the mine one moves, before that one only chooses.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/social/channels/HubChannels.h"
#include "game/ui/ActiveScreen.h"
#include "game/ui/Rows.h"

class ChannelSelectScreen : public ActiveScreen {
public:
    Ref<Rows> rows;
    void SelectChannel(const HubChannel& channel);
    void Draw(List<HubChannel> all);
    Task ChannelLoad();  // as the game server counts: of the older kind, and of today's
    Task renew_ChannelLoad();
    void OnCloseButtonClick() { OnBack(); }
    void Show() override;
    void OnFrame() override;

private:
    float secondsSinceRefresh = 0;
};

// What is chosen before the village, on the screen of characters: at first by itself.
class ChannelContainer : public Component {
public:
    Ref<Text> channelLabel;
    Ref<Image> channelStatusImage;

    static Ref<ChannelContainer> Get() { return instance; }
    void OpenChannel();
    void SetCurrentChannel(const HubChannel& channel, bool isRandom = false);
    void Random();
    static void CheckForPreviousChannel();  // instead of a choice: where the player was last, as the phone remembers
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    bool awaitsRoomList = false;  // for the first choice
    static inline Ref<ChannelContainer> instance;
};
