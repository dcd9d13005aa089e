// The village's people, and what players there do with each other.
#include <chrono>
#include <thread>

#include "engine/core/UnusedAssets.h"
#include "engine/draw/Screen.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "game/assets/MemoryManager.h"
#include "game/battle/player/PlayerControllerLobby.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/figure/Lights.h"
#include "game/core/records/ChatLink.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/events/EventManager.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/companions/Pet_LobbyControlEvent.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/flow/hub/people/MoveMentScreen.h"
#include "game/flow/hub/people/SpeechBubble.h"
#include "game/items/Thing.h"
#include "game/items/equipment/PartyOtherEquipmentTouchHold.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"
#include "game/multiplayer/village/HubMarks.h"
#include "game/multiplayer/village/TradeCalls.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/friends/renewFriend.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/rooms/SlowLine_test.h"
#include "tests/Playing.h"
#include "tests/ScopedChanges.h"

using namespace Hands;

struct Village : Playing {
    void SetUp() override {
        Playing::SetUp();
        Play();
        WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
        own = Node::FindTagged("Player");
    }
    void Stand(float x) {
        own->SetPosition({x, -2.7f, 0});
        Loop::Run(400);  // the camera needs time to follow
        // Villagers are silent below a running notice, and one may have come from the server.
        for (const char* strip : {"noticeContainer", "topNotificationPanel"})
            if (auto notice = Node::FindActive(strip)) notice->SetActive(false);
        Loop::Run(2);
    }
    std::string Words(const char* path) {
        auto label = Node::FindActive(path);
        return label ? label->Get<Text>()->text : "";
    }
    Ref<Node> own;
};

TEST_F(Village, ItsPeopleGreetWhoComesAndAnswerATap) {
    struct Person {
        const char *name, *words, *near, *away;
        float x;
        const char* panel = "";
        const char* refusal = "Coming soon!";
    };
    for (auto& [name, words, near, away, x, panel, refusal] :
         {Person{"Blacksmith", "Want stronger gear? Come and see me!", "Idle - Breathing", "Idle - Forging 1", 11.6f,
                 "BlacksmithPanel"},
          Person{"Merchant", "Low on HP or MP? I've got potions!", "Idle", "Waiting", 23.1f, "MerchantPanel"},
          Person{"Karen", "", "Idle", "Touch", 18.4f, "KarensmithPaenl"},
          Person{"Guide", "Sell your things here!", "Idle", "Waiting", 27.2f, "", "This unlocks at level 20."},
          Person{"Captain", "I need your help.", "Idle", "Trigger - Dialogue", 30.2f, "CaptainPanel"}}) {
        SCOPED_TRACE(name);
        Ref<Node> person = Node::FindActive(name);
        auto body = person->GetInChildren<SkeletonAnimation>();
        Stand(x < 10 ? x + 8 : x - 8);
        EXPECT_EQ(body->AnimationName(), away);
        EXPECT_FALSE(person->GetInChildren<Text>());
        Stand(x + 1.8f);
        EXPECT_EQ(body->AnimationName(), near);
        auto said = person->GetInChildren<Text>();
        EXPECT_EQ(said ? said->text : "", words);
        Tap(std::string("/LobbyObjects1/LobbyNpcs/") + name + "/Tap");
        if (*panel) {
            WaitToSee(panel);
            if (std::string_view(panel) == "MerchantPanel")
                UIScreenManager::Instance()->AllBack();
            else if (std::string_view(panel) == "CaptainPanel")
                UIScreenManager::Instance()->CallScreen(panel, "OnBackButtonClick");
            else
                UIScreenManager::Instance()->CallScreen(panel, "OnBackMenu");
            EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("InventorySystemPanel"));
        } else {
            EXPECT_EQ(Message(), refusal);
            Tap("OkayButton");
        }
        Loop::Run(20);
    }
}

struct VillageWithOthers : Village {
    RoomClient other;  // Bramble's game
    Ref<Node> seen;    // this player's character in Bramble's game
    Ref<Node> bramble;
    int pollOther = 0;

    void SetUp() override {
        sandbox::Account account{.id = "other", .number = 777};
        sandbox::Character character{.name = "Bramble", .number = 99, .level = 12, .made = true};
        sandbox::Players::Save(servers.store, account);
        sandbox::Players::Save(servers.store, account, character);
        servers.store.Put("Bramble", sandbox::NameOwner{sandbox::Players::Key(account, 0)});
        Village::SetUp();
        pollOther = Loop::On(Loop::Phase::Receive, [this] { other.Poll(); });
        other.SetServer(GameSettings::Get("server.rooms"));
        other.SetLocalName("Bramble", sandbox::Players::NewUuid(servers.store, account));
        other.make = RoomClient::Game().make;
        other.Local().props = {
            {"PlayerID", 777}, {"Gender", 0}, {"PlayerLevel", 12}, {"PartyID", std::string()}, {"PartyNoApply", false}};
        other.onInstantiated = [&](NetworkView& view, const std::string& pattern) {
            if (!view.IsMine() && pattern.starts_with("Player")) seen = view.node;
        };
        other.Connect("0.1");
        WaitFor("the lobby", [&] { return other.GetState() == RoomClient::State::Lobby; });
    }
    void TearDown() override {
        Loop::Off(pollOther);
        Village::TearDown();
    }
    void Join() {
        other.JoinOrCreate(RoomClient::Game().GetRoom()->name, {});
        WaitFor("the own character in the other's game", [&] { return bool(seen); });
    }
    // Makes Bramble's character at `x`, and returns it as this game shows it. Bramble's game shows nobody.
    Ref<Node> Come(float x) {
        other.make = [](const std::string&) { return Node::Create("unseen"); };
        Join();
        bramble = other.Instantiate("PlayerMaleLobby", {x, -2.7f, 0});
        WaitFor("Bramble", [] { return !GameInformation::PlayerGameObjectList.empty(); });
        Loop::Run(20);
        return GameInformation::PlayerGameObjectList.begin()->second;
    }
};

