// Reading the character's data, and going through the loading scene.
#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Offers.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Towers.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Accessories.h"
#include "game/core/tables/Dungeons.h"
#include "game/economy/mall/BossMallData.h"
#include "game/events/EventItemInventoryDataHandler.h"
#include "game/events/EventServerFunction.h"
#include "game/events/wheel/RouletteEventManager.h"
#include "game/flow/Ways.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/flow/older/LoadScene.h"
#include "game/flow/older/timerLoadingScreen_Tutorial.h"
#include "game/items/growth/TierCollectionData.h"
#include "game/net/CharacterData.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/social/Guilds.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace GameInformation;
using Loading = Playing;

static void Read(const std::string& section, const std::string& json) {
    CharacterData::Read(section, JSONNode::Parse("{\"" + section + "\":" + json + "}"));
}

TEST_F(Loading, MonthsOfPlayComeBackWithTheCharacter) {
    Play();
    EXPECT_EQ(GuildNames, "");
    EXPECT_TRUE(AmINewbie);
    EXPECT_EQ(DespairTowerCurStage, 1);

    auto& store = servers.store;
    sandbox::Guilds::Found(store, "Lantern Keepers", Character());
    sandbox::Buffs::Give(store, Character(), 350, 90);
    auto counters = sandbox::Counters::Of(store, Character());
    counters["tower"] = 7;
    counters["today/dungeon/3"] = 2;
    counters["puzzle/2/8"] = 5;
    counters["draw/3"] = 30;
    counters["charged"] = 120;
    counters["gift/pointList/1"] = 1;
    counters.Save(store, Character());
    auto belongings = sandbox::Belongings::Of(store, Character());
    sandbox::Belongings::Add(store, belongings.materials, 831, 33);
    belongings.collected = {171};
    belongings.Save(store, Character());
    StateResets::RunCharacterResets(false);  // as each entry into play does
    StageAvailable = 40;                     // where the last character was
    Wait(CharacterData::Load([](float) {}));

    EXPECT_EQ(GuildNames, "Lantern Keepers");
    EXPECT_EQ(GuildGrade, GUILD_GRADE::MASTER);
    EXPECT_EQ(DespairTowerCurStage, 8);
    EXPECT_EQ(StageAvailable, ChangeStageAvail);
    EXPECT_EQ(templeEnterRemainCount[3], 0);
    EXPECT_EQ(templeEnterRemainCount[1], 2);
    EXPECT_EQ(maxEnterCount[1], 2);
    EXPECT_EQ(GameDictionary::puzzleNeedMaterials[2].materialCounts[7], 5);
    EXPECT_EQ(ItemLotteryDatas[3].level, 2);
    EXPECT_EQ(ItemLotteryDatas[3].curr_Grade, 10);
    EXPECT_EQ(ItemLotteryDatas[3].lotteryData[1].price, 450);
    EXPECT_EQ(rewardData.point, 120);
    EXPECT_EQ(rewardData.rewardListCheck[0].RewardCheck, 1);
    EXPECT_EQ(rewardData.firstItem.Count(), 5);
    EXPECT_EQ(playerGarnet, 33);
    EXPECT_EQ(BossMallData::MaterialItems[0].slotCurrencyLabel, "1 Garnet, 10 left");
    auto& book = TierCollectionDataManager::Instance();
    EXPECT_TRUE(book.categories[1].groups[0].collectionItems[0].isInserted);
    EXPECT_FALSE(book.IsCompleteInserted(TierCollectionDataManager::CategoryType::Tier1));

    auto& buffs = BuffManager::Instance();
    EXPECT_TRUE(buffs.HasBuff(350));
    // By now newcomers may have a gold buff of their own, too.
    EXPECT_GE(buffs.GetValueOfBuffType(BuffType::GOLDUP), 50);
    EXPECT_EQ(buffs.GetBuffDescription(350), "Gold +50%");
    Hands::WaitFor("the end of the buff", [&] { return !buffs.HasBuff(350); });
    EXPECT_GE(servers.game.asked["Buff/UpdateBuffRemainTime"], 3);
}

