#include "game/social/channels/HubChannels.h"

#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/records/BuildData.h"
#include "game/core/records/ChannelInfo.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/ui/PartyOrders.h"

using namespace GameInformation;

int HubChannels::ChannelNumberOf(const std::string& room) {  // the number at the end of the room's name
    auto at = room.find_last_not_of("0123456789");
    std::string digits = at == room.npos ? "" : room.substr(at + 1);
    return digits.empty() || digits.size() > 4 ? 0 : ParseInt(digits);
}

std::string HubChannels::RoomNameOf(int channel) {
    if (Scenes::Active() != "Mine") return ChannelRoomName("Channel", channel);
    return ChannelRoomName(Character_Location == "Jungle" ? "JungleChannel" : "MineChannel", channel);
}
void HubChannels::Choose(int channel) {
    ChannelNumber = std::max(1, channel);
    ChannelInfo{"Channel" + std::to_string(ChannelNumber)}.Write();
}
// The temple's hall is the same for the players of all channels and servers. Only a party for the temple goes on there;
// any other ends, so the player is asked first.
void HubChannels::Move(int channel, bool toTempleHall) {
    auto go = [=] {
        SoundManager::PlaySFXDontDestroy("ButtonTap");
        if (!toTempleHall) Choose(channel);
        toCooperativeLobby = toTempleHall;
        Ways::To(SceneName == "Mine" && !toTempleHall ? "Mine" : "Lobby");
    };
    const bool hasParty = PartyLink::partyState != PartyState::NONE && PartyLink::ShowCheckPartyLeave;
    const bool keepsParty = toTempleHall && PartyLink::partyDungeonType == PartyLink::cooperative;
    if (!hasParty || keepsParty) return go();
    if (toTempleHall && PartyLink::memberCount() > 1) return PartyOrders::ConfirmMoveToTempleHall(go);
    PartyLink::ShowCheckPartyLeave(go);
}
std::string HubChannels::Icon(ChannelState state) {
    constexpr const char* names[] = {"Smooth", "Complex", "Full"};
    return std::string("icon_") + names[int(state)] + "Channel";
}

// Returns how many channels there are: at least so many that each open room has its own.
static int CountChannels(const std::vector<RoomEntry>& rooms) {
    int count = BaseChannelCount;
    for (auto& room : rooms)
        if (room.name.find("Channel") != room.name.npos)
            count = std::max(count, HubChannels::ChannelNumberOf(room.name));
    return std::clamp(count, 1, HubChannels::MaxChannelCount);
}

List<HubChannel> HubChannels::All() {
    static const std::vector<RoomEntry> none;
    auto* known = RoomClient::Game().RoomList();
    const auto& rooms = known ? *known : none;
    List<HubChannel> all;
    const int count = CountChannels(rooms);
    for (int number = 1; number <= count; number++) {
        const auto room = std::ranges::find(rooms, RoomNameOf(number), &RoomEntry::name);
        const bool isOpen = room != rooms.end();
        all.Add({number, isOpen ? room->players : 0});
    }
    const bool areAllCrowded =
        std::ranges::none_of(all, [](auto& channel) { return channel.State() == ChannelState::Smooth; });
    if (areAllCrowded && all.Count() < MaxChannelCount) all.Add({all.Count() + 1, 0});  // a new one, still empty
    std::ranges::stable_sort(all, {}, &HubChannel::State);
    return all;
}

HubChannel HubChannels::PickUncrowdedChannel(const List<HubChannel>& all) {
    constexpr int lastCandidate = 5;
    List<HubChannel> candidates;
    for (auto& channel : all)
        if (channel.number <= lastCandidate) candidates.Add(channel);
    std::ranges::sort(candidates, {}, &HubChannel::number);
    if (candidates.empty()) return {};
    for (auto& channel : candidates)
        if (channel.players < ChannelReferencePoint) return channel;
    return *std::ranges::min_element(candidates, {}, &HubChannel::players);
}

std::string ChannelStaticFunction::TranslationChannelName(const std::string& channel, bool isShort) {
    if (channel.find(":Cooperation") != channel.npos) return Localization::Localize("Temple");  // the temple's hall
    int number = HubChannels::ChannelNumberOf(channel);
    if (channel.find("Channel") != channel.npos && number)
        return Format("{0} {1}", Localization::Localize(isShort ? "channel_dot_text" : "Channel"), number);
    bool isNewcomersOwnRoom = channel == FinalUsername + "0";
    if (isNewcomersOwnRoom) return buildType() == BuildData::LocateType::Korea ? "튜토" : "Tuto";
    return Localization::Localize("SoloChannel");
}
static const bool channelNameRegistered = [] {
    constexpr bool isShort = false;
    ChannelName = [](auto& room) { return ChannelStaticFunction::TranslationChannelName(room, isShort); };
    return true;
}();
