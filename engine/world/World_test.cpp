#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/core/UnusedAssets.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/sound/AudioSource.h"
#include "engine/template/Templates.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/HitBoxTrack.h"
#include "engine/world/Mover.h"
#include "engine/world/Shape.h"

using namespace engine;

namespace {
struct Feeler : Component {
    std::string log;
    std::function<void(Shape&)> onEnter;
    void OnTriggerEnter(Shape& other) override {
        log += "+" + other.node->name;
        if (onEnter) onEnter(other);
    }
    void OnTriggerStay(Shape&) override { log += "."; }
    void OnTriggerExit(Shape& other) override { log += "-" + other.node->name; }
    void Ring() { log += "ring"; }
};
FIELDS(Feeler, Component)
CALLS(Feeler, Ring)

Ref<Node> Place(const char* name, Vec3 at, bool trigger = true, Shape::Kind kind = Shape::Kind::Capsule) {
    Ref<Node> node = Node::Create(name);
    node->SetPosition(at);
    auto shape = node->Add<Shape>();
    shape->kind = kind;
    shape->trigger = trigger;
    return node;
}
}  // namespace

struct WorldTest : testing::Test {
    void TearDown() override {
        Templates::Clear();
        Loop::Reset();
    }
    void Step(int count = 1) {
        for (int i = 0; i < count; i++) Loop::Step(.02);
    }
};

TEST_F(WorldTest, ShapesTellBothSides) {
    Ref<Node> a = Place("A", {0, 0}), wall = Place("Wall", {5, 0}, false);
    auto feeler = a->Add<Feeler>(), other = wall->Add<Feeler>();
    Step(2);
    a->SetPosition({4.5f, 0});
    Step(2);
    a->SetPosition({0, 0});
    Step(2);
    EXPECT_EQ(feeler->log, "+Wall..-Wall");
    EXPECT_EQ(other->log, "+A..-A");
}

TEST_F(WorldTest, WhoComesAfterADeafOneIsToldToo) {
    Ref<Node> deaf = Node::Create("Deaf"), wall = Place("Wall", {}, false);
    deaf->Add<ClipPlayer>();
    deaf->Add<Shape>();
    wall->Add<Feeler>();
    Step();
    deaf->DestroyNow();
    Ref<Node> next = Node::Create("Next");
    auto feeler = next->Add<Feeler>();
    next->Add<Shape>();
    Step();
    EXPECT_EQ(feeler->log, "+Wall.");
}

TEST_F(WorldTest, SlantedBladesMeetWhereTheyCross) {
    Ref<Node> a = Place("A", {}), b = Place("B", {});
    auto one = a->Get<Shape>(), other = b->Get<Shape>();
    one->radius = other->radius = .1f;
    int met = 0;
    for (int i = 0; i < 300; i++) {
        for (auto& blade : {one, other}) {
            blade->height = Random(.2f, 3.f);
            blade->node->SetPosition({Random(-1.f, 1.f), Random(-1.f, 1.f), Random(-.2f, .2f)});
            // every ninth time both are turned by the same angle around z
            blade->node->SetLocalRotation({Random(0.f, 30.f), 0, i % 9 ? Random(0.f, 180.f) : 45});
        }
        auto p = one->Now(), q = other->Now();
        float least = 1e9f;
        constexpr int steps = 200;
        for (int m = 0; m <= steps; m++)
            for (int n = 0; n <= steps; n++) {
                Vec3 d = p.a + (p.b - p.a) * (float(m) / steps) - q.a - (q.b - q.a) * (float(n) / steps);
                least = std::min(least, d.Length());
            }
        met += least < .2f;
        if (std::fabs(least - .2f) > .02f) EXPECT_EQ(one->Touches(*other.Get()), least < .2f) << i;
    }
    EXPECT_GT(met, 30);
    EXPECT_LT(met, 270);
}

