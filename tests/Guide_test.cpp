// A newcomer's first hour: the test taps only what the guide shows.
#include "game/flow/guide/Guide.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/SceneView.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Companions.h"
#include "game/core/text/Localization.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/flow/guide/HandTutorialScreen.h"
#include "game/flow/guide/Samples.h"
#include "game/flow/guide/TutorialReward.h"
#include "game/flow/guide/TutorialString.h"
#include "game/flow/hub/people/SpeechBubble.h"
#include "game/flow/reinforce/CharacterReinforceScreen.h"
#include "game/items/Thing.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/rewards/Reward.h"
#include "game/items/slots/ItemSlot.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Mails.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using GameInformation::TutorialDone;

struct Newcomer : Playing {
    void SetUp() override {
        sandbox::newcomerGuideEnabled = true;
        Playing::SetUp();
    }
    void TearDown() override {
        EXPECT_EQ(misplaced, List<std::string>()) << "these hints lay on what is to be read, or far from the hand";
        Playing::TearDown();
        sandbox::newcomerGuideEnabled = false;
    }
    void Arrive(int channel = 0) {
        SignInAsGuest();
        // Channel 1 is in row 1, because row 0 is "Random".
        if (channel) {
            Tap("ChannelButton");
            Tap("ChannelSelectPanel/Row" + std::to_string(channel));
        }
        MakeCharacter("Marigold");
        Tap("Skip");  // the intro
        WaitForScene("Lobby");
    }
    static Ref<HandTutorialScreen> Hand() {
        for (auto& hand : Node::FindComponents<HandTutorialScreen>())
            if (hand->shade->Active()) return hand;
        return {};
    }
    static bool Covers(HandTutorialScreen& hand, const Ref<Node>& sign) {
        if (!sign) return false;
        Vec2 apart = SceneView::MiddleOnScreen(*sign) - SceneView::MiddleOnScreen(*hand.textContainer);
        Vec2 reach = (sign->Size() + hand.textContainer->Size()) * .5f;
        return std::abs(apart.x) < reach.x && std::abs(apart.y) < reach.y;
    }
    static bool CoversTitle(HandTutorialScreen& hand) {  // whether the hint covers the stage's title
        auto title = Node::FindActive("StageNameLabel");
        return title && !title->Get<Text>()->text.empty() && Covers(hand, title);
    }
    // Whether the hint is far from the hand, or it or its "Skip" button cover text that the player should read.
    static bool IsMisplaced(HandTutorialScreen& hand) {
        constexpr float halfAScreen = 640;
        Vec2 apart = hand.textContainer->AnchoredPosition() - hand.handObject->AnchoredPosition();
        if (apart.Length() > halfAScreen) return true;
        // "uiObject" shows the combat power.
        if (CoversTitle(hand) || Covers(hand, Node::FindActive("uiObject"))) return true;
        bool isPanelDark = hand.sides[0]->node->Active() && hand.sides[0]->color.a > 0;
        if (isPanelDark) return false;  // only what the hand points at is to be read
        return std::ranges::any_of(hand.TextAreas(), [&](const Box& letters) {
            return std::ranges::any_of(List<Ref<Node>>{hand.textContainer, hand.SkipGuide}, [&](auto& sign) {
                Vec2 at = sign->AnchoredPosition(), half = sign->Size() * .5f;
                return sign->Active() && letters.Overlaps({at.x - half.x, at.y - half.y, at.x + half.x, at.y + half.y});
            });
        });
    }
    // Taps whatever the guide asks for, until `holds` returns true.
    void Follow(const char* what, const std::function<bool()>& holds) {
        WaitFor(what, [&] {
            if (holds()) return true;
            for (const char* window : {"LoadingWindowPanel", "LoadingWindowPanel2"})  // these take all taps
                if (Node::FindActive(window)) return false;
            if (auto words = Node::FindActive("TutorialPanel/panel")) {
                if (auto note = Hand(); note && IsMisplaced(*note)) misplaced.Add(note->handMessageText->text);
                tap(SceneView::MiddleOnScreen(*words));
                return false;
            }
            if (auto confirm = Node::FindActive("TutorialRewardPanel/Confirm")) {
                if (SceneView::IsTappable(*confirm)) Input::Tap("TutorialRewardPanel/Confirm");
                return false;
            }
            auto hand = Hand();
            if (!hand || !hand->handObject->Active()) return false;
            Vec2 at = SceneView::MiddleOnScreen(*hand->handObject);
            hints += hand->handMessageText->text + "\n";
            if (IsMisplaced(*hand)) Loop::Run(2);  // a panel that has just opened needs a moment to take its place
            if (!Hand()) return false;
            if (IsMisplaced(*hand)) misplaced.Add(hand->handMessageText->text);
            auto stick = Node::FindActive("JoystickArea");
            if (Scenes::Active() == "Lobby" && stick && (SceneView::MiddleOnScreen(*stick) - at).Length() < 2)
                Input::Swipe(at, at + Vec2{90, 0}, 60);
            else
                tap(at);
            return false;
        });
    }
    static bool IsStrongSword(const sandbox::OwnedPiece& piece) { return piece.kind == 1 && piece.upgrade; }
    sandbox::Belongings Own() { return sandbox::Belongings::Of(servers.store, Character()); }
    void (*tap)(Vec2 at) = Input::TapAt;
    std::string hints;
    List<std::string> misplaced;
};