TEST_F(Loading, AnEventPaysOnceForEachDayAndSellsForItsCoins) {
    Play();
    auto& bag = EventItemInventoryDataHandler::Instance();
    auto act = [&](int event, int type, int what) {
        int code = 0;
        Wait(EventServerFunction::Execute(event, type, what, [&](const JSONNode& answer) {
            code = answer["retCode"].AsInt();
            if (code == 1) bag.SetExchangeItemCount(answer["ItemCount"].AsInt());
        }));
        return code;
    };
    EXPECT_EQ(EventManager::Instance().NeedEventButtonCount, 3);
    auto days = EventManager::Instance().GetEventData<AttendenceEventDataHandler>(93);
    ASSERT_TRUE(days);
    EXPECT_EQ(days->canReward[0], 1);
    EXPECT_EQ(days->canReward[1], 0);
    EXPECT_EQ(act(93, 1, 1), 1);
    EXPECT_TRUE(days->TodayAttendence);
    EXPECT_EQ(bag.FindExchangeItemCount(), 5);
    EXPECT_EQ(act(93, 1, 1), -1001);
    EXPECT_EQ(Message(), "You've already had this gift.");
    Hands::Tap("OkayButton");

    // The server makes the exchange, but its first answer is lost.
    servers.game.injectedFaults = {{"EventExecute", sandbox::Fault::CutShort}};
    EXPECT_EQ(act(94, 2, 1), 1);
    EXPECT_EQ(bag.FindExchangeItemCount(), 2);
    EXPECT_LT(act(94, 2, 1), 1);
    bag.Clear();
    Wait(bag.GetEventItemInventory());
    EXPECT_EQ(bag.FindExchangeItemCount(), 2);
    EXPECT_EQ(sandbox::Belongings::Of(servers.store, Character()).potions[0].count, 15);
}

TEST_F(Loading, ACharacterOnItsFirstStepsComesEverywhereByItsOwnBar) {
    Play();
    ScopedValue guided(g_bTutorialStart, false);  // stays false until the guided village begins
    for (const char* scene : {"Lobby", "WorldMap", "Lobby"}) {
        Ways::To(scene);
        Hands::WaitForScene("LoadingScreen");
        Ref<timerLoadingScreen> screen = timerLoadingScreen::instance;
        screen->StopAllTasks();
        screen->m_pLoadingFirst->Destroy();
        screen->node->Add<timerLoadingScreen_Tutorial>()->Init(*screen);
        Hands::WaitFor("the place", [] { return Scenes::Active() != "LoadingScreen"; });
        EXPECT_EQ(Scenes::Active(), scene);
        g_bTutorialStart = true;
    }
    EXPECT_EQ(timerLoadingScreen_Tutorial::GetToSceneIndex(), timerLoadingScreen_Tutorial::LOBBY);
}

TEST_F(Loading, AStepOnTheWayGoesOnToTheNamedScene) {
    Play();
    SceneName = "WorldMap";
    Node::Create("Step")->Add<LoadScene>();
    Hands::WaitForScene("WorldMap");
}

TEST(Sections, RewardsComeWithACodeOfZeroOnly) {
    rewardData = {};
    Read("getPoint", R"({"retCode":0,"point":7,"pointList":[{"point":10,"check":1,"items":[{"itemID":1},{"itemID":2}]},
        {"point":20}],"firstList":[{"Equipment_Type_ID":1,"stat1":3,"stat2":4},{"Equipment_Type_ID":3,"stat1":5},
        {"Equipment_Type_ID":7}]})");
    auto& rewards = rewardData;
    EXPECT_EQ(rewards.itemData[0].itemID, (List<int>{1, 2}));
    EXPECT_EQ(rewards.itemData[1].itemID.Count(), 0);
    EXPECT_EQ(rewards.rewardListCheck[1].need_Point, 20);
    ASSERT_EQ(rewards.firstItem.Count(), 2);
    EXPECT_EQ(std::static_pointer_cast<ArmorItem>(rewards.firstItem[1])->itemType, ArmorItem::ItemType::PANTS);
    Read("getPoint", R"({"retCode":1,"point":99})");
    EXPECT_EQ(rewards.retCode, 1);
    EXPECT_EQ(rewards.point, 7);
}

TEST(Sections, ThatAreNullHaveNotCome) {
    for (const char* section : {"Character_Basic_Stat", "EquippedCharacter_Style", "Stage_Clear_Stars", "Make_Skills",
                                "getCharacterUpgrade", "getPoint", "DespairTowerCurStage"})
        EXPECT_NO_THROW(Read(section, "null")) << section;
    Read("Make_Skills", R"({"Mine":null})");
    GuildNames = "Foxes";
    Read("guildInfo", "null");
    EXPECT_EQ(GuildNames, "");
}

