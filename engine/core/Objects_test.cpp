#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/core/Node.h"
#include "engine/core/Time.h"

using namespace engine;

static std::string story;

struct Teller : Component {
    std::string name = "?";
    void Say(const char* what) { story += name + ":" + what + " "; }
    void OnCreated() override { Say("created"); }
    void OnEnabled() override { Say("enabled"); }
    void OnFirstFrame() override { Say("first"); }
    void OnFrame() override { Say("frame"); }
    void OnDisabled() override { Say("disabled"); }
    void OnDestroyed() override { Say("destroyed"); }
    void Ring() { Say("ring"); }
    void Hit(int damage, std::string by) { story += by + std::to_string(damage) + " "; }
    Ref<Node> inside, outside;
    List<Ref<Teller>> friends;
    int counted = 0, notListed = 0;
};
FIELDS(Teller, Component, name, inside, outside, friends, counted)
CALLS(Teller, Ring, Hit)

struct Objects : testing::Test {
    void SetUp() override { story.clear(); }
    void TearDown() override { Loop::Reset(); }
};

TEST_F(Objects, LiveInTheStatedOrder) {
    Ref<Node> node = Node::Create("a");
    Ref<Teller> teller = node->Add<Teller>();
    teller->name = "a";  // set by the caller before its first frame
    Loop::Run(1);
    teller->SetEnabled(false);
    Loop::Run(1);
    node->SetActive(false);
    node->SetActive(true);
    teller->SetEnabled(true);
    node->Destroy();
    EXPECT_FALSE(teller);
    EXPECT_EQ(teller->name, "a");  // the object still exists until the end of the frame
    Loop::Run(1);
    EXPECT_THROW(teller->name.size(), Failure);
    EXPECT_EQ(story, "?:created ?:enabled a:first a:frame a:disabled a:enabled a:disabled a:destroyed ");
}

TEST_F(Objects, MayDestroyThemselvesAtOnceFromTheirOwnCode) {
    struct Fleeting : Component {
        std::string when;
        bool whole = false;
        void Go(const char* now) {
            if (when != now) return;
            if (whole)
                node->DestroyNow();
            else
                DestroyNow();
            Component::node->name = when + " is over";  // a destroyed object can be used until its function ends
            Fail("left");                               // an exception thrown here is still logged
        }
        Task Work() {
            co_await NextFrame();
            Go("task");
        }
        void OnFirstFrame() override {
            StartTask(Work());
            Go("first");
        }
        void OnFixedStep() override { Go("fixed"); }
        void OnFrame() override { Go("frame"); }
        void OnDisabled() override { Go("disabled"); }
        void OnDestroyed() override { Go("destroyed"); }
    };
    int errors = 0;
    auto before = SetLogWatcher([&](bool isError, std::string_view) {
        errors += isError;
        return false;
    });
    for (bool whole : {true, false})
        for (const char* when : {"first", "fixed", "frame", "task", "disabled", "destroyed"}) {
            Ref<Node> node = Node::Create("a");
            auto fleeting = node->Add<Fleeting>();
            fleeting->when = when;
            fleeting->whole = whole;
            Ref<Teller> after = node->Add<Teller>();
            Loop::Run(3);
            if (fleeting) fleeting->Destroy();
            Loop::Run(1);
            EXPECT_EQ(bool(after), !whole) << when;
        }
    SetLogWatcher(before);
    EXPECT_EQ(errors, 12);
}

TEST_F(Objects, WaitWithCreationForTheirFirstActivation) {
    Ref<Node> parent = Node::Create("parent");
    parent->SetActive(false);
    Ref<Teller> teller = Node::Create("child", parent)->Add<Teller>();
    teller->name = "b";
    Loop::Run(2);
    EXPECT_EQ(story, "");
    parent->SetActive(true);
    EXPECT_EQ(story, "b:created b:enabled ");
}

TEST_F(Objects, CopyWithReferencesInsideRemapped) {
    Ref<Node> other = Node::Create("other");
    Ref<Node> pattern = Node::Create("Panel", Scenes::Shelf());
    Ref<Node> child = Node::Create("Child", pattern);
    Ref<Teller> teller = pattern->Add<Teller>();
    teller->inside = child;
    teller->outside = other;
    teller->friends = {child->Add<Teller>()};
    teller->counted = 3;
    teller->notListed = 4;
    Ref<Node> copy = pattern->Copy();
    Ref<Teller> twin = copy->Get<Teller>();
    EXPECT_EQ(copy->name, "Panel(Clone)");
    EXPECT_EQ(twin->inside, copy->Child(0));
    EXPECT_EQ(twin->outside, other);
    EXPECT_EQ(twin->friends[0]->node, copy->Child(0));
    EXPECT_EQ(twin->counted + twin->notListed, 3);
    EXPECT_NE(story.find("created"), story.npos);
}

