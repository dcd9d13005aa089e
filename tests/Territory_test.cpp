// The territory: from its map in the village to a won stage with a flag on it, and the fight against the winner's
// likeness, which defends the stage.
#include "engine/net/events/EventClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Towers.h"
#include "game/modes/despair/DespairTower.h"
#include "game/modes/occupation/Occupation.h"
#include "game/social/guild/GuildMainScreen.h"
#include "game/social/guild/renewGuild.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/World_test.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace GameInformation;
using namespace Hands;

struct Territories : Playing {
    double ahead = 0;  // seconds that the game's clock is ahead
    void SetUp() override {
        Playing::SetUp();
        DateTime::SetClock([this, start = DateTime::Of(2026, 12, 24, 23), since = Time::RealSecondsSinceStart()] {
            return start.AddSeconds(Time::RealSecondsSinceStart() - since + ahead);
        });
    }
    void WaitUntil(int hour, int minute, int second) {  // sets the clock to this time of the first day
        ahead += (DateTime::Of(2026, 12, 24, hour, minute, second) - DateTime::Now()).milliseconds / 1000.;
        Loop::Run(90);
    }
    static std::string TextOf(const char* name) {
        auto node = Node::FindActive("OccupationPanel/" + std::string(name));
        return node ? node->Get<Text>()->text : "";
    }
    static ForestGenerator& Driver() { return *GeneratorParent::forestGenerator; }
    static void OpenMap() {
        Tap("showHUDToggle");
        Tap("Territory");
        WaitToSee("OccupationPanel/OccStage(Clone)");
    }
    static void AskToEnter() {
        Tap("OccupationPanel/OccStage(Clone)");
        WaitFor("the price", [] { return Node::FindActive("stageEnterBtn")->Get<Button>()->interactable; });
        Tap("stageEnterBtn");
    }
    static void Enter() {
        AskToEnter();
        WaitForScene("Forest");
        WaitForWave();
        CurHp = MaxHp = 1e9;
    }
    static Ref<Node> Defender() { return Driver().AllEnemyPool.at(0); }
    void PlayInAGuild() {
        auto account = sandbox::SamplePlayers::CreateAccount(servers.store, sandbox::SamplePlayers::DeviceIdOf("rich"));
        sandbox::Guilds::Found(servers.store, "Foxes",
                               *sandbox::Players::Find(servers.store, *account, account->place));
        PlayAs("rich");
    }
    void JoinAnotherGuild() {
        sandbox::Guilds::Leave(servers.store, Character());
        int other = sandbox::Guilds::Found(servers.store, "Badgers", Character()).id;
        GuildMainScreen::LoadGuildData(Renew_Guild_Instance::ownGuildId);  // as the village's button does
        WaitFor("the other guild", [&] { return GuildID == other && !UIScreenManager::working; });
        UIScreenManager::Instance()->ForceHide("GuildMainPanel");
    }
    static void InVillage() {
        WaitForScene("Lobby");
        WaitFor("the village", [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    }
};

TEST_F(Territories, WhoeverWinsAStageDefendsItWithHisLikenessUntilTheDaysEnd) {
    PlayInAGuild();
    int diamonds = playerGem;
    OpenMap();
    EXPECT_FALSE(Node::FindActive("OccupationPanel/Flag"));
    Enter();
    EXPECT_EQ(playerGem, diamonds - 5);
    EXPECT_FALSE(Node::FindTagged("Pet")) << "nobody comes along";
    Loop::Run(120);
    EXPECT_EQ(Driver().StageNameLabel->outline.a, 1) << "no title fades over the clock";
    Defender()->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e12, 1, 0);
    WaitToSee("DespairTowerClearPanel");
    EXPECT_EQ(Node::FindActive("DespairTowerClearPanel/Title")->Get<Text>()->text, Localization::Localize("Territory"));
    EXPECT_EQ(Node::FindActive("DespairTowerClearPanel/itemCountText")->Get<Text>()->text, "10%");
    Tap("DespairTowerClearPanel/confirmButton");
    InVillage();

    OpenMap();
    WaitToSee("OccupationPanel/Flag");
    sandbox::Json won;  // another player has won a stage meanwhile
    won["stage"] = 2;
    won["state"] = "COMPLEATE";
    won["userInfo"]["name"] = "Bramble";
    won["guildInfo"]["id"] = 9;
    won["guildInfo"]["name"] = "Hedgehogs";
    servers.events.EmitToAll("GUILD_OCCUPATION_SET_STAGE", won);
    WaitFor("its share", [] {
        auto second = Node::FindActive("OccupationPanel/Share2");
        return second && second->Get<Text>()->text == "Hedge... : 10%";
    });
    EXPECT_NE(Node::FindActive("OccupationPanel/GuildName")->Get<Text>()->text.find("Foxes"), std::string::npos);
    Tap("OccupationPanel/OccStage(Clone)");
    WaitFor("whose it is", [] { return TextOf("stageNoticeText") == "Your guild holds this stage."; });
    EXPECT_FALSE(Node::FindActive("stageEnterBtn") || Node::FindActive("sInfoPnl/Info/Conditions"));
    Tap("CloseInfo");
    JoinAnotherGuild();
    servers.game.injectedFaults = {{"occupationUseItemAndMonsterInfo", sandbox::Fault::CutShort}};
    Enter();
    EXPECT_EQ(playerGem, diamonds - 15) << "each time dearer, and paid once though the answer was lost";
    EXPECT_NE(Defender()->name.find("OccupationPlayer"), std::string::npos) << Defender()->name;
    EXPECT_EQ(Defender()->FindInTree("Name")->Get<Text>()->text, FinalUsername);
    WaitToSee("GameOverPanel");  // the fight ends after a minute
    EXPECT_FALSE(Node::FindActive("GameOverPanel/Revive"));
    EXPECT_EQ(Node::FindActive("GameOverPanel/Title")->Get<Text>()->text, Localization::Localize("Time Out"));
    Tap("GameOverPanel/Village");
    InVillage();
    OpenMap();
    WaitToSee("OccupationPanel/Flag");

    WaitUntil(23, 47, 50);  // with the map open
    EXPECT_EQ(TextOf("leftTimeTxt").substr(0, 18), "Ends in : 0 d 00:0");
    WaitFor("the break", [] { return TextOf("occStageStateTxt") == "Closed"; });
    EXPECT_EQ(TextOf("leftTimeTxt").substr(0, 20), "Opens in : 0 d 00:11");
    EXPECT_FALSE(Node::FindActive("OccupationPanel/OccStage(Clone)"));
    WaitUntil(23, 50, 0);
    auto letters = sandbox::Mails::In(servers.store, Character(), false);
    EXPECT_TRUE(std::ranges::any_of(letters, [](auto& one) { return one.title == "Territory"; }));
    WaitUntil(23, 59, 55);
    WaitToSee("OccupationPanel/OccStage(Clone)");
    EXPECT_EQ(TextOf("leftTimeTxt").substr(0, 17), "Ends in : 0 d 23:");
    EXPECT_FALSE(Node::FindActive("OccupationPanel/Flag"));
    Tap("OccupationPanel/OccStage(Clone)");
    WaitFor("the first price", [] { return TextOf("stageNoticeText").ends_with(" : 5"); });
}

TEST_F(Territories, AWinIsHeardOnceTheLineIsBack) {
    PlayInAGuild();
    OpenMap();
    Enter();
    EventClient::Game().Close();
    Defender()->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e12, 1, 0);
    WaitFor("the win", [] { return Driver().isIncreaseExp; });
    Loop::Run(120);
    EXPECT_FALSE(Node::FindActive("DespairTowerClearPanel"));
    EventClient::Game().Connect();
    WaitToSee("DespairTowerClearPanel");
    Tap("DespairTowerClearPanel/confirmButton");
    InVillage();
    OpenMap();
    WaitToSee("OccupationPanel/Flag");
}

