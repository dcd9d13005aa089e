// Parties with another player, Bramble. His game is only a connection that sends what a game would send.
#include "game/core/state/Party.h"

#include "engine/net/events/EventClient.h"
#include "engine/template/Templates.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Controls.h"
#include "engine/ui/SceneView.h"
#include "game/Start.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/results/StageResult.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/Portal.h"
#include "game/items/rewards/ItemMallItemCard.h"
#include "game/modes/daily/DailyDungeon.h"
#include "game/modes/singleboss/RaidTeam.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/modes/temple/CooperativeDungeon.h"
#include "game/modes/worldmap/PartyStart.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/multiplayer/party/PartyInfoScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/party/PartyNotices.h"
#include "game/net/CharacterData.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/chat/window/ChatContent.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/World_test.h"
#include "sandbox/battle/stage/PaidStage.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/multiplayer/Parties.h"
#include "sandbox/rooms/SlowLine_test.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using namespace GameInformation;

using Question = DynamicYesNoConfirmationScreen;

namespace {
struct OtherGamesCopy : Component {
    std::string told;
    void PartyMessage(std::string text) { told = text; }
};
FIELDS(OtherGamesCopy, Component)
PEER_CALLS(OtherGamesCopy, PartyMessage)
}  // namespace

static bool OnMap() { return Scenes::Active() == "WorldMap"; }
static std::string Strip() { return TopNotificationManager::Instance()->topNotificationPanel->message->text; }
static void WaitForHall() {
    WaitFor("the temple's village", [] {
        return Node::FindActive("CooperativeButtons") && Node::FindTagged("Player") &&
               !Node::FindActive("LoadingWindowPanel");
    });
}

static void EnterFirstStage() {
    Portal::PartyCheckAndGoToWorld();
    WaitForScene("WorldMap");
    Tap("Stage0");
    Tap("startObject");
    WaitForScene("Forest");
    WaitForWave();
}

struct InParty : Playing {
    EventClient link;  // Bramble's connection to the event server
    // Bramble's connection to the room service, and that of his next game after he started it again.
    RoomClient room, nextRoom;
    std::map<std::string, JSONNode> heard;
    int poll = 0;

    void SetUp() override {
        sandbox::Account account{.id = "other", .number = 777};
        sandbox::Character character{.name = "Bramble", .number = 99, .level = 12, .made = true};
        character.stamina = 50;
        character.staminaAt = 1ll << 40;
        sandbox::Players::Save(servers.store, account);
        sandbox::Players::Save(servers.store, account, character);
        servers.store.Put("Bramble", sandbox::NameOwner{sandbox::Players::Key(account, 0)});
        Playing::SetUp();
        poll = Loop::On(Loop::Phase::Receive, [this] {
            link.Poll();
            room.Poll();
            nextRoom.Poll();
        });
        link.SetAddress(servers.WebAddress());
        link.On("YOUR_NAME", [this](const JSONNode&) {
            std::string uuid = sandbox::SignIn(servers.store, "Bramble");
            link.Emit("MY_NAME", "{\"name\":\"Bramble\",\"uuid\":\"" + uuid + "\"}");
        });
        for (const char* event :
             {"PARTY_DATA", "PARTY_JOIN", "PARTY_JOIN_OK", "PARTY_CREATE", "PARTY_INVITE", "PARTY_INVITE_OK",
              "PARTY_KICK_MEMBER", "PARTY_CHAT", "PARTY_GO_WORLDMAP", "PARTY_STAGE_START", "PARTY_DAYDUNGEON_START",
              "PARTY_COOPERATIVEMISSION", "PARTY_COOPERATIVEMISSION_ENDCHOICE", "PARTY_WROLDMAP_CONTROL"})
            link.On(event, [this, event](const JSONNode& data) { heard[event] = data; });
        link.Connect();
        std::string uuid = sandbox::Players::NewUuid(servers.store, account);
        for (RoomClient* one : {&room, &nextRoom}) {
            one->make = [](const std::string& name) { return Node::Create(name); };
            one->SetServer(GameSettings::Get("server.rooms"));
            one->SetLocalName("Bramble", uuid);
        }
        Play();
        WaitFor("the other's link", [&] { return heard.contains("PARTY_DATA"); });
    }
    void TearDown() override {
        Loop::Off(poll);
        link.Close();
        Here::room.clear();
        toCooperativeLobby = false;
        Playing::TearDown();
    }
    // Only the local servers repeat a party's orders after a lost line. They number them, so that nobody follows one
    // twice.
    static void HaveOrdersRepeated() { sandbox::Protocol::isStrict = false; }
    bool HeardThatTheTempleIsClosed() {
        auto told = heard.find("PARTY_COOPERATIVEMISSION");
        return told != heard.end() && told->second.HasKey("value") && told->second["value"].AsInt() == 0;
    }
    sandbox::Character Bramble() { return *sandbox::Players::FindByName(servers.store, "Bramble"); }
    sandbox::Belongings Of(const sandbox::Character& who) { return sandbox::Belongings::Of(servers.store, who); }
    void GiveBoth(int material) {
        for (auto& who : {Character(), Bramble()}) {
            auto own = Of(who);
            sandbox::Belongings::Add(servers.store, own.materials, material, 1);
            own.Save(servers.store, who);
        }
    }
    static void KillAllMonsters() {
        for (auto& root : List<Ref<Node>>(GeneratorParent::forestGenerator->AllEnemyPool))
            if (root && root->Active()) root->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e9, 1, 0);
    }
    static void KillMonstersUntilWon() {
        for (int i = 0; i < 90 && !GeneratorParent::forestGenerator->isIncreaseExp; i++) {
            KillAllMonsters();
            Loop::Run(60);
        }
    }
    void WaitForEvent(const char* event, Line caller = Line::current()) {
        WaitFor(
            event, [&] { return heard.contains(event); }, caller);
    }
    void EnterRoom(const std::string& name) { Enter(room, name); }
    static void Enter(RoomClient& by, const std::string& name) {
        by.Connect("0.1");
        WaitFor("the lobby", [&] { return by.GetState() == RoomClient::State::Lobby; });
        by.JoinOrCreate(name, {.limit = 5});
        WaitFor("the room", [&] { return by.GetRoom() != nullptr; });
    }
    // This player founds a party, and Bramble asks to join.
    void FoundPartyWithBramble(int dungeonType = 0) {
        PartyManager::Instance().EmitCreate("Hares", 0, dungeonType, "", 3);
        WaitToSee("PartyInfoPanel");
        link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":""})");
        WaitToSee("PartyJoinNoticePanel");
        PartyManager::Instance().EmitPartyJoinOk("Bramble");
        WaitForEvent("PARTY_JOIN_OK");
        UIScreenManager::Instance()->AllBack();
    }
    void EnterFirstStageLedByBramble() {
        FoundPartyWithBramble();
        EnterFirstStage();
        PartyManager::Instance().EmitMandate("Bramble");
        WaitFor("his lead", [] { return PartyLink::partyState == PartyState::MEMBER; });
    }
    void WinFirstStageLedByBramble() {
        EnterFirstStageLedByBramble();
        CurHp = MaxHp = 1e7;
        KillMonstersUntilWon();
    }
    // Bramble founds a party, and this player accepts the invitation.
    void JoinPartyOfBramble(int dungeonType = 0) {
        link.Emit("PARTY_CREATE",
                  R"({"partyName":"Foxes","type":0,"maxMember":3,"dungeonType":)" + std::to_string(dungeonType) + "}");
        WaitForEvent("PARTY_CREATE");
        link.Emit("PARTY_INVITE", "{\"targetName\":\"" + FinalUsername + "\"}");
        WaitToSee("PartyInvitePanel");
        Tap("Accept");
        WaitFor("the party", [] { return !PartyID.empty(); });
    }
};

TEST_F(InParty, WhoMovesToAnotherChannelLeavesItAsTheQuestionSays) {
    JoinPartyOfBramble();
    Tap("showHUDToggle");
    EXPECT_EQ(Node::FindActive("PartyMemberPanel")->FindInTree("goldBonusLabel")->Get<Text>()->text, "+10%")
        << "as one of them is a newcomer";
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Channels");
    EXPECT_NE(Message().find("leave your party"), std::string::npos);
    Tap("YesButton");
    WaitToSee("Row2");
    Loop::Run(30);
    Tap("Row2");
    EventClient::Game().Close();
    Tap("YesButton");
    Tap("OkayButton");  // without a connection he cannot leave the party, so he stays
    EventClient::Game().Connect();
    WaitFor("the line", [&] { return servers.events.FindGuest(FinalUsername); });
    Tap("Row2");
    Tap("YesButton");
    WaitForScene("LoadingScreen");
    WaitForScene("Lobby");
    WaitFor("the end of the party", [] { return PartyID.empty(); });
}

TEST_F(InParty, WhoLooksAtThoseWhoWaitSeesTheNextOneThere) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    Tap("PartyInfoPanel/Tabs/Choice2");
    link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":""})");
    WaitToSee("PartyInfoPanel/OkButtonObj");
    EXPECT_FALSE(Node::FindActive("PartyJoinNoticePanel"));  // it would cover the buttons with which the leader answers
    Tap("PartyInfoPanel/OkButtonObj");
    WaitForEvent("PARTY_JOIN_OK");
}

TEST_F(InParty, WhoAsksToJoinWaitsForTheEndOfATrade) {  // a tap on the notice would end the trade
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    UIScreenManager::Instance()->AllBack();
    {
        ScopedValue trades(Trading, true);
        link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":""})");
        WaitForEvent("PARTY_JOIN");
        Loop::Run(60);
        EXPECT_FALSE(Node::FindActive("PartyJoinNoticePanel"));
    }
    WaitToSee("PartyJoinNoticePanel");
}

TEST_F(InParty, WhoCallsAFriendFromTheTemplesHallCanEnterTheTempleWithHim) {
    toCooperativeLobby = true;
    Ways::To("Lobby");
    WaitForScene("LoadingScreen");
    WaitForVillage();
    link.On("PARTY_INVITE", [this](const JSONNode&) {  // Bramble accepts from the ordinary village
        link.Emit("PARTY_INVITE_OK", "{\"partyId\":-1,\"inviter\":\"" + FinalUsername + "\",\"dungeonType\":0}");
    });
    PartyManager::Instance().EmitInvite("Bramble");
    WaitFor("the party", [] { return PartyLink::memberCount() == 2; });
    EXPECT_EQ(Strip(), "Bramble has joined the party.");
    link.Emit("PARTY_CHAT", R"({"msg":"Hello!"})");
    WaitFor("his words over the hall", [] { return ChatContent::Get()->newest[0]->text == "Bramble: Hello!"; });
    Tap("CooperativeButtons/Dungeon");
    WaitToSee("CooperativeDungeonStartPanel");

    UIScreenManager::Instance()->AllBack();
    Tap("CooperativeButtons/Village");  // one question for both: the way back, and the end of the party
    EXPECT_EQ(Message().find("Go back to the village?"), 0u);
    EXPECT_NE(Message().find("leave your party"), std::string::npos);
    Tap("YesButton");
    WaitForScene("LoadingScreen");
    WaitForVillage();
    EXPECT_FALSE(toCooperativeLobby);
    EXPECT_EQ(PartyID, "");
}

TEST_F(InParty, WhoGoesToTheTempleWithAnotherPartyReadsHowToMeetThere) {
    FoundPartyWithBramble();
    WaitFor("Bramble", [] { return PartyLink::memberCount() == 2; });
    Tap("Dungeons");
    Tap("DungeonSelectPanel/party_dungeon");
    EXPECT_TRUE(Message().ends_with("You'll leave this party. Start a new one there and invite your friends."));
    Tap("YesButton");
    WaitForEvent("PARTY_WROLDMAP_CONTROL");
    EXPECT_EQ(heard["PARTY_WROLDMAP_CONTROL"]["action"].AsInt(), PartyOrders::AwaitCall);
    link.Emit("PARTY_LEAVE");  // as Bramble's game does on this order
    WaitForHall();
    EXPECT_EQ(PartyID, "");

    PartyManager::Instance().EmitCreate("Moles", 0, PartyLink::cooperative, "", 3);
    // The list offers Bramble, though he is no friend and stands elsewhere.
    Tap("PartyInfoPanel/Tabs/Choice1");
    Tap("PartyInfoPanel/inviteButtonObj");
    WaitFor("Bramble to take his time", [] { return Strip() == "Bramble hasn't accepted."; });
    link.Emit("PARTY_INVITE_OK",
              "{\"partyId\":" + PartyID + ",\"inviter\":\"" + FinalUsername + "\",\"dungeonType\":2}");
    WaitFor("the party", [] { return PartyLink::memberCount() == 2; });
    EXPECT_FALSE(TopNotificationManager::Instance()->topNotificationPanel->node->Active())
        << "that he has come stands on the panel";
}