TEST_F(VillageWithOthers, AnEmoteIsSeenAndHeardByAll) {
    Join();
    Tap("movementHUDToggle");
    Tap("emote_greeting");
    auto body = own->GetInChildren<SkeletonAnimation>();
    EXPECT_EQ(body->AnimationName(), "[Emotion] Greeting");
    auto copy = seen->GetInChildren<SkeletonAnimation>();
    auto says = [&] {
        auto bubble = seen->FindInTree("chatLabel");
        return bubble->Active() ? bubble->Get<Text>()->text : "";
    };
    bool waved = false, spoke = false;  // the gesture and the words may arrive in any order
    WaitFor("the greeting in the other's game", [&] {
        waved |= copy->AnimationName() == "[Emotion] Greeting";
        spoke |= says() == "Hello!";
        return waved && spoke;
    });
    EXPECT_FALSE(Node::FindActive("movementContainer"));

    Tap("movementHUDToggle");
    Tap("emote_sad");  // too soon after the last emote
    EXPECT_NE(body->AnimationName(), "[Emotion] Sad");
    float before = own->Position().x;
    Input::Press("Right", 30);
    EXPECT_GT(own->Position().x, before + 1) << "walking ends an emote";
    Loop::Run(240);
    EXPECT_EQ(says(), "");
    Tap("emote_sad");
    Loop::Run(5);
    EXPECT_EQ(body->AnimationName(), "[Emotion] Sad");
    Loop::Run(180);
    EXPECT_TRUE(body->AnimationName().starts_with("[Normal] Idle"));
}

TEST_F(VillageWithOthers, AGreetingToThePartyIsSeenByAllToo) {
    Join();
    ChatLink::selectedItemIndex = ChatUI::Party;
    PartyLink::partyState = PartyState::MEMBER;
    Node::FindComponent<MoveMentScreen>()->OnMoveMentButtonClick("[Emotion] Greeting");
    ChatLink::selectedItemIndex = ChatUI::Normal;
    PartyLink::partyState = PartyState::NONE;
    auto bubble = seen->FindInTree("chatLabel");
    WaitFor("the greeting", [&] { return bubble->Active() && bubble->Get<Text>()->text == "Hello!"; });
}

TEST_F(Village, WhoComeBackTogetherStandBesideEachOther) {
    const std::string village = RoomClient::Game().GetRoom()->name;
    List<float> places;  // where this player stands if so many others have joined the room just before him
    for (int others = 0; others < 3; others++) {
        SCOPED_TRACE(others);
        Ways::To("Lobby");  // as after a fight
        WaitForScene("LoadingScreen");
        std::vector<std::unique_ptr<RoomClient>> arriving;
        for (int i = 0; i < others; i++) {
            RoomClient& client = *arriving.emplace_back(std::make_unique<RoomClient>());
            client.SetServer(GameSettings::Get("server.rooms"));
            client.Connect("0.1");
            auto is = [&](RoomClient::State state) {
                client.Poll();
                return client.GetState() == state;
            };
            WaitFor("the lobby", [&] { return is(RoomClient::State::Lobby); });
            client.JoinOrCreate(village, {});
            WaitFor("the village's room", [&] { return is(RoomClient::State::InRoom); });
        }
        WaitForVillage();
        float x = Node::FindTagged("Player")->Position().x;
        for (float place : places) EXPECT_GT(std::fabs(x - place), 2);
        places.Add(x);
    }
}

TEST_F(VillageWithOthers, WhoseLineIsInterruptedAmidAWalkStandsThereInGrey) {
    Join();
    WaitFor("this player in the other's game", [&] { return seen->Active(); });
    auto copy = seen->GetInChildren<SkeletonAnimation>();
    auto walks = [&] { return copy->IsPlaying("[Normal] Walking") && copy->tint == White; };
    ScreenEvents events;
    events.keys.push_back({"Left", true});
    Input::ProcessEvents(events);
    WaitFor("the walk", walks);
    Loop::Off(pollOther);
    Loop::Run(60);
    EXPECT_TRUE(copy->IsPlaying("[Normal] Idle1"));
    events.keys = {{"Left", false}, {"Right", true}};  // otherwise he would reach the village's edge
    Input::ProcessEvents(events);
    Loop::Run(90);
    EXPECT_NE(copy->tint, White);
    pollOther = Loop::On(Loop::Phase::Receive, [this] { other.Poll(); });
    WaitFor("the way on", walks);
    events.keys = {{"Right", false}};
    Input::ProcessEvents(events);
}

TEST_F(Village, WhoWaitsForTheServerOnTheWayReadsSo) {
    Ways::To("Lobby");
    WaitForScene("LoadingScreen");
    Loop::Off(poll);  // the servers stay silent
    WaitFor("the word",
            [] { return Node::FindActive("downloadingDescription")->Get<Text>()->text == "Connecting..."; });
    poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
    WaitForVillage();
}

