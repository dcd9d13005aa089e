// Loads from the game server how many players each channel has. (The panel itself reads the room service's list.)
#include "engine/data/Format.h"
#include "game/core/state/Channels.h"
#include "game/net/Ask.h"
#include "game/net/OlderRequest.h"
#include "game/social/channels/ChannelSelectScreen.h"

static const FormFields all{{"min", "1"}, {"max", std::to_string(HubChannels::MaxChannelCount)}};

// Returns all channels. Up to the number of the fullest channel in `told` (the server's answer), and at least up to the
// number `least`, each gets its number of players from `told`: 0 if `told` does not name it.
static List<HubChannel> AllWithPlayersOf(const List<HubChannel>& told, int least = 0) {
    HubChannel fullest{0, 0};
    for (auto& one : told)
        if (one.players > fullest.players) fullest = one;
    List<HubChannel> channels = HubChannels::All();
    int last = std::min(std::max(fullest.number, least), HubChannels::MaxChannelCount);
    for (int number = 1; number <= last; number++) {
        auto known = std::find_if(channels.begin(), channels.end(), [&](auto& one) { return one.number == number; });
        const int players = number <= told.Count() ? told[number - 1].players : 0;  // `told` begins with channel 1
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
    List<HubChannel> told;
    const JSONNode rows = answer.data["chInfo"];
    for (int i = 0; i < rows.Count(); i++) told.Add({rows[i]["Channel_No"].AsInt(), rows[i]["Player_Count"].AsInt()});
    self->Draw(AllWithPlayersOf(told));
}

Task ChannelSelectScreen::ChannelLoad() {
    Ref<ChannelSelectScreen> self = this;
    auto told = std::make_shared<List<HubChannel>>();
    co_await OlderRequest::Post("Channel/PlayerChannel_Status", all, [told](const std::string& answer) {
        told->clear();
        for (auto& entry : Split(answer, '@')) {
            auto numbers = Split(entry, ',');
            auto number = [&](int i) { return i < numbers.Count() ? std::atoi(numbers[i].c_str()) : 0; };
            told->Add({number(0), number(1)});
        }
    });
    if (self) self->Draw(AllWithPlayersOf(*told, GameInformation::ChannelNumber));
}