TEST_F(InParty, WhoseLeaderGoesToTheTemplesHallAwaitsHisCallAndIsThereAfterTheTemple) {
    JoinPartyOfBramble();
    link.Emit("PARTY_WROLDMAP_CONTROL", R"({"action":13,"value":0})");
    heard.clear();
    link.Emit("PARTY_LEAVE");
    link.Emit("PARTY_DATA");
    WaitFor("the end of the party", [] { return PartyID.empty(); });
    WaitForEvent("PARTY_DATA");
    Loop::Run(30);
    EXPECT_EQ(Strip(), "Bramble is off to the temple hall, and will invite you from there.");
    EXPECT_FALSE(sandbox::Parties::Of(servers.events).PartyOf(FinalUsername));

    JoinPartyOfBramble(PartyLink::cooperative);
    EXPECT_EQ(Strip(), "You're in Foxes (Temple). The leader picks where to go.");
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("CooperativeForest");
    WaitForWave();
    EXPECT_EQ(ChatUI::Instance().DefaultTab(), ChatUI::CooperativeDungeon) << "he speaks with those from the hall";
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":2,"value":0})");  // the time is up
    WaitForScene("Lobby");
    WaitForHall();
}

TEST_F(InParty, WhomTheOthersHaveLeftItHoldsBackNowhere) {
    FoundPartyWithBramble(PartyLink::cooperative);
    WaitFor("Bramble", [] { return PartyLink::memberCount() == 2; });
    Tap("Adventure");
    EXPECT_EQ(Message(), "A temple party can't go there.");
    Tap("OkayButton");
    link.Emit("PARTY_LEAVE");
    WaitFor("his end", [] { return PartyLink::memberCount() == 1; });
    Tap("Adventure");
    WaitForScene("WorldMap");
    EXPECT_EQ(PartyID, "");
    Tap("WorldMapHUDPanel/Back");
    WaitForVillage();

    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);  // a party without other members
    WaitToSee("PartyInfoPanel");
    UIScreenManager::Instance()->AllBack();
    Tap("showHUDToggle");
    Tap("Territory");
    Tap("OccupationPanel/OccStage(Clone)");
    WaitToSee("stageEnterBtn");
    WaitFor("the price", [] { return Node::FindActive("stageEnterBtn")->Get<Button>()->interactable; });
    Tap("stageEnterBtn");
    EXPECT_EQ(Message(), "Join a guild to fight here.");
    Tap("DynamicErrorPanel/Window/OkayButton");
    UIScreenManager::Instance()->AllBack();
    Loop::Run(30);
    for (auto [door, panel] : {std::pair("Despair", "towerStartButton"),
                               {"Territory", "OccupationPanel/OccStage(Clone)"},
                               {"Forward", "YesButton"}}) {
        if (!Node::FindActive("hudContainer")) Tap("showHUDToggle");
        Tap(door);
        WaitToSee(panel);
        EXPECT_EQ(PartyLink::memberCount(), 1) << door << ": a look ends no party";
        if (std::string_view(door) != "Forward") {
            UIScreenManager::Instance()->AllBack();
            Loop::Run(30);
        }
    }
    Tap("YesButton");
    WaitFor("the end of the party", [] { return PartyID.empty(); });
    EXPECT_EQ(Strip(), "You left the party.");
    WaitForScene("Forest");
    EXPECT_TRUE(IsCharging) << "a party would end the run";
}

TEST_F(InParty, WhoIsAloneInItGoesToHisFeatsAndEntersARaid) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    UIScreenManager::Instance()->AllBack();
    Tap("showHUDToggle");
    Tap("Feats");
    Tap("FeatList");
    Tap("AchievementsRenewPanel/Go");
    WaitForScene("WorldMap");
    Tap("WorldMapHUDPanel/Back");
    WaitForVillage();
    Tap("showHUDToggle");
    Tap("Boss raid");
    WaitToSee("Gate1/count");
    Tap("Gate1/button");
    WaitForScene("BossRaid");
    EXPECT_EQ(PartyID, "");
}

TEST_F(InParty, ATradeGoesOnWhileTheLeaderChoosesATemple) {
    JoinPartyOfBramble();
    constexpr const char* choice = R"({"action":0,"value":1})";
    {
        ScopedValue trades(Trading, true);
        link.Emit("PARTY_COOPERATIVEMISSION", choice);
        Loop::Run(60);
        EXPECT_FALSE(Node::FindActive("CooperativeDungeonStartPanel"));
    }
    link.Emit("PARTY_COOPERATIVEMISSION", choice);
    WaitToSee("CooperativeDungeonStartPanel");
    EXPECT_EQ(Node::FindActive("partyText")->Get<Text>()->text, "The leader chooses the stage.");
}

TEST_F(InParty, WhoJoinsItWithAPanelOpenReadsAtItsStartWhyHeStays) {
    constexpr const char *alone = "You can't proceed with the party status.",
                         *led = "Only party leaders can be selected.";
    const struct {
        List<std::string> way;
        const char *start, *why;
    } ways[] = {{{"Dungeons", "DungeonSelectPanel/armoury"}, "EquipmentDungeonStartPanel/Start", alone},
                {{"Dungeons", "DungeonSelectPanel/event_daily"}, "DailyDungeonStartPanel/Start", led},
                {{"showHUDToggle", "Despair"}, "towerStartButton", alone},
                {{"showHUDToggle", "Territory", "OccupationPanel/OccStage(Clone)"}, "stageEnterBtn", alone},
                {{"showHUDToggle", "Boss raid"}, "Gate1/button", "You cannot enter while in the party state."},
                {{"showHUDToggle", "Forward"}, "YesButton", alone},
                // The second "YesButton" buys the missing stamina with Stardust.
                {{"showHUDToggle", "Forward", "YesButton"}, "YesButton", alone}};
    constexpr int stardust = 610;
    GiveBoth(stardust);
    auto own = Character();
    own.stamina = PlayerStamina = 0;
    own.staminaAt = 1ll << 40;
    PlayerStardust = 1;
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), own);
    for (auto& [way, start, why] : ways) {
        SCOPED_TRACE(start);
        for (auto& button : way)
            if (button != "showHUDToggle" || !Node::FindActive("hudContainer")) Tap(button);
        WaitToSee(start);
        if (way.back() == "Boss raid") WaitToSee("Gate1/count");  // until the server has sent the gates
        WaitFor("its price", [&] { return Node::FindActive(start)->Get<Button>()->interactable; });
        JoinPartyOfBramble();
        Tap(start);
        EXPECT_EQ(Message(), Localization::Localize(why));
        Tap("DynamicErrorPanel/Window/OkayButton");
        Loop::Run(60);
        EXPECT_EQ(Scenes::Active(), "Lobby");
        EXPECT_EQ(PartyID, "1");
        PartyManager::Instance().EmitLeaveParty([] {});
        WaitFor("no party", [] { return PartyID.empty(); });
        UIScreenManager::Instance()->AllBack();
        Loop::Run(30);
    }
    for (const char* price : {"DayDungen/DayDungen_UseTicket", "EquipmentDungeon/equipmentDungeonUseItem",
                              "UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina"})
        EXPECT_EQ(servers.game.asked[price], 0) << price;
}

TEST_F(InParty, WhoLeavesItForAnotherPlaceIsAskedOnce) {
    auto isNamed = [&] { return Message().find("leave your party") != std::string::npos; };
    Tap("Dungeons");
    Tap("DungeonSelectPanel/chaosgate");
    WaitToSee("ChaosGateStartPanel/Start");
    JoinPartyOfBramble();
    Tap("ChaosGateStartPanel/Start");
    EXPECT_TRUE(isNamed());
    Tap("NoButton");
    Loop::Run(60);
    EXPECT_EQ(servers.game.asked["UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina"], 0);
    EXPECT_EQ(PartyID, "1");
    UIScreenManager::Instance()->AllBack();

    EnterRoom("Foxes_stage_0");
    link.Emit("PARTY_STAGE_START", R"({"stage":0,"roomName":"Foxes_stage_0"})");
    WaitForScene("Forest");
    WaitFor("the character in its light",
            [] { return PlayerController::playerController() && !Node::FindActive("loadingPanel"); });
    Tap("ForestHUDPanel/Pause");
    Tap("PausePanel/Leave");
    EXPECT_TRUE(isNamed());
    Tap("NoButton");
    Tap("PausePanel/Resume");
    CurHp = 0;  // the character falls, the others fight on
    DynamicErrorScreen::Say("Not enough Mana.");
    Tap("DynamicErrorPanel/Window/OkayButton");
    Loop::Run(30);
    EXPECT_FALSE(Node::FindActive("YesButton")) << "a message is not the end";
    // the others win
    CurHp = 0;
    monsterNeedTokill = 0;
    Tap("DynamicErrorPanel/Window/OkayButton");
    EXPECT_TRUE(isNamed());
    EXPECT_EQ(Message().find("Go back to the village?"), 0u) << "he has only read that he wins nothing";
    Tap("YesButton");
    WaitForVillage();
    EXPECT_EQ(PartyID, "");

    heard.clear();
    link.Emit("PARTY_INVITE", "{\"targetName\":\"" + FinalUsername + "\"}");
    Tap("PartyInvitePanel/Window/Accept");
    WaitFor("the party", [] { return PartyLink::memberCount() == 2; });
    PlayerLevel = 12;  // the mine needs level 10
    Tap("showHUDToggle");
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Mine");
    EXPECT_TRUE(isNamed());
    Tap("YesButton");
    Tap("PortalPanel/Mine");
    WaitForScene("Mine");
    EXPECT_EQ(PartyID, "");
}

TEST_F(InParty, WhoGivesItUpForTheCastleGateIsToldNothingOnTheWay) {
    auto own = Character();
    own.stage = 100;  // otherwise the chaos gate is closed
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), own);
    Tap("Dungeons");
    Tap("DungeonSelectPanel/chaosgate");
    WaitToSee("ChaosGateStartPanel/Start");
    JoinPartyOfBramble();
    Tap("ChaosGateStartPanel/Start");
    Tap("YesButton");
    WaitFor("no party", [] { return PartyID.empty(); });
    EXPECT_FALSE(Node::FindActive("DynamicErrorPanel"));
    WaitForScene("Forest");
}

TEST_F(InParty, WhoAsksToJoinHearsANo) {
    sandbox::Protocol::isStrict = false;  // only the local servers tell him who has declined
    link.Emit("PARTY_CREATE", R"({"partyName":"Foxes","type":0,"dungeonType":0,"maxMember":3})");
    WaitForEvent("PARTY_CREATE");
    PartyManager::Instance().EmitPartyJoin(1, "");
    WaitForEvent("PARTY_JOIN");
    link.Emit("PARTY_JOIN_REJECT", "{\"userName\":\"" + FinalUsername + "\"}");
    WaitToSee("topNotificationPanel/message");
    EXPECT_EQ(Strip(), "Bramble has declined.");
}

TEST_F(InParty, WhoIsLetInOnTheWayToAFightAloneGetsHomeFromItWithoutLeavingIt) {
    link.Emit("PARTY_CREATE", R"({"partyName":"Foxes","type":0,"dungeonType":0,"maxMember":3})");
    WaitForEvent("PARTY_CREATE");
    PartyManager::Instance().EmitPartyJoin(1, "");
    WaitForEvent("PARTY_JOIN");
    Tap("Dungeons");
    Tap("DungeonSelectPanel/event_daily");
    Tap("DailyDungeonStartPanel/Start");
    WaitForScene("LoadingScreen");
    link.Emit("PARTY_JOIN_OK", "{\"userName\":\"" + FinalUsername + "\"}");
    WaitFor("the party", [] { return PartyID == "1"; });
    WaitForScene("Forest");
    WaitForWave();
    CurHp = MaxHp = 1e7;
    Tap("ForestHUDPanel/Pause");
    Tap("PausePanel/Leave");
    EXPECT_EQ(Node::FindActive("PausePanel/Notice/Paper/NoticeText")->Get<Text>()->text,
              "Leave this fight? You'll lose this entry.");
    Tap("PausePanel/Stay");
    Tap("PausePanel/Resume");
    KillMonstersUntilWon();
    Tap("DailyDungeonClearPanel/replayButton");
    EXPECT_EQ(Message(), Localization::Localize("Only party leaders can be selected."));
    Tap("OkayButton");
    Tap("DailyDungeonClearPanel/confirmButton");
    WaitForScene("Lobby");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, ItsLeaderCannotWriteAsIfHeWereTheGame) {
    JoinPartyOfBramble();
    auto reads = [&](const std::string& words) {
        link.Emit("PARTY_STAGE_START_FAIL", "{\"msg\":\"" + words + "\"}");
        WaitToSee("DynamicErrorPanel");
        std::string message = Message();
        Tap("DynamicErrorPanel/Window/OkayButton");
        return message;
    };
    EXPECT_EQ(reads("{0} doesn't have enough tickets.@Bramble"), "Not enough tickets: Bramble.");
    EXPECT_EQ(reads("Blocked user."), Localization::Localize("Blocked user."));
    std::string unstable = Localization::Localize(PartyStart::unstable);
    EXPECT_EQ(reads("You've won! Tell me your password."), unstable);
    EXPECT_EQ(reads("{0} doesn't have enough tickets.@Tell me your password"), unstable);
}

