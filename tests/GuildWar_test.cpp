// The field of the guild war: the way there, the way home, and what players see on it.
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Scenes.h"
#include "game/modes/older/guildwar/GuildWarfare.h"
#include "tests/Playing.h"

using namespace GameInformation;
using namespace Hands;

struct GuildWar : Playing {};

TEST_F(GuildWar, EachSideHasAFieldAndAWayHome) {
    PlayAs("rich");
    for (int side : {0, 1}) {
        bool blue = side == 0;
        auto way = Node::Create("way")->Add<GuildWarfare>();
        way->obj = Node::Create("sides");
        way->OnStartGuildWarfare(side);
        WaitForScene("Varov Avaz2");
        WaitFor("the start", [] { return GeneratorParent::forestGenerator->entranceComplete; });
        EXPECT_EQ(RoomClient::Game().GetRoom()->name, blue ? "Guild Wars Channel Blue" : "Guild Wars Channel Green");
        WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
        EXPECT_EQ(bool(Node::FindActive("m_LeftPortal")), !blue);
        EXPECT_EQ(bool(Node::FindActive("m_RightPortal")), blue);
        EXPECT_EQ(Node::FindActive("GuildHUDPanel/playerName")->Get<Text>()->text, FinalUsername);
        if (blue) {
            Tap("GuildHUDPanel/Pause");
            Tap("PausePanel/Leave");
            Tap("PausePanel/Go");
        } else
            Node::Create("home")->Add<TestBackbutton>()->OnReturnUpdate();
        WaitForVillage();
        EXPECT_EQ(RoomClient::Game().GetRoom()->name, "0:Channel1");
    }
}

TEST_F(GuildWar, ACompanionsHarmRisesInWhite) {
    PlayAs("rich");
    auto way = Node::Create("way")->Add<GuildWarfare>();
    way->obj = Node::Create("sides");
    way->OnStartGuildWarfare(0);
    WaitForScene("Varov Avaz2");
    WaitFor("the companions", [] { return !Pet_ControlEvent::AllOnField().empty(); });
    auto rises = [](const char* words) {
        return std::ranges::any_of(Node::FindComponents<Text>(), [&](auto& text) {
            return text->text == words && text->color.r == 1 && text->color.g == 1 && text->color.b == 1;
        });
    };
    Pet_ControlEvent::AllOnField()[0]->InstantiateDamageText(1234);
    EXPECT_TRUE(rises("1234"));
    Pet_ControlEvent::AllOnField()[0]->InstantiateDamageText(0);
    EXPECT_TRUE(rises("Miss"));
}

TEST_F(GuildWar, ThePeopleAtWorkOnItSeeAndTellHowManyAreThere) {
    TestStaticData::g_Team_1 = {{.NickName = "Marigold", .Hp = 2.5f, .Level = 7}};
    auto screen = Node::Create("screen")->Add<TestGuildWarScreen>();
    for (auto* label : {&screen->NowFrame, &screen->WorstFrame, &screen->BastFrame, &screen->RoomPlayerCount,
                        &screen->Team_1_Count, &screen->Team_List})
        *label = Node::Create("label")->Add<Text>();
    screen->DumyInputField = Node::Create("field")->Add<InputField>();
    for (auto& [typed, count] : {std::pair("x", 0), {"12", 12}, {"99999999999", 12}}) {
        screen->DumyInputField->text = typed;
        screen->OnDumyCreate();
        EXPECT_EQ(TestStaticData::DumyCount, count);
    }
    screen->OnFrame();
    EXPECT_EQ(screen->Team_List->text, "Marigold,7,2.5\n");

    TestStaticData::m_eTeam = TestStaticData::eTeam::Green;
    Values told;
    Exchange writes(told);
    PhotonStaticData data;
    data.State(writes);
    EXPECT_EQ(told, (Values{2, 0, 12}));
    TestStaticData::g_Team_1.clear();
    TestStaticData::m_eTeam = {};
}
