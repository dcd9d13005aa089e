// Objects change each other at random from every callback. Each must still get all its callbacks, in order.
#include <gtest/gtest.h>

#include <random>

#include "engine/core/Loop.h"
#include "engine/core/Node.h"

using namespace engine;

namespace {

std::mt19937 dice;
int Roll(int sides) { return int(dice() % unsigned(sides)); }
std::vector<Ref<Node>> nodes;
int wrong = 0, depth = 0;
void Change();

struct Leaf : Component {
    bool made = false, on = false, ended = false;
    ~Leaf() override { wrong += on || made != ended; }
    void OnCreated() override {
        wrong += std::exchange(made, true);
        Change();
    }
    void OnEnabled() override {
        wrong += std::exchange(on, true) || !made;
        Change();
    }
    void OnFirstFrame() override {
        wrong += !on;
        StartTask(Sway(Roll(4)));
    }
    void OnFixedStep() override {
        wrong += !on;
        Change();
    }
    void OnFrame() override {
        wrong += !on;
        Change();
    }
    void OnDisabled() override {
        wrong += !std::exchange(on, false) || ended;
        Change();
    }
    void OnDestroyed() override {
        wrong += std::exchange(ended, true) || on;
        Change();
    }
    void Rustle() {
        wrong += ended;
        Change();
    }
    Task Sway(int times) {
        while (times-- > 0) {
            wrong += ended;
            Change();
            if (Roll(3) == 0) co_await Sway(times);
            co_await (Roll(2) ? NextFrame() : Seconds(.02));
        }
    }
};
FIELDS(Leaf, Component)
CALLS(Leaf, Rustle)

void Change() {
    if (depth > 5 || Roll(3)) return;
    depth++;
    Ref<Node> a = nodes[std::size_t(Roll(int(nodes.size())))], b = nodes[std::size_t(Roll(int(nodes.size())))];
    Guard("storm", [&] {
        switch (Ref<Leaf> leaf = a ? a->Get<Leaf>() : Ref<Leaf>(); Roll(12)) {
            case 0:
                return a->Destroy();
            case 1:
                return a->DestroyNow();
            case 2:
                return a->SetParent(b, Roll(2));
            case 3:
                return a->SetActive(Roll(2));
            case 4:
                return leaf->Destroy();
            case 5:
                return leaf->DestroyNow();
            case 6:
                return leaf->SetEnabled(Roll(2));
            case 7:
                return leaf->CallRepeating("Rustle", 0, .03f);
            case 8:
                return leaf->StopAllTasks();
            case 9:
                if (nodes.size() < 200) nodes.push_back(a->Copy(b));
                return;
            default:
                if (nodes.size() < 200) {
                    nodes.push_back(Node::Create("n", b));
                    nodes.back()->Add<Leaf>();
                }
        }
    });
    depth--;
}

}  // namespace

TEST(Storm, LeavesEveryObjectWhole) {
    // Errors are expected, because the changes also use destroyed objects.
    auto before = SetLogWatcher([](bool, std::string_view) { return false; });
    for (unsigned seed = 0; seed < 200; seed++) {
        dice.seed(seed);
        nodes = {Node::Create("root")};
        for (int frame = 0; frame < 60; frame++) {
            for (int i = 0; i < 4; i++) Change();
            Loop::Step();
        }
        Loop::Reset();
        EXPECT_EQ(std::exchange(wrong, 0), 0) << "seed " << seed;
    }
    SetLogWatcher(before);
}