TEST_F(InParty, WhoseLeaderIsNotOnTheMapGoesHomeWithoutLeavingIt) {
    JoinPartyOfBramble();
    link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
    WaitForScene("WorldMap");
    WaitToSee("WorldMapPhotonInstance(Clone)/label");
    auto label = Node::FindActive("WorldMapPhotonInstance(Clone)/label")->Get<Text>();
    WaitFor("the sign that the leader can't be followed", [&] { return label->text == "Connecting..."; });
    Tap("WorldMapHUDPanel/Back");
    WaitForScene("Lobby");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, WhoJoinsItOverTheListOfChannelsIsAskedBeforeHeLeavesItForOne) {
    Tap("showHUDToggle");
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Channels");
    WaitToSee("Row2");
    JoinPartyOfBramble();
    Tap("Row2");
    Tap("YesButton");
    EXPECT_NE(Message().find("leave your party"), std::string::npos);
    Tap("NoButton");
    Loop::Run(60);
    EXPECT_EQ(Scenes::Active(), "Lobby");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, FoundedInTheVillageAndJoinedByAsking) {
    Tap("showHUDToggle");
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Parties");
    WaitToSee("PartyListPanel");
    Tap("Create");
    Node::FindActive("partyNameInputField")->Get<InputField>()->SetText("Hares");
    Tap("Access/Choice1");
    Node::FindActive("passInputField")->Get<InputField>()->SetText("clover ");  // a phone's keyboard adds the blank
    TapOverSlowLine("MakeIt");
    WaitToSee("PartyInfoPanel");
    EXPECT_EQ(PartyLink::partyState, PartyState::MASTER);
    EXPECT_FALSE(Node::FindActive("goldBonusLabel")) << "alone it earns nothing more";
    link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":"clover"})");
    WaitToSee("PartyJoinNoticePanel");
    UIScreenManager::Instance()->Show("DynamicYesPopUpPanel");
    Loop::Run(60 * 12);
    Tap("DynamicYesPopUpPanel/Window/CloseButton");
    Tap("PartyJoinNoticePanel/ShowWho");
    TapOverSlowLine("OkButtonObj");
    WaitForEvent("PARTY_JOIN_OK");
    WaitFor("the other member", [] { return partyMembers.Count() == 1 && partyMembers[0].name == "Bramble"; });
    EXPECT_EQ(partyMembers[0].level, 12);
    EXPECT_TRUE(Node::FindActive("goldBonusLabel"));
    auto& buffs = BuffManager::Instance();
    EXPECT_TRUE(buffs.HasBuff(501) && buffs.HasBuff(600)) << "a party of two with one newcomer";
    auto talk = Node::FindActive("chattingInputField")->Get<InputField>();
    talk->SetText("Hello");
    talk->onSubmitted.Run(talk->text);  // as the keyboard's send key does
    WaitForEvent("PARTY_CHAT");
    Tap("/UiRoot/PartyInfoPanel/Window/Tabs/Choice0");
    Tap("kickButtonObj");
    WaitForEvent("PARTY_KICK_MEMBER");
    WaitFor("the rest", [] { return partyMembers.empty(); });
    EXPECT_FALSE(buffs.HasBuff(501));
    Tap("Leave");
    WaitFor("no party", [] { return PartyID.empty() && PartyLink::partyState == PartyState::NONE; });
    Tap("OkayButton");
    Loop::Run(10);
    EXPECT_TRUE(Node::FindActive("hudContainer")) << "the menu from which the parties were opened";
}

TEST_F(InParty, WhoWishesForOneWithoutALineReadsWhyNothingHappens) {
    EventClient::Game().Close();
    auto& party = PartyManager::Instance();
    for (auto wish : List<std::function<void()>>{[&] { party.EmitCreate("Hares", 0, 0, "", 3); },
                                                 [&] { party.EmitPartyJoin(1, ""); }}) {
        wish();
        WaitToSee("messageLabel");
        EXPECT_EQ(Node::FindActive("messageLabel")->Get<Text>()->text, "The connection is unstable. Please try again.");
        Tap("OkayButton");
    }
    PartyLink::EmitLeaveParty();  // as when the player leaves play
    EXPECT_FALSE(Node::FindActive("messageLabel")) << "he has wished for nothing";
}

TEST_F(InParty, WhoAcceptsAnInvitationWithoutALineReadsSoAndCanAcceptItAgain) {
    link.Emit("PARTY_INVITE", "{\"targetName\":\"" + FinalUsername + "\"}");
    WaitToSee("PartyInvitePanel");
    EventClient::Game().Close();
    Tap("Accept");
    WaitToSee("OkayButton");
    EXPECT_FALSE(SceneView::IsTappable(*Node::FindActive("Accept"))) << "it would lie over the words";
    Tap("OkayButton");
    EventClient::Game().Connect();
    WaitFor("the line", [&] { return servers.events.FindGuest(FinalUsername); });
    TapOverSlowLine("Accept");
    EXPECT_FALSE(Node::FindActive("PartyInvitePanel")) << "it would lie over the sign";
    EXPECT_TRUE(PartyManager::Instance().inviteDatas.empty()) << "its time would run out meanwhile";
    WaitFor("the party", [] { return PartyID == "1"; });
    WaitFor("the sign's end", [] { return !Connecting::IsAnyActive(); });
}

TEST_F(InParty, WhoAcceptsAnInvitationOverASlowLineMissesNoOther) {
    link.Emit("PARTY_INVITE", "{\"targetName\":\"" + FinalUsername + "\"}");
    WaitToSee("PartyInvitePanel");
    auto& invitations = PartyManager::Instance().inviteDatas;
    invitations.push_back({"Hazel"});
    Loop::Off(Playing::poll);  // the server reads nothing for longer than an invitation is open
    Tap("Accept");
    Loop::Run(60 * 7);
    EXPECT_EQ(invitations.size(), 1u) << "it comes if the first one is refused";
    Playing::poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
    WaitFor("the party", [] { return PartyID == "1"; });
}

TEST_F(InParty, WithoutANameOfItsOwnItIsNamedAfterWhoLeadsIt) {
    link.Emit("PARTY_INVITE", "{\"targetName\":\"" + FinalUsername + "\"}");
    WaitToSee("PartyInvitePanel");
    Tap("Accept");
    WaitFor("the party", [] { return PartyLink::partyName == "Bramble's party"; });
    link.Emit("PARTY_MANDATE", "{\"target\":\"" + FinalUsername + "\"}");
    WaitFor("the new name", [] { return PartyLink::partyName == FinalUsername + "'s party"; });
}

TEST_F(InParty, WhoCannotLeaveItStaysInHisRaidTeam) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    Tap("/UiRoot/PartyInfoPanel/Window/CloseButton");
    UIScreenManager::Instance()->Show("BossRaidCreateTeam");
    Tap("BossRaidCreateTeam/Window/Create");
    WaitToSee("BossRaidMatchingPanel");
    EventClient::Game().Close();
    Tap("/UiRoot/BossRaidMatchingPanel/Window/CloseButton");
    Tap("YesButton");
    Tap("OkayButton");
    EXPECT_TRUE(Node::FindActive("BossRaidMatchingPanel")) << "he leaves both, as he was asked";
}

TEST_F(InParty, WhoAsksToJoinRightAfterAnotherIsReadOfAsLong) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    auto ask = [&] {
        heard.clear();
        link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":""})");
        WaitForEvent("PARTY_JOIN");
        WaitToSee("PartyJoinNoticePanel");
    };
    ask();
    auto notice = UIScreenManager::Instance()->Open<PartyJoinNoticeScreen>("PartyJoinNoticePanel");
    constexpr float nearlyOver = 3;
    notice->offTime = nearlyOver;
    ask();
    WaitFor("its time anew", [&] { return notice && notice->offTime > nearlyOver; });
}

TEST_F(InParty, WhoAcceptsOnceTheInviterHasGoneToTheMapAloneFollowsHim) {
    for (const char* scene : {"LoadingScreen", "WorldMap"}) {
        heard.clear();
        PartyManager::Instance().EmitInvite("Bramble");
        WaitForEvent("PARTY_INVITE");
        Portal::PartyCheckAndGoToWorld();
        WaitForScene(scene);
        link.Emit("PARTY_INVITE_OK", R"({"partyId":-1,"inviter":")" + FinalUsername + R"("})");
        WaitForEvent("PARTY_GO_WORLDMAP");
        WaitToSee("WorldMapPhotonInstance(Clone)");
        EXPECT_EQ(RoomClient::Game().GetRoom()->name, "PartyRoom:" + PartyID);
        link.Emit("PARTY_LEAVE");
        Ways::To("Lobby");
        WaitForVillage();
        WaitFor("the end of the party", [] { return PartyManager::Instance().LeavePartyIfAlone(); });
    }
}

TEST_F(InParty, WhoAsksToJoinWhileItsLeaderIsAwayIsReadOfInTheVillage) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    Ways::To("WorldMap");
    WaitForScene("WorldMap");
    link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":""})");
    WaitForEvent("PARTY_JOIN");
    EXPECT_FALSE(Loop::RunUntil([] { return bool(Node::FindActive("PartyJoinNoticePanel")); }, 1));
    Ways::To("Lobby");
    WaitForScene("Lobby");
    WaitToSee("PartyJoinNoticePanel");
}

TEST_F(InParty, WhoAsksToJoinIsReadOfAfterWhatIsTold) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    DynamicErrorScreen::Say("You've been appointed party leader.");
    link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":""})");
    WaitForEvent("PARTY_JOIN");
    EXPECT_FALSE(Loop::RunUntil([] { return bool(Node::FindActive("PartyJoinNoticePanel")); }, 1));
    Tap("DynamicErrorPanel/Window/OkayButton");
    WaitToSee("PartyJoinNoticePanel");
}

TEST_F(InParty, ItsPanelTellsWhatIsSaidWhatWasRefusedAndNothingOfTheBlocked) {
    FoundPartyWithBramble();
    UIScreenManager::Instance()->Show("PartyInfoPanel");
    auto told = [](const std::string& words) {
        int count = 0;
        Loop::Run(2);
        for (auto& line : Node::FindActive("PartyInfoPanel/lines")->GetAllInChildren<Text>())
            count += line->text.ends_with(words);
        return count;
    };
    link.Emit("PARTY_CHAT", R"({"msg":"Hello!"})");
    WaitFor("Bramble's words", [&] { return told("Bramble: Hello!") == 1; });
    auto field = Node::FindActive("chattingInputField")->Get<InputField>();
    for (int i = 0; i < 8; i++) {
        field->SetText("Come!");
        Node::FindActive("Send")->Get<Button>()->Press();
    }
    const char* refusal = "Please wait a moment before your next message.";
    WaitFor("an answer to each", [&] { return told(refusal) > 0 && told("Come!") + told(refusal) == 8; });
    ChatBlockList.Add({"Bramble"});
    EXPECT_EQ(told("Bramble: Hello!"), 0);
    ChatBlockList.clear();
    Tap("Leave");
    Tap("OkayButton");
    PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 2);
    WaitToSee("PartyInfoPanel");
    EXPECT_EQ(told(""), 0) << "another party has a talk of its own";
}

TEST_F(InParty, WhoIsBlockedOrWasToldNoTwiceInvitesInVain) {
    std::string invitation = "{\"targetName\":\"" + FinalUsername + "\"}";
    ChatBlockList.Add({"Bramble"});
    link.Emit("PARTY_INVITE", invitation);
    EXPECT_FALSE(Loop::RunUntil([] { return bool(Node::FindActive("PartyInvitePanel")); }, 1));
    ChatBlockList.clear();
    for (int no = 0; no < 2; no++) {
        link.Emit("PARTY_INVITE", invitation);
        WaitToSee("PartyInvitePanel");
        Tap("PartyInvitePanel/Window/Answers/Reject");
    }
    link.Emit("PARTY_INVITE", invitation);
    EXPECT_FALSE(Loop::RunUntil([] { return bool(Node::FindActive("PartyInvitePanel")); }, 31)) << "a second no lasts";
    link.Emit("PARTY_INVITE", invitation);
    WaitToSee("PartyInvitePanel");
}