TEST_F(WorldTest, SwitchingOffIsSilentAndSwitchingOnEntersAnew) {
    Ref<Node> a = Place("A", {0, 0}), b = Place("B", {0, .2f});
    auto feeler = a->Add<Feeler>();
    Step();
    b->SetActive(false);
    b->SetActive(true);  // no fixed step has run in between
    Step();
    b->Get<Shape>()->SetEnabled(false);
    Step(3);
    EXPECT_EQ(feeler->log, "+B.+B.");
}

TEST_F(WorldTest, HandlersMayDestroyWhatTheyTouch) {
    Ref<Node> bullet = Place("Bullet", {0, 0});
    List<Ref<Node>> targets;
    for (int i = 0; i < 5; i++) targets.Add(Place("T", {float(i) * .1f, 0}, false));
    auto feeler = bullet->Add<Feeler>();
    feeler->onEnter = [&](Shape& other) {
        other.node->Destroy();
        bullet->SetActive(false);
    };
    Step(2);
    EXPECT_EQ(feeler->log, "+T");
    int left = 0;
    for (auto& target : targets) left += bool(target);
    EXPECT_EQ(left, 4);
}

TEST_F(WorldTest, BothSidesOfABlowAreToldThoughOneGoesAway) {
    // In either order the victim is told, even if the arrow switches itself off. `now`: the arrow destroys itself at
    // once.
    for (bool now : {false, true})
        for (float side : {-.1f, .1f}) {
            Ref<Node> arrow = Place("Arrow", {side, 0}), victim = Place("Victim", {0, 0}, false);
            auto tip = arrow->Add<Feeler>(), wounded = victim->Add<Feeler>();
            arrow->Add<Feeler>();
            tip->onEnter = [&](Shape&) { now ? arrow->DestroyNow() : arrow->SetActive(false); };
            Step(2);
            if (!now) EXPECT_EQ(wounded->log, "+Arrow") << side;
            EXPECT_EQ(bool(arrow), !now);
            if (arrow) arrow->DestroyNow();
            victim->DestroyNow();
        }
}

TEST_F(WorldTest, BodiesOfALayerPassThroughTheLayersItIsToldTo) {
    Templates::Read("layer friends 9 friends\nlayer gate 10", "layers.ui");
    EXPECT_EQ(World::Layer("friends"), 9);
    EXPECT_THROW(World::Layer("nobody"), Failure);
    Ref<Node> a = Place("A", {0, 0}), b = Place("B", {0, 0}), foe = Place("Foe", {0, 0});
    a->layer = b->layer = World::Layer("friends");
    auto feeler = a->Add<Feeler>();
    Step();
    foe->SetPosition({9, 0});
    b->layer = 0;
    Step();
    EXPECT_EQ(feeler->log, "+Foe.+B.-Foe");
}

TEST_F(WorldTest, ShapesMeetByTheirForms) {
    using K = Shape::Kind;
    struct {
        K a, b;
        Vec3 at;
        float turn;
        bool meet;
    } cases[] = {
        {K::Sphere, K::Sphere, {.9f, 0}, 0, true},    {K::Sphere, K::Sphere, {.8f, .8f}, 0, false},
        {K::Box, K::Sphere, {.95f, 0}, 0, true},      {K::Box, K::Sphere, {.9f, .9f}, 0, false},
        {K::Box, K::Box, {.99f, .99f}, 0, true},      {K::Capsule, K::Box, {0, 1.4f}, 0, true},
        {K::Capsule, K::Box, {0, 1.6f}, 0, false},    {K::Sphere, K::Sphere, {0, 0, 2}, 0, false},
        {K::Capsule, K::Sphere, {1.4f, 0}, 90, true}, {K::Capsule, K::Sphere, {1.4f, 0}, 0, false},
    };
    for (auto& c : cases) {
        Ref<Node> a = Place("A", {}, true, c.a), b = Place("B", c.at, true, c.b);
        a->Get<Shape>()->height = 2;
        a->SetLocalRotation({0, 0, c.turn});
        EXPECT_EQ(a->Get<Shape>()->Touches(*b->Get<Shape>()), c.meet)
            << int(c.a) << int(c.b) << " " << c.at.x << "," << c.at.y;
        a->DestroyNow();
        b->DestroyNow();
    }
}

