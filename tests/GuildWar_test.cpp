// To the field of the guild war and home.
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Scenes.h"
#include "game/modes/guildwar/GuildWarfare.h"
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
        if (blue)
            Tap("GuildHUDPanel/Pause"), Tap("PausePanel/Leave"), Tap("PausePanel/Go");
        else
            Node::Create("home")->Add<TestBackbutton>()->OnReturnUpdate();
        WaitForVillage();
        EXPECT_EQ(RoomClient::Game().GetRoom()->name, "0:Channel1");
    }
}
