#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Mover.h"
#include "engine/world/Shape.h"
#include "game/core/older/DataView.h"
#include "game/core/older/ExtensionsLong.h"
#include "game/core/older/ScriptManager.h"
#include "game/core/records/JsonData.h"
#include "game/core/records/XmlManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Account.h"

struct Service : Singleton<Service> {};

TEST(Runtime, ServicesAreFoundMadeAnewAndGoneAtQuit) {
    Ref<Service> placed = Node::Create("Placed")->Add<Service>();
    EXPECT_EQ(Service::Instance(), placed);
    placed->node->DestroyNow();
    EXPECT_EQ(Service::Instance()->node->name, "(instance) Service");
    Service::Instance()->OnQuit();
    EXPECT_FALSE(Service::Instance());
    Service::AllowNewInstance();
    Loop::Reset();
}

static Task Say(std::string& log, std::string word, bool fails = false) {
    co_await NextFrame();
    if (fails) Fail("broken");
    log += word;
}

TEST(Runtime, TheQueueGoesOnAfterAFailureAndTheRunnerOutlivesScenes) {
    std::string log;
    auto before = SetLogWatcher([](bool, std::string_view) { return false; });
    auto queue = CoroutineProccessor::Instance();
    queue->AddCoroutine(Say(log, "a"));
    queue->AddCoroutine(Say(log, "b", true));
    queue->AddCoroutine(Say(log, "c"));
    CoroutineHandler::Instance()->RunCoroutine(Say(log, "r"));
    Scenes::Load("Other");
    Loop::Run(8);
    SetLogWatcher(before);
    EXPECT_EQ(log, "arc");
    Loop::Reset();
}

TEST(PlayerSaveData, ComesBackAndSurvivesDamage) {
    Settings::Delete("PlayerSaveData");
    PlayerSaveData::Load();
    PlayerSaveData::playerSaveData.GradeSelecteIndex = 4;
    PlayerSaveData::playerSaveData.isStoryPlaying.Add({1, 2, 3, 4});
    PlayerSaveData::SetAutoPlay(true);
    PlayerSaveData::Load();
    EXPECT_EQ(PlayerSaveData::playerSaveData.isStoryPlaying[0].classJob, 4);
    EXPECT_TRUE(PlayerSaveData::AutoPlay());
    GameInformation::SetGender(1);  // auto play is stored for each character
    EXPECT_FALSE(PlayerSaveData::AutoPlay());
    GameInformation::SetGender(0);
    EXPECT_FALSE(PlayerSaveData::Reload(9));
    EXPECT_TRUE(PlayerSaveData::Reload(10));
    EXPECT_FALSE(PlayerSaveData::Reload(10));
    auto before = SetLogWatcher([](bool, std::string_view) { return false; });
    for (const char* damaged : {"", "{\"GradeSelecteIndex\":", "[1]"}) {
        Settings::SetText("PlayerSaveData", damaged);
        PlayerSaveData::Load();
        EXPECT_EQ(PlayerSaveData::playerSaveData.GradeSelecteIndex, 1) << damaged;
    }
    SetLogWatcher(before);
}

struct OfTheGame : MonoSingleton<OfTheGame> {};
struct OfTheScene : Single<OfTheScene> {};

TEST(Runtime, OneCountsAndAnotherTakesItsPlaceOnceItIsGone) {
    Ref<Node> scene = Node::Create("Scene");
    auto first = scene->Add<OfTheGame>();
    scene->Add<OfTheGame>();
    scene->Add<OfTheScene>();
    auto latest = scene->Add<OfTheScene>();
    EXPECT_EQ(OfTheGame::Instance(), first);
    EXPECT_EQ(OfTheScene::Get(), latest);
    scene->DestroyNow();
    EXPECT_EQ(OfTheGame::Get()->node->name, "OfTheGame");
    EXPECT_TRUE(OfTheScene::Get());
    Loop::Reset();
}

TEST(Runtime, ComponentsAreFoundAroundAnObjectAndCopied) {
    Ref<Node> top = Node::Create("Top"), middle = Node::Create("Middle", top), low = Node::Create("Low", middle);
    auto shape = top->Add<Shape>();
    shape->radius = 3;
    EXPECT_EQ(CustomUtility::GetComponent<Shape>(middle), shape);
    auto copy = CustomUtility::CopyComponent(shape, low);
    EXPECT_EQ(copy->radius, 3);
    EXPECT_EQ(CustomUtility::GetComponent<Shape>(middle), copy) << "what lies below comes first";
    shape->radius = 4;
    EXPECT_EQ(CustomUtility::CopyComponent(shape, low), copy) << "no second one";
    EXPECT_EQ(copy->radius, 4);
    EXPECT_FALSE(CustomUtility::GetComponent<Mover>(middle));
    Loop::Reset();
}

