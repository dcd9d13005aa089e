// A newcomer's first hour, by who taps only what the guide shows.
#include "engine/ui/SceneView.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/guide/HandTutorialScreen.h"
#include "game/items/Thing.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Belongings.h"
#include "tests/Playing.h"

using namespace Hands;
using GameInformation::TutorialDone;

struct Newcomer : Playing {
    void SetUp() override {
        sandbox::newcomersAreLed = true;
        Playing::SetUp();
    }
    void TearDown() override {
        Playing::TearDown();
        sandbox::newcomersAreLed = false;
    }
    void Arrive() {
        SignInAsGuest();
        MakeCharacter("Marigold");
        Tap("Skip");  // the intro
        WaitForScene("Lobby");
    }
    static Ref<HandTutorialScreen> Hand() {
        for (auto& hand : Node::FindComponents<HandTutorialScreen>())
            if (hand->shade->Active()) return hand;
        return {};
    }
    // Does what is asked for, until it holds.
    void Follow(const char* what, const std::function<bool()>& holds) {
        WaitFor(what, [&] {
            if (holds()) return true;
            for (const char* next : {"TutorialPanel/panel", "TutorialRewardPanel/Confirm"})
                if (auto button = Node::FindActive(next)) return Input::Tap(next), false;
            auto hand = Hand();
            if (!hand || !hand->handObject->Active()) return false;
            Vec2 at = SceneView::OnScreen(*hand->handObject);
            hints += hand->handMessageText->text + "\n";
            auto stick = Node::FindActive("JoystickArea");
            if (Scenes::Active() == "Lobby" && stick && (SceneView::OnScreen(*stick) - at).Length() < 2)
                Input::Swipe(at, at + Vec2{90, 0}, 60);
            else
                Input::TapAt(at);
            return false;
        });
    }
    sandbox::Belongings Own() { return sandbox::Belongings::Of(servers.store, Character()); }
    std::string hints;
};

TEST_F(Newcomer, TapsOnlyWhatTheHandShowsAndHasLearntAllOfIt) {
    patience = 240;
    Arrive();
    EXPECT_FALSE(RoomClient::Game().GetRoom()) << "nobody else is there yet";
    Follow("the end of the guide", [] { return TutorialDone(); });
    WaitFor("the others' village", [] { return RoomClient::Game().GetRoom() && Node::FindTagged("Player"); });
    auto own = Own();
    EXPECT_TRUE(std::any_of(own.pieces.begin(), own.pieces.end(), [](auto& one) { return one.place && one.upgrade; }));
    EXPECT_TRUE(std::any_of(own.pieces.begin(), own.pieces.end(), [](auto& one) { return one.kind == 196; }));
    EXPECT_TRUE(std::any_of(own.companions.begin(), own.companions.end(), [](auto& one) { return one.place > 0; }));
    EXPECT_EQ(Character().level, 5);
    EXPECT_TRUE(Character().stars.empty()) << "the first stage stays to be won";
}

TEST_F(Newcomer, WhoSkipsTheGuideIsAmongTheOthersAtOnce) {
    Arrive();
    Follow("the hand", [] { return bool(Hand()); });
    Tap("SkipGuide");
    Tap("YesButton");
    WaitFor("the others' village", [] { return RoomClient::Game().GetRoom() && Node::FindTagged("Player"); });
    EXPECT_TRUE(TutorialDone());
    EXPECT_FALSE(Hand());
    EXPECT_EQ(sandbox::GuideStep(servers.store, Character()), 2);
}