TEST_F(InParty, WhoInvitesReadsAtOnceThatTheOtherPlayerHasDeclined) {
    room.make = sandbox::MakeNetworkNode<OtherGamesCopy>;
    EnterRoom(RoomClient::Game().GetRoom()->name);
    auto copy = [&] { return room.FindView(myPhotonView->id); };
    WaitFor("this player in Bramble's game", [&] { return bool(copy()); });
    link.Emit("PARTY_INVITE", "{\"targetName\":\"" + FinalUsername + "\"}");
    Tap("PartyInvitePanel/Window/Answers/Reject");
    auto& told = copy()->node->Get<OtherGamesCopy>()->told;
    WaitFor("Bramble to read it", [&] { return told == FinalUsername + " hasn't accepted."; });

    PartyManager::Instance().EmitInvite("Bramble");
    WaitFor("the invitation", [] { return Strip() == "You've invited Bramble."; });
    for (const char* shown : {"Bramble hasn't accepted.", ""}) {
        TopNotificationManager::ShowText("");
        room.Call(copy(), "PartyMessage", RoomTarget::Others, {std::string("Bramble hasn't accepted.")});
        Loop::Run(60);
        EXPECT_EQ(Strip(), shown) << "he has declined once";
    }
}

TEST_F(InParty, WhoInvitesReadsThatNobodyComes) {
    auto banner = Strip;
    PartyManager::Instance().EmitInvite("Bramble");
    WaitFor("the end of the wait", [&] { return banner() == "Bramble hasn't accepted."; });
    TopNotificationManager::ShowText("");
    PartyManager::Instance().EmitInvite("Nobody");
    EXPECT_EQ(Message(), "Nobody isn't online.");
    Loop::Run(60);
    EXPECT_EQ(banner(), "") << "he was not invited";
    Tap("OkayButton");
    PartyManager::Instance().EmitInvite("Bramble");
    sandbox::Json refusal;
    refusal["message"] = "Not now.";  // without his name, as other servers may write
    servers.events.FindGuest(FinalUsername)->Emit("PARTY_INVITE_FAIL", refusal);
    EXPECT_EQ(Message(), "Not now.");
    Loop::Run(60);
    EXPECT_EQ(banner(), "");
    Tap("OkayButton");
    FoundPartyWithBramble();
    PartyManager::Instance().EmitInvite("Bramble");
    EXPECT_EQ(Message(), "Bramble is already in a party.");
    Loop::Run(720);
    EXPECT_EQ(banner(), "") << "both have been answered";
}

TEST_F(InParty, WhoLooksForPlayersToInviteSeesThemComeAndGo) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    Tap("PartyInfoPanel/Tabs/Choice1");
    for (int i = 0; i < 2; i++) {
        EnterRoom(RoomClient::Game().GetRoom()->name);
        WaitToSee("PartyInfoPanel/inviteButtonObj");
        room.Disconnect();
        WaitFor("nobody", [] { return !Node::FindActive("PartyInfoPanel/inviteButtonObj"); });
    }

    EnterRoom(RoomClient::Game().GetRoom()->name);
    WaitToSee("PartyInfoPanel/inviteButtonObj");
    ScopedValue isInHall(toCooperativeLobby, true);
    PartyManager::Instance().membersToInvite = {{.name = "Fern"}};
    auto panel = UIScreenManager::Instance()->Open<PartyInfoScreen>("PartyInfoPanel");
    panel->SetSubList({});
    auto rowOfFern = [&] {
        for (auto& row : panel->userSlotParent->GetAllInChildren<PartyInfoUserSlot>())
            if (row->nameText->text == "Fern" && row->inviteButtonObj->Active()) return row->node->AnchoredPosition().y;
        return 0.f;
    };
    Loop::Run(2);
    float place = rowOfFern();
    room.Disconnect();
    Loop::Run(60);
    EXPECT_NE(place, 0);
    EXPECT_EQ(rowOfFern(), place) << "a finger may be on its way there";
}

TEST_F(InParty, WhoIsInItIsNotBlocked) {
    FoundPartyWithBramble();
    WaitFor("Bramble", [] { return PartyLink::memberCount() == 2; });
    Tap("ChatButton");
    Tap("More");
    Tap("BlockNameText");
    Input::Type("Bramble");
    Tap("Block");
    Tap("YesButton");
    EXPECT_EQ(Message(), "Leave your party first.");
    EXPECT_FALSE(IsBlocked("Bramble"));
}

TEST_F(InParty, WhatWaitsBehindAnInvitationStaysInTheVillage) {
    std::string invitation = "{\"targetName\":\"" + FinalUsername + "\"}";
    link.Emit("PARTY_INVITE", invitation);
    link.Emit("PARTY_CREATE", R"({"partyName":"Foxes","type":0,"dungeonType":0,"maxMember":3})");
    link.Emit("PARTY_INVITE", invitation);
    WaitFor("both", [] { return PartyManager::Instance().inviteDatas.size() == 2; });
    Ways::To("WorldMap");
    WaitForScene("WorldMap");
    EXPECT_FALSE(Loop::RunUntil([] { return bool(Node::FindActive("PartyInvitePanel")); }, 6));
}

TEST(PartyBars, StandBelowTheBuffsWithTheirTimesAndBesideTheChat) {
    GameStart::Prepare();
    Ref<Node> village = Templates::Find("LobbyHUDPanel");  // its bars show up to four other members
    EXPECT_GE(
        village->FindInTree("chatToggleButton")->AnchoredPosition().x,
        village->FindInTree("m_PartyView")->AnchoredPosition().x + village->FindInTree("PartyViewGroup")->Size().x);
    for (auto [panel, bars] : {std::pair("LobbyHUDPanel", "m_PartyView"), {"ForestHUDPanel", "partyPopUp"}}) {
        Ref<Node> buffs = Templates::Find(panel)->FindInTree("Buffs"),
                  others = Templates::Find(panel)->FindInTree(bars);
        EXPECT_LE(others->AnchoredPosition().y, buffs->AnchoredPosition().y - buffs->Size().y) << panel;
    }
    Templates::Clear();
}

TEST_F(InParty, TheMembersStandAtTheVillagesEdgeAndOnTheirPanel) {
    FoundPartyWithBramble();
    WaitToSee("PartyViewGroup");
    Tap("PartyViewGroup");
    WaitToSee("Partymanagement");
    Tap("/UiRoot/Partymanagement/Window/Entries/Entry0/Deeds/Info");
    WaitToSee("EquipmentPanel");
    WaitFor("what they wear", [] { return !UIScreenManager::Instance()->IsVisible("LoadingWindowPanel2"); });
    for (const char* panel : {"EquipmentPanel", "CompanionPVEEquipPanel"})
        if (auto open = UIScreenManager::Instance()->GetActiveScreen(panel)) open->OnBack();
    Tap("/UiRoot/Partymanagement/Window/Entries/Entry0/Deeds/Expel");
    Tap("YesButton");
    WaitForEvent("PARTY_KICK_MEMBER");
    WaitFor("the rest", [] { return !Node::FindActive("PartyViewGroup"); });
}

TEST_F(InParty, WhoseLeaderSetsOffInAGapOfTheLineReadsThatHisGameConnectsUntilItFollows) {
    sandbox::SlowLine line(servers.rooms);
    JoinPartyOfBramble();
    RoomClient& game = RoomClient::Game();
    game.SetServer(line.Address());
    game.Disconnect();
    WaitFor("the village's room", [&] { return game.GetRoom() != nullptr; });
    EnterRoom(game.GetRoom()->name);
    WaitFor("the leader", IsPartyLeaderHere);
    auto place = Node::FindActive("LobbyHUDPanel/ChannelText")->Get<Text>();
    auto comesBackAfterAGap = [&](bool hasLeaderSetOff) {
        line.isCut[line.Game] = line.isCut[line.Service] = true;
        WaitFor("the gap", [&] { return place->text == "Connecting..."; });
        if (hasLeaderSetOff) room.Disconnect();
        Loop::Run(60);
        line.isCut[line.Game] = line.isCut[line.Service] = false;
        WaitFor("the line", [&] { return !game.IsSilent(); });
        Loop::Run(60);
    };
    comesBackAfterAGap(false);
    EXPECT_EQ(place->text, "Channel 1");
    comesBackAfterAGap(true);
    EXPECT_EQ(place->text, "Connecting...");
    Loop::Run(60 * 7);
    EXPECT_EQ(place->text, "Channel 1") << "no order has come";
    game.SetServer(GameSettings::Get("server.rooms"));
}

TEST_F(InParty, WhoComesToTheMapLateSeesTheLeadersStage) {
    constexpr const char* order = "PARTY_WROLDMAP_CONTROL";
    FoundPartyWithBramble();
    Tap("Adventure");
    WaitForScene("WorldMap");
    // the first order is for members who were on the map before their leader
    WaitForEvent(order);
    heard.clear();
    Tap("Stage0");
    WaitToSee("WorldMapStartPanel");
    WaitForEvent(order);
    heard.clear();
    WaitFor("the map's room", [] { return RoomClient::Game().GetRoom() != nullptr; });
    EnterRoom(RoomClient::Game().GetRoom()->name);
    WaitFor("the open stage", [&] { return heard.contains(order) && heard[order]["action"].AsInt() == 1; });
    Tap("startObject");
    WaitForEvent("PARTY_STAGE_START");
    EXPECT_EQ(heard["PARTY_STAGE_START"]["roomName"].AsText(), "Hares_stage_0") << "who stays leads only the map's";
    WaitForScene("Forest");
    EXPECT_TRUE(Here::IsRoomMaster());
}

TEST_F(InParty, MembersFollowTheirLeaderAndGoOnWithoutHim) {
    SetTimeScaleRate(2.7f);  // as the leader of a former party had set it
    JoinPartyOfBramble();
    EXPECT_EQ(PartyLink::partyState, PartyState::MEMBER);
    EXPECT_EQ(ForestSpeedMultiplier(), SpeedType::X1);
    EXPECT_EQ(TimeScaleRate(), 1);
    RaidTeam::Found("Ours", 0, 0);
    auto readsWhoLeads = [] {
        auto words = Node::FindActive("downloadingDescription");
        return words && words->Get<Text>()->text == "Bramble leads the way.";
    };
    link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
    WaitFor("the word on the way to the map", readsWhoLeads);
    WaitForScene("WorldMap");
    EXPECT_EQ(BossteamState, TeamState::NO) << "or no other team could invite him any more";
    link.Emit("PARTY_WROLDMAP_CONTROL", R"({"action":1,"value":0})");
    WaitFor("the word for what he waits for", [] {
        auto words = Node::FindActive("WorldMapStartPanel/Window/PartyText");
        return words && words->Get<Text>()->text == "Connecting...";  // the leader isn't in the map's room
    });
    Tap("ChooseCompanions");
    link.Emit("PARTY_WROLDMAP_CONTROL", R"({"action":2,"value":0})");
    WaitFor("the closed panel", [] { return !UIScreenManager::Instance()->IsVisible("WorldMapStartPanel"); });
    link.Emit("PARTY_WROLDMAP_CONTROL", R"({"action":1,"value":0})");
    Tap("ChoosePotions");
    WaitFor("potions", [] { return Node::FindActive("headerText")->Get<Text>()->text == "Potions"; });
    EnterRoom("Foxes_stage_0");
    link.Emit("PARTY_STAGE_START", R"({"stage":0,"roomName":"Foxes_stage_0"})");
    WaitForScene("Forest");
    WaitFor("the same word while the fight loads", readsWhoLeads);
    WaitFor("the character in the leader's room", [] { return bool(PlayerController::playerController()); });
    Loop::Step();
    EXPECT_NEAR(PlayerController::playerController()->parent->Position().x, 4.95 + 1.5, .1) << "beside the leader";
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, "Foxes_stage_0");
    EXPECT_FALSE(Here::IsRoomMaster());
    room.Disconnect();
    link.Close();  // his game does not come back
    sandbox::Parties::disconnectGraceSeconds = .1;
    WaitFor("the lead", [] { return Here::IsRoomMaster() && PartyLink::partyState == PartyState::MASTER; });
    WaitFor("a wave", [] { return !GeneratorParent::forestGenerator->AllEnemyPool.empty(); });
    CurHp = MaxHp = 1e6;
    for (int i = 0; i < 3000 && monsterNeedTokill > 0; i++) {
        for (auto& root : List<Ref<Node>>(GeneratorParent::forestGenerator->AllEnemyPool))
            if (i % 20 == 0) root->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(1e7, 2, 0);
        Loop::Step();
    }
    WaitToSee("StageClearPanel");
    sandbox::Parties::disconnectGraceSeconds = 30;
}

TEST_F(InParty, AMemberIsCalledOutOfTheTower) {
    JoinPartyOfBramble();
    Tap("showHUDToggle");
    Tap("Tower");
    Tap("YesButton");
    WaitForScene("BattleTower");
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    EXPECT_FALSE(joinBossRoom.empty());
    link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
    WaitForScene("WorldMap");
    EXPECT_TRUE(joinBossRoom.empty()) << "the tower has not heard of it";
    WaitFor("the party's room", [] { return RoomClient::Game().GetRoom() != nullptr; });
    EXPECT_TRUE(RoomClient::Game().GetRoom()->name.starts_with("PartyRoom:"));
}