TEST_F(Newcomer, IsGreetedByTheSmithWhoseWordsStandOverHim) {
    Arrive();
    WaitToSee("TutorialPanel");
    auto said = Node::FindComponents<SpeechPlace>();
    ASSERT_EQ(said.Count(), 1);
    auto camera = Camera::Main();
    float smith = camera->WorldToScreen(Node::FindActive("LobbyNpcs/Blacksmith")->Position()).x;
    float own = camera->WorldToScreen(Node::FindTagged("Player")->Position()).x;
    float words = SceneView::MiddleOnScreen(*said[0]->Words).x;
    EXPECT_LT(std::abs(words - smith) * 2, std::abs(words - own));
}

TEST_F(Newcomer, SeesNoButtonsUntilHeWalks) {
    Arrive();
    WaitToSee("TutorialPanel");
    auto buttons = Node::FindActive("LobbyHUDPanel")->Get<CanvasGroup>();
    int flashes = 0;  // frames between two sentences that show them
    int watch = Loop::On(Loop::Phase::Draw, [&] { flashes += buttons->alpha > 0; });
    Follow("the stick", [] { return bool(Hand()); });
    Loop::Off(watch);
    EXPECT_EQ(flashes, 0);
}

TEST_F(Newcomer, MaySkipAllThatIsSaidInOnePlace) {
    Arrive();
    WaitToSee("TutorialPanel");
    Tap("TutorialPanel/Skip");
    WaitFor("the way to the gate", [] { return Node::FindActive("ArrowTutorialPanel") && Hand(); });
    Follow("words over the fight", [] { return Scenes::Active() == "Forest" && Guide::IsOpen("TutorialPanel"); });
    Tap("TutorialPanel/Skip");
    GameInformation::CurHp = GameInformation::MaxHp = 1e6;
    DynamicErrorScreen::Say("You can activate it by after level 20.");
    for (int frame = 0; frame < 6 * 60; frame++) {
        Loop::Run(1);
        ASSERT_FALSE(Hand()) << "the fight is the player's own, after " << frame << " frames";
    }
    Tap("OkayButton");
    auto own = PlayerController::playerController();
    Vec2 stick = SceneView::MiddleOnScreen(*Node::FindActive("JoystickArea"));
    WaitFor("a step", [&] {  // a monster's hit may throw the character back
        float before = own->parent->Position().x;
        Input::Swipe(stick, stick + Vec2{90, 0}, 30);
        return own->parent->Position().x > before + 1;
    });
    WaitFor("the blow", [&] {
        if (own->player->AnimationName().starts_with("[Attack]")) return true;
        // a tap is lost while a monster's hit throws the character back
        Input::Tap("Attack");
        return false;
    });
}

TEST_F(Newcomer, TapsOnlyWhatTheHandShowsAndHasLearntAllOfIt) {
    patience = 240;
    Arrive();
    EXPECT_FALSE(RoomClient::Game().GetRoom()) << "nobody else is there yet";
    Follow("words over the fight", [] { return Scenes::Active() == "Forest" && Guide::IsOpen("TutorialPanel"); });
    EXPECT_EQ(Time::scale, 0) << "it waits";
    Follow("the end of the guide", [] { return TutorialDone(); });
    WaitFor("the others' village", [] { return RoomClient::Game().GetRoom() && Node::FindTagged("Player"); });
    auto own = Own();
    EXPECT_TRUE(std::ranges::any_of(own.pieces, [](auto& one) { return one.place && IsStrongSword(one); }));
    EXPECT_TRUE(std::any_of(own.pieces.begin(), own.pieces.end(), [](auto& one) { return one.kind == 196; }));
    EXPECT_TRUE(std::any_of(own.companions.begin(), own.companions.end(), [](auto& one) { return one.place > 0; }));
    EXPECT_EQ(own.SkillLevel(2), 1);
    EXPECT_EQ(Character().level, 6);
    EXPECT_EQ(Character().stars, std::vector{3}) << "the guide's fight was the first stage";
    for (const char* quest : {"today/clears", "today/perfect"})
        EXPECT_EQ(sandbox::Counters::Of(servers.store, Character())[quest], 1) << quest;
    Tap("Adventure");
    WaitForScene("WorldMap");
    Tap("Stage1");
    WaitToSee("startObject");
}

TEST_F(Newcomer, WhoSkipsTheGuideIsAmongTheOthersAtOnce) {
    Arrive(2);
    Follow("the hand", [] { return bool(Hand()); });
    Tap("SkipGuide");
    Tap("YesButton");
    WaitFor("the others' village", [] { return RoomClient::Game().GetRoom() && Node::FindTagged("Player"); });
    EXPECT_EQ(Node::FindActive("ChannelText")->Get<Text>()->text, "Channel 2");
    EXPECT_TRUE(RoomClient::Game().GetRoom()->name.ends_with(":Channel2")) << RoomClient::Game().GetRoom()->name;
    EXPECT_TRUE(TutorialDone());
    EXPECT_FALSE(Hand());
    EXPECT_EQ(sandbox::CompletedGuideSteps(servers.store, Character()), 2);
}