TEST_F(Objects, AreFoundByNamePathAndTag) {
    Ref<Node> root = Node::Create("UiRoot"), row = Node::Create("Row (1)", root),
              button = Node::Create("Boss Raid", row);
    button->SetTag("Enemy");
    EXPECT_EQ(Node::FindActive("Boss Raid"), button);
    EXPECT_EQ(Node::FindActive("/UiRoot/Row (1)/Boss Raid"), button);
    EXPECT_EQ(Node::FindTagged("Enemy"), button);
    Ref<Node> other = Node::Create("Row (1)", root), inside = Node::Create("Frame", other),
              second = Node::Create("Accept", inside);
    EXPECT_EQ(Node::FindActive("Row (1)/Accept"), second);
    EXPECT_EQ(Node::FindActive("UiRoot/Row (1)/Accept"), second);
    EXPECT_FALSE(Node::FindActive("Accept/Row (1)"));
    row->SetActive(false);
    EXPECT_FALSE(Node::FindActive("Boss Raid"));
    EXPECT_EQ(Node::FindAllTagged("Enemy").Count(), 0);
}

TEST_F(Objects, KeepTheirPlaceWhenMovedToAnotherParent) {
    Ref<Node> a = Node::Create("a"), b = Node::Create("b"), child = Node::Create("c", a);
    a->SetLocalPosition({10, 5});
    a->SetLocalScale({-2, 2, 1});
    b->SetLocalRotation({0, 0, 90});
    child->SetLocalPosition({3, 1});
    Vec3 before = child->ToWorld({1, 1});
    child->SetParent(b);
    Vec3 after = child->ToWorld({1, 1});
    EXPECT_NEAR(after.x, before.x, 1e-4);
    EXPECT_NEAR(after.y, before.y, 1e-4);
}

TEST_F(Objects, WidgetsFollowTheirParentsAtOnce) {
    Ref<Node> panel = Node::Create("panel"), button = Node::Create("button", panel);
    panel->SetRect({.sizeDelta = {400, 200}});
    button->SetRect({.anchorMin = {0, 1},
                     .anchorMax = {1, 1},
                     .pivot = {.5f, 1},
                     .anchoredPosition = {0, -10},
                     .sizeDelta = {-20, 50}});
    EXPECT_EQ(button->Size(), (Vec2{380, 50}));
    EXPECT_EQ(button->LocalPosition(), Vec3(0, 90));
    panel->SetSize({600, 300});
    EXPECT_EQ(button->Size(), (Vec2{580, 50}));
    EXPECT_EQ(button->Position(), Vec3(0, 140));
    button->SetLocalPosition({0, 0});
    EXPECT_EQ(button->AnchoredPosition(), (Vec2{0, -150}));
}

// After any change, each node stands and is as large as its copy, which remembers no earlier layout.
TEST_F(Objects, NeverKeepAnOutdatedPlaceOrSize) {
    auto part = [](int most) { return float(Random(0, most)) / float(most); };
    auto rect = [&] {
        Vec2 from{part(2), part(2)}, to{Random(0, 1) ? from.x : 1.f, Random(0, 1) ? from.y : 1.f};
        return Placement{from, to, {part(2), part(2)}, {part(9) * 90, part(9) * 90}, {part(9) * 90, part(9) * 90}};
    };
    auto compare = [](auto& self, Node& one, Node& fresh) -> void {
        ASSERT_EQ(one.Position(), fresh.Position());
        ASSERT_EQ(one.LocalPosition(), fresh.LocalPosition());
        if (one.IsWidget()) ASSERT_EQ(one.Size(), fresh.Size());
        for (int i = 0; i < one.ChildCount(); i++) self(self, *one.Child(i), *fresh.Child(i));
    };
    Ref<Node> root = Node::Create("root");
    std::vector<Ref<Node>> nodes{root};
    for (int i = 0; i < 30; i++) nodes.push_back(Node::Create("", nodes[std::size_t(Random(0, i))]));
    for (int i = 0; i < 2000 && !HasFatalFailure(); i++) {
        Ref<Node> one = nodes[std::size_t(Random(1, 30))], other = nodes[std::size_t(Random(0, 30))];
        switch (Random(0, 7)) {
            default:
                one->SetRect(rect());
                break;
            case 1:
                if (one->IsWidget()) one->SetSize({part(9) * 90, part(9) * 90});
                break;
            case 2:
                if (one->IsWidget()) one->SetAnchoredPosition({part(9) * 90, part(9) * 90});
                break;
            case 3:
                one->SetLocalPosition({part(9) * 90, part(9) * 90, part(9)});
                break;
            case 4:
                one->SetLocalScale({part(1) + 1, part(1) + 1, 1});
                break;
            case 5:
                for (Ref<Node> at = other; at; at = at->Parent())
                    if (at == one) other = {};
                if (other) one->SetParent(other, false);
                break;
        }
        if (Random(0, 1)) nodes[std::size_t(Random(0, 30))]->Position();  // only some of them are read between changes
        if (Random(0, 2)) continue;
        Ref<Node> fresh = root->Copy();
        compare(compare, *root, *fresh);
        fresh->DestroyNow();
    }
}