TEST_F(InParty, TheDaysDungeonCallsAMemberOutOfTheTower) {
    JoinPartyOfBramble();
    Tap("showHUDToggle");
    Tap("Tower");
    Tap("YesButton");
    WaitForScene("BattleTower");
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    EnterRoom("Foxes_DailyDungeon_0");
    link.Emit("PARTY_DAYDUNGEON_START", R"({"stage":1,"difficulty":0,"roomName":"Foxes_DailyDungeon_0"})");
    WaitForScene("Forest");
    EXPECT_TRUE(joinBossRoom.empty()) << "the tower has not heard of it";
}

TEST_F(InParty, WhoLeavesItWhileItsLeaderCallsAllInGoesHome) {
    JoinPartyOfBramble();
    link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
    WaitForScene("WorldMap");
    WaitToSee("WorldMapHUDPanel");
    EnterRoom("PartyRoom:1");
    WaitFor("the leader on the map", [] { return RoomClient::Game().Players().size() == 2; });
    UIScreenManager::Instance()->CallScreen("WorldMapHUDPanel", "OnBackButtonClick");
    auto yes = UIScreenManager::Instance()->Open<Question>("DynamicYesNoConfirmationPanel")->OnClickYesButton;
    room.Leave();
    EnterRoom("Foxes_stage_0");
    link.Emit("PARTY_STAGE_START", R"({"stage":0,"roomName":"Foxes_stage_0"})");
    WaitForScene("LoadingScreen");
    // The player had tapped "Yes" before the leader's call, but his game acts on it only now.
    yes();
    WaitForScene("Lobby");
    EXPECT_EQ(PartyLink::partyState, PartyState::NONE);
}

TEST_F(InParty, WhoHasSaidThatHeLeavesIsNotTakenAlong) {
    JoinPartyOfBramble();
    bool isOut = false;
    PartyManager::Instance().EmitLeaveParty([&] { isOut = true; });
    sandbox::Json call;
    call["stage"] = -1;
    // The leader's call is sent before the server knows that this player leaves.
    servers.events.FindGuest(FinalUsername)->Emit("PARTY_GO_WORLDMAP", call);
    WaitFor("the answer", [&] { return isOut; });
    Loop::Run(30);
    EXPECT_EQ(Scenes::Active(), "Lobby");
}

TEST_F(InParty, WhoIsExpelledOnTheMapLeavesItsRoomAndGoesHomeAlone) {
    JoinPartyOfBramble();
    link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
    WaitForScene("WorldMap");
    WaitFor("the party's room", [] { return RoomClient::Game().GetRoom() != nullptr; });
    EXPECT_TRUE(RoomClient::Game().GetRoom()->name.starts_with("PartyRoom:"));
    isAutoRepeat = true;  // as the leader's game sets it in a stage
    link.Emit("PARTY_KICK_MEMBER", "{\"target\":\"" + FinalUsername + "\"}");
    WaitToSee("DynamicErrorPanel");
    EXPECT_FALSE(isAutoRepeat) << "the next stage alone would repeat itself";
    WaitFor("the lobby", [] { return RoomClient::Game().GetState() == RoomClient::State::Lobby; });
    Tap("OkayButton");
    UIScreenManager::Instance()->CallScreen("WorldMapHUDPanel", "OnBackButtonClick");
    WaitForScene("Lobby");
    WaitFor("the village's room", [] { return RoomClient::Game().GetRoom() != nullptr; });
}

TEST_F(InParty, WhatAPartyShowsClosesWithItWhateverLiesAboveIt) {
    JoinPartyOfBramble();
    auto screens = UIScreenManager::Instance();
    screens->Show("PartyInfoPanel");
    screens->Show("PartyJoinNoticePanel");
    screens->Show("DynamicErrorPanel");
    link.Emit("PARTY_KICK_MEMBER", "{\"target\":\"" + FinalUsername + "\"}");
    WaitFor("no party", [] { return PartyID.empty(); });
    EXPECT_FALSE(screens->IsVisible("PartyInfoPanel"));
    EXPECT_TRUE(screens->IsVisible("DynamicErrorPanel"));
}

TEST_F(InParty, WhoComesBackFromTheCharactersFollowsToTheMapOnlyOnceHisOwnIsThere) {
    HaveOrdersRepeated();
    JoinPartyOfBramble();
    EventClient::Game().Close();
    LeavePlay::Go(LeavePlay::To::Characters);
    WaitForScene("CharacterSelect");
    link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
    Tap("StartButton");
    WaitFor("a place", [] { return Scenes::Active() == "Lobby" || OnMap(); });
    EXPECT_EQ(Scenes::Active(), "Lobby");
    EXPECT_TRUE(CharacterData::isComplete);
    WaitForScene("WorldMap");
    WaitToSee("WorldMapHUDPanel");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, WhoseLineIsBackOnTheWayToTheMapStaysInIt) {
    JoinPartyOfBramble();
    link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
    WaitForScene("LoadingScreen");
    PartyManager::Instance().PartyComeBackEmit();
    WaitForScene("WorldMap");
    WaitToSee("WorldMapHUDPanel");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, WhoStillLoadsTheMapAsItsLeaderGoesBackEndsInTheVillageToo) {
    JoinPartyOfBramble();
    for (bool isThere : {false, true}) {
        SCOPED_TRACE(isThere);
        link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
        WaitFor("the way", [&] { return isThere ? OnMap() : Scenes::Active() == "LoadingScreen"; });
        link.Emit("PARTY_WROLDMAP_CONTROL", R"({"action":5,"value":0})");
        WaitForScene("LoadingScreen");
        WaitForVillage();
        EXPECT_EQ(PartyID, "1");
    }
}

TEST_F(InParty, AllReadWhoLeavesItAndWhoLeadsIt) {
    JoinPartyOfBramble();
    auto banner = Strip;
    EXPECT_EQ(banner(), "You're in Foxes (Adventure). The leader picks where to go.");
    auto letIn = [this] {
        link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":""})");
        WaitToSee("PartyJoinNoticePanel");
        PartyManager::Instance().EmitPartyJoinOk("Bramble");
        WaitFor("Bramble", [] { return partyMembers.Count() == 1; });
    };
    link.Emit("PARTY_LEAVE");
    WaitFor("the lead", [] { return PartyLink::partyState == PartyState::MASTER; });
    EXPECT_EQ(banner(), "Bramble has left the party. You now lead the party.");
    letIn();
    link.Emit("PARTY_LEAVE");
    WaitFor("his end", [&] { return banner() == "Bramble has left the party."; });
    letIn();
    PartyManager::Instance().EmitMandate("Bramble");
    WaitFor("his lead", [] { return PartyLink::partyState == PartyState::MEMBER; });
    EXPECT_EQ(banner(), "Bramble now leads the party.");
    EventClient::Game().Close();
    heard.clear();
    link.Emit("PARTY_LEAVE");
    link.Emit("PARTY_DATA");
    WaitForEvent("PARTY_DATA");
    EventClient::Game().Connect();
    WaitFor("the lead", [] { return PartyLink::partyState == PartyState::MASTER; });
    EXPECT_EQ(banner(), "Bramble has left the party. You now lead the party.");
}

TEST_F(InParty, WhoIsAwayTooLongIsOutOfItAndIsToldWhereverThatIs) {
    constexpr const char* why = "Your connection was unstable, so you left the party.";
    auto loseLink = [this] {
        sandbox::Parties::disconnectGraceSeconds = -1;
        servers.events.FindGuest(FinalUsername)->link->Close();
    };
    JoinPartyOfBramble();
    loseLink();
    EXPECT_EQ(Message(), why);
    EXPECT_TRUE(PartyID.empty());
    Tap("OkayButton");
    sandbox::Parties::disconnectGraceSeconds = 30;
    link.Emit("PARTY_INVITE", "{\"targetName\":\"" + FinalUsername + "\"}");
    WaitToSee("PartyInvitePanel");
    Tap("Accept");
    WaitFor("the party", [] { return PartyID == "1"; });
    EnterRoom("Foxes_stage_0");
    link.Emit("PARTY_STAGE_START", R"({"stage":0,"roomName":"Foxes_stage_0"})");
    WaitForScene("Forest");
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    loseLink();
    WaitForScene("Lobby");
    EXPECT_EQ(Message(), why);
    sandbox::Parties::disconnectGraceSeconds = 30;
}

TEST_F(InParty, OneStageFollowsTheOther) {
    JoinPartyOfBramble();
    for (const char* stage : {"0", "1"}) {
        SCOPED_TRACE(stage);
        // A party may have this name; the room must not be taken for the daily dungeon's.
        std::string name = std::string("DailyDungeon_stage_") + stage;
        EnterRoom(name);
        link.Emit("PARTY_STAGE_START", "{\"stage\":" + std::string(stage) + ",\"roomName\":\"" + name + "\"}");
        WaitForScene("Forest");
        WaitFor("the character", [] { return bool(PlayerController::playerController()); });
        EXPECT_EQ(RoomClient::Game().GetRoom()->name, name);
        EXPECT_EQ(std::to_string(StageAvailable), stage);
        EXPECT_EQ(forestType, ForestType::FOREST);
        room.Disconnect();
        link.Emit("PARTY_GO_WORLDMAP", R"({"stage":1})");
        WaitForScene("WorldMap");
        WaitFor("the map's room", [] { return RoomClient::Game().GetRoom() != nullptr; });
        EXPECT_TRUE(RoomClient::Game().GetRoom()->name.starts_with("PartyRoom:"));
    }
}

TEST_F(InParty, ANewcomerGoesAlongToAStageThatIsPaidFor) {  // other servers let newcomers join a party
    JoinPartyOfBramble();
    constexpr int guidesFightWon = 1;
    ScopedValue guide(Tutorial_ID, guidesFightWon);
    EnterRoom("Foxes_stage_1");
    link.Emit("PARTY_STAGE_START", R"({"stage":1,"roomName":"Foxes_stage_1"})");
    WaitForScene("Forest");
}

TEST_F(InParty, AStageThatWasNewToAllOpensTheNextOne) {
    FoundPartyWithBramble();
    EnterFirstStage();
    CurHp = MaxHp = 1e7;
    KillMonstersUntilWon();
    sandbox::Character other = Bramble();
    other.stage = 1;  // Bramble's game has also reported that the stage is won
    sandbox::Players::Save(servers.store, {.id = "other", .number = 777}, other);
    link.Emit("PARTY_CHANGE_MAXSTAGE", R"({"maxStage":1})");
    WaitFor("the ways on", [] { return bool(Node::FindActive("buttonContainer")); });
    Tap("Next");
    WaitForScene("WorldMap");
    WaitToSee("WorldMapStartPanel");
    EXPECT_EQ(StageAvailable, 1);
    WaitFor("the others' panel", [&] {
        return heard.contains("PARTY_WROLDMAP_CONTROL") && heard["PARTY_WROLDMAP_CONTROL"]["value"].AsInt() == 1;
    });
}

TEST_F(InParty, ItsLeaderReadsThatSomebodyHasNotComeAsFar) {
    FoundPartyWithBramble();
    maxStageAvailable = 15;
    WorldMapStage::GoTo(2, true);
    WaitForScene("WorldMap");
    for (const char* way : {"", "Map2"}) {
        if (*way) {
            Tap("MapsButton");
            Tap(way);
        }
        EXPECT_EQ(Message(), "Someone in your party hasn't got this far yet.");
        Tap("OkayButton");
    }
    Tap("CloseMaps");
    Tap("Stage0");
    WaitToSee("WorldMapStartPanel");
}

namespace {
// Stands for this player's character in Bramble's game, and notes the time that it is told.
struct WinnersCopy : Component {
    static inline int seconds = -1;
    void PartyStageClear(int, int clearTime) { seconds = clearTime; }
};
FIELDS(WinnersCopy, Component)
OWNER_CALLS(WinnersCopy, PartyStageClear)
}  // namespace

TEST_F(InParty, AStagesTimeReachesItsLeaderThoughAMembersGameIsTheRoomsMaster) {
    ScopedValue told(WinnersCopy::seconds, -1);
    room.make = sandbox::MakeNetworkNode<WinnersCopy>;
    EnterFirstStageLedByBramble();
    EnterRoom(Here::room);
    EXPECT_TRUE(Here::IsRoomMaster());
    CurHp = MaxHp = 1e7;
    KillMonstersUntilWon();
    WaitFor("the time in his game", [] { return WinnersCopy::seconds >= 0; });
    EXPECT_EQ(WinnersCopy::seconds, StageResult::Now().seconds);
}

// He was the room's master until the gap, and killed the last monsters in it.
TEST_F(InParty, WhoseFriendHasWonInAGapOfHisLineHasWonToo) {
    room.make = sandbox::MakeNetworkNode<WinnersCopy>;
    FoundPartyWithBramble();
    EnterFirstStage();
    EnterRoom(Here::room);
    auto friendsHero = room.Instantiate("PlayerFemaleForest", {})->Get<NetworkView>();
    EXPECT_TRUE(Here::IsRoomMaster());
    Loop::Run(60);
    EXPECT_GT(monsterNeedTokill, 0);
    room.Call(friendsHero, "PartyStageClearCheck", RoomTarget::OthersBuffered, {0});
    WaitToSee("StageClearPanel");
}