TEST_F(WorldTest, WalkersStandOnTheGroundAndStopAtWalls) {
    Ref<Node> ground = Place("Ground", {0, -1}, false, Shape::Kind::Box),
              wall = Place("Wall", {5, 0}, false, Shape::Kind::Box);
    ground->Get<Shape>()->size = {100, 2, 10};
    wall->Get<Shape>()->size = {1, 20, 10};
    auto mover = Node::Create("Walker")->Add<Mover>();
    mover->node->SetPosition({0, 3});
    for (int i = 0; i < 100; i++) mover->Move({.1f, -.1f, 0});
    EXPECT_TRUE(mover->grounded);
    EXPECT_NEAR(mover->node->Position().x, 4, .01f);
    EXPECT_NEAR(mover->node->Position().y, 1, .01f);
}

TEST_F(WorldTest, WalkersComeOutOfWhatTheyArePutInto) {
    struct {
        const char* what;
        Vec3 at, move, end;
    } cases[] = {
        {"sunk into the ground", {3, .7f}, {.1f, -.1f}, {3.1f, 1}},
        {"a wall has come too near", {9.2f, 1}, {-.1f, -.1f}, {8.9f, 1}},
        {"a step longer than the wall is thick", {8, 1}, {5, -.1f}, {9, 1}},
        {"a fall longer than the ground is thick", {3, 2}, {0, -9}, {3, 1}},
    };
    Ref<Node> ground = Place("Ground", {0, -1}, false, Shape::Kind::Box),
              wall = Place("Wall", {10, 0}, false, Shape::Kind::Box);
    ground->Get<Shape>()->size = {100, 2, 80};
    wall->Get<Shape>()->size = {1, 20, 80};
    auto mover = Node::Create("Walker")->Add<Mover>();
    for (auto& c : cases) {
        mover->node->SetPosition(c.at);
        mover->Move(c.move);
        EXPECT_NEAR(mover->node->Position().x, c.end.x, .001f) << c.what;
        EXPECT_NEAR(mover->node->Position().y, c.end.y, .001f) << c.what;
        EXPECT_TRUE(mover->grounded) << c.what;
    }
}

TEST_F(WorldTest, ClipsMoveAndCall) {
    Templates::Read("clip Bounce 0.4\n  y 0=0 0.2=10 0.4=4\n  Inner/turn 0=0 0.4=90\n  call 0.3=Ring", "c.ui");
    Ref<Node> node = Node::Create("A"), inner = Node::Create("Inner", node);
    auto feeler = node->Add<Feeler>();
    auto player = node->Add<ClipPlayer>();
    player->AddClip("Jump", Clips::Find("Bounce"));
    player->Play("Unknown");
    EXPECT_FALSE(player->IsPlaying());
    player->Play("Jump");
    Step(10);
    EXPECT_NEAR(node->LocalPosition().y, 10, .1f);
    Step(11);
    EXPECT_FALSE(player->IsPlaying("Jump"));
    EXPECT_EQ(node->LocalPosition().y, 4);
    EXPECT_EQ(inner->LocalRotation().z, 90);
    EXPECT_EQ(feeler->log, "ring");
}

TEST_F(WorldTest, ClipsPassAKeyOnTheirWayCutAndTellFiguresWhatToPlay) {
    Templates::Read(
        "clip Scene 2\n  x 0=0 1=50 2=100\n  y 0=0 1=50 2=0\n  scale 0=1 1=1 1=3\n"
        "  Fox/plays 0=Run 1=\"Big Jump.\" 1.6=Run",
        "c.ui");
    Ref<Node> node = Node::Create("A");
    auto fox = Node::Create("Fox", node)->Add<SkeletonAnimation>();
    fox->skeleton = "Fox";
    fox->Initialize();
    auto player = node->Add<ClipPlayer>();
    player->AddClip("Scene", Clips::Find("Scene"));
    player->Play("Scene");
    Step(49);
    Vec3 before = node->LocalPosition();
    EXPECT_EQ(node->LocalScale().x, 1);
    EXPECT_TRUE(fox->IsPlaying("Run") && fox->loop);
    Step(2);
    Vec3 behind = node->LocalPosition();
    EXPECT_NEAR(behind.x - before.x, 2, .1f) << "it goes on as fast as between the keys";
    EXPECT_NEAR(behind.y, before.y, .1f) << "it turns back softly";
    EXPECT_GT(before.y, 49.8f);
    EXPECT_EQ(node->LocalScale().x, 3) << "a cut";
    EXPECT_TRUE(fox->IsPlaying("Big Jump") && !fox->loop);
    Step(32);
    EXPECT_TRUE(fox->IsPlaying("Run") && fox->loop);
}