TEST_F(Objects, OperationsAreCalledByNameOnlyIfListed) {
    Ref<Teller> teller = Node::Create("a")->Add<Teller>();
    story.clear();
    Value arguments[] = {7.f, std::string("orc")};
    teller->Call("Hit", arguments);
    EXPECT_EQ(story, "orc7 ");
    EXPECT_THROW(teller->Call("Say"), Failure);
    EXPECT_THROW(teller->Call("Hit", std::vector<Value>{std::string("x"), std::string("y")}), Failure);
}

TEST_F(Objects, DelayedCallsOutliveDeactivationAndCatchUp) {
    Ref<Teller> teller = Node::Create("a")->Add<Teller>();
    teller->node->SetActive(false);
    teller->CallRepeating("Ring", 0, 0.005f);
    teller->CallLater("Ring", 100);
    story.clear();
    Loop::Run(1);
    EXPECT_EQ(story, "?:ring ?:ring ?:ring ?:ring ");  // at 0, 5, 10 and 15 ms
    teller->CancelDelayedCalls("Ring");
    Loop::Run(6100);
    EXPECT_EQ(story, "?:ring ?:ring ?:ring ?:ring ");
}

TEST_F(Objects, AFailureEndsOnlyItsOwnCallback) {
    struct Breaker : Component {
        Ref<Node> never;
        void OnFrame() override { never->SetActive(true); }
    };
    int errors = 0;
    auto before = SetLogWatcher([&](bool isError, std::string_view line) {
        errors += isError && line.find("never set") != line.npos;
        return false;
    });
    Node::Create("a")->Add<Breaker>();
    Node::Create("b")->Add<Teller>();
    Loop::Run(2);
    SetLogWatcher(before);
    EXPECT_EQ(errors, 2);
    EXPECT_EQ(story, "?:created ?:enabled ?:first ?:frame ?:frame ");
}

TEST_F(Objects, ScenesChangeOnceAtTheEndOfTheFrame) {
    static std::string built;
    built.clear();
    Scenes::SetBuilder([](const std::string& name) {
        built += name + " ";
        Node::Create("Root of " + name)->Add<Teller>();
    });
    Scenes::OnUnloaded([](const std::string& name) { built += "-" + name + " "; });
    Scenes::OnLoaded([](const std::string& name) { built += "+" + name + " "; });
    Scenes::Load("Lobby");
    Loop::Run(1);
    Ref<Node> kept = Node::Create("kept"), old = Node::FindActive("Root of Lobby");
    kept->KeepAcrossScenes();
    Scenes::Load("CharacterSelect", true);
    Scenes::Load("Forest");
    EXPECT_EQ(Scenes::Active(), "Lobby");
    Loop::Run(2);
    EXPECT_EQ(Scenes::Active(), "CharacterSelect");
    EXPECT_EQ(built, "Lobby +Lobby -Lobby CharacterSelect +CharacterSelect ");
    EXPECT_TRUE(kept);
    EXPECT_FALSE(old);
    auto held = Scenes::LoadWhenAllowed("BossRaid");
    Loop::Run(3);
    EXPECT_EQ(Scenes::Active(), "CharacterSelect");
    held->allowed = true;
    Loop::Run(1);
    EXPECT_EQ(Scenes::Active(), "BossRaid");
    struct Leaver : Component {
        void OnDestroyed() override { Node::Create("Left behind"); }
    };
    Node::Create("a")->Add<Leaver>();
    Scenes::Load("Lobby");
    Loop::Run(1);
    EXPECT_EQ(Scenes::Active(), "Lobby");
    EXPECT_FALSE(Node::FindActive("Left behind"));
}

TEST_F(Objects, NothingOutlivesAReset) {
    static Ref<Node> kept;
    struct Asker : Component {
        void OnDestroyed() override {
            if (!kept) (kept = Node::Create("kept"))->KeepAcrossScenes();
        }
    };
    (kept = Node::Create("kept"))->KeepAcrossScenes();
    Node::Create("a")->Add<Asker>();
    Loop::Reset();
    EXPECT_FALSE(kept);
}

TEST_F(Objects, SeveralLogicFramesShareAPictureWhereDrawingIsSlow) {
    struct Counter : Component {
        int frames = 0;
        float fixed = 0;
        void OnFrame() override { frames++; }
        void OnFixedStep() override { fixed += Time::delta; }
    };
    auto counter = Node::Create("a")->Add<Counter>();
    int pictures = 0, hook = Loop::On(Loop::Phase::Draw, [&] { pictures++; });
    for (double passed : {.0160, .0174, .0166, .05, .005, .010}) Loop::Advance(passed);
    EXPECT_EQ(counter->frames, 7);
    EXPECT_EQ(pictures, 5);
    EXPECT_NEAR(counter->fixed, .1, 1e-6);  // in a fixed step, `Time::delta` is the length of the fixed step
    Loop::Advance(60);
    EXPECT_LT(counter->frames, 14);
    Loop::Off(hook);
}