TEST(Sections, ReinforcementGuildAndTower) {
    Read("getCharacterUpgrade", R"({"curCount":3,"maxCount":9,"info":[
        {"id":1,"grade":1,"level":-1,"isOpen":1,"now":1.5,"next":9,"need_gold":"much"},
        {"id":2,"grade":2,"level":4,"isOpen":1,"next":2,"need_gold":"12000000000","need_dia":5}]})");
    EXPECT_EQ(ReinforceDataList[0].nextValue, 0);
    EXPECT_EQ(ReinforceDataList[1].statUpPrice, 12000000000);
    EXPECT_TRUE(UnlockReinforce2);
    EXPECT_THROW(Read("getCharacterUpgrade", R"({"info":[{"level":1}]})"), Failure);

    Read("guildInfo", R"({"info":{"id":4,"name":"Owls","role":3,"attendancePossible":2}})");
    EXPECT_EQ(GuildNames + std::to_string(GuildID), "Owls4");
    Read("guildInfo", "null");
    EXPECT_EQ(GuildNames + std::to_string(GuildID), "0");
    EXPECT_THROW(Read("guildInfo", R"({"info":3})"), Failure);

    Read("DespairTowerCurStage", R"([{"stage":20,"maxStage":20,"popupItemName":null}])");
    EXPECT_TRUE(DespairTowerMaxStage && DespairTowerCurStage == 20);
    EXPECT_EQ(DespairTowerPopUpName, "") << "no tickets are on offer";
    EXPECT_THROW(Read("puzzleUserState", R"([{"id":999}])"), Failure);
    EXPECT_THROW(Read("cooperativeMissionUserInfo", R"([{"idx":3},{"idx":5},{"idx":3}])"), Failure);
}

TEST(Sections, EventsFindTheirOwnDataByOrder) {
    auto& events = EventManager::Instance();
    CharacterPlayer = 0;
    CharacterData::Read("EventInfoList", JSONNode::Parse(R"({
        "EventInfoList":[{"Id":5,"Type":2,"List":[{"PairID":1,"ChNum":1},{"PairID":1,"ChNum":-1,"PairType":1}]},
                         {"Id":6,"Type":3,"List":[{"PairID":4},{"PairID":4},{"PairID":2}]},
                         {"Id":77,"Type":8},{"Id":8,"Type":21},{"Id":9,"Type":55}],
        "EventInfoUser":[{"Id":5,"UserInfo":[{"PairID":1,"buyCount":2,"LimitBuy":3},{"PairID":8}]}],
        "EventBannerInfo":[{"eventId":77,"buttonId":[{"url":"a","width":40}]}],
        "eventItemInventory":{"retCode":1,"items":[]}})"));
    EXPECT_EQ(events.NeedEventButtonCount, 2);
    EXPECT_EQ(events.eventIDList, (List<int>{5, 6, 77, 8}));
    auto exchange = events.GetEventData<ItemExchangeEventDataHandler>(5);
    EXPECT_EQ(exchange->dataPairDic[1].buyCount, 2);
    EXPECT_TRUE(exchange->GetItemExchangeDatas(1, ItemExchangeType::INPUT).empty());
    EXPECT_EQ(exchange->GetItemExchangeDatas(1, ItemExchangeType::OUTPUT).Count(), 1);
    EXPECT_FALSE(events.GetEventData<AttendenceEventDataHandler>(5));
    EXPECT_EQ(RouletteEventManager::pairIDs, (List<int>{4, 2}));
    EXPECT_EQ(events.eventButtonList[77][0].width, 40);
    Read("EventInfoList", "[]");
    EXPECT_TRUE(events.eventIDList.empty());
}

TEST(Buffs, RenewedOrSummedByTheirKind) {
    BuffManager buffs;
    buffs.SetData(JSONNode::Parse(R"({
        "BuffInfo":[{"id":1,"buffDataId":7,"duration":10,"durationType":1,"renewalType":2,"isBuff":2},
                    {"id":2,"buffDataId":8},{"id":602,"buffDataId":7,"buffDescription":"a\r\nb"},{"id":605,"buffDataId":9}],
        "BuffDataInfo":[{"buffDataId":7,"buffType":501,"buffValue":20},{"buffDataId":7,"buffType":301,"buffValue":5},
                        {"buffDataId":8,"buffType":501,"buffValue":3}]})"));
    EXPECT_EQ(buffs.GetBuff(602).Description, "ab");
    EXPECT_EQ(buffs.GetBuff(1).Description, "") << "not \"null\"";
    EXPECT_FALSE(buffs.GetBuff(1).IsBuff);
    buffs.AddBuff(1, false);
    buffs.AddBuff(1, false);
    buffs.AddBuff(2, false);
    EXPECT_EQ(buffs.Buffs()[0].Duration, 20);
    EXPECT_EQ(buffs.GetValueOfBuffType(BuffType::EXPUP), 23);
    buffs.RemoveBuff(602, false, false);  // buff 1 has the same effects, and ends, too
    EXPECT_EQ(buffs.GetValueOfBuffType(BuffType::EXPUP), 3);
    buffs.AddValueInBuff(7, 5, 40, false);
    EXPECT_EQ(buffs.GetBuff(602).effects[1].value, 40);
    buffs.AddBuff(605, false);
    EXPECT_TRUE(buffs.GetBuff(605).effects.empty()) << "the server has told none";
}
