#include "game/social/channels/ChannelSelectScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/records/ChannelInfo.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/flow/signin/ServerSelectListener.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ChannelSelectScreen, ActiveScreen, rows)
CALLS(ChannelSelectScreen, OnCloseButtonClick)
FIELDS(ChannelContainer, Component, channelLabel, channelStatusImage)
CALLS(ChannelContainer, OpenChannel)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

static std::string LabelOf(int number) { return Format("{0} {1}", Localization::Localize("Channel"), number); }
static Sprite IconOf(ChannelState state) { return Sprites::Find("renewuiresource", HubChannels::Icon(state)); }

// --- The list

constexpr float refreshInterval = 1;

void ChannelSelectScreen::Show() {
    ActiveScreen::Show();
    secondsSinceRefresh = refreshInterval;
}

void ChannelSelectScreen::OnFrame() {
    secondsSinceRefresh += float(Time::unscaledDelta);
    if (secondsSinceRefresh < refreshInterval) return;
    secondsSinceRefresh = 0;
    Draw(HubChannels::All());
}

constexpr int anyChannel = 0;  // the number in the row "Random"

void ChannelSelectScreen::Draw(List<HubChannel> all) {
    const bool isOnCharacterScreen = bool(ChannelContainer::Get());
    if (isOnCharacterScreen) all.insert(all.begin(), {anyChannel, 0});
    auto room = isOnCharacterScreen ? nullptr : RoomClient::Game().GetRoom();
    std::string ownRoom = room ? room->name : "";
    rows->Show(std::move(all), [this, ownRoom](ListRow& row, const HubChannel& channel) {
        const bool isHere = ownRoom == HubChannels::RoomNameOf(channel.number);
        DrawChannel(row, channel, isHere);
    });
}

void ChannelSelectScreen::DrawChannel(ListRow& row, const HubChannel& channel, bool isHere) {
    const bool isRandom = channel.number == anyChannel;
    const int maxPlayers = ChannelPlayerCount[1];  // with that many a channel is full
    row.Picture("State", IconOf(channel.State()));
    row.Say("Name", isRandom ? Localization::Localize("Random") : LabelOf(channel.number));
    row.Say("Players", isRandom ? "" : Format("{0} / {1}", channel.players, maxPlayers));
    row.Show("Here", isHere);
    // The player is there already: moving would only load the same place again.
    if (isHere) return row.OnTap("", {});
    row.OnTap("", [this, channel, isRandom] {
        if (isRandom)
            ChannelContainer::Get()->Random();
        else
            SelectChannel(channel);
    });
}

void ChannelSelectScreen::SelectChannel(const HubChannel& channel) {
    if (channel.IsFull()) return void(DynamicErrorScreen::Say("The channel is full."));
    if (auto chosen = ChannelContainer::Get()) return chosen->SetCurrentChannel(channel);
    auto question = DynamicYesNoConfirmationScreen::Ask("", [number = channel.number] { HubChannels::Move(number); });
    question->InitializeMessage("Do you wish to move to", "'" + LabelOf(channel.number) + "'");
}

// --- On the character screen

static const bool serverChoiceHandlerRegistered = [] {
    ServerSelectListener::onServerChosen = [] {  // picks a channel of the new server
        if (auto chosen = ChannelContainer::Get()) chosen->OnFirstFrame();
    };
    return true;
}();

void ChannelContainer::OnCreated() { instance = this; }
void ChannelContainer::OnFirstFrame() { isWaitingForRoomList = true; }

// Stays connected to the room service only while its list of rooms is needed. For play the game connects anew, as only
// a new connection can prove the character's name.
void ChannelContainer::OnFrame() {
    RoomClient& client = RoomClient::Game();
    bool isOpen = Manager().IsVisible("ChannelSelectPanel");
    if (isOpen || isWaitingForRoomList) {
        if (!client.IsConnected()) client.Connect(Ways::roomVersion);
    } else if (client.GetState() == RoomClient::State::Lobby)
        client.Disconnect();
    if (!isWaitingForRoomList || !client.RoomList()) return;
    isWaitingForRoomList = false;
    SetCurrentChannel(HubChannels::PickUncrowdedChannel(HubChannels::All()));
}
void ChannelContainer::OnDestroyed() {
    if (RoomClient::Game().GetState() != RoomClient::State::Disconnected) RoomClient::Game().Disconnect();
}

void ChannelContainer::OpenChannel() {
    SoundManager::PlaySFX("ButtonTap");
    Manager().Show("ChannelSelectPanel");
}

void ChannelContainer::SetCurrentChannel(const HubChannel& channel, bool isRandom) {
    HubChannels::Choose(channel.number);
    channelLabel->text = isRandom ? Localization::Localize("Random") : LabelOf(channel.number);
    channelStatusImage->sprite = IconOf(channel.State());
    Manager().ForceHide("ChannelSelectPanel");
}

void ChannelContainer::Random() {
    List<HubChannel> open = HubChannels::All();
    std::erase_if(open, [](auto& channel) { return channel.IsFull(); });
    constexpr bool isRandom = true;
    if (!open.empty()) SetCurrentChannel(open[::Random(0, open.Count() - 1)], isRandom);
}

void ChannelContainer::CheckForPreviousChannel() {
    constexpr bool createIfMissing = true;
    auto kept = ChannelInfo::Read();
    if (int number = kept ? HubChannels::ChannelNumberOf(kept->ChannelName) : 0)
        ChannelNumber = number;
    else
        ChannelInfo{"Channel1"}.Write(createIfMissing);
}
