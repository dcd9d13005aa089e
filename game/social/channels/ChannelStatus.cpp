// Loads from the game server how many players each channel has. (The panel itself reads the room service's list.)
#include "engine/data/Format.h"
#include "game/core/state/Channels.h"
#include "game/net/Ask.h"
#include "game/net/OlderRequest.h"
#include "game/social/channels/ChannelSelectScreen.h"

static const FormFields all{{"min", "1"}, {"max", std::to_string(HubChannels::MaxChannelCount)}};

// Returns all channels. Up to the number of the fullest channel in the server's answer, and at least up to the number
// `least`, each gets its number of players from the answer: 0 if the answer does not name it.
static List<HubChannel> AllWithPlayersOf(const List<HubChannel>& answered, int least = 0) {
    HubChannel fullest{0, 0};
    for (auto& channel : answered)
        if (channel.players > fullest.players) fullest = channel;
    List<HubChannel> channels = HubChannels::All();
    int last = std::min(std::max(fullest.number, least), HubChannels::MaxChannelCount);
    for (int number = 1; number <= last; number++) {
        auto known =
            std::find_if(channels.begin(), channels.end(), [&](auto& channel) { return channel.number == number; });
        const int players = number <= answered.Count() ? answered[number - 1].players : 0;  // it begins with channel 1
        if (known == channels.end())
            channels.Add({number, players});
        else
            known->players = players;
    }
    return channels;
}

Task ChannelSelectScreen::renew_ChannelLoad() {
    Ref<ChannelSelectScreen> self = this;
    Answer answer = co_await Ask({"Channel/renew_PlayerChannel_Status", "ChannelStatus", all});
    if (!answer || !self) co_return;
    List<HubChannel> channels;
    const JSONNode rows = answer.data["chInfo"];
    for (int i = 0; i < rows.Count(); i++)
        channels.Add({rows[i]["Channel_No"].AsInt(), rows[i]["Player_Count"].AsInt()});
    self->Draw(AllWithPlayersOf(channels));
}

Task ChannelSelectScreen::ChannelLoad() {
    Ref<ChannelSelectScreen> self = this;
    auto channels = std::make_shared<List<HubChannel>>();
    co_await OlderRequest::Post("Channel/PlayerChannel_Status", all, [channels](const std::string& answer) {
        channels->clear();
        for (auto& entry : Split(answer, '@')) {
            auto numbers = Split(entry, ',');
            auto number = [&](int i) { return i < numbers.Count() ? std::atoi(numbers[i].c_str()) : 0; };
            channels->Add({number(0), number(1)});
        }
    });
    if (self) self->Draw(AllWithPlayersOf(*channels, GameInformation::ChannelNumber));
}