TEST_F(InParty, WhoseLeaderGoesHomeAtOnceSeesWhatWasFound) {
    WinFirstStageLedByBramble();
    for (int tap = 0; tap < 2; tap++) {
        link.Emit("PARTY_WROLDMAP_CONTROL", R"({"action":9,"value":0})");
        WaitToSee("DropSystemPanel");
    }
    Loop::Run(4 * 60);
    EXPECT_TRUE(Node::FindActive("DropSystemPanel"));
    WaitForScene("Lobby");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, WhoseRewardsStillComeAsTheLeaderHasCountedDownSeesThemToo) {
    WinFirstStageLedByBramble();
    WaitToSee("DropSystemPanel");
    auto results = UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel");
    results->PartyCountDownNumber(1);
    results->FollowLeaderHome();
    Loop::Run(4 * 60);
    EXPECT_TRUE(Node::FindActive("DropSystemPanel"));
    WaitForScene("Lobby");
}

TEST_F(InParty, WhoBuysSomethingAsTheLeaderGoesHomeCanReadIt) {
    WinFirstStageLedByBramble();
    WaitToSee("DropSystemPanel/buttonContainer");
    DynamicErrorScreen::Say("Expands selected inventory space by one tab");
    link.Emit("PARTY_WROLDMAP_CONTROL", R"({"action":9,"value":0})");
    Loop::Run(4 * 60);
    EXPECT_TRUE(Node::FindActive("DynamicErrorPanel"));
    WaitForScene("Lobby");
}

TEST_F(InParty, WhoHasReadHowSoonTheLeaderGoesHomeFollowsAtOnce) {
    WinFirstStageLedByBramble();
    WaitToSee("DropSystemPanel/buttonContainer");
    DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other, "Your bag is almost full.");
    UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel")->PartyCountDownNumber(1);
    link.Emit("PARTY_WROLDMAP_CONTROL", R"({"action":9,"value":0})");
    bool isCountedAnew = false;
    WaitFor("the way home", [&] {
        isCountedAnew |= TopNotificationManager::HasInstance() && Strip().find('5') != std::string::npos;
        return Scenes::Active() != "Forest";
    });
    EXPECT_FALSE(isCountedAnew);
    WaitForScene("Lobby");
    WaitToSee("DynamicYesPopUpPanel");  // so that he can read it to the end
    auto popup = UIScreenManager::Instance()->Open<DynamicYesPopUpScreen>("DynamicYesPopUpPanel");
    EXPECT_EQ(popup->messageLabel->text, "Your bag is almost full.");
}

TEST_F(InParty, WhoseLeaderFallsSilentAsHeTakesAllHomeGetsThereToo) {
    WinFirstStageLedByBramble();
    WaitToSee("DropSystemPanel");
    auto results = UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel");
    results->PartyCountDownNumber(2);
    EXPECT_NE(results->PartyText->text, "Waiting for the others");
    results->PartyCountDownNumber(0);  // he has stopped it
    Loop::Run(5 * 60);
    EXPECT_EQ(Scenes::Active(), "Forest");
    EXPECT_EQ(results->PartyText->text, "Waiting for the others");
    results->PartyCountDownNumber(2);
    WaitForScene("Lobby");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, WhoseLeaderBeginsTheNextFightAtOnceReadsThereWhatWasFound) {
    EnterFirstStageLedByBramble();
    EnterRoom(Here::room);
    CurHp = MaxHp = 1e7;
    KillMonstersUntilWon();
    WaitToSee("StageClearPanel");
    link.Emit("PARTY_STAGE_START", R"({"stage":0,"roomName":"Hares_stage_1"})");
    WaitFor("the drops", [] {
        return TopNotificationManager::HasInstance() && Strip().starts_with("Your rewards: ") &&
               Here::room == "Hares_stage_1";
    });
    EXPECT_FALSE(Node::FindActive("DropSystemPanel"));
}

TEST_F(InParty, WhoComesBackToAStageThatIsOverGoesHome) {
    JoinPartyOfBramble();
    EnterRoom("Foxes_stage_0");
    link.Emit("PARTY_STAGE_START", R"({"stage":0,"roomName":"Foxes_stage_0"})");
    WaitForScene("Forest");
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    sandbox::Parties::Of(servers.events).PartyOf("Bramble")->ResetStageState();
    RoomClient::Game().Disconnect();
    WaitForScene("Lobby");
    EXPECT_EQ(Message(), "Your connection was unstable, so you left the party.");
    WaitFor("no party", [] { return PartyID.empty(); });
}

TEST_F(InParty, AStageGoesOnAfterALostLine) {
    JoinPartyOfBramble();
    link.Emit("PARTY_MANDATE", "{\"target\":\"" + FinalUsername + "\"}");
    WaitFor("the lead", [] { return PartyLink::partyState == PartyState::MASTER; });
    StageAvailable = 0;
    Ways::To("Forest", ForestType::FOREST, PartyLink::room = "Foxes_stage_0");
    WaitForScene("Forest");
    auto monsters = [] { return GeneratorParent::forestGenerator->AllEnemyPool; };
    WaitFor("monsters", [&] { return monsters().Count() > 0; });
    CurHp = MaxHp = 1e6;
    auto health = [&] { return monsters()[0]->Child(0)->Get<EnemyInfo>()->tempEnemyHp; };
    monsters()[0]->Child(0)->Get<EnemyInfo>()->EnemyTakeDamage(5, 2, 0);
    int left = monsterNeedTokill, count = monsters().Count();
    double before = health();
    WaitFor("the fight", [] { return GeneratorParent::forestGenerator->entranceComplete; });
    auto at = [] { return PlayerController::playerController()->parent->Position().x; };
    // Moves the character, as if the fight had gone on to the next part of the field.
    PlayerController::playerController()->parent->SetPosition({40, -2.7f, 0});
    Loop::Run(10);
    auto eye = [] { return Camera::Main()->node->Position().y; };
    float stood = at(), high = eye();
    RoomClient::Game().Disconnect();
    WaitFor("the loss", [] { return PartyLink::notReachable; });
    WaitFor("the room again", [&] { return !Here::Waiting() && monsters().Count() == count; });
    EXPECT_EQ(health(), before);
    EXPECT_EQ(monsterNeedTokill, left);
    WaitFor("the character", [] { return PlayerController::playerController() != nullptr; });
    Loop::Run(5);
    EXPECT_NEAR(at(), stood, 3);
    EXPECT_NEAR(eye(), high, .01f) << "the ground is where it was";

    Tap("autoPlayOnButton");
    RoomClient::Game().Disconnect();
    WaitFor("the loss", [] { return PartyLink::notReachable; });
    WaitFor("the room again", [] { return !Here::Waiting() && !PartyLink::notReachable; });
    Loop::Run(5);
    EXPECT_FALSE(GeneratorParent::forestGenerator->Controllerjoystick->IsActiveIgnoringParents())
        << "he fights by himself";
    SetisAutoPlay(false);
}

TEST_F(InParty, AfterALostLineOneStandsWhereOneStoodBetweenTwoWallsToo) {
    FoundPartyWithBramble();
    Tap("Dungeons");
    Tap("DungeonSelectPanel/event_daily");
    Tap("DailyDungeonStartPanel/Start");
    WaitForScene("Forest");
    WaitForWave();
    CurHp = MaxHp = 1e7;
    auto at = [] { return PlayerController::playerController()->parent->Position().x; };
    PlayerController::playerController()->parent->SetPosition({36, -2.7f, 0});
    Loop::Run(10);
    float stood = at();
    RoomClient::Game().Disconnect();
    WaitFor("the loss", [] { return PartyLink::notReachable; });
    WaitFor("the character", [] { return !Here::Waiting() && PlayerController::playerController(); });
    Loop::Run(5);
    EXPECT_NEAR(at(), stood, 3);
}

TEST_F(InParty, ALostLineCostsNobodyTheFightAgainstSpiritReaver) {
    JoinPartyOfBramble();
    SingleBoss::Go(FinalUsername + "+Bramble");
    WaitForScene("ForestBoss");
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    RoomClient::Game().Disconnect();
    WaitFor("the loss", [] { return PartyLink::notReachable; });
    WaitFor("the character again", [] { return !Here::Waiting() && PlayerController::playerController(); });
    Loop::Run(120);
    EXPECT_EQ(Scenes::Active(), "ForestBoss");
    EXPECT_EQ(PartyID, "1");
    Tap("ForestHUDPanel/Pause");
    Tap("PausePanel/Leave");
    EXPECT_NE(Message().find("leave your party"), std::string::npos) << "he goes home alone";
}

TEST_F(InParty, NobodyJoinsItOnTheWayToTheSingleBoss) {
    Tap("showHUDToggle");
    Tap("Boss raid");
    Tap("BossRaidRoomListPanel/Queue");
    Tap("readyButton");
    // The queue does not let the team start.
    servers.game.injectedFaults = {{"BossRaidStartToMatch", sandbox::Fault::None, 200, "0", 9}};
    Tap("BossBattleReadyPanel/startButton");
    JoinPartyOfBramble();
    EXPECT_EQ(Message(), Localization::Localize("You can't proceed with the party status."));
    Tap("DynamicErrorPanel/Window/OkayButton");
    Tap("BossBattleReadyPanel/CloseButton");
    PartyManager::Instance().EmitLeaveParty([] {});
    WaitFor("no party", [] { return PartyID.empty(); });
    RaidTeam::Found("Ours", 0, 0);
    link.Emit("PARTY_INVITE", "{\"targetName\":\"" + FinalUsername + "\"}");
    Loop::Run(60);
    EXPECT_FALSE(Node::FindActive("PartyInvitePanel"));
    RaidTeam::Leave();
}

TEST_F(InParty, AMembersWayBackFromTheTemplesPanelClosesItForAll) {
    JoinPartyOfBramble();
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":0,"value":1})");
    Tap("CooperativeDungeonStartPanel/CloseButton");
    WaitFor("the others to hear it", [&] { return HeardThatTheTempleIsClosed(); });
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("CooperativeDungeonStartPanel"));
}

TEST_F(InParty, ATradeOfItsLeaderClosesTheTemplesPanelForAll) {
    for (auto& account : servers.store.All<sandbox::Account>()) {
        auto who = *sandbox::Players::Find(servers.store, account, account.place);
        who.level = 20;
        sandbox::Players::Save(servers.store, account, who);
    }
    link.On("PARTY_INVITE", [this](const JSONNode&) {
        link.Emit("PARTY_INVITE_OK", "{\"partyId\":-1,\"inviter\":\"" + FinalUsername + "\",\"dungeonType\":0}");
    });
    PartyManager::Instance().EmitInvite("Bramble");
    WaitFor("the party", [] { return PartyLink::memberCount() == 2; });
    UIScreenManager::Instance()->Show("CooperativeDungeonStartPanel");
    link.Emit("TRADE_INVITE", "{\"target\":\"" + FinalUsername + "\"}");
    Tap("yesButton");
    WaitToSee("MyPlayerTradePanel");
    WaitFor("the members to hear it", [&] { return HeardThatTheTempleIsClosed(); });
}

TEST_F(InParty, ItsLeaderSeesWhoAsksToJoinAndStillLooksAtTheTempleWithTheMembers) {
    PartyManager::Instance().EmitCreate("Moles", 0, PartyLink::cooperative, "", 3);
    WaitToSee("PartyInfoPanel");
    UIScreenManager::Instance()->AllBack();
    UIScreenManager::Instance()->Show("CooperativeDungeonStartPanel");
    link.Emit("PARTY_JOIN", R"({"partyId":1,"pass":""})");
    Tap("PartyJoinNoticePanel/ShowWho");
    Tap("PartyInfoPanel/OkButtonObj");
    WaitForEvent("PARTY_JOIN_OK");
    EXPECT_FALSE(Node::FindActive("PartyJoinNoticePanel"));
    Tap("PartyInfoPanel/CloseButton");
    Tap("CooperativeDungeonStartPanel/Start");
}