TEST_F(WorldTest, ClipsEndWithTheirObjectAndCallOnce) {
    Templates::Read("clip Throw 0.4\n  x 0=0 0.4=9\n  call 0=Ring", "c.ui");
    Ref<Node> node = Node::Create("A");
    auto feeler = node->Add<Feeler>();
    auto player = node->Add<ClipPlayer>();
    player->AddClip("Throw", Clips::Find("Throw"));
    Time::scale = 0;
    player->Play("Throw");
    Step(3);  // while time stands still, the clip does not call it again
    EXPECT_EQ(feeler->log, "ring");
    // As if the node was put back into a pool while its clip plays: the next user must find nothing playing.
    node->SetActive(false);
    node->SetActive(true);
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(WorldTest, SpriteSequencesShowEverySpriteForAFrame) {
    Ref<Node> node = Node::Create("A");
    auto seen = node->Add<SpriteRenderer>();
    auto sheet = node->Add<SpriteSequence>();
    sheet->sprites = {"one", "two"};
    sheet->loop = false;
    sheet->hideAtEnd = true;
    std::string shown;
    for (int i = 0; i < 3; i++) {
        Step();
        shown += seen->sprite.Name() + ",";
    }
    EXPECT_EQ(shown, "one,two,,");
}

TEST_F(WorldTest, FiguresPlayByNameAndTellEvents) {
    auto figure = Node::Create("Hero")->Add<SkeletonAnimation>();
    figure->skeleton = "CharacterSwordsmanMale";
    figure->Initialize();
    std::string told;
    figure->onEvent.Add([&](SkeletonEvent event) { told += event.name + " "; });
    figure->SetAnimationName("[Battle] Running");
    Step(5);
    float time = figure->State()->Current()->time;
    figure->SetAnimationName("[Battle] Running");  // a motion that is already playing does not start again
    EXPECT_EQ(figure->State()->Current()->time, time);
    EXPECT_GT(figure->Duration("No such motion"), .5f);  // a figure without a file generates motions of any name
    figure->loop = false;
    figure->onAnimationEnd.Add([&](const std::string& motion) { told += "end of " + motion; });
    figure->SetAnimationName("[Attack] Basic Combo 1");
    float length = figure->Duration("[Attack] Basic Combo 1");
    EXPECT_FALSE(figure->Ended());
    Step(int(length / .02f) + 30);
    EXPECT_TRUE(figure->Ended());
    EXPECT_TRUE(figure->IsPlaying("[Attack] Basic Combo 1"));  // it stays at the motion's last moment
    EXPECT_EQ(told, "Attack end of [Attack] Basic Combo 1");
}

TEST_F(WorldTest, EffectsPlayAnyMotionAndAreGoneAtItsEnd) {
    auto effect = Node::Create("Hit")->Add<SkeletonAnimation>();
    effect->skeleton = "SmithEffects";
    effect->loop = false;
    effect->Initialize();
    EXPECT_NEAR(effect->Duration("Enhancement light effects"), 1, .01);
    EXPECT_NEAR(effect->Duration("success"), .8, .01);
    EXPECT_NEAR(effect->Duration("Hit Effect 1"), .33, .01);
    effect->SetAnimationName("success");
    Step(10);
    effect->State()->UpdatePose();
    EXPECT_TRUE(effect->State()->GetAttachment(0));
    Step(60);
    effect->State()->UpdatePose();
    EXPECT_FALSE(effect->State()->GetAttachment(0));
}

TEST_F(WorldTest, BlowsCountOnceASwingAndAnExitIsSent) {
    Ref<Node> hero = Node::Create("Hero");
    auto figure = hero->Add<SkeletonAnimation>();
    figure->skeleton = "CharacterSwordsmanMale";
    figure->loop = false;
    figure->flipX = true;
    figure->Initialize();
    Ref<Node> box = Node::Create("Sword", hero);
    box->Add<Shape>()->SetEnabled(false);
    auto track = hero->Add<HitBoxTrack>();
    track->box = box->Get<Shape>();
    track->windows = {{"Attack", .3f, .7f, {1, 1}}};
    auto victim = Place("Victim", {1, 1}, false)->Add<Feeler>();
    for (int swing = 0; swing < 2; swing++) {
        figure->SetAnimationName("");
        figure->SetAnimationName("[Attack] Basic Combo 1");
        Step(60);
    }
    std::erase(victim->log, '.');
    EXPECT_EQ(victim->log, "+Sword-Sword+Sword-Sword");
    auto swing = [&] {
        victim->log.clear();
        figure->SetAnimationName("");
        figure->SetAnimationName("[Attack] Basic Combo 1");
        Step(60);
        std::erase(victim->log, '.');
        return victim->log;
    };
    figure->flipX = false;
    EXPECT_EQ(swing(), "");  // the blow goes the other way, so it misses
    figure->flipX = true;
    track->windows = {{"Attack", .3f, .5f, {1, 1}}, {"Attack", .5f, .7f, {1, 1}}};
    EXPECT_EQ(swing(), "+Sword-Sword+Sword-Sword");  // two blows without a gap
    track->windows = {{"Attack", .5f, .501f, {1, 1}}};
    EXPECT_EQ(swing(), "+Sword-Sword");  // a blow that is over before the next step still counts
}

TEST_F(WorldTest, FiguresLookLeftUnlessTheyAreFlipped) {
    auto figure = Node::Create("Hero")->Add<SkeletonAnimation>();
    figure->skeleton = "CharacterSwordsmanMale";
    figure->Initialize();
    EXPECT_LT(figure->BonePosition("head").x, 0);  // the head is a little ahead of the body
    figure->flipX = true;
    EXPECT_GT(figure->BonePosition("head").x, 0);
}

TEST_F(WorldTest, OnlyTheFallenHaveAFaceInPain) {
    auto figure = Node::Create("Hero")->Add<SkeletonAnimation>();
    figure->skeleton = "CharacterSwordsmanMale";
    figure->Initialize();
    SkeletonState& hero = *figure->State();
    for (auto [motion, hurts] : {std::pair("[Battle] Dying", true), {"[Battle] Revive", false}, {"Idle", false}}) {
        hero.Set(0, motion, false);
        hero.Advance(9);
        hero.UpdatePose();
        EXPECT_EQ(bool(hero.GetAttachment(hero.data->FindSlot("pain"))), hurts) << motion;
    }
}

TEST_F(WorldTest, SoundsKeepTimeWithoutASoundCard) {
    auto source = Node::Create("Speaker")->Add<AudioSource>();
    source->clip = Sounds::Find("ButtonTap");
    source->Play(.5f);
    Time::scale = 0;  // sounds ignore it
    EXPECT_TRUE(source->IsPlaying());
    Step(30);
    EXPECT_TRUE(source->IsPlaying());
    Step(30);
    EXPECT_FALSE(source->IsPlaying());
    EXPECT_GT(Sounds::Find("BGM2Lobby")->Length(), 10);
    std::weak_ptr<const AudioClip> held = source->clip = Sounds::Find("ButtonTap"), music = Sounds::Find("BGM2Lobby");
    Until freed = FreeUnusedAssets();
    EXPECT_FALSE(freed.Holds());
    Step();
    EXPECT_TRUE(freed.Holds() && !held.expired() && music.expired());
    EXPECT_THROW(AudioClip::Decode("x", "OggS damaged"), Failure);
    EXPECT_THROW(SkeletonData::Parse(R"({"bones":[{"name":"a","parent":"b"}]})", [](auto&) { return Sprite(); }),
                 Failure);
}