TEST(Runtime, ObjectsAreMadeWithWhatShowsThem) {
    using enum Util::EAddComponent;
    Ref<Node> top = Node::Create("Top"), text = Util::Create(top, TEXT);
    EXPECT_EQ(text->Parent(), top);
    EXPECT_TRUE(DataView<Text>::GetView(top));
    EXPECT_FALSE(DataView<Image>::GetView(top));
    EXPECT_TRUE(Util::Add(text, IMAGE)->Get<Image>());
    Loop::Reset();
}

TEST(Runtime, LongNumbersAreReadExactly) {
    List<std::int64_t> numbers{1};
    Util::SetListInt_longArrayFromStringArr({"9007199254740993", "x", " -3 ", "99999999999999999999"}, numbers);
    EXPECT_EQ(numbers, (List<std::int64_t>{1, 9007199254740993, 0, -3, 0}));
}

TEST(Runtime, AGuardedCallGivesItsResultAndPassesErrorsOn) {
    EXPECT_EQ(TryCatch::Try([](int a, int b) { return a - b; }, 5, 2), 3);
    EXPECT_THROW(TryCatch::Try([] { Fail("broken"); }), Failure);
}

TEST(Runtime, StartsGoByTheOrderOfClasses) {
    using enum ScriptManager::CallType;
    ScriptManager scripts;
    std::string log;
    auto say = [&](const char* word) { return [&log, word] { log += word; }; };
    scripts.Add(Init, "Hub", say("h"));
    scripts.Add(Begin, "Shop", say("s"));
    scripts.Add(Begin, "Chat", say("c"));
    scripts.Add(Begin, "Chat", say("twice"));
    scripts.AddTask(Begin, "Chat", [&] { return Say(log, "C"); });
    EXPECT_FALSE(scripts.Sort({}));
    EXPECT_TRUE(scripts.Sort({"Chat", "Shop"}));
    CoroutineHandler::Instance()->RunCoroutine(scripts.Start());
    EXPECT_EQ(log, "cs");
    Loop::Run(3);
    EXPECT_EQ(log, "csCh");
    Loop::Reset();
}

TEST(Runtime, LongRandomNumbersStayInTheirRange) {
    std::mt19937_64 random(7);
    int highest = 0;
    for (int i = 0; i < 300; i++) {
        EXPECT_LT(ExtensionsLong::NextULong(random, 0, 3), 3u);
        highest += ExtensionsLong::NextLong(random, -2, 1, true) == 1;
    }
    EXPECT_GT(highest, 30);
    EXPECT_EQ(ExtensionsLong::NextULong(random, 5, 5), 5u);
}

struct Page {
    std::string title;
};
RECORD(Page, title)

TEST(Records, AreKeptAsXmlAndAsLists) {
    auto owl = XmlManager::GetXmlData<XmlCompanionInfoIllustrated>("CompanionInfo.xml", "Owl Sage", 5);
    ASSERT_TRUE(owl);
    EXPECT_EQ(owl->m_arrContents[XmlCompanionInfoIllustrated::INFO_TYPE], "Support");
    EXPECT_FALSE(XmlManager::GetXmlData<XmlData>("CompanionInfo.xml", "owl sage", 5));
    EXPECT_THROW(XmlManager::GetXmlData<XmlData>("CompanionInfo.xml", "Owl Sage", 2), Failure);
    EXPECT_THROW(XmlManager::GetXmlDataAll<XmlData>("Nothing.xml", 2), Failure);

    auto folder = std::exchange(XmlManager::m_strFilePath(), "/tmp/");
    XmlData tip(2);
    tip.m_arrContents = {"Ore & more", "1 < 2"};
    XmlManager::CreateXml("RecordsTest", "Tip", tip, {"Name", "Text"});
    EXPECT_EQ(XmlManager::GetXmlDataAll<XmlData>("RecordsTest.xml", 2)[0].m_arrContents, tip.m_arrContents);
    Files::Remove("/tmp/RecordsTest.xml");
    XmlManager::m_strFilePath() = folder;

    EXPECT_EQ(JsonData::ToJson(List<Page>{{"One"}, {"Two"}}), R"({"list":[{"title":"One"},{"title":"Two"}]})");
    EXPECT_EQ(JsonData::FromJson<Page>(R"({"list":[{"title":"One"},{"title":"Two"}]})")[1].title, "Two");
    EXPECT_TRUE(JsonData::FromJson<Page>("{}").empty());
    std::string array = JsonHelper::ToJson(std::vector<Page>{{"One"}});
    EXPECT_EQ(JsonHelper::FromJson<Page>(array).at(0).title, "One");
    EXPECT_EQ(JsonHelper::ToJson(List<Page>{{"One"}}), R"({"Items":[],"listItems":[{"title":"One"}]})");
}