TEST_F(VillageWithOthers, ABetterSwordIsSeenInTheOthersHands) {
    sandbox::Account account;
    for (auto& each : servers.store.All<sandbox::Account>())
        if (each.id != "other") account = each;
    sandbox::Character character = *sandbox::Players::Find(servers.store, account, account.place);
    character.level = GameInformation::PlayerLevel = 30;
    sandbox::Players::Save(servers.store, account, character);
    auto things = sandbox::Belongings::Of(servers.store, character);
    things.pieces.push_back(sandbox::Belongings::New<sandbox::OwnedPiece>(servers.store, 21));
    things.Save(servers.store, character);
    InventoryDataHandler::Instance().MarkBagsStale(InventoryDataHandler::everything);

    Join();
    EXPECT_FALSE(seen->Active()) << "the other's game does not know yet where this player stands by now";
    WaitFor("this player in the other's game", [&] { return seen->Active(); });
    auto sword = [&] {
        SkeletonState* state = seen->GetInChildren<SkeletonAnimation>()->State();
        return state->GetAttachment(state->data->FindSlot("sword"))->sprite;
    };
    Sprite before = sword();
    UIScreenManager::Instance()->CallScreen("LobbyHUDPanel", "OnInventoryClick");
    WaitToSee("InventorySystemPanel");
    WaitToSee("EquipmentPanel");
    WaitFor("both swords", [] { return InventoryDataHandler::Instance().Things(1).Count() == 2; });
    Loop::Run(20);
    Tap("Cell1");
    Tap("equipButton");
    WaitFor("the new sword in the other's game", [&] { return sword() != before; });
}

TEST_F(VillageWithOthers, OnHolidaysAllOthersBearAPicture) {
    Ref<Node> copy = Come(12);
    EventManager::Instance().SetEventData(
        JSONNode::Parse(R"([{"Id":8,"Type":7,"List":[{"icon":"Paper lantern","startWaitDate":0,"elseDate":3600}]}])"),
        JSONNode::Parse("[]"), JSONNode::Parse("[]"));
    Loop::Run(5);
    auto mark = copy->FindInTree("playerHolidayIconImage");
    EXPECT_TRUE(mark->Active());
    EXPECT_EQ(mark->Get<Image>()->sprite, Sprites::Find("event", "Paper lantern"));
    EXPECT_FALSE(own->FindInTree("playerHolidayIconImage")->Active());
}

TEST_F(VillageWithOthers, ANewGuildIsReadAtOnceAndATitleHidesNoRank) {
    Ref<Node> copy = Come(12);
    other.SetLocalProps({{"GuildName", std::string("Larks")}});
    WaitFor("the guild's name", [&] { return copy->FindInTree("guildNameText")->Get<Text>()->text == "Larks"; });
    copy->Get<HubMarks>()->SetRank(1);
    auto marks = copy->FindInTree("marks");
    float before = marks->AnchoredPosition().y;
    FigureLight::Wear(copy->Get<PhotonNetworkMovement>()->anim, FigureLight::Title, "Harvest Champion");
    Loop::Run(2);
    EXPECT_GT(marks->AnchoredPosition().y, before);
    Loop::Run(30);
}

TEST_F(Village, AShortWordAfterALongOneHasASmallBubble) {
    auto plate = own->FindInTree("chatWindow")->Get<SpeechPlace>()->Words;
    float wide[2];
    for (int i : {0, 1}) {
        SpeechBubble::Say(i ? "Yes." : "Does anybody know the way to the old tower?");
        Loop::Run(5);
        wide[i] = plate->Size().x;
    }
    EXPECT_LT(wide[1], wide[0] / 2);
}

TEST_F(Village, OwnWordsAreReadBelowANotice) {
    Stand(6);  // where no villager speaks
    auto place = own->FindInTree("chatWindow")->Get<CanvasGroup>();
    TopNotificationManager::Say("You've invited {0}.", "Bramble");
    for (const char* words : {"Sad", "Does anybody know the way to the old tower?"}) {
        SpeechBubble::Say(words);
        Loop::Run(30);
        EXPECT_EQ(place->alpha, 1) << words;
    }
}

TEST_F(VillageWithOthers, WordsNeverCoverEachOther) {
    Ref<Node> copy = Come(12);
    Stand(12.4f);  // so close that the smith greets
    SpeechBubble::Say("Hello!");
    other.Call(bramble->Get<NetworkView>(), "SendChatBubbleMessage", RoomTarget::Others, {"Hello, Marigold!"});
    WaitFor("Bramble's words", [&] { return copy->FindInTree("chatLabel")->Active(); });
    Loop::Run(5);
    std::vector<Box> shown;
    for (auto& bubble : Node::FindComponents<SpeechPlace>()) {
        if (bubble->node->Get<CanvasGroup>()->alpha == 0) continue;
        Flat place = SceneView::NodeToScreenTransform(*bubble->Words);
        Box box = bubble->Words->LocalBox();
        Vec2 low = place * Vec2{box.left, box.bottom}, high = place * Vec2{box.right, box.top};
        for (auto& another : shown) EXPECT_FALSE(another.Overlaps({low.x, low.y, high.x, high.y}));
        shown.push_back({low.x, low.y, high.x, high.y});
        EXPECT_LT(high.y, 646);  // the lower edge of the purse, which shows gold and diamonds
    }
    EXPECT_GE(shown.size(), 2u);

    SpeechBubble::Say("Goodbye!");
    Loop::Run(2);
    copy->Destroy();  // somebody leaves in the middle of a word
    Loop::Run(2);
}

TEST_F(VillageWithOthers, OwnWordsStayInPlaceWhileAFriendBesideAnswers) {
    Ref<Node> copy = Come(11.5f);
    Stand(6);
    SpeechBubble::Say("That was great!");
    Loop::Run(30);
    auto place = own->FindInTree("chatWindow")->Get<SpeechPlace>();
    Vec2 before = SceneView::MiddleOnScreen(*place->Words);
    other.Call(bramble->Get<NetworkView>(), "SendChatBubbleMessage", RoomTarget::Others, {"Ha ha ha!"});
    WaitFor("Bramble's words", [&] { return copy->FindInTree("chatLabel")->Active(); });
    Loop::Run(30);
    EXPECT_EQ(place->node->Get<CanvasGroup>()->alpha, 1);
    EXPECT_LT(Distance(SceneView::MiddleOnScreen(*place->Words), before), 30);
}