TEST_F(Territories, WhoWinsWhatWasGivenUpMeanwhileReadsSo) {
    PlayInAGuild();
    OpenMap();
    Enter();
    // Ends the player's attempt, as the server does if his connection is lost for long.
    EventClient::Game().Emit("GUILD_OCCUPATION_STAGE_OUT");
    Defender()->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e12, 1, 0);
    WaitToSee("DespairTowerClearPanel");
    EXPECT_EQ(Node::FindActive("DespairTowerClearPanel/Title")->Get<Text>()->text, Localization::Localize("Time Out"));
    Tap("DespairTowerClearPanel/confirmButton");
    InVillage();
}

TEST_F(Territories, WhoeverTapsAnotherStageMeanwhileEntersTheOneThatWasAskedFor) {
    PlayAs("rich");
    OpenMap();
    auto stages = Node::FindActive("OccupationPanel/OccStage(Clone)")->Parent();
    AskToEnter();
    if (stages) Input::Tap(stages->Child(2));  // taps another stage, unless the first answer was there at once
    WaitForScene("Forest");
    WaitForWave();
    EXPECT_EQ(CurrentOccStageNum, 1);
}

TEST_F(Territories, WhoseLineWasLostSeesWhatHasChangedMeanwhile) {
    PlayAs("rich");
    OpenMap();
    EventClient::Game().Close();

    std::string uuid = sandbox::SignIn(servers.store, "Ann");
    sandbox::Guilds::Found(servers.store, "Foxes", *sandbox::Players::FindByName(servers.store, "Ann"));
    EventClient other;
    ScopedFrameHook polls([&] { other.Poll(); });
    other.SetAddress(servers.WebAddress());
    other.On("YOUR_NAME", [&](auto&) {
        other.Emit("MY_NAME", R"({"name":"Ann","uuid":")" + uuid + "\"}");
        other.Emit("GUILD_OCCUPATION_STAGE_IN", R"({"stage":1})");
    });
    bool isIn = false;
    other.On("GUILD_OCCUPATION_STAGE_IN", [&](auto& answer) { isIn = answer["retCode"].AsInt() == 1; });
    other.Connect();
    WaitFor("the other's way in", [&] { return isIn; });

    EXPECT_FALSE(Node::FindActive("OccupationPanel/Fight"));
    EventClient::Game().Connect();
    WaitToSee("OccupationPanel/Fight");

    AskToEnter();
    WaitFor("the refusal", [this] { return Message() == Localization::Localize("Someone's fighting there now."); });
    Tap("OkayButton");
    other.Emit("GUILD_OCCUPATION_STAGE_OUT");
    WaitFor("his end", [] { return TextOf("stageInfoText") == "(" + Localization::Localize("Unoccupied") + ")"; });
    Tap("stageEnterBtn");
    WaitForScene("Forest");
}