TEST_F(Newcomer, WhoTakesBackWhatTheSmithNeedsIsShownItOnceMore) {
    patience = 240;
    Arrive();
    Follow("the start", [] {
        auto hand = Hand();
        return hand && hand->handMessageText->text == Localization::Localize("Tap to start Upgrade");
    });
    auto bench = UIScreenManager::Instance()->Open<SmithBench>("BlacksmithUpgradeEquipmentPanel");
    Thing material;
    for (auto& one : Own().pieces)
        if (Thing sword = Thing::Find(ItemSlot::Weapon, one.id); BenchScreen::Mark(sword) != BagItemMark::None)
            material = sword;
    bench->Take(material);  // takes the sword off the bench again, as a quick second tap does
    bool wasLedOut = false;
    Follow("the strong sword", [&] {
        wasLedOut |= !Node::FindActive("BlacksmithUpgradeEquipmentPanel");
        return std::ranges::any_of(Own().pieces, IsStrongSword);
    });
    EXPECT_FALSE(wasLedOut);
}

TEST_F(Newcomer, WhoClosesAResultWithATapWithinOneFrameIsLedOnAtOnce) {
    patience = 240;
    Arrive();
    Follow("the upgrade", [] { return Guide::IsOpen("UpgradeSucessPanel") && Hand(); });
    Vec2 at = SceneView::MiddleOnScreen(*Hand()->handObject);
    Input::ProcessEvents({.touches = {{0, TouchEvent::Phase::Begin, at}, {0, TouchEvent::Phase::End, at}}});
    Loop::Step();
    Input::ProcessEvents({});
    Loop::Run(30);
    EXPECT_TRUE(Guide::IsOpen("TutorialPanel"));
}

TEST_F(Newcomer, WhoClosesAResultBeforeTheHandComesIsLedOnAtOnce) {
    patience = 240;
    Arrive();
    constexpr int aMoment = 30;  // frames
    Follow("the upgrade", [] { return Guide::IsOpen("UpgradeSucessPanel"); });
    Tap("UpgradeSucessPanel/close");
    Loop::Run(aMoment);
    EXPECT_TRUE(Guide::IsOpen("TutorialPanel"));
    Follow("the stronger companion", [] { return Guide::IsOpen("CompanionStrengthenResultPanel"); });
    Tap("CompanionStrengthenResultPanel/close");
    WaitToSee("YesButton");
    Loop::Run(aMoment);
    EXPECT_TRUE(Hand()) << "it points at the question's answer";
}

TEST_F(Newcomer, WhoTakesBackACompanionIsShownItOnceMore) {
    patience = 240;
    Arrive();
    for (auto [panel, hint] : {std::pair("CompanionStrengthenPanel", "Strengthen start"),
                               {"CompanionEvolvePanel", "Click to the evolve button"}}) {
        Follow(hint, [&] {
            return Guide::IsOpen(panel) && Hand() && Hand()->handMessageText->text == Localization::Localize(hint);
        });
        auto companions = InventoryDataHandler::Instance().Things(ItemSlot::Companion);
        auto other =
            std::ranges::find_if(companions, [](auto& one) { return BenchScreen::Mark(one) != BagItemMark::None; });
        BenchScreen::Offer(*other);
    }
    Follow("the evolved companion", [this] {
        auto own = Own();
        return std::ranges::count(own.companions, 441, &sandbox::OwnedCompanion::kind) == 0;
    });
}

TEST_F(Newcomer, WhoTapsAllTwiceInLongFramesHasLearntItToo) {
    patience = 240;
    Arrive();
    tap = [](Vec2 at) {
        constexpr double aLongFrame = .2;  // longer than a tap, so a tap begins and ends in one frame
        for (int i = 0; i < 2; i++) {
            Input::ProcessEvents({.touches = {{0, TouchEvent::Phase::Begin, at}, {0, TouchEvent::Phase::End, at}}});
            Loop::Step(aLongFrame);
            Input::ProcessEvents({});
            Loop::Step(aLongFrame);
        }
    };
    Follow("the end of the guide", [] { return TutorialDone(); });
}