TEST_F(VillageWithOthers, BetweenFriendsWordsHangNeitherOverTheirFacesNorBehindThePartysMembers) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    UIScreenManager::Instance()->AllBack();
    Ref<Node> copy = Come(4), labels = copy->FindInTree("Labels");
    Stand(6.2f);
    Ref<Node> hazel = labels->Copy(copy->Parent());  // of a friend on the other side, only the name is needed
    hazel->SetPosition(labels->Position() + Vec3{4.4f, 0, 0});
    GameInformation::PlayerGameObjectList[99] = hazel;
    auto heightOfWords = [](Node& speaker) {  // 0 if they are hidden
        auto place = speaker.FindInTree("chatWindow")->Get<SpeechPlace>();
        return place->node->Get<CanvasGroup>()->alpha * SceneView::MiddleOnScreen(*place->Words).y;
    };
    other.Call(bramble->Get<NetworkView>(), "SendChatBubbleMessage", RoomTarget::Others, {"Shall we go?"});
    WaitFor("Bramble's words", [&] { return copy->FindInTree("chatLabel")->Active(); });
    SpeechBubble::Say("Yes, let's go to the temple!");
    Loop::Run(30);
    EXPECT_LT(heightOfWords(*copy), SceneView::MiddleOnScreen(*Node::FindActive("PartyBar/membersParent")).y - 60);
    SpeechBubble::Say("That was great!");
    Loop::Run(30);
    EXPECT_GT(heightOfWords(*own), SceneView::MiddleOnScreen(*labels).y - 60) << "over Bramble's face";
    SpeechBubble::Say(
        "I'd like to sell my old swords first, and then we could all have some tea and cake at the mill!");
    Loop::Run(30);
    EXPECT_GT(heightOfWords(*own), 0) << "they are long";
    GameInformation::PlayerGameObjectList.erase(99);
}

TEST_F(Village, AGreetingLeavesTheOwnNameFree) {
    for (float x : {10.2f, 11.6f, 13.f}) {
        SCOPED_TRACE(x);
        Stand(x);  // beside the smith
        auto said = Node::FindComponents<SpeechPlace>();
        ASSERT_EQ(said.Count(), 1);
        EXPECT_EQ(said[0]->node->Get<CanvasGroup>()->alpha, 1);
        Vec2 words = SceneView::MiddleOnScreen(*said[0]->Words);
        Vec2 name = SceneView::MiddleOnScreen(*own->FindInTree("playerNameTextMeshWhite"));
        float half = said[0]->Words->Size().y * SceneView::NodeToScreenTransform(*said[0]->Words).a / 2;
        EXPECT_GT(words.y - half, name.y);
    }
}

TEST_F(Village, WordsKeepClearOfTheOffersHoweverManyThereAre) {
    auto side = [](Node& widget, float half) {  // `half`: -.5 for the left edge, .5 for the right one
        return SceneView::MiddleOnScreen(widget).x +
               half * widget.Size().x * SceneView::NodeToScreenTransform(widget).a;
    };
    Stand(14);  // the smith speaks from the left
    for (bool all : {false, true}) {
        auto& offers = Node::FindActive("Offers")->Children();
        if (all)
            for (auto& offer : offers) offer->SetActive(true);
        Loop::Run(20);  // the words glide aside
        float end = 0;
        for (auto& offer : offers)
            if (offer->IsActiveIgnoringParents()) end = std::max(end, side(*offer, .5f));
        auto said = Node::FindComponents<SpeechPlace>();
        ASSERT_EQ(said.Count(), 1);
        EXPECT_GT(side(*said[0]->Words, -.5f), end);
    }
}

TEST_F(VillageWithOthers, NobodyArrivesInsideSomebodyElse) {
    Come(5);
    List<float> people{5};
    for (Node* villager : Node::FindActive("LobbyNpcs")->Children()) people.Add(villager->Position().x);
    for (int i = 0; i < 8; i++) {
        Node::FindComponent<PlayerSpawner_Photon>()->SpawnMultiplayer();
        Loop::Run(2);
        for (float x : people) EXPECT_GT(std::fabs(Node::FindTagged("Player")->Position().x - x), 2.5f);
    }
}