TEST_F(Territories, TheDaysEndEndsAFightToo) {
    PlayAs("rich");
    // The answer with the price is cut short, so it has to come once more.
    servers.game.injectedFaults = {{"occupationEnterCount", sandbox::Fault::CutShort}};
    OpenMap();
    Enter();
    WaitUntil(23, 49, 58);
    EXPECT_EQ(Message(), Localization::Localize("Time Out"));
    WaitToSee("GameOverPanel");
}

TEST_F(Territories, WhoCouldNotBeToldThePriceIsNotLetInForNothing) {
    PlayAs("rich");
    servers.game.injectedFaults = {{"occupationEnterCount", sandbox::Fault::None, 200, "<html>"}};
    Tap("showHUDToggle");
    Tap("Territory");
    Tap("OkayButton");
    Tap("OccupationPanel/OccStage(Clone)");
    WaitToSee("stageEnterBtn");
    EXPECT_FALSE(Node::FindActive("stageEnterBtn")->Get<Button>()->interactable);
    EXPECT_TRUE(TextOf("stageNoticeText").ends_with(" : ")) << TextOf("stageNoticeText");
    errors.clear();
}

TEST_F(Territories, AClearCouldPayAsTheTowerDoes) {
    PlayAs("rich");
    DespairTowerCurStage = 1;
    servers.game.injectedFaults = {
        {"rewardProcess", sandbox::Fault::None, 200, R"({"rewardProcess":{"retCode":1,"gold":5,"dia":6}})"}};
    Wait(Occupation::OccupaitonClear(Occupation::AddRewardData));
    EXPECT_EQ(playerGem, 6);
    auto rewards = std::exchange(Occupation::rewards, {});
    ASSERT_FALSE(rewards.empty());
    EXPECT_EQ(rewards[0].name, DespairTower::RewardsOf(1)[0].name);
}