TEST_F(Newcomer, GoesOnWhereTheGameWasEndedAndHasAllOnce) {
    patience = 240;
    Arrive();
    auto upgraded = [this] {
        auto own = Own();
        return std::ranges::any_of(own.pieces, IsStrongSword);
    };
    auto evolved = [this] {
        auto own = Own();
        return std::ranges::count(own.companions, 441, &sandbox::OwnedCompanion::kind) == 0;
    };
    std::pair<const char*, std::function<bool()>> ends[] = {
        {"the won fight", [this] { return sandbox::CompletedGuideSteps(servers.store, Character()) == 1; }},
        {"the smith", [] { return bool(Node::FindActive("BlacksmithUpgradeEquipmentPanel")); }},
        {"the strong sword", upgraded},
        {"the evolved companion", evolved}};
    for (auto& [what, holds] : ends) {
        Follow(what, holds);
        StateResets::RunCharacterResets(true);  // the game's state is lost, as when its process ends
        RestartGame();
        ContinueWithCharacter();
    }
    Follow("the end of the guide", [] { return TutorialDone(); });
    EXPECT_EQ(Character().level, 6);
    auto own = Own();
    EXPECT_EQ(std::ranges::count(own.pieces, 1, &sandbox::OwnedPiece::kind), 2) << "one of three was used up";
    EXPECT_EQ(std::ranges::count(own.pieces, 196, &sandbox::OwnedPiece::kind), 1);
    errors.clear();
}

TEST_F(Newcomer, SkipsTheGuideFromWhereverItIs) {
    std::pair<const char*, std::function<bool()>> places[] = {
        {"the map", [] { return Scenes::Active() == "WorldMap" && Hand(); }},
        {"the fight", [] { return Scenes::Active() == "Forest" && Hand(); }},
        {"a panel", [] { return Node::FindActive("BlacksmithPanel") && Hand(); }}};
    for (auto& [what, holds] : places) {
        SCOPED_TRACE(what);
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf(what));
        RestartGame();
        SignInAsGuest();
        MakeCharacter(std::string("Mari") + what[4]);
        Tap("Skip");
        WaitForScene("Lobby");
        patience = 120;
        Follow(what, holds);
        Tap("SkipGuide");
        Tap("YesButton");
        WaitFor("the others' village", [] {
            return Scenes::Active() == "Lobby" && RoomClient::Game().GetRoom() && Node::FindTagged("Player");
        });
        EXPECT_TRUE(TutorialDone());
        Loop::Run(120);
        EXPECT_FALSE(Hand());
    }
}

TEST_F(Newcomer, AFightThatIsWonWhileTheLineHangsCountsAfterwards) {
    patience = 240;
    Arrive();
    Follow("the fight", [] { return Scenes::Active() == "Forest" && Hand(); });
    Refuse("renew_Clear_All_Tutorial", "clearAllTutorial");
    Tap("SkipGuide");
    Tap("YesButton");
    WaitFor("the refusal", [] { return Guide::IsOpen("DynamicErrorPanel"); });
    Tap("OkayButton");
    servers.game.injectedFaults.assign(2, {"renew_Update_TutorialDone", sandbox::Fault::CutShort});
    Follow("the smith", [] { return bool(Node::FindActive("BlacksmithPanel")); });
    EXPECT_EQ(std::ranges::count(Own().companions, 441, &sandbox::OwnedCompanion::kind), 3);
    errors.clear();
}

TEST_F(Newcomer, IsLedToTheEndAlsoWhereTheServerHasNoGifts) {
    patience = 240;
    Arrive();
    servers.game.injectedFaults = {{"renew_Update_TutorialDone", sandbox::Fault::None, 200, "1", 2}};
    Follow("the fight's rewards", [] { return Guide::IsOpen("DropSystemPanel"); });
    EXPECT_EQ(GameInformation::PlayerLevel, 2);
    EXPECT_EQ(UIScreenManager::Instance()->Open<DropSystemScreen>("DropSystemPanel")->droppableItems.Count(), 4);
    auto withSkillPoint = Character();
    withSkillPoint.skillPoints = 1;
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), withSkillPoint);
    Follow("the end of the guide", [] { return TutorialDone(); });
}

TEST_F(Newcomer, WhoHasNoPotionOrSkillYetIsNotAskedToUseOne) {
    Arrive();
    Follow("the stick", [] { return bool(Hand()); });
    auto own = Own();
    own.potions.clear();
    own.Save(servers.store, Character());
    InventoryDataHandler::Instance().itemInventorySlot.clear();
    for (auto& slot : SkillsDataHandler::Instance().EquippedSkillsSlotList) slot.skillItemData = {};
    auto isAboutMana = [] {
        return Hand() && Hand()->handMessageText->text == Localization::Localize("Check your MP");
    };
    Follow("what is said of mana", isAboutMana);
    EXPECT_NE(hints.find(Localization::Localize("Tap to Strike once")), hints.npos);
    for (const char* left : {"You forgot to equip a potion. Let's equip a potion", "Tap to use skill"})
        EXPECT_EQ(hints.find(Localization::Localize(left)), hints.npos) << left;
}