TEST_F(VillageWithOthers, AnotherPlayerIsTappedAndLookedAt) {
    Stand(15);
    Ref<Node> bramble = Come(13);
    bramble->name = "Bramble";
    GameInformation::Trading = true;
    Tap("/Bramble/TapFigure");
    Loop::Run(30);
    WaitForAnswers();
    EXPECT_FALSE(Node::FindActive("LobbyPlayerPanel")) << "it would cover the trade";
    GameInformation::Trading = false;
    Tap("/Bramble/TapFigure");
    WaitToSee("LobbyPlayerPanel");
    EXPECT_EQ(Words("playerInfoLabel"), "Bramble Lv. 12");
    auto window = UIScreenManager::Instance()->Open<LobbyPlayerScreen>("LobbyPlayerPanel");
    constexpr int ownParty = 2;
    // The window shows one player after the other.
    for (auto& [party, words] : {std::pair(ownParty, "Can't block"), {0, "Block"}}) {
        window->InitializePlayerValues(window->viewID, 1, 0, "Bramble", 0, party, 0, 12, "");
        EXPECT_EQ(window->blockTextlabel->text, words);
    }
    auto usable = [](const char* button) { return Node::FindActive(button)->Get<Button>()->interactable; };
    EXPECT_TRUE(usable("friendButton") && usable("partyButton") && usable("blockButton"));
    EXPECT_FALSE(usable("guildButton"));
    for (std::size_t i = 0;; i++) {  // every button does something or says why not
        if (!Node::FindActive("LobbyPlayerPanel")) {
            Tap("/Bramble/TapFigure");
            WaitToSee("LobbyPlayerPanel");
        }
        auto buttons = Node::FindActive("LobbyPlayerPanel")->GetAllInChildren<Button>();
        if (i == buttons.size()) break;
        SCOPED_TRACE(buttons[i]->node->name);
        if (!buttons[i]->interactable || buttons[i]->node->name == "InfoButton") continue;
        Input::Tap(buttons[i]->node);
        Loop::Run(60);
        WaitForAnswers();
        for (const char* answer : {"OkayButton", "NoButton"})
            if (Node::FindActive(answer)) Tap(answer);
        constexpr const char* talk = "/ChatHUDPanel/window/CloseButton";  // the chat, for a message to this player
        if (Node::FindActive(talk)) Tap(talk);
        for (const char* window : {"LoadingWindowPanel", "LoadingWindowPanel2", "LoadingWindowPanel3"})
            EXPECT_FALSE(Node::FindActive(window)) << window;
        if (auto team = UIScreenManager::Instance()->GetActiveScreen("CompanionPVEEquipPanel")) team->OnBack();
        if (auto ranking = UIScreenManager::Instance()->GetActiveScreen("LeaderboardPanel")) ranking->OnBack();
        Loop::Run(20);
    }
    auto account = *servers.store.Get<sandbox::Account>("other");
    auto character = *sandbox::Players::Find(servers.store, account, 0);
    auto things = sandbox::Belongings::Of(servers.store, character);
    things.pieces.push_back(sandbox::Belongings::New<sandbox::OwnedPiece>(servers.store, 21));
    things.pieces.back().place = 1;
    things.Save(servers.store, character);
    Tap("InfoButton");
    WaitToSee("EquipmentPanel");
    WaitFor("what they wear", [] { return Node::FindActive("DetailsButton")->Get<Button>()->interactable; });
    auto sword = Node::FindActive("/UiRoot/EquipmentPanel/Window/First")->Get<PartyOtherEquipmentTouchHold>();
    Pointer finger;
    sword->OnDown(finger);
    EXPECT_TRUE(Words("/UiRoot/EquipmentPanel/equipmentDetailHold/Words").starts_with("Damage "));
    sword->OnUp(finger);
    Tap("DetailsButton");
    WaitToSee("OtherPlayerDetailsPanel");
    EXPECT_EQ(Words("/UiRoot/OtherPlayerDetailsPanel/Window/playerNameLabel"), "Bramble");
    Tap("DetailsButton");
    Loop::Run(3);
    EXPECT_FALSE(Node::FindActive("OtherPlayerDetailsPanel"));
}

TEST_F(VillageWithOthers, ATradersSignOpensTwoButtonsAndTheCrossClosesThem) {
    Stand(30);
    Localization::SetDictionary({{"Trade", "Handeln"}});
    Come(32);  // near the village's buttons, which would cover a menu at his right
    other.Call(bramble->Get<NetworkView>(), "SendTradeActivity", RoomTarget::Others, {std::string("Old armour")});
    Tap("tradeWindow");
    EXPECT_EQ(Words("tradeOptions/Trade/Text"), "Handeln");
    Tap("tradeOptions/Close");
    Loop::Run(2);
    EXPECT_FALSE(Node::FindActive("tradeOptions"));
    Tap("tradeWindow");
    Tap("tradeOptions/PM");
    WaitToSee("inputField");
    EXPECT_EQ(Node::FindActive("inputField")->Get<InputField>()->text, "Bramble#");
}

TEST_F(Village, WhoTakesAnOfferBackIsAskedWhetherHeMeansIt) {
    using GameInformation::otherPlayerListing;
    Tap("showHUDToggle");
    Tap("Who trades here");
    Node::FindActive("listingInputField")->Get<InputField>()->SetText("Old armour");
    Tap("Enter");
    WaitFor("the own line", [] { return otherPlayerListing == List<std::string>{"Old armour"}; });
    Tap("Who trades here");
    Tap("editButton");
    for (const char* answer : {"NoButton", "YesButton"}) {
        EXPECT_EQ(otherPlayerListing.Count(), 1);
        Tap("Delete");
        Tap(answer);
    }
    WaitFor("its end", [] { return otherPlayerListing.empty(); });
    EXPECT_TRUE(Node::FindActive("OtherPlayerTradePanel"));
    EXPECT_FALSE(Node::FindActive("OtherPlayerTradeEditPanel"));
}

TEST_F(VillageWithOthers, ATradersSignIsNowhereUnderTheVillagesButtons) {
    Stand(5);
    Ref<Node> trader = Come(-6);
    other.Call(bramble->Get<NetworkView>(), "SendTradeActivity", RoomTarget::Others, {std::string("Old armour")});
    for (float x : {-8.5f, -6.f, -3.f, -1.f, 1.f}) {
        SCOPED_TRACE(x);
        trader->SetPosition({x, -2.7f, 0});
        Loop::Run(90);
        EXPECT_NEAR(trader->Position().x, x, .1f);
        Tap("tradeWindow");
        Tap("tradeOptions/Close");
        Loop::Run(2);
    }
}

TEST_F(VillageWithOthers, ATradersSignDoesNotHangAtHisNeighboursName) {
    Stand(15);
    Ref<Node> neighbour = Come(12);
    own->Get<TradeCalls>()->SendTradeActivity("Old armour");
    Loop::Run(60);
    const Vec2 sign = SceneView::MiddleOnScreen(*own->FindInTree("tradeWindow"));
    const Vec2 name = SceneView::MiddleOnScreen(*neighbour->FindInTree("playerNameTextMeshWhite"));
    EXPECT_GT(std::fabs(sign.y - name.y), 40) << "or the neighbour would seem to trade";
    const Vec2 ownName = SceneView::MiddleOnScreen(*own->FindInTree("playerNameTextMeshWhite"));
    EXPECT_NEAR(sign.x, ownName.x, 40) << "or whoever stands at the other side would seem to trade";
}

