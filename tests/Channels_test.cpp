// The village's channels: how many players the list shows, and where a player goes if his channel is full.
#include "game/core/records/ChannelInfo.h"
#include "game/core/state/Scenes.h"
#include "game/net/WWWUtility.h"
#include "game/social/channels/ChannelSelectScreen.h"
#include "game/social/channels/older/ChannelSlot.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/World_test.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using GameInformation::SceneName;

struct Channels : Playing {
    std::vector<std::unique_ptr<RoomClient>> guests;
    ScopedFrameHook polls{[this] {
        for (auto& guest : guests) guest->Poll();
    }};
    void Fill(const std::string& channel) {  // with as many players as the game lets in
        constexpr int most = 40;
        for (int i = 0; i < most; i++) {
            guests.push_back(std::make_unique<RoomClient>());
            guests.back()->SetServer(GameSettings::Get("server.rooms"));
            guests.back()->Connect("0.1");
        }
        for (auto& guest : guests) {
            WaitFor("the lobby", [&] { return guest->GetState() == RoomClient::State::Lobby; });
            guest->JoinOrCreate(channel, {.limit = most});
        }
        WaitFor("the full channel", [&] { return std::ranges::all_of(guests, &RoomClient::GetRoom); });
    }
};

TEST_F(Channels, AreAsFullAsTheGameServerSays) {
    Play();
    WaitFor("the village's room", [] { return RoomClient::Game().GetRoom(); });
    auto panel = UIScreenManager::Instance()->Show("ChannelSelectPanel").As<ChannelSelectScreen>();
    WaitToSee("Row0");
    auto players = [](const char* row) {
        auto text = Node::FindActive(std::string(row) + "/Players");
        return text ? text->Get<Text>()->text : "";
    };
    panel->SetEnabled(false);  // otherwise the room service's count would replace the game server's
    struct {
        Task (ChannelSelectScreen::*load)();
        const char *script, *answer, *second;
    } kinds[] = {
        {&ChannelSelectScreen::renew_ChannelLoad, "renew_PlayerChannel_Status",
         R"({"ChannelStatus":{"retCode":1,"chInfo":[{"Channel_No":1,"Player_Count":3},{"Channel_No":2,"Player_Count":17}]}})",
         "17 / 40"},
        {&ChannelSelectScreen::ChannelLoad, "PlayerChannel_Status", "1,3@2,18@3,x", "18 / 40"}};
    for (auto& kind : kinds) {
        SCOPED_TRACE(kind.script);
        Wait((*panel.*kind.load)());
        EXPECT_EQ(players("Row0"), "1 / 40") << "that is who looks";
        servers.game.injectedFaults = {{kind.script, sandbox::Fault::None, 200, kind.answer}};
        Wait((*panel.*kind.load)());
        EXPECT_EQ(players("Row0"), "3 / 40");
        EXPECT_EQ(players("Row1"), kind.second);
    }
}

TEST_F(Channels, ChanceFindsOneEachTime) {
    SignInAsGuest();
    WaitFor("the first choice", [] { return !HubChannels::All().empty(); });
    for (int i = 0; i < 100; i++) {
        GameInformation::ChannelNumber = 0;
        ChannelContainer::Get()->Random();
        ASSERT_GT(GameInformation::ChannelNumber, 0);
    }
}

TEST_F(Channels, WhoFindsOneFullIsToldAndComesToTheNext) {
    SignInAsGuest();
    Fill(GameInformation::ChannelRoomName());
    MakeCharacter("Marigold");
    EXPECT_EQ(Message(), "This channel is full. We'll move you to another one.");
    Tap("OkayButton");
    WaitFor("another channel", [] { return RoomClient::Game().GetRoom(); });
    WaitForVillage();
    EXPECT_TRUE(RoomClient::Game().GetRoom()->name.ends_with(":Channel2")) << RoomClient::Game().GetRoom()->name;
}

