// The large numbers in the raids' ranking, and the event server's messages.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/data/Json.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "game/Start.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/raid/RaidControls.h"

using Raid = ControllerScreen_BossRaid;
using Tower = ControllerScreen_BattleTower;

namespace {

struct RaidStage : ForestGenerator {  // holds only the raid's rules
    void OnCreated() override { forestGenerator = this; }
    void OnFirstFrame() override {}
    void OnFrame() override { m_pCore->Run(); }
    void OnDestroyed() override { forestGenerator = {}; }
};
FIELDS(RaidStage, ForestGenerator)

}  // namespace

TEST(RaidControls, ShortensLargeNumbers) {
    const std::tuple<double, const char*, const char*> cases[] = {{999999, "999999", "999999"},
                                                                  {1e6, "1000K", "1000K"},
                                                                  {1234567, "1234K", "1234K"},
                                                                  {1e15, "1000T", "1000<color=YELLOW>T</color>"},
                                                                  {2.5e18, "2500AA", "2500<color=YELLOW>A</color>"},
                                                                  {1e30, "1000AE", "1000000<color=YELLOW>D</color>"},
                                                                  {1e95, "100000000BC", nullptr}};
    for (auto& [value, raid, tower] : cases) {
        EXPECT_EQ(Raid::DetailWindowDamageViewType(value), raid);
        if (tower) EXPECT_EQ(Tower::DetailWindowDamageViewType(value), tower);
    }
    EXPECT_EQ(Raid::DetailWindowDamageViewType(2.5e18, true), "2500<color=#FAAA4BFF>AA</color>");
}

TEST(RaidControls, HearsHowTheRaidEndsAndWhoWearsWhat) {
    using namespace GameInformation;
    bossIsDie = bossRaidIsLose = false;
    Raid::BossRaidEnd(JSONNode::Parse(R"({"retCode": 7})"));
    EXPECT_FALSE(bossIsDie || bossRaidIsLose);
    auto& bags = InventoryDataHandler::Instance();
    bags.firstLoadMaterial = true;
    Raid::BossRaidEnd(JSONNode::Parse(R"({"retCode": -1})"));
    EXPECT_TRUE(!bossIsDie && bossRaidIsLose);
    EXPECT_FALSE(bags.firstLoadMaterial) << "a box lies there, whoever looks at the ranking";
    std::string whole = "a,b,c,d,e,f,g,h,i,j,k,l,m,n,o";
    Raid::PlayerSetEquipmentSocket(JSONNode::Parse(R"({"List": [{"equipment": ")" + whole +
                                                   R"(", "gender": 1, "viewID": 1001}, {"equipment": "a,b"}]})"));
    ASSERT_EQ(bossRaidOtherPlayerEquipmentData.Count(), 1);
    EXPECT_EQ(bossRaidOtherPlayerEquipmentData[0].viewID, 1001);
    Raid::PlayerSetEquipmentSocket(JSONNode::Parse(R"({"Other": 1})"));
    EXPECT_EQ(bossRaidOtherPlayerEquipmentData.Count(), 1) << "a message without a list says nothing";
    bossRaidOtherPlayerEquipmentData.clear();
    bossRaidIsLose = false;
}

TEST(RaidControls, WhoseRoomIsGoneStillGetsHome) {
    using namespace GameInformation;
    GameStart::Prepare();
    RoomClient::Game().Disconnect();  // another test may have left it connected
    forestType = ForestType::BOSSRAID;
    joinBossRoom = "BossRaid1";
    DamageGraphData.Add({.name = "Marigold"});
    LeaveStage::Now();
    EXPECT_TRUE(joinBossRoom.empty() && DamageGraphData.empty()) << "or the next raid would begin with them";
    Loop::Step();
    EXPECT_EQ(Scenes::Active(), "LoadingScreen");
    bossIsDie = false;
    Raid::BossRaidEnd(JSONNode::Parse(R"({"retCode": 1, "photonName": "BossRaid1"})"));
    EXPECT_TRUE(std::exchange(bossIsDie, false)) << "or the village would ask him to finish the boss off";
    Loop::Reset();
    Templates::Clear();
    forestType = ForestType::NONE;
}

TEST(RaidControls, WhoseGameIsLoadingWhileTheBossFallsSeesTheRanking) {
    using namespace GameInformation;
    GameStart::Prepare();
    forestType = ForestType::BOSSRAID;
    auto stage = Node::Create("Stage")->Add<RaidStage>();
    stage->m_pCore = Mode::Now().core(*stage);
    bossIsDie = true;
    Loop::Run(200);
    EXPECT_FALSE(stage->isIncreaseExp) << "he does not see the field yet";
    stage->entranceComplete = true;
    EXPECT_TRUE(Loop::RunUntil([&] { return stage->isIncreaseExp; }, 3));
    bossIsDie = false;
    Loop::Reset();
    Templates::Clear();
    forestType = ForestType::NONE;
}