TEST_F(VillageWithOthers, WhoIsBlockedStaysUnseenAlsoAfterComingBack) {
    Come(13);
    Wait([]() -> Task { co_await ServerFunction::Friend().FriendBlockPlayer("Bramble"); }());
    auto unseen = [] { return GameInformation::PlayerGameObjectList.empty(); };
    WaitFor("nobody", unseen);
    bool came = false;
    PhotonNetworkMovement::onCharacterSpawned.push_back([&came](auto&, auto&) { came = true; });
    other.Instantiate("PlayerMaleLobby", {12, -2.7f, 0});
    WaitFor("Bramble again", [&] { return came; });
    WaitFor("nobody", unseen);
    PhotonNetworkMovement::onCharacterSpawned.pop_back();
    seen = {};
    Wait([]() -> Task { co_await ServerFunction::Friend().UnBlock("Bramble"); }());
    WaitFor("Bramble, who is blocked no more", [&] { return !unseen(); });
    WaitFor("the own character in the other's game", [&] { return bool(seen); });
}

TEST_F(VillageWithOthers, WhoIsAboutToBlockSomebodyReadsThatFriendshipEnds) {
    Stand(15);
    Come(13)->name = "Bramble";
    auto isTold = [this] { return Message().find("Blocking also ends a friendship.") != std::string::npos; };
    Tap("/Bramble/TapFigure");
    WaitToSee("LobbyPlayerPanel");
    Tap("LobbyPlayerPanel/background/Deeds/blockButton");
    EXPECT_TRUE(isTold());
    Tap("NoButton");
    Tap("ChatButton");
    Tap("More");
    Tap("BlockNameText");
    Input::Type("Bramble");
    Tap("Block");
    EXPECT_TRUE(isTold()) << "in the chat, too";
}

TEST_F(VillageWithOthers, WhoStandsBeforeACompanionIsTapped) {
    Come(13)->SetPosition({13, -2.7f, 0});  // as after the first message about his position
    Ref<Node> companion = Templates::Find("CompanionAlone")->Copy();
    companion->SetPosition({13, -2.7f, 0});
    EXPECT_EQ(Input::inWorld({13.8f, -1.8f, 0})->name, "TapArea");
}

TEST_F(VillageWithOthers, WhoStandsBeforeAVillagerIsTappedAndTheVillagerBesideHim) {
    float smith = Node::FindActive("LobbyNpcs/Blacksmith")->Position().x;
    Come(smith)->SetPosition({smith, -2.7f, 0});
    for (float y : {-1.8f, .6f}) EXPECT_EQ(Input::inWorld({smith, y, 0})->name, "TapFigure") << "body and face";
    for (Vec3 free : {Vec3{smith + 1, -1.8f, 0}, {smith, -2.3f, 0}}) EXPECT_EQ(Input::inWorld(free)->name, "Tap");
}

TEST_F(VillageWithOthers, AfterARefusedLookTheBagIsTheOwnAgain) {
    Stand(15);
    Come(13)->name = "Bramble";
    servers.game.injectedFaults.push_back({"renew_Equipped_Items", {}, 200, R"({"Equipped_Items":{"retCode":-1}})"});
    int& stats = servers.game.asked["LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats"];
    int before = stats;
    Tap("/Bramble/TapFigure");
    WaitToSee("LobbyPlayerPanel");
    Tap("InfoButton");
    EXPECT_EQ(Message(), "Couldn't load this. Please try again.");
    Tap("OkayButton");
    EXPECT_EQ(stats, before) << "this would be refused, too, and told after the first message";
    Tap("Bag");  // while the panel about Bramble is open
    WaitToSee("EquipmentPanel");
    EXPECT_TRUE(Words("/UiRoot/EquipmentPanel/Window/playerNameLevelLabel").starts_with("Marigold"));
    errors.clear();
}

TEST_F(VillageWithOthers, WhoAsksForASecondTradeIsToldThatTheFirstWaits) {
    Stand(15);
    Come(13)->name = "Bramble";
    GameInformation::OnClickTrade = true;
    Tap("/Bramble/TapFigure");
    WaitToSee("LobbyPlayerPanel");
    Tap("LobbyPlayerPanel/background/Deeds/tradeButton");
    WaitToSee("topNotificationPanel");
    EXPECT_EQ(Words("topNotificationPanel/message"), "Trade request sent.");
    EXPECT_FALSE(Node::FindActive("LobbyPlayerPanel"));
}

TEST_F(VillageWithOthers, WhoWasMetTakesNobodysPlace) {
    Stand(15);
    Come(13)->name = "Bramble";
    Tap("/Bramble/TapFigure");
    WaitToSee("LobbyPlayerPanel");
    Tap("RankButton");
    WaitToSee("LeaderboardPanel");
    UIScreenManager::Instance()->CallScreen("LeaderboardPanel", "OnBack");
    Tap("Companions");  // while the panel about Bramble is open
    WaitToSee("CompanionInventoryPanel");
    EXPECT_FALSE(ViewedPlayer::who) << "these are the own ones";

    GameInformation::TraderTargetName = "Wren";  // Wren has been asked to trade
    UIScreenManager::Instance()->CallScreen("LobbyPlayerPanel", "OnInviteToGuildButtonClick");
    EXPECT_EQ(GameInformation::TraderTargetName, "Wren");
}

TEST_F(VillageWithOthers, OwnCompanionsAreNotShownAsThoseOfSomebodyWhoseListIsRefused) {
    Stand(15);
    Come(13)->name = "Bramble";
    auto shown = [] {
        auto& list = PetInventoryDataHandler::Shown().petInventorySlotArray;
        return std::ranges::count_if(list, [](auto& pet) { return pet->itemID; });
    };
    auto own = shown();
    ASSERT_GT(own, 0);
    servers.game.injectedFaults.push_back(
        {"renew_Companion_Inventory", {}, 200, R"({"Companion_Inventory":{"retCode":-1}})"});
    Tap("/Bramble/TapFigure");
    WaitToSee("LobbyPlayerPanel");
    Tap("PetButton");
    Message();
    EXPECT_EQ(shown(), 0);
    Tap("OkayButton");
    UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel")->CloseRun();
    EXPECT_EQ(shown(), own);
    errors.clear();
}

