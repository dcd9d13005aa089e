// A stage of the territory, from the village's map to the flag on it, and against the likeness that then defends it.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "sandbox/social/Guilds.h"
#include "tests/Playing.h"

using namespace GameInformation;
using namespace Hands;

struct Territories : Playing {
    static ForestGenerator& Driver() { return *GeneratorParent::forestGenerator; }
    static void OpenMap() {
        Tap("showHUDToggle"), Tap("Territory");
        WaitToSee("OccupationPanel/OccStage(Clone)");
    }
    static void Enter() {
        Tap("OccupationPanel/OccStage(Clone)"), Tap("stageEnterBtn");
        WaitForScene("Forest");
        WaitForWave();
        CurHp = MaxHp = 1e9;
    }
    static Ref<Node> Defender() { return Driver().AllEnemyPool.at(0); }
    static void InVillage() {
        WaitForScene("Lobby");
        WaitFor("the village", [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    }
};

TEST_F(Territories, WhoeverWinsAStageDefendsItWithHisLikeness) {
    auto account = sandbox::Residents::Arrive(servers.store, sandbox::Residents::PhoneOf("rich"));
    sandbox::Guilds::Found(servers.store, "Foxes", *sandbox::Players::Find(servers.store, *account, account->place));
    PlayAs("rich");
    int diamonds = playerGem;
    OpenMap();
    EXPECT_FALSE(Node::FindActive("OccupationPanel/Flag"));
    Enter();
    EXPECT_EQ(playerGem, diamonds - 5);
    EXPECT_FALSE(Node::FindTagged("Pet")) << "nobody comes along";
    Loop::Run(120);
    Defender()->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e12, 1, 0);
    WaitToSee("DespairTowerClearPanel");
    EXPECT_EQ(Node::FindActive("DespairTowerClearPanel/Title")->Get<Text>()->text, Localization::Localize("Territory"));
    Tap("DespairTowerClearPanel/confirmButton");
    InVillage();

    OpenMap();
    WaitToSee("OccupationPanel/Flag");
    sandbox::Json won;  // meanwhile, by somebody else
    won["stage"] = 2, won["state"] = "COMPLEATE", won["userInfo"]["name"] = "Bramble";
    won["guildInfo"]["id"] = 9, won["guildInfo"]["name"] = "Hedgehogs";
    servers.events.EmitAll("GUILD_OCCUPATION_SET_STAGE", won);
    WaitFor("its share", [] {
        auto second = Node::FindActive("OccupationPanel/Share2");
        return second && second->Get<Text>()->text == "Hedge... : 10%";
    });
    EXPECT_NE(Node::FindActive("OccupationPanel/GuildName")->Get<Text>()->text.find("Foxes"), std::string::npos);
    servers.game.troubles = {{"occupationUseItemAndMonsterInfo", sandbox::Fault::CutShort}};
    Enter();
    EXPECT_EQ(playerGem, diamonds - 15) << "each time dearer, and paid once though the answer was lost";
    EXPECT_NE(Defender()->name.find("OccupationPlayer"), std::string::npos) << Defender()->name;
    EXPECT_EQ(Defender()->FindDeep("Name")->Get<Text>()->text, FinalUsername);
    WaitToSee("GameOverPanel");  // a minute is over
    EXPECT_FALSE(Node::FindActive("GameOverPanel/Revive"));
    Tap("GameOverPanel/Village");
    InVillage();
    OpenMap();
    WaitToSee("OccupationPanel/Flag");
}