TEST_F(Newcomer, WhoseWorkFailsOrWhoHasTheSkillIsLedOn) {
    patience = 240;
    Arrive();
    auto own = Own();
    own.skills.push_back({.id = 2, .level = 1, .slot = 2});
    own.Save(servers.store, Character());
    SkillsDataHandler::Instance().isFirstLoadSkillsInventory = false;
    ScopedValue fails(sandbox::Deal::forcedLuck, -1);
    Follow("the last gifts", [] {
        auto gift = Node::FindActive("TutorialRewardPanel/Name");
        return gift && gift->Get<Text>()->text == "Steel Sword";
    });
    auto gifts = UIScreenManager::Instance()->Open<ObtainScreen>("TutorialRewardPanel")->list;
    EXPECT_EQ(gifts->ChildCount(), 2) << "sword and experience; this server gives no companion";
    Follow("the end of the guide", [] { return TutorialDone(); });
    EXPECT_TRUE(std::ranges::none_of(Own().pieces, IsStrongSword));
    EXPECT_NE(hints.find(Localization::Localize("Strengthen start")), hints.npos);
    EXPECT_EQ(hints.find(Localization::Localize("Tap on Skill to have a view of your skills")), hints.npos);
    misplaced.clear();  // the panel for strengthening is so full that the way back is explained far from the hand
}

TEST_F(Newcomer, WhoSpendsTheLastGoldOnAnEvolutionLearnsOfTheTeam) {
    Arrive();
    Follow("the evolution", [] { return Guide::IsOpen("CompanionEvolvePanel"); });
    auto own = Character();
    own.gold = GameDictionary::companionEvolveGoldPrice[0];
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), own);
    GameInformation::SetPlayerGold(own.gold);
    Follow("the team", [] { return Guide::IsOpen("CompanionPVEEquipPanel"); });
}

TEST_F(Newcomer, WhoseSecondTapsComeLateHasLearntItToo) {
    patience = 240;
    Arrive();
    tap = [](Vec2 at) {
        constexpr int late = 25;  // frames; too late to be ignored as a slip of the finger
        for (int i = 0; i < 2; i++) {
            Input::TapAt(at);
            Loop::Run(late);
        }
    };
    Follow("the end of the guide", [] { return TutorialDone(); });
    for (const char* lesson : {"Tap to Strike once", "Tap to use skill"})
        EXPECT_NE(hints.find(Localization::Localize(lesson)), hints.npos) << lesson;
}

TEST_F(Newcomer, SheSpeaksOnlyOnceAQuestionIsAnsweredAndTheFightWaitsForHer) {
    Arrive();
    Follow("the blow",
           [] { return Hand() && Hand()->handMessageText->text == Localization::Localize("Tap to Strike once"); });
    Input::TapAt(SceneView::MiddleOnScreen(*Hand()->handObject));
    Loop::Run(15);
    Input::Tap("Pause");
    Loop::Run(120);
    EXPECT_FALSE(Guide::IsOpen("TutorialPanel"));
    Tap("NoButton");
    WaitToSee("TutorialPanel");
    EXPECT_EQ(Time::scale, 0);
}

TEST_F(Newcomer, WhoeverReadsSlowlyStrikesAndCastsFirst) {
    constexpr int aMinute = 60 * 60;
    Arrive();
    for (const char* hint : {"Tap to start Auto-Play", "Tap to Strike once", "Tap to use skill"}) {
        auto isShown = [&] { return Hand() && Hand()->handMessageText->text == Localization::Localize(hint); };
        Follow(hint, isShown);
        constexpr float far = 500;
        Vec2 apart = SceneView::MiddleOnScreen(*Hand()->handObject) - SceneView::MiddleOnScreen(*Hand()->textContainer);
        EXPECT_LT(apart.Length(), far) << hint;
        int left = GameInformation::monsterNeedTokill;
        double health = GameInformation::CurHp;
        Loop::Run(aMinute);
        EXPECT_EQ(GameInformation::monsterNeedTokill, left) << hint;
        EXPECT_GE(GameInformation::CurHp, health * .8) << hint << ": at most a blow that was on its way";
        EXPECT_TRUE(Hand()) << hint;
        Tap("SkipGuide");
        Loop::Run(60 * 6);  // thinks about it
        Tap("NoButton");
        WaitFor(hint, isShown);
    }
}

TEST_F(Newcomer, WhatIsSaidOfAFightEndsWithIt) {
    patience = 240;
    Arrive();
    Follow("the fight", [] { return Scenes::Active() == "Forest" && Hand(); });
    GameInformation::monsterNeedTokill = 0;
    WaitFor("the victory", [] { return Guide::IsOpen("StageClearPanel"); });
    WaitFor("the way home", [] {
        EXPECT_FALSE(Guide::IsOpen("TutorialPanel"));
        return Guide::IsOpen("TutorialPanel") || (Guide::IsOpen("DropSystemPanel") && Hand());
    });
}

TEST_F(Newcomer, WhoFallsReadsOnlyThatAndIsLedToTheGateAgain) {
    Arrive();
    Follow("the sword",
           [] { return Hand() && Hand()->handMessageText->text == Localization::Localize("Tap to Strike once"); });
    GameInformation::CurHp = 0;
    PlayerControlEvent::playerControlEvent()->Die(true, true);
    WaitToSee("GameOverPanel");
    for (int frame = 0; frame < 6 * 60; frame++) {
        Loop::Run(1);
        ASSERT_FALSE(Hand() || Guide::IsOpen("TutorialPanel"));
    }
    Tap("GameOverPanel/Village");
    WaitForScene("Lobby");
    Follow("words over the fight", [] { return Scenes::Active() == "Forest" && Guide::IsOpen("TutorialPanel"); });
}

