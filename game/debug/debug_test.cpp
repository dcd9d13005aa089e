#include "engine/data/Files.h"
#include "engine/draw/Picture.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "game/debug/AnimationTests.h"
#include "game/debug/BehaviorTree.h"
#include "game/debug/SceneWatcher.h"
#include "game/debug/TestTools.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using Debug = Playing;

TEST_F(Debug, TheConsoleTellsTheRoomOverEveryScene) {
    auto console = TestConsoleField::Instance();
    auto text = console->node->Get<Text>();
    console->AddText("own", "1");
    console->AddText("own", "2");
    Loop::Run(2);
    EXPECT_EQ(text->text, "own : 2\n포톤방 이름 : null\n마스터 클라이언트 : null\n최대인원 : 0\n");
    Play();
    EXPECT_NE(text->text.find("Channel1\n"), std::string::npos) << text->text;
    Input::Press("E");
    EXPECT_EQ(text->text, "");
}

TEST_F(Debug, PanelsOpenEachOther) {
    Play();
    UIScreenManager::Instance()->Show("TestPanel1");
    Hands::Tap("TestPanel1/TestButton2");
    Hands::Tap("TestPanel3/TestButton1");
    Hands::Tap("TestPanel1/BackButton");
    EXPECT_FALSE(Node::FindActive("TestPanel1"));
}

TEST_F(Debug, APictureGoesToTheServerAndBack) {
    Play();
    std::string path = Files::DataPath("test.png");
    Picture(8, 4).SavePng(path);
    Ref<Node> place = Node::Create("Picture");
    auto test = place->Add<testNativeGallerys>();
    test->pickImage = place->Add<Image>();
    Wait(test->bineral(Files::Read(path).value(), 8, 4, 5, 0));
    Wait(test->Download());
    ASSERT_TRUE(test->pickImage->sprite);
    EXPECT_EQ(test->pickImage->sprite->size.x, 8);
}

struct Tools : testing::Test {
    void TearDown() override { Loop::Reset(); }
};

TEST_F(Tools, ATreeTriesWhatWasAddedLastFirst) {
    using namespace BehaviorTree;
    std::string done;
    auto step = [&](char name, bool works) {
        return Step([&done, name, works] {
            done += name;
            return works;
        });
    };
    Step a = step('a', true), b = step('b', false), c = step('c', true);
    Sequence all;
    Selector any;
    for (auto* one : {&a, &b, &c}) {
        all.AddChild(*one);
        any.AddChild(*one);
    }
    EXPECT_FALSE(all.Action());
    EXPECT_EQ(std::exchange(done, ""), "cb");
    EXPECT_TRUE(any.Action());
    EXPECT_EQ(done, "c");
}

TEST_F(Tools, AUnitWalksToThePlayerAndStopsBeforeIt) {
    auto player = Node::Create("player"), unit = Node::Create("unit");
    player->SetTag("Player");
    player->SetPosition({20, 0, 0});
    unit->Add<BT_Normal>();
    unit->Add<BlackBoard>();
    Loop::Run(60);
    EXPECT_NEAR(unit->Position().x, 15, .7f);
    EXPECT_TRUE(unit->Get<BT_Normal>()->Runs());
}

TEST_F(Tools, TheNearestEnemyThatStandsIsFound) {
    auto enemies = Node::Create("enemies")->Add<EnemuData>();
    for (float x : {2.f, 4.f, 9.f}) {
        auto enemy = Node::Create("enemy " + std::to_string(int(x)));
        enemy->SetTag("EnemyPlayer");
        enemy->SetPosition({x, 0, 0});
    }
    enemies->ReLoad();
    EXPECT_EQ(enemies->GetEnemy({3.2f, 0, 0}, -5)->name, "enemy 4");
    Node::FindActive("enemy 4")->SetActive(false);
    EXPECT_EQ(enemies->GetEnemy({3.2f, 0, 0}, 5)->name, "enemy 2");
    EXPECT_FALSE(enemies->GetEnemy({20, 0, 0}, 5));
}

TEST_F(Tools, FiguresComeAndGo) {
    GameStart::Prepare();
    auto test = Node::Create("test")->Add<MemoryLeakTest>();
    test->looks = {"Comet"};
    for (int i = 0; i < 6; i++) test->RandomSummon();
    Loop::Run(2);
    EXPECT_EQ(Node::FindComponents<SkeletonAnimation>().Count(), 6);
    for (int i = 0; i < 7; i++) test->RandomUnsummon();
    Loop::Run(2);
    EXPECT_EQ(Node::FindComponents<SkeletonAnimation>().Count(), 0);
}

TEST_F(Tools, ADummyGetsUpAgain) {
    auto dummy = Node::Create("dummy")->Add<DummyTest>();
    dummy->EnemyTakeDamage(500);
    Loop::Run(60);
    EXPECT_EQ(dummy->curHp, 9500);
    dummy->EnemyTakeDamage(20000);
    EXPECT_EQ(dummy->curHp, 0);
    Loop::Run(60);
    EXPECT_EQ(dummy->curHp, 10000);
}

TEST_F(Tools, KeysTogetherRunACommand) {
    int runs = 0;
    CommandKey::Instance()->Add([&] { runs++; }, {"A", "S"});
    Input::Press("S", 2);
    EXPECT_EQ(runs, 0);
    CommandKey::Instance()->Add([&] { runs += 10; }, {"S"});
    Input::Press("S", 2);
    EXPECT_EQ(runs, 10);
}

TEST_F(Tools, BlowsFollowEachOtherWhileTheyLast) {
    GameStart::Prepare();
    auto figure = Node::Create("figure")->Add<SkeletonAnimation>();
    figure->skeleton = "CharacterSwordsmanMale";
    figure->Initialize(true);
    figure->node->Add<testCombo>();
    Input::Press("A");
    EXPECT_EQ(figure->AnimationName(), "[Attack] Basic Combo 1");
    Loop::Run(5);
    Input::Press("A");
    EXPECT_EQ(figure->AnimationName(), "[Attack] Basic Combo 1") << "too soon";
    Loop::Run(16);
    Input::Press("A");
    EXPECT_EQ(figure->AnimationName(), "[Attack] Basic Combo 2");
    Loop::Run(40);
    EXPECT_EQ(figure->AnimationName(), "[Battle] Idle");
}

TEST_F(Debug, EachChangeOfSceneIsLoggedOnce) {
    int told = 0;
    auto before = SetLogWatcher([&](bool, std::string_view line) {
        told += line.find("씬 변경") != line.npos;
        return true;
    });
    Scenes::SetBuilder([](const std::string&) {});
    Resolutioner::SetObj();
    for (const char* scene : {"Here", "There", "There"}) {
        Scenes::Load(scene);
        Loop::Run(5);
    }
    SetLogWatcher(before);
    EXPECT_EQ(told, 2);
}