TEST_F(Channels, WhoFindsTheTemplesVillageFullIsInTheOrdinaryOne) {
    Play();
    Fill("All:CooperationChannel1");
    Tap("Dungeons");
    Tap("DungeonSelectPanel/party_dungeon");
    Tap("YesButton");
    EXPECT_EQ(Message(), "This channel is full. We'll move you to another one.");
    Tap("OkayButton");
    WaitFor("another channel", [] { return RoomClient::Game().GetRoom(); });
    WaitForVillage();
    EXPECT_TRUE(Node::FindActive("BasicButtons") && !Node::FindActive("CooperativeButtons"));
}

TEST_F(Channels, WhoComesBackAfterHoursStillHasAName) {
    Play();
    RoomClient& own = RoomClient::Game();
    WaitFor("the village's room", [&] { return own.GetRoom(); });
    RoomClient other;
    ScopedFrameHook polls([&] { other.Poll(); });
    other.make = [](const std::string& name) { return Node::Create(name); };
    other.SetServer(GameSettings::Get("server.rooms"));
    other.Connect("0.1");
    WaitFor("the lobby", [&] { return other.GetState() == RoomClient::State::Lobby; });
    other.Join(own.GetRoom()->name);
    WaitFor("both", [&] { return other.Players().size() == 2; });
    // The server still accepts the id before the current one, so the id is changed twice.
    for (int i = 0; i < 2; i++) Wait(WWWUtility::UUIDChange());
    own.Disconnect();
    WaitFor("the loss", [&] { return other.Players().size() == 1; });
    WaitFor("both again", [&] { return other.Players().size() == 2; });
    EXPECT_EQ(other.Others().at(0).name, "Marigold");
}

TEST_F(Channels, TheRoomOfAFightThatIsJoinedTooLateIsLeft) {
    Play();
    RoomClient& client = RoomClient::Game();
    WaitFor("the village's room", [&] { return client.GetRoom(); });
    std::string village = client.GetRoom()->name;
    SceneName.clear();  // as in a fight, where the game does not return to the village's room
    client.Leave();
    WaitFor("the lobby", [&] { return client.GetState() == RoomClient::State::Lobby; });
    client.JoinOrCreate("PartyRoom:1", {.limit = 5});
    SceneName = "Lobby";
    WaitFor("the village's room again", [&] { return client.GetRoom() && client.GetRoom()->name == village; });
}

TEST_F(World, ThePhoneRemembersAChannelByItsNumber) {
    int before = std::exchange(GameInformation::currentServerId, 3);
    GameInformation::ChannelNumber = 0;
    ChannelContainer::CheckForPreviousChannel();
    EXPECT_EQ(GameInformation::ChannelNumber, 0) << "it has known none";
    ChannelInfo{"Channel12"}.Write();
    ChannelContainer::CheckForPreviousChannel();
    EXPECT_EQ(GameInformation::ChannelRoomName(), "3:Channel12");
    GameInformation::currentServerId = before;
    GameInformation::ChannelNumber = 0;
}

TEST(ChannelSlots, ShowTheirRoomAndALight) {
    auto slot = Node::Create("Slot")->Add<ChannelSlot>();
    slot->channelLabel = Node::Create("Label", slot->node)->Add<Text>();
    slot->redStatusImage = Node::Create("Red", slot->node);
    slot->greenStatusImage = Node::Create("Green", slot->node);
    slot->SetChannelInfo("12:Channel12", 12);
    EXPECT_EQ(slot->channelLabel->text, "Channel 12");
    slot->SetChannelBusy();
    EXPECT_TRUE(slot->redStatusImage->IsActiveIgnoringParents() && !slot->greenStatusImage->IsActiveIgnoringParents());
    slot->SetChannelAvailable();
    EXPECT_TRUE(!slot->redStatusImage->IsActiveIgnoringParents() && slot->greenStatusImage->IsActiveIgnoringParents());
    Loop::Reset();
}