TEST_F(Newcomer, WhoLeavesTheFightStraysOrClosesAPanelIsLedOn) {
    patience = 240;
    Arrive();
    Follow("the start with a potion", [this] {
        return hints.find(Localization::Localize("Tap to Close button")) != hints.npos &&
               !Guide::IsOpen("WorldMapInventoryPanel");
    });
    UIScreenManager::Instance()->CallScreen("WorldMapStartPanel", "OnBackButtonClick");
    Follow("words over the fight", [] { return Scenes::Active() == "Forest" && Guide::IsOpen("TutorialPanel"); });
    Tap("TutorialPanel/Skip");
    Loop::Run(60);
    LeaveStage::ReturnToVillage();
    WaitForScene("Lobby");
    for (const char* panel :
         {"BlacksmithUpgradeEquipmentPanel", "CompanionStrengthenPanel", "CompanionEvolvePanel", "SkillsPanel"}) {
        Follow(panel, [panel] { return Guide::IsOpen(panel) && Hand(); });
        UIScreenManager::Instance()->AllBack();
        EXPECT_FALSE(Guide::IsOpen(panel)) << panel;
    }
    Ways::To("WorldMap");
    WaitForScene("WorldMap");
    Follow("the end of the guide", [] { return TutorialDone(); });
}

TEST_F(Newcomer, WhoAlsoPressesTheBackKeyEachTimeIsLedOnAtOnce) {
    patience = 240;
    Arrive();
    tap = [](Vec2 at) {
        const bool isToldSomething = Guide::IsOpen("TutorialPanel");
        Input::Press("Escape", 2);
        auto question =
            UIScreenManager::Instance()->Open<DynamicYesNoConfirmationScreen>("DynamicYesNoConfirmationPanel");
        const bool isAskedWhetherToQuit = question && question->interrupts;
        if (isAskedWhetherToQuit) Tap("NoButton");
        constexpr int aMoment = 5;  // frames
        Loop::Run(aMoment);
        EXPECT_TRUE(Hand() || Guide::IsOpen("TutorialPanel") || Guide::IsOpen("TutorialRewardPanel"));
        // Otherwise the key has pressed the close button that the hand shows.
        if (isToldSomething || isAskedWhetherToQuit) Input::TapAt(at);
    };
    Follow("the end of the guide", [] { return TutorialDone(); });
}

TEST_F(Newcomer, WhoStraysToTheMapCanBeginOnlyTheGuidesFight) {
    patience = 120;
    Arrive();
    auto expectRefusal = [this] {
        EXPECT_EQ(Message(), Localization::Localize("You cannot do this during the tutorial."));
        Tap("OkayButton");
    };
    Follow("the first stage", [] { return Guide::IsOpen("WorldMapStartPanel") && Hand(); });
    EXPECT_FALSE(Node::FindActive("AutoRepeatObject")->Get<Toggle>()->interactable);
    WorldMapStage::OfferAutoAdvance();
    expectRefusal();
    Follow("the results", [] { return Guide::IsOpen("DropSystemPanel") && Hand(); });
    UIScreenManager::Instance()->CallScreen("DropSystemPanel", "OnReplayButtonClick");  // before the hand covers it
    expectRefusal();
    Follow("the smith", [] { return Guide::IsOpen("BlacksmithPanel"); });
    Ways::To("WorldMap");
    WaitForScene("WorldMap");
    WorldMapStage::Instance()->OnStageClick(1);
    WaitToSee("startObject");
    UIScreenManager::Instance()->CallScreen("WorldMapStartPanel", "OnStartButtonClick");
    expectRefusal();
    Follow("the way back", Guide::IsVillageInFront);
}

TEST_F(Newcomer, WhoSellsOrSpendsWhatALessonNeedsIsLedOn) {
    Arrive();
    Follow("the troll", [] { return Guide::IsOpen("CompanionDetailPanel") && Hand(); });
    UIScreenManager::Instance()->CallScreen("CompanionInventoryPanel", "ShowBundleSellScreen");
    WaitToSee("inventoryBundleSellScreen");
    hints.clear();
    Follow("the way out of the sale", [] { return !Node::FindActive("inventoryBundleSellScreen"); });
    EXPECT_EQ(hints, Localization::Localize("Tap to return to lobby") + "\n") << "it never leads to selling";
    auto own = Own();
    std::erase_if(own.companions, [](auto& one) { return one.upgrade == 4; });
    own.Save(servers.store, Character());
    PetInventoryDataHandler::Instance().isFirstLoadPetInventory = false;
    Follow("a new skill", [] { return Guide::IsOpen("SkillNoticePanel") && Hand(); });
    UIScreenManager::Instance()->AllBack();
    auto character = Character();
    character.skillPoints = SkillsDataHandler::Instance().playerAvailableSP = 0;
    sandbox::Players::Save(servers.store, servers.store.All<sandbox::Account>().at(0), character);
    Follow("the end of the guide", [] { return TutorialDone(); });
    misplaced.clear();  // the panel for strengthening is so full that the way back is explained far from the hand
}