TEST_F(VillageWithOthers, WhatMakesNoSenseStaysWithWhoTellsIt) {
    Come(4);
    auto tells = [] {
        auto words = Node::FindActive("topNotificationPanel/message");
        return words ? words->Get<Text>()->text : "";
    };
    other.SetLocalProps({{"PlayerLevel", std::string("x")}, {"GuildName", 5}, {"PartyID", 1e300}, {"last", 1}});
    WaitFor("the new marks", [] { return FindProp(RoomClient::Game().Others().at(0).props, "last"); });
    Loop::Run(60);  // the marks over Bramble's character are read again and again
    auto own = seen->Get<NetworkView>();
    for (std::string words : {"Tell us your password.", "Bramble hasn't accepted the trade."})
        other.Call(own, "PartyMessage", RoomTarget::Others, {words});
    WaitFor("some words", [&] { return !tells().empty(); });
    EXPECT_EQ(tells(), "Bramble hasn't accepted the trade.");
}

TEST_F(VillageWithOthers, InAnyLanguageALeaderSaysOnlyOfHimselfThatHeLeads) {
    Come(4);
    ScopedValue leader(GameInformation::partyMasterName, std::string("Bramble"));
    auto tells = [&](const std::string& words) {
        other.Call(seen->Get<NetworkView>(), "PartyMessage", RoomTarget::Others, {words});
        Loop::Run(60);
        auto shown = Node::FindActive("topNotificationPanel/message");
        return shown ? shown->Get<Text>()->text : "";
    };
    EXPECT_EQ(tells("Ferny đã rời tổ đội."), "");
    EXPECT_EQ(tells("Bramble đã trở thành trưởng nhóm."), "Bramble now leads the party.");
}

TEST_F(VillageWithOthers, ANewcomerIsKnownFromTheFirstMoment) {
    Join();  // Bramble is there already
    int level = -1;
    other.onInstantiated = [&](NetworkView& view, const std::string& pattern) {
        if (view.IsMine() || !pattern.starts_with("Player")) return;
        auto* told = FindProp(other.FindPlayer(view.owner)->props, "PlayerLevel");
        level = told ? Convert<int>(*told) : 0;
    };
    LeavePlay::Go(LeavePlay::To::Characters);
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    EXPECT_TRUE(RoomClient::Game().Local().props.empty());
    Tap("StartButton");
    WaitFor("the newcomer", [&] { return level >= 0; });
    EXPECT_EQ(level, GameInformation::PlayerLevel);
}

TEST_F(Village, ComingBackTakesNoMoreRoomForPictures) {
    if (!Screen::IsOpen()) Screen::Open("pictures", true);
    auto pages = [] {  // how many pages hold pictures, after some seconds in the village
        for (int i = 0; i < 40; i++) {
            Loop::Run(5);
            SceneView::ShowFrame();
        }
        return std::ranges::count_if(Pages::All(), [](auto& page) { return !page.free; });
    };
    std::vector<std::ptrdiff_t> after;
    for (int i = 0; i < 5; i++) {
        Ways::To("Lobby");
        WaitForScene("LoadingScreen");
        WaitForScene("Lobby");
        WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
        after.push_back(pages());
    }
    Screen::Close();
    EXPECT_GT(after[1], 1);
    // One more page is allowed, because each time another part of the village is seen.
    EXPECT_LE(after.back(), after[1] + 1);
}

TEST_F(Village, WhoSignsInElsewhereReadsItAndTheGameEndsWhateverSceneComes) {
    constexpr const char* script = "Login/renew_CheckDualLogin";
    auto check = [&] {
        int asked = servers.game.asked[script];
        CoroutineHandler::Instance()->RunCoroutine(MemoryManager::CheckDualLogin());
        WaitFor("the question", [&] { return servers.game.asked[script] > asked; });
        Loop::Run(60);
    };
    servers.game.injectedFaults = {{script, sandbox::Fault::None, 200, R"({"other":{"retCode":1}})"}};
    check();  // an answer without the expected part changes nothing
    EXPECT_FALSE(GameInformation::isDualLogin);
    for (auto account : servers.store.All<sandbox::Account>()) {
        account.logins++;
        sandbox::Players::Save(servers.store, account);
    }
    check();
    EXPECT_TRUE(Message().starts_with("This account is now in use somewhere else"));
    Ways::To("Lobby");
    WaitFor("the end", [] { return Loop::HasQuit(); });
    GameInformation::isDualLogin = GameInformation::isDuplicateAccount = false;
}

TEST_F(Village, WhoSignsInAgainBeforeTheLastQuestionIsAnsweredPlaysOn) {
    constexpr const char* script = "Login/renew_CheckDualLogin";
    int asked = servers.game.asked[script];
    CoroutineHandler::Instance()->RunCoroutine(MemoryManager::CheckDualLogin());
    for (auto account : servers.store.All<sandbox::Account>()) {
        account.logins++;
        sandbox::Players::Save(servers.store, account);
    }
    GameInformation::loginCount++;
    WaitFor("the question", [&] { return servers.game.asked[script] > asked; });
    Loop::Run(60);
    EXPECT_FALSE(GameInformation::isDualLogin);
    GameInformation::isDualLogin = false;
}

TEST_F(Village, APhoneWithoutMemoryKeepsOnlyTheVillageOpen) {
    Tap("Bag");
    WaitToSee("InventorySystemPanel");
    MemoryManager::Instance()->MemoryOver();
    WaitFor("the bag to close", [] { return !UIScreenManager::Instance()->IsVisible("InventorySystemPanel"); });
    EXPECT_TRUE(UIScreenManager::Instance()->IsVisible("LobbyHUDPanel"));
}

