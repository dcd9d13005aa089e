#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/runtime/PlayerSaveData.h"

struct Service : Singleton<Service> {};

TEST(Runtime, ServicesAreFoundMadeAnewAndGoneAtQuit) {
    Ref<Service> placed = Node::Create("Placed")->Add<Service>();
    EXPECT_EQ(Service::Instance(), placed);
    placed->node->DestroyNow();
    EXPECT_EQ(Service::Instance()->node->name, "(instance) Service");
    Service::Instance()->OnQuit();
    EXPECT_FALSE(Service::Instance());
    Service::Reopen();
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
    EXPECT_FALSE(PlayerSaveData::Reload(9));
    EXPECT_TRUE(PlayerSaveData::Reload(10));
    EXPECT_FALSE(PlayerSaveData::Reload(10));
    for (const char* damaged : {"", "{\"GradeSelecteIndex\":", "[1]"}) {
        Settings::SetText("PlayerSaveData", damaged);
        PlayerSaveData::Load();
        EXPECT_EQ(PlayerSaveData::playerSaveData.GradeSelecteIndex, 1) << damaged;
    }
}