TEST_F(Playing, TheCharactersValuesCanBeReadAnewAfterALesson) {
    Play();
    WaitFor("the village's room", [] { return RoomClient::Game().GetRoom(); });
    int level = GameInformation::PlayerLevel;
    UIScreenManager::Instance()->Show("ChannelSelectPanel");
    auto answer = [this](const char* body) {
        servers.game.injectedFaults = {{"renew_Character_InfoAndStats", sandbox::Fault::None, 200, body}};
        Wait(TutorialReward::Load_Info_and_Stats());
    };
    answer(R"({"Character_InfoAndStats":{"retCode":-10}})");
    EXPECT_TRUE(Guide::IsOpen("ChannelSelectPanel")) << "a refusal changes nothing";
    answer(R"({"Character_InfoAndStats":{"retCode":1,"Character_Info_Data":[{"PlayerGold":"77","STR":9}]}})");
    EXPECT_EQ(GameInformation::PlayerGold(), 77);
    EXPECT_EQ(GameInformation::BaseStrength, 9);
    EXPECT_EQ(GameInformation::PlayerLevel, level) << "what is not told stays";
    EXPECT_TRUE(Guide::IsVillageInFront()) << "its panels are closed";
}

TEST(GuideWords, HaveNumbers) {
    TutorialString words;
    EXPECT_STREQ(words.Item(12, false), "Skill set finish");
    EXPECT_STREQ(words.Item(4, true), "Finish them fast so we can go back to our village.");
    for (auto [index, tip] : {std::pair(13, false), {5, true}, {-1, false}}) EXPECT_FALSE(words.Item(index, tip));
}

// --- Later lessons, for a player who has long finished the newcomer's guide

struct LaterLessons : Newcomer {
    void StartLesson(int lesson) {
        sandbox::newcomerGuideEnabled = false;
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf("rich"));
        SignInAsGuest();
        sandbox::newcomerGuideEnabled = true;
        auto counters = sandbox::Counters::Of(servers.store, Character());
        counters["guide/" + std::to_string(lesson)] = 0;
        counters.Save(servers.store, Character());
        patience = 120;
        Tap("StartButton");
        WaitForVillage();
    }
    int Counter(const std::string& name) { return sandbox::Counters::Of(servers.store, Character())[name]; }
};

