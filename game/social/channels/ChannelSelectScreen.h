// The list of channels. In the village and the mine a choice moves the character there; on the character screen it
// decides where play will begin.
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
    // Fills the list with the answer of the game server's older script.
    Task ChannelLoad();
    // Fills the list with the answer of the newer script.
    Task renew_ChannelLoad();
    void OnCloseButtonClick() { OnBack(); }
    void Show() override;
    void OnFrame() override;

private:
    void DrawChannel(ListRow& row, const HubChannel& channel, bool isHere);
    float secondsSinceRefresh = 0;
};

// The channel chosen on the character screen. At first the game picks one by itself.
class ChannelContainer : public Component {
public:
    Ref<Text> channelLabel;
    Ref<Image> channelStatusImage;

    static Ref<ChannelContainer> Get() { return instance; }
    void OpenChannel();
    void SetCurrentChannel(const HubChannel& channel, bool isRandom = false);
    void Random();
    static void CheckForPreviousChannel();  // takes the channel that the phone remembers from last time
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    bool isWaitingForRoomList = false;  // true: a channel is picked once the list of rooms has come
    static inline Ref<ChannelContainer> instance;
};