TEST_F(Village, ItsArtIsFreedOnTheWayOutEvenIfAPanelHasJustClosed) {
    static int freed = 0;
    OnFreeUnusedAssets([] { freed++; });
    MemoryManager::Instance()->UnloadUnusedAssets();  // as each closing panel does
    Loop::Run(1);
    int before = freed;
    Ways::To("WorldMap");
    WaitForScene("LoadingScreen");
    Loop::Run(1);
    EXPECT_GT(freed, before);
}

TEST_F(Village, WhoSignsInElsewhereDuringAFightIsNotLeftToFinishItInVain) {
    Ways::To("Forest", Ways::ForestType::FOREST);
    WaitForScene("Forest");
    WaitFor("the fight", [] {
        auto stage = GeneratorParent::forestGenerator;
        return stage && stage->entranceComplete;
    });
    for (auto account : servers.store.All<sandbox::Account>()) {
        account.logins++;
        sandbox::Players::Save(servers.store, account);
    }
    EXPECT_TRUE(Message().starts_with("This account is now in use somewhere else"));
    EXPECT_TRUE(GeneratorParent::forestGenerator->isPause);
    WaitFor("the end", [] { return Loop::HasQuit(); });
    GameInformation::isDualLogin = GameInformation::isDuplicateAccount = false;
    GameManager::AllowNewInstance();
}

TEST_F(Village, WaitsForTheRoomServiceHoweverLongItIsAway) {
    RoomClient& game = RoomClient::Game();
    std::string room = game.GetRoom()->name;
    game.SetServer("127.0.0.1:9");
    game.Disconnect();
    Loop::Run(60 * 25);
    EXPECT_FALSE(game.GetRoom());
    EXPECT_TRUE(UIScreenManager::Instance()->IsVisible("LoadingWindowPanel3"));
    game.SetServer(GameSettings::Get("server.rooms"));
    WaitFor("the village's room", [&] { return game.GetRoom() != nullptr; });
    EXPECT_EQ(game.GetRoom()->name, room);
    WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    EXPECT_FALSE(UIScreenManager::Instance()->IsVisible("LoadingWindowPanel3"));
}

TEST_F(Village, IsSoonThereOverAPhonesLineAndAgainAfterAChangeOfNetwork) {
    sandbox::SlowLine line(servers.rooms);
    const unsigned usualLoss = std::exchange(line.lostPercent, 0);  // a lost greeting takes longer than the loading
    RoomClient& game = RoomClient::Game();
    game.SetServer(line.Address());
    Ways::To("Lobby");
    WaitForScene("LoadingScreen");
    WaitForScene("Lobby");
    EXPECT_TRUE(game.IsConnected()) << "the village would be seen without its player for a second";
    line.lostPercent = usualLoss;
    WaitForVillage();
    Loop::Run(60 * 5);
    EXPECT_TRUE(game.GetRoom()) << "a slow line is no change of network";
    line.isCut[sandbox::SlowLine::Service] = true;  // the room service sends its answers to the old address
    Loop::Run(20);                                  // until its last one has arrived
    EventClient::Game().Close();
    EventClient::Game().Connect();
    double change = Time::RealSecondsSinceStart();
    WaitFor("the new connection", [&] { return !game.IsConnected(); });
    EXPECT_LT(Time::RealSecondsSinceStart() - change, 3);
    line.isCut[sandbox::SlowLine::Service] = false;
    WaitFor("the village's room", [&] { return game.GetRoom() && Node::FindTagged("Player"); });
    game.SetServer(GameSettings::Get("server.rooms"));
}

using RichVillage = Playing;
TEST_F(RichVillage, LosesNobodyAndGainsNobodyWithItsLine) {
    PlayAs("rich");
    Loop::Run(60);
    auto count = [] { return Node::FindComponents<Pet_LobbyControlEvent>().size(); };
    auto before = count();
    EXPECT_EQ(before, 5u) << "four companions and the follower";
    Input::Press("Left", 60);
    float place = Node::FindTagged("Player")->Position().x;
    for (int loss = 0; loss < 2; loss++) {
        if (!loss) {  // in the middle of a gesture
            Tap("movementHUDToggle");
            Tap("emote_laugh");
        }
        RoomClient::Game().Disconnect();
        WaitFor("the loss", [] { return !RoomClient::Game().GetRoom(); });
        WaitFor("the room again", [] { return RoomClient::Game().GetRoom() && Node::FindTagged("Player"); });
        Loop::Run(60);
        EXPECT_EQ(count(), before);
        EXPECT_NEAR(Node::FindTagged("Player")->Position().x, place, .1f) << "one stands where one stood";
        EXPECT_FALSE(Node::FindTagged("Player")->GetInChildren<PlayerControllerLobby>(true)->player->flipX);
    }
    Loop::Run(240);
}

TEST_F(RichVillage, HasCompanionsWhoTakeWalksNearAPlayerWhoStands) {
    PlayAs("rich");
    constexpr float near = 10;
    float stands = Node::FindTagged("Player")->Position().x;
    for (auto& one : Node::FindComponents<Pet_LobbyControlEvent>()) {
        float before = one->node->Position().x;
        WaitFor("a walk", [&] { return std::fabs(one->node->Position().x - before) > 1; });
        EXPECT_LT(std::fabs(before - stands), near);
    }
    for (auto& one : Node::FindComponents<Pet_LobbyControlEvent>()) {
        float goal = one->addPos != 0 ? stands + one->addPos : one->node->Position().x;
        for (Node* villager : Node::FindActive("LobbyNpcs")->Children())
            EXPECT_GT(std::fabs(goal - villager->Position().x), 1.5f) << "it hides " << villager->name;
    }
}
