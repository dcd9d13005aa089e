#include "engine/core/Task.h"

#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/core/Node.h"
#include "engine/core/Time.h"

using namespace engine;

struct Worker : Component {
    std::string log;
    struct Note {  // logs when a task's local variables are destroyed
        std::string& log;
        ~Note() { log += "freed "; }
    };
    Task Steps(int count) {
        Note note{log};
        for (int i = 0; i < count; i++) {
            log += std::to_string(i) + " ";
            co_await NextFrame();
        }
    }
    TaskOf<int> Sum(int n) {
        if (n == 0) co_return 0;
        int below = co_await Sum(n - 1);
        if (n % 1000 == 0) co_await NextFrame();
        co_return below + 1;
    }
    Task Deep(int n) { log += std::to_string(co_await Sum(n)) + " "; }
    Task Break() {
        co_await NextFrame();
        Fail("broken");
    }
    Task WaitFor(TaskHandle other) {
        try {
            co_await other;
            log += "went on ";
        } catch (const Failure& failure) {
            log += std::string(failure.what()) + " ";
        }
    }
    Task Nap(float seconds) {
        co_await Seconds(seconds);
        log += "awake ";
    }
    Task StopsItself() {
        StopAllTasks();
        log += "finishes its step ";
        co_await NextFrame();
        log += "never ";
    }
    Task Chain(int left) {
        if (left)
            co_await StartTask(Chain(left - 1));
        else
            co_await NextFrame();
        last = left;
    }
    int last = -1;
};

struct TaskTest : testing::Test {
    Ref<Worker> worker = Node::Create("worker")->Add<Worker>(), other = Node::Create("other")->Add<Worker>();
    void TearDown() override { Loop::Reset(); }
};

TEST_F(TaskTest, RunsAtOnceToItsFirstWaitAndEndsWithItsOwner) {
    worker->StartTask(worker->Steps(5));
    EXPECT_EQ(worker->log, "0 ");
    Loop::Run(2);
    EXPECT_EQ(worker->log, "0 1 2 ");
    worker->SetEnabled(false);
    Loop::Run(1);
    EXPECT_EQ(worker->log, "0 1 2 3 ");  // disabling does not end it
    worker->node->SetActive(false);
    EXPECT_EQ(worker->log, "0 1 2 3 freed ");
    EXPECT_FALSE(worker->StartTask(worker->Steps(1)).Running());
    EXPECT_EQ(worker->log, "0 1 2 3 freed ");
}

TEST_F(TaskTest, AScreenThatClosedItselfStillStartsATaskForOneStep) {
    worker->node->Destroy();
    worker->StartTask(worker->Steps(2));
    EXPECT_EQ(worker->log, "0 ");
    Loop::Run(2);
}

TEST_F(TaskTest, StopsByNameHandleAndFromInside) {
    worker->StartTask(worker->Steps(9));
    auto nap = worker->StartTask(worker->Nap(1));
    worker->StopTasks("Steps");
    nap.Stop();
    worker->StartTask(worker->StopsItself());
    Loop::Run(100);
    EXPECT_EQ(worker->log, "0 freed finishes its step ");
}

TEST_F(TaskTest, WaitersGoOnAfterAnEndCatchAFailureAndStayAfterAStop) {
    worker->StartTask(worker->WaitFor(other->StartTask(other->Steps(0))));
    EXPECT_EQ(worker->log, "went on ");  // the awaited task had ended already
    worker->StartTask(worker->WaitFor(other->StartTask(other->Break())));
    auto stopped = other->StartTask(other->Steps(9));
    worker->StartTask(worker->WaitFor(stopped));
    Loop::Run(1);
    stopped.Stop();
    Loop::Run(5);
    EXPECT_EQ(worker->log, "went on broken ");
}

TEST_F(TaskTest, AFailureWithoutWaiterIsLoggedOnce) {
    int errors = 0;
    auto before = SetLogWatcher([&](bool isError, std::string_view line) {
        errors += isError && line.find("broken") != line.npos;
        return false;
    });
    other->StartTask(other->Break());
    Loop::Run(3);
    SetLogWatcher(before);
    EXPECT_EQ(errors, 1);
}

TEST_F(TaskTest, WaitsFollowTheScaledClock) {
    Time::scale = 2;
    worker->StartTask(worker->Nap(1));
    Loop::Run(29);
    EXPECT_EQ(worker->log, "");
    Loop::Run(2);
    EXPECT_EQ(worker->log, "awake ");
    Time::scale = 0;
    worker->StartTask(worker->Nap(0.01f));
    Loop::Run(50);
    EXPECT_EQ(worker->log, "awake ");
}

TEST_F(TaskTest, DeepWaitsAndLongChainsKeepTheStackSmall) {
    worker->StartTask(worker->Deep(200000));
    worker->StartTask(worker->Chain(2000));
    Loop::Run(250);
    EXPECT_EQ(worker->log, "200000 ");
    EXPECT_EQ(worker->last, 2000);
}