TEST_F(InParty, OfAWonMissionEachTakesACardThatLiesFaceDown) {
    JoinPartyOfBramble();
    int entries = templeEnterRemainCount.Get(2);
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitFor("the way out of the village", [] { return Scenes::Active() == "CooperativeForest" || OnMap(); });
    EXPECT_FALSE(OnMap()) << "missions begin in the village";
    EXPECT_EQ(templeEnterRemainCount.Get(2), entries - 1) << "paid with this player's entry, too";
    WaitForScene("CooperativeForest");
    WaitFor("the character in the mission's room", [] { return bool(PlayerController::playerController()); });
    link.Emit("PARTY_COOPERATIVEMISSION_COMPLATE");
    WaitToSee("cardLottery");
    auto results = UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel");
    ItemMallItemCard &first = *results->cards[0], &second = *results->cards[1];
    link.Emit("PARTY_COOPERATIVEMISSION_CHOICE", R"({"id":1})");
    WaitFor("Bramble's card", [&] { return first.CardOwner() == "Bramble"; });
    PartyManager::Instance().EmitCooperativeChoiceReward(first.itemId);  // a tap that came too late
    WaitToSee("DynamicErrorPanel");
    EXPECT_TRUE(second.back->IsActiveIgnoringParents());
    second.SelectCard(true, "");
    PartyManager::Instance().RenewalPartyData();  // as after a lost connection
    WaitFor("the true marks", [&] { return !second.IsSelected() && first.IsSelected(); });
    second.node->Get<Button>()->Press();
    WaitFor("the open cards", [&] { return !second.back->IsActiveIgnoringParents(); });
    EXPECT_EQ(second.CardOwner(), FinalUsername);
    EXPECT_FALSE(second.itemNameText->text.empty());
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("DynamicErrorPanel")) << "nothing is left to choose";
    WaitForScene("Lobby");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, WhoSeesTheCardsOnlyAfterTheChoiceSeesThemOpen) {
    JoinPartyOfBramble();
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("CooperativeForest");
    WaitForWave();
    link.Emit("PARTY_COOPERATIVEMISSION_COMPLATE");
    WaitFor("the results", [] { return bool(Node::FindActive("DropSystemPanel")); });
    sandbox::Parties::Of(servers.events).PartyOf("Bramble")->cardChoiceEndTime = .1;  // a time that is long over
    WaitForEvent("PARTY_COOPERATIVEMISSION_ENDCHOICE");
    EXPECT_FALSE(Node::FindActive("cardLottery"));
    auto results = UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel");
    WaitFor("the open cards", [&] { return !results->cards[0]->back->IsActiveIgnoringParents(); });
    results->cards[2]->node->Get<Button>()->Press();
    EXPECT_FALSE(results->cards[2]->IsSelected()) << "this tap comes too late";
}

TEST_F(InParty, WhoTakesHisCardInAGapOfTheLineKeepsIt) {
    servers.rooms.core.clock = Time::RealSecondsSinceStart;
    JoinPartyOfBramble();
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("CooperativeForest");
    WaitForWave();
    EnterRoom("Foxes_Temple_0");
    link.Emit("PARTY_COOPERATIVEMISSION_COMPLATE");
    WaitToSee("cardLottery");
    auto& party = *sandbox::Parties::Of(servers.events).PartyOf("Bramble");
    auto isHeard = Loop::On(Loop::Phase::Receive, [this] { link.Poll(); });
    Loop::Off(std::exchange(poll, isHeard));  // Bramble's connection to the room is silent
    auto wait = [](double seconds) {
        for (double end = Time::RealSecondsSinceStart() + seconds; Time::RealSecondsSinceStart() < end;) Loop::Step();
    };
    wait(2);
    party.cardChoiceEndTime = .1;  // a time that is long over
    wait(.5);
    room.Poll();
    wait(.5);
    link.Emit("PARTY_COOPERATIVEMISSION_CHOICE", R"({"id":3})");  // has taken so long
    WaitForEvent("PARTY_COOPERATIVEMISSION_ENDCHOICE");
    EXPECT_EQ(heard["PARTY_COOPERATIVEMISSION_ENDCHOICE"]["item"][2]["name"].AsText(), "Bramble");
}

TEST_F(InParty, WhoGoesHomeAsTheCardsComeGetsThere) {
    JoinPartyOfBramble();
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("CooperativeForest");
    WaitForWave();
    link.Emit("PARTY_COOPERATIVEMISSION_COMPLATE");
    WaitToSee("DropSystemPanel");
    PartyManager::Instance().PartyGoToLobby();
    WaitForVillage();
}

TEST_F(InParty, WhoGoesHomeBeforeItsCardsSendHimIsNotSentAgain) {
    JoinPartyOfBramble();
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("CooperativeForest");
    WaitForWave();
    link.Emit("PARTY_COOPERATIVEMISSION_COMPLATE");
    WaitToSee("cardLottery");
    auto results = UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel");
    link.Emit("PARTY_COOPERATIVEMISSION_CHOICE", R"({"id":1})");
    results->cards[2]->node->Get<Button>()->Press();
    WaitFor("the open card", [&] { return !results->cards[2]->back->IsActiveIgnoringParents(); });
    Loop::Run(5);
    PartyManager::Instance().PartyGoToLobby();
    WaitForVillage();
    double until = Time::RealSecondsSinceStart() + curCooperativeDungeonData.toLobbyTime.TotalSeconds() + 1;
    WaitFor("the time to look at them",
            [&] { return Time::RealSecondsSinceStart() > until || Scenes::Active() != "Lobby"; });
    EXPECT_EQ(Scenes::Active(), "Lobby");
}

TEST_F(InParty, WhoStillFightsLeadsOnceItsLeadersGameHasBegunAnew) {
    JoinPartyOfBramble();
    EnterRoom("Foxes_Temple_0");
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("CooperativeForest");
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    link.Close();
    link.Connect();
    // Bramble's new game is in the village, while his old character still stands in the temple.
    Enter(nextRoom, "1:Channel1");
    WaitFor("the lead", [] { return PartyLink::partyState == PartyState::MASTER; });
    EXPECT_EQ(PartyLink::memberCount(), 2);
    link.Emit("PARTY_GO_WORLDMAP", R"({"stage":-1})");
    link.Emit("PARTY_CHAT", R"({"msg":"Well."})");  // when Bramble hears this, the server has sent the call, too
    WaitForEvent("PARTY_CHAT");
    Loop::Run(30);
    EXPECT_EQ(Scenes::Active(), "CooperativeForest");
}

TEST_F(InParty, AMissionIsWonWithoutTheLeaderAndHeardOnceTheLineIsBack) {
    HaveOrdersRepeated();
    JoinPartyOfBramble();  // Bramble, the leader, never enters the temple
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("CooperativeForest");
    WaitForWave();
    CurHp = MaxHp = 1e7;
    EventClient::Game().Close();
    KillMonstersUntilWon();
    Loop::Run(120);
    EventClient::Game().Connect();
    WaitToSee("cardLottery");
}

TEST_F(InParty, AMissionEndsThoughItsLeaderHasFallenSilent) {
    JoinPartyOfBramble();
    TimeSpan& lasts = GameDictionary::cooperativeDungeonDatas[1].limitedTime;
    auto screens = UIScreenManager::Instance().Get();
    for (bool isWon : {false, true}) {
        SCOPED_TRACE(isWon);
        ScopedValue time(lasts, isWon ? lasts : TimeSpan::FromSeconds(1));
        link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
        WaitForScene("CooperativeForest");
        WaitForWave();
        EnterRoom("Foxes_Temple_0");  // Bramble's game is there, but sends nothing
        CurHp = MaxHp = 1e7;
        if (isWon) KillMonstersUntilWon();
        Loop::Run(300);
        screens = UIScreenManager::Instance().Get();
        EXPECT_FALSE(screens->IsVisible("DropSystemPanel") || screens->IsVisible("DynamicErrorPanel"));
        room.Disconnect();
        if (isWon) return WaitToSee("cardLottery");
        WaitForScene("Lobby");
        WaitForVillage();
    }
}

TEST_F(InParty, WhoseLineIsAwayWhileTheCardsAreTurnedGetsHomeAllTheSame) {
    JoinPartyOfBramble();
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("CooperativeForest");
    WaitForWave();
    link.Emit("PARTY_COOPERATIVEMISSION_COMPLATE");
    WaitToSee("cardLottery");
    EventClient::Game().Close();
    auto& party = *sandbox::Parties::Of(servers.events).PartyOf("Bramble");
    party.cardChoiceEndTime = .1;  // a time that is long over
    WaitFor("the end of the choice", [&] { return party.cards.empty(); });
    EventClient::Game().Connect();
    double back = Time::RealSecondsSinceStart();
    WaitForScene("Lobby");
    EXPECT_LT(Time::RealSecondsSinceStart() - back, 60) << "not only once the mission's time is up";
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, WhoIsExpelledFromAMissionGoesHome) {
    JoinPartyOfBramble();
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":1,"idx":2,"value":"Foxes_Temple_0/2"})");
    WaitForScene("LoadingScreen");  // the game still loads, as on a slow phone
    link.Emit("PARTY_KICK_MEMBER", "{\"target\":\"" + FinalUsername + "\"}");
    WaitForScene("CooperativeForest");
    EXPECT_EQ(Message(), Localization::Localize("You were expelled from the party."));
    Tap("OkayButton");
    WaitForScene("Lobby");
}

TEST_F(InParty, WhoStandsInTheVillageIsNotSentHomeFromTheOthersMission) {
    JoinPartyOfBramble();
    link.Emit("PARTY_COOPERATIVEMISSION", R"({"action":2,"value":0})");
    link.Emit("PARTY_CHAT", R"({"msg":"Well."})");  // when this arrives, the order has arrived, too
    WaitFor("his words", [] { return !ChatUI::Instance().Lines(ChatUI::Party).empty(); });
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("DynamicErrorPanel"));
}

TEST_F(InParty, TheDaysDungeonTakesTheOthersAlongAndTheirEntries) {
    constexpr int ticket = 731;
    GiveBoth(ticket);
    auto win = [&] {
        WaitForEvent("PARTY_DAYDUNGEON_START");
        EXPECT_EQ(heard["PARTY_DAYDUNGEON_START"]["roomName"].AsText(), "Hares_DailyDungeon_0");
        WaitForScene("Forest");
        WaitForWave();
        EXPECT_EQ(forestType, ForestType::DAILYDUNGEON);
        CurHp = MaxHp = 1e7;
        Loop::Run(240);
        KillMonstersUntilWon();
        WaitToSee("DailyDungeonClearPanel");
    };
    FoundPartyWithBramble();
    Tap("Dungeons");
    Tap("DungeonSelectPanel/event_daily");
    Tap("DailyDungeonStartPanel/Start");
    WaitForEvent("PARTY_DAYDUNGEON_START");
    EnterRoom("Hares_DailyDungeon_0");
    win();
    heard.clear();
    // In a gap of this line, Bramble's game becomes the room's master, and this game doesn't know it yet.
    RoomClient::Game().HoldMessages(true);
    RoomClient::Game().SetMaster(room.Local().actor);
    // paid with tickets, in the same room
    Tap("replayButton");
    Tap("YesButton");
    WaitFor("the next fight", [] { return !Node::FindActive("DailyDungeonClearPanel"); });
    win();
    EXPECT_TRUE(heard["PARTY_DAYDUNGEON_START"]["restart"].AsBool());
    EXPECT_EQ(Of(Bramble()).OwnedCount(ticket), 0);
    Tap("confirmButton");
    WaitForEvent("PARTY_WROLDMAP_CONTROL");
    WaitForScene("Lobby");
    EXPECT_EQ(PartyLink::partyState, PartyState::MASTER);
}

TEST_F(InParty, WhoIsTakenAlongIntoTheDaysDungeonReadsWhatItHasCostHim) {
    sandbox::Protocol::isStrict = false;  // only the local servers tell the members what was taken
    GiveBoth(731);
    JoinPartyOfBramble();
    EnterRoom("Foxes_DailyDungeon_0");
    std::string uuid = sandbox::SignIn(servers.store, "Bramble");
    for (const char* words : {"Your free entry was used.", "One of your tickets was used."}) {
        servers.game.Answer(
            {"POST", "DayDungen/DayDungen_UseTicket", {{"uuid", uuid}, {"party", "Bramble," + FinalUsername}}});
        link.Emit("PARTY_DAYDUNGEON_START", R"({"stage":1,"difficulty":0,"roomName":"Foxes_DailyDungeon_0"})");
        WaitForScene("LoadingScreen");
        WaitForScene("Forest");
        WaitToSee("topNotificationPanel/message");
        EXPECT_EQ(Strip(), words);
    }
    Tap("ForestHUDPanel/Pause");
    Tap("PausePanel/Leave");
    EXPECT_NE(Message().find("leave your party"), std::string::npos) << "the others fight on";
    Tap("NoButton");
    Tap("PausePanel/Resume");
    GeneratorParent::forestGenerator->End(true);  // after a fight as short as that of strong players
    WaitToSee("DailyDungeonClearPanel");
    EXPECT_FALSE(Node::FindActive("topNotificationPanel/message")) << "it would lie over the results";
    EXPECT_EQ(Node::FindActive("DailyDungeonClearPanel/Paid")->Get<Text>()->text,
              "One of your tickets was used. The leader chooses the stage.");
}