TEST_F(LaterLessons, StrengtheningCostsNothingAndBringsGold) {
    StartLesson(14);
    auto gold = Character().gold;
    Follow("the upgrade", [] { return bool(Node::FindActive("TutorialPanel")); });
    auto slot = UIScreenManager::Instance()->Open<CharacterReinforceScreen>("CharacterReinforceScreen")->GetSlot(0);
    EXPECT_EQ(slot->statLevelLabel->text, "Level 1");
    Follow("the reward", [&] { return Character().gold > gold && Guide::IsVillageInFront(); });
    EXPECT_EQ(Character().gold, gold + 300'000);
    EXPECT_EQ(GameInformation::PlayerGold(), gold + 300'000);
    EXPECT_FALSE(GameInformation::Tutorialing);
    EXPECT_FALSE(Node::FindActive("hudContainer")) << "the menu that was opened for it";
}

TEST_F(LaterLessons, WhoIsAskedMeanwhileAnswersFreely) {
    StartLesson(14);
    Follow("the stats", [] { return Guide::IsOpen("CharacterReinforceScreen"); });
    bool answered = false;
    DynamicYesNoConfirmationScreen::Ask("Leave?", [&] { answered = true; });
    constexpr int longEnough = 600;  // frames, in which the hand would look for its next target
    Loop::Run(longEnough);
    Tap("YesButton");
    EXPECT_TRUE(answered);
}

TEST_F(LaterLessons, WhoSkipsOneIsLeftInPeace) {
    StartLesson(14);
    Follow("the stats", [] { return Guide::IsOpen("CharacterReinforceScreen") && Hand(); });
    constexpr int slowTap = 38;  // frames
    auto skip = Hand()->SkipGuide;
    for (int taps = 0; taps < 4; taps++) {
        Input::TapAt(SceneView::MiddleOnScreen(*skip));
        Loop::Run(slowTap);
    }
    EXPECT_FALSE(Node::FindActive("YesButton")) << "whoever taps on has not meant it";
    Tap("SkipGuide");
    Tap("YesButton");
    WaitForScene("LoadingScreen");
    WaitForVillage();
    constexpr double longEnough = 3;  // seconds without a greeting, in which a lesson would begin
    for (double since = Time::RealSecondsSinceStart(); Time::RealSecondsSinceStart() - since < longEnough; Loop::Run(1))
        if (!Guide::IsVillageInFront() && !GameInformation::Tutorialing) {
            UIScreenManager::Instance()->AllBack();
            since = Time::RealSecondsSinceStart();
        }
    EXPECT_FALSE(GameInformation::Tutorialing);
    EXPECT_EQ(Counter("guide/14"), 0) << "it comes again another time";
}

TEST_F(LaterLessons, TheArenaIsShownAgainstNobodyAndBringsTickets) {
    StartLesson(13);
    auto room = [] { return RoomClient::Game().GetRoom(); };
    Follow("the matching", [&] { return Guide::IsOpen("MatchingPanel") && room(); });
    EXPECT_EQ(GetPropAs<std::string>(room()->props, "RoomEnable"), "False") << "nobody is drawn into it";
    Tap("BackButton");
    EXPECT_TRUE(Guide::IsOpen("MatchingPanel"));
    Follow("the fight", [] { return Scenes::Active() == "ArenaField"; });
    Follow("the reward", [this] { return Counter("arenaTickets") == 5 && Guide::IsVillageInFront(); });
    EXPECT_EQ(Counter("today/arena"), 0) << "no ticket was used";
    EXPECT_FALSE(GameInformation::Tutorialing);
}

TEST_F(LaterLessons, WhoFallsOutOfTheArenaIsLedThereAgainAndMaySkipIt) {
    StartLesson(13);
    Follow("the fight", [] { return Scenes::Active() == "ArenaField" && Node::FindActive("Pause"); });
    Tap("Pause");
    EXPECT_EQ(Message(), Localization::Localize("You cannot do this during the tutorial."));
    ArenaHandler::ToLobby();  // as after a lost connection
    WaitForVillage();
    Follow("the arena's lobby", [] { return Guide::IsOpen("ArenaLobbyPanel") && Hand(); });
    Tap("SkipGuide");
    Tap("YesButton");
    WaitFor("the village", [] { return Guide::IsVillageInFront() && RoomClient::Game().GetRoom(); });
    EXPECT_FALSE(GameInformation::Tutorialing);
    EXPECT_EQ(Counter("guide/13"), 0);
}

TEST_F(LaterLessons, ASwordIsReforgedAndRisesAndTheOwnBagsComeBack) {
    StartLesson(17);
    auto own = engine::ToJson(Own());
    for (const char* panel : {"BlacksmithReforgePanel", "UpgradeSucessFusionPanel", "BlacksmithTranscendencePanel"}) {
        Follow(panel, [panel] { return Guide::IsOpen(panel) && Hand(); });
        UIScreenManager::Instance()->AllBack();
    }
    Follow("the sample sword", [] { return SampleReforgingItems::IsTranscended(); });
    EXPECT_EQ(engine::ToJson(Own()), own);
    Follow("the reward", [this] { return Counter("guide/17") && Guide::IsVillageInFront(); });
    auto& bags = InventoryDataHandler::Instance();
    WaitFor("the own bags", [&] { return bags.firstLoadWeapon && bags.firstLoadMaterial; });
    EXPECT_FALSE(SampleReforgingItems::Sword());
    EXPECT_GT(bags.Things(ItemSlot::Weapon).Count(), 1);
}

TEST_F(LaterLessons, WhatAFullBagHasNoRoomForComesByLetter) {
    constexpr int crystalPiece = 661, sageStone = 799;
    StartLesson(17);
    auto own = Own();
    std::erase_if(own.materials, [](auto& one) { return one.kind == crystalPiece || one.kind == sageStone; });
    own.Places(sandbox::MaterialBag) = own.Filled(sandbox::MaterialBag);
    own.Save(servers.store, Character());
    auto letters = [this] { return sandbox::Mails::In(servers.store, Character(), false).size(); };
    auto before = letters();
    Follow("the reward", [this] { return Counter("guide/17") && Guide::IsVillageInFront(); });
    EXPECT_EQ(letters(), before + 1);
    EXPECT_EQ(Own().OwnedCount(crystalPiece), 0);
}

TEST_F(LaterLessons, WhatNobodyIsOfferedCanBeTaughtNevertheless) {
    constexpr int fragments = 15;
    constexpr int followers = 16;
    constexpr int fragment = 931;
    constexpr int better = 1133;
    StartLesson(fragments);
    auto teach = [this](int lesson) {
        bool& done =
            lesson == fragments ? GameInformation::IsZuvevFragmentTutorialAll : GameInformation::IsFollowerTutorialAll;
        auto own = engine::ToJson(Own());
        Guide::StartLesson(lesson);
        Follow("its words", [] { return bool(Node::FindActive("TutorialPanel")); });
        EXPECT_EQ(engine::ToJson(Own()), own) << "all was made up";
        Follow("the reward", [&] { return done && Guide::IsVillageInFront(); });
        EXPECT_TRUE(Counter("guide/" + std::to_string(lesson)));
    };
    auto has = [](int kind) { return InventoryDataHandler::Instance().OwnedMaterialCount(kind); };
    int before = has(fragment);
    teach(fragments);
    WaitFor("the own materials", [&] { return has(fragment) == before + 1; });
    auto hasBetter = [&] { return std::ranges::count(Own().costumes, better, &sandbox::OwnedCostume::kind); };
    auto had = hasBetter();
    teach(followers);
    EXPECT_EQ(hasBetter(), had + 1);
}