TEST_F(InParty, WhoseLineIsAwayAsAllAreCalledInFollowsOnceItIsBack) {
    HaveOrdersRepeated();
    Tap("Dungeons");
    Tap("DungeonSelectPanel/chaosgate");
    WaitToSee("ChaosGateStartPanel");
    JoinPartyOfBramble();
    EnterRoom("Foxes_DailyDungeon_0");
    EventClient::Game().Close();
    link.Emit("PARTY_DAYDUNGEON_START", R"({"stage":1,"difficulty":0,"roomName":"Foxes_DailyDungeon_0"})");
    WaitFor("the call", [&] { return sandbox::Parties::Of(servers.events).PartyOf("Bramble")->day == 1; });
    EventClient::Game().Connect();
    WaitForScene("Forest");
    EXPECT_EQ(forestType, ForestType::DAILYDUNGEON);
    EXPECT_NE(StageAvailable, 3000) << "it is no castle gate";
    EventClient::Game().Close();
    EventClient::Game().Connect();
    Loop::Run(240);
    EXPECT_EQ(Scenes::Active(), "Forest") << "he is there already";
    WaitFor("his place on the servers, or he would be invited", [&] {
        auto* own = servers.events.FindGuest(FinalUsername);
        return own && own->notes["scene"] == "Forest";
    });
    EventClient::Game().Close();
    link.Emit("PARTY_DAYDUNGEON_START",
              R"({"stage":2,"difficulty":0,"roomName":"Foxes_DailyDungeon_0","restart":true})");
    WaitFor("the next call", [&] { return sandbox::Parties::Of(servers.events).PartyOf("Bramble")->day == 2; });
    EventClient::Game().Connect();
    WaitForScene("LoadingScreen");
    WaitForScene("Forest");
}

TEST_F(InParty, WhoseGameEndsInAFightIsBackThereOnceItHasBegunAnew) {
    HaveOrdersRepeated();
    JoinPartyOfBramble();
    EnterRoom("Foxes_stage_0");
    servers.store.Put(std::to_string(Character().number), sandbox::PaidStage{0});
    link.Emit("PARTY_STAGE_START", R"({"stage":0,"roomName":"Foxes_stage_0"})");
    WaitForScene("Forest");
    WaitFor("the character", [] { return bool(PlayerController::playerController()); });
    EventClient::Game().Close();
    WaitFor("the servers to notice it", [&] { return !servers.events.FindGuest(FinalUsername); });
    RestartGame();
    SignInAsGuest();
    // A new process knows no player's name yet, and nobody there hears what the server sends of parties.
    RoomClient::Game().SetLocalName("");
    PartyManager::Instance().node->DestroyNow();
    ChatUI::Instance().node->DestroyNow();
    double before = Time::RealSecondsSinceStart();
    Tap("StartButton");
    WaitForScene("Forest");
    EXPECT_LT(Time::RealSecondsSinceStart() - before, 30) << "only a connection that is lost later calls him again";
    WaitFor("the others' room", [] { return !Here::Waiting(); });
}

TEST_F(InParty, WhoComesToLeadItOnTheWayIntoAFightDoesNotPayAgain) {
    JoinPartyOfBramble();
    EnterRoom("Foxes_stage_0");
    const int stamina = Character().stamina;
    link.Emit("PARTY_STAGE_START", R"({"stage":0,"roomName":"Foxes_stage_0"})");
    link.Emit("PARTY_MANDATE", "{\"target\":\"" + FinalUsername + "\"}");
    WaitFor("the lead", [] { return PartyLink::partyState == PartyState::MASTER; });
    WaitForScene("Forest");
    WaitFor("the others' room", [] { return !Here::Waiting(); });
    EXPECT_EQ(Here::room, "Foxes_stage_0");
    EXPECT_EQ(Character().stamina, stamina);
}

TEST_F(InParty, WhatWasPaidForAFightThatOneMissedIsSeenOnceTheLineIsBack) {
    JoinPartyOfBramble();
    EventClient::Game().Close();
    auto who = Character();
    who.stamina -= 2;
    servers.store.Put(sandbox::Players::AccountIdOf(servers.store, who) + "/" + std::to_string(who.place), who);
    EventClient::Game().Connect();
    WaitFor("the true number", [&] { return PlayerStamina == who.stamina; });
}

TEST_F(InParty, AllAreCalledInOnceTheirLeadersLineIsBack) {
    FoundPartyWithBramble();
    Tap("Dungeons");
    Tap("DungeonSelectPanel/event_daily");
    WaitToSee("DailyDungeonStartPanel/Start");
    EventClient::Game().Close();
    Tap("DailyDungeonStartPanel/Start");
    WaitForScene("Forest");
    EventClient::Game().Connect();
    WaitForEvent("PARTY_DAYDUNGEON_START");
}

TEST_F(InParty, AllGoHomeOnceTheirLeadersLineIsBack) {
    FoundPartyWithBramble();
    EventClient::Game().Close();
    PartyManager::Instance().EmitPartyWroldMapControl(9, 0);
    EventClient::Game().Connect();
    WaitForEvent("PARTY_WROLDMAP_CONTROL");
    EXPECT_EQ(heard["PARTY_WROLDMAP_CONTROL"]["action"].AsInt(), 9);
}

TEST_F(InParty, WhoseLineIsAwayAsAllGoHomeFollowsOnceItIsBack) {
    HaveOrdersRepeated();
    JoinPartyOfBramble();
    auto away = [&](const char* event, const char* order, const char* scene) {
        EventClient::Game().Close();
        link.Emit(event, order);
        link.Emit("PARTY_CHAT", R"({"msg":"Well."})");  // when Bramble hears this, the server has handled the order
        heard.clear();
        WaitForEvent("PARTY_CHAT");
        EventClient::Game().Connect();
        WaitForScene(scene);
    };
    away("PARTY_GO_WORLDMAP", R"({"stage":-1})", "WorldMap");
    away("PARTY_WROLDMAP_CONTROL", R"({"action":5,"value":0})", "Lobby");
    EXPECT_EQ(PartyID, "1");
}

TEST_F(InParty, NobodyPaysForARoomThatCannotBeHad) {
    constexpr int templeTicket = 732;
    FoundPartyWithBramble();
    const std::pair<const char*, Task (*)()> ways[] = {
        {"DayDungen/DayDungen_UseTicket", [] { return DailyDungeon::Enter(); }},
        {"UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina_Party", DailyDungeon::CheckStaminaParty},
        {"UpdatePlayerData_SP/Player_Stamina/cooperative_useitem",
         [] { return CooperativeDungeon::Enter(*CooperativeDungeon::FindMission(1)); }}};
    auto backInTheVillage = [] {
        auto* joined = RoomClient::Game().GetRoom();
        return joined && joined->name.find("Channel") != joined->name.npos && Node::FindTagged("Player") &&
               !Node::FindActive("LoadingWindowPanel");
    };
    DailyFreeCount = 1;
    RoomClient::Game().SetServer("127.0.0.1:9");
    RoomClient::Game().Disconnect();
    for (auto& [script, enter] : ways) {
        CoroutineHandler::Instance()->RunCoroutine(enter());
        EXPECT_EQ(Message(), "Connection lost. Try again.");
        EXPECT_EQ(servers.game.asked[script], 0) << script;
        Tap("OkayButton");
    }
    RoomClient::Game().SetServer(GameSettings::Get("server.rooms"));
    WaitFor("the village", backInTheVillage);

    // The party also returns to the village if a member cannot pay.
    EXPECT_EQ(Of(Bramble()).OwnedCount(templeTicket), 0);
    CoroutineHandler::Instance()->RunCoroutine(ways[2].second());
    EXPECT_EQ(Message(), "Not enough tickets: Marigold, Bramble.");
    Tap("OkayButton");
    WaitFor("the village", backInTheVillage);
    EXPECT_EQ(Here::room, "");

    sandbox::Parties::Of(servers.events).Remove("Bramble");  // he leaves while the room is made
    servers.game.asked.clear();
    CoroutineHandler::Instance()->RunCoroutine(ways[2].second());
    EXPECT_EQ(Message(), "You need 2 players.");
    EXPECT_EQ(servers.game.asked[ways[2].first], 0);
    Tap("OkayButton");
    WaitFor("the village", backInTheVillage);
}

TEST_F(InParty, WhoClosesThePanelOnTheWayIntoADungeonDoesNotStayBetweenTheRooms) {
    FoundPartyWithBramble();
    WaitFor("him", [] { return !partyMembers.empty(); });
    auto* screens = UIScreenManager::Instance().Get();
    for (auto [panel, start] : {std::pair("CooperativeDungeonStartPanel", "OnStartButtonClick"),
                                {"DailyDungeonStartPanel", "OnClickStartButton"}}) {
        SCOPED_TRACE(panel);
        PanelEntrances::Press(panel);
        WaitFor("the panel", [&] { return screens->IsVisible(panel) && !UIScreenManager::working; });
        screens->CallScreen(panel, start);
        Loop::Run(2);
        screens->AllBack();  // as a tap on the notice that somebody wants to join does
        if (std::string_view(start) == "OnClickStartButton") return WaitForScene("Forest");
        EXPECT_EQ(Message(), "Not enough tickets: Marigold, Bramble.");
        Tap("OkayButton");
        WaitFor("the village", [] {
            auto* joined = RoomClient::Game().GetRoom();
            return joined && joined->name.find("Channel") != joined->name.npos && Node::FindTagged("Player");
        });
    }
}

TEST_F(InParty, TheDaysDungeonCanBePaidForWithEverybodysStamina) {
    FoundPartyWithBramble();
    int stamina = Bramble().stamina;
    CoroutineHandler::Instance()->RunCoroutine(DailyDungeon::CheckStaminaParty());
    WaitForEvent("PARTY_STAGE_START");
    EXPECT_EQ(heard["PARTY_STAGE_START"]["roomName"].AsText(), "Hares_DailyDungeon_0");
    EXPECT_LT(Bramble().stamina, stamina);
    EnterRoom("Hares_DailyDungeon_0");
    WaitForScene("Forest");
    WaitForWave();
    EXPECT_EQ(forestType, ForestType::DAILYDUNGEON);
}

TEST_F(InParty, TheTempleIsPaidForByAllAndGivesWhatItsCardsShow) {
    constexpr int ticket = 732;
    GiveBoth(ticket);
    // A party for the temple can be in the ordinary village if its leader has signed in again.
    FoundPartyWithBramble(PartyLink::cooperative);
    Tap("Dungeons");
    Tap("DungeonSelectPanel/party_dungeon");
    Tap("YesButton");
    WaitForHall();
    EXPECT_TRUE(Node::FindActive("CooperativeLobbyObjects/Grass")) << "nobody stands on air";
    EXPECT_EQ(PartyLink::memberCount(), 2);
    Tap("CooperativeButtons/Dungeon");
    Tap("CooperativeDungeonStartPanel/Start");
    WaitFor("the order to go", [&] {
        auto order = heard.find("PARTY_COOPERATIVEMISSION");
        return order != heard.end() && order->second["action"].AsInt() == 1;
    });
    EXPECT_EQ(heard["PARTY_COOPERATIVEMISSION"]["value"].AsText(), "Hares_Temple_0/1");
    EXPECT_EQ(Of(Bramble()).OwnedCount(ticket), 0);
    EnterRoom("Hares_Temple_0");
    servers.game.Answer({"POST",
                         "MonsterSpawn/SpawnMonsterPerStage/cooperativeMissionSpawn",
                         {{"uuid", sandbox::SignIn(servers.store, "Bramble")}, {"idx", "1"}, {"partyCount", "2"}}});
    WaitForScene("CooperativeForest");
    WaitForWave();
    CurHp = MaxHp = 1e7;
    Tap("ChatHUDPanel/line/Macros");
    WaitToSee("MacroSettingPanel");
    EXPECT_THROW(Input::Tap("Attack"), Failure) << "the prepared lines lie over a party's buttons";
    Tap("MacroSettingPanel/Close");
    monsterNeedTokill++;  // as if a monster had died while no game was the room's master
    KillMonstersUntilWon();
    WaitToSee("cardLottery");
    auto results = UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel");
    auto before = Of(Character()).materials.size();
    CurHp = 0;  // this player has fallen, and Bramble has struck the last blow
    link.Emit("PARTY_COOPERATIVEMISSION_CHOICE", R"({"id":1})");
    WaitFor("the friend's card", [&] { return results->cards[0]->IsSelected(); });
    results->cards[0]->SelectCard(false, "");  // this player's choice comes a moment later than Bramble's
    results->cards[0]->node->Get<Button>()->Press();
    EXPECT_EQ(Message(), "This card is taken. Choose another one.");
    Tap("OkayButton");
    Loop::Run(60);
    EXPECT_EQ(Scenes::Active(), "CooperativeForest") << "nobody is sent home without a card";
    results->cards[2]->node->Get<Button>()->Press();
    WaitFor("the open card", [&] { return !results->cards[2]->back->IsActiveIgnoringParents(); });
    WaitForScene("Lobby");
    EXPECT_EQ(Of(Character()).materials.size(), before + 1);
    EXPECT_FALSE(Of(Bramble()).materials.empty());
}
