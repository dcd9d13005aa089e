// Chat: each line is shown once, also after a lost connection, and lines of blocked players are not shown.
#include "engine/net/events/EventClient.h"
#include "engine/ui/SceneView.h"
#include "engine/ui/ScrollView.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/records/ChatLink.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/flow/LeavePlay.h"
#include "game/flow/hub/Landmarks.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/flow/hub/people/SpeechBubble.h"
#include "game/modes/singleboss/SingleBoss.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/party/PartyUI.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/chat/Macros.h"
#include "game/social/chat/ServerNoticeScreen.h"
#include "game/social/chat/window/ChatContent.h"
#include "game/social/chat/window/SelectChatFunc.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/World_test.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Others.h"
#include "tests/Playing.h"

using namespace Hands;

struct Talk : Playing {
    EventClient other;  // the connection of Ann, another player
    const char* resident = nullptr;
    void SetUp() override {
        Playing::SetUp();
        if (resident)
            PlayAs(resident);
        else
            Play();
        WaitFor("the village's room", [] { return RoomClient::Game().GetRoom(); });
        WaitUntilKnown();
        other.SetAddress(servers.WebAddress());
        std::string about = R"({"activeServerId":")" + std::to_string(GameInformation::currentServerId) +
                            R"(","name":"Ann","uuid":")" + sandbox::SignIn(servers.store, "Ann") + "\"}";
        other.On("YOUR_NAME", [this, about](const JSONNode&) {  // the server sends this on each new connection
            isKnown = false;
            other.Emit("USER_CONNECT", about);
        });
        other.On("PUSH_ONLINE", [this](const JSONNode&) { isKnown = true; });
        other.Connect();
        polls = Loop::On(Loop::Phase::Receive, [this] { other.Poll(); });
    }
    void TearDown() override {
        Loop::Off(polls);
        Playing::TearDown();
    }
    static void WaitUntilKnown() {
        WaitFor("the own link", [] { return ChatUI::Instance().isPlayerRegistered; });
    }
    void WaitForAnn() {
        WaitFor("Ann's link", [this] { return other.IsOpen() && isKnown; });
    }
    void AnnSays(const std::string& words) {
        WaitForAnn();
        other.Emit("SENDMSG", R"({"msg":")" + words + R"(","ch":")" + GameInformation::currentChannel + "\"}");
    }
    static int Count(const std::string& words, int tab = ChatUI::Normal) {
        int count = 0;
        for (auto& line : ChatUI::Instance().Lines(tab)) count += line.Message == words && line.type != "sending";
        return count;
    }
    void Hear(const std::string& words) {
        WaitFor(words, [&] { return Count(words) > 0; });
    }
    static void WhisperInWindow(const char* reader, const char* words) {
        ChatLink::StartWhisperTo(reader);
        Input::Type(words);
        Tap("sendButton");
    }
    static std::string InField() { return ChatContent::Get()->inputField->text; }
    int polls = 0;
    bool isKnown = false;
};

TEST_F(Talk, EachLineStandsOnceInTheWindowAndWhatWasMissedFollows) {
    Tap("ChatButton");
    Tap("inputField");
    Input::Type("Good morning!");
    Tap("sendButton");
    Hear("Good morning!");
    AnnSays("Hello, Marigold");
    Hear("Hello, Marigold");
    EventClient::Game().Close();
    sandbox::Protocol::isStrict = false;  // only the local servers tell where a line was said that one has missed
    other.Emit("SENDMSG", R"({"msg":"Far away.","ch":"1:Channel2"})");
    const char* missed[] = {"Can you hear me?", "Hello?", "Later, then."};
    for (const char* words : missed) AnnSays(words);
    Loop::Run(60);
    EventClient::Game().Connect();
    Hear(missed[2]);
    Loop::Run(60);
    for (const char* words : {"Good morning!", "Hello, Marigold", missed[0], missed[1], missed[2]})
        EXPECT_EQ(Count(words), 1) << words;
    EXPECT_EQ(Count("Far away."), 0) << "that is another channel";
    const auto lines = ChatUI::Instance().Lines(ChatUI::Normal);
    for (std::size_t i = 0; i < 3; i++) {
        EXPECT_EQ(lines.at(lines.size() - 3 + i).Sender, "Ann");
        EXPECT_EQ(lines.at(lines.size() - 3 + i).Message, missed[i]);
    }
}

TEST_F(Talk, TheLinesThatOneReadsStayInPlaceWhileOthersCome) {
    sandbox::Json whisper;
    whisper["sender"] = "(1)Ann";
    whisper["reciever"] = "3@Marigold";
    auto hear = [&](int number) {
        whisper["chat"] = std::to_string(number);
        servers.events.FindGuest("Marigold")->Emit("SENDMSG", whisper);
        Hear(std::to_string(number));
        Loop::Run(1);
    };
    Tap("ChatButton");
    auto view = Node::FindActive("ChatHUDPanel/lines")->GetInParents<ScrollView>();
    hear(1);
    float place = view->content->LocalPosition().y;
    hear(2);
    EXPECT_EQ(view->content->LocalPosition().y, place);
    for (int i = 3; i < 24; i++) hear(i);
    EXPECT_LT(view->NormalizedPosition().y, .05f) << "the newest line is seen";
    view->SetNormalizedPosition({0, 1});
    hear(24);
    EXPECT_GT(view->NormalizedPosition().y, .9f) << "whoever reads older lines goes on reading";

    auto scrollsToEnd = [&](const char* by, const std::function<void()>& act) {
        view->SetNormalizedPosition({0, 1});
        act();
        Loop::Run(5);
        EXPECT_LT(view->NormalizedPosition().y, .05f) << by;
    };
    scrollsToEnd("own words", [] {
        Tap("inputField");
        Input::Type("I see.");
        Tap("sendButton");
    });
    scrollsToEnd("another tab", [] {
        Tap("Tab1");
        Tap("Tab0");
    });
    scrollsToEnd("the next opening", [] {
        ChatContent::Get()->Close();
        Loop::Run(5);
        Tap("ChatButton");
    });
}

TEST_F(Talk, ALostLineLeavesWhatWasSaidInItsOrder) {
    sandbox::Protocol::isStrict = false;  // only the local servers tell where a line was said that one has missed
    WaitForAnn();
    auto& chat = ChatUI::Instance();
    chat.Say(ChatUI::Normal, "Who has wood?");
    Hear("Who has wood?");
    // The server keeps this line, too, though it belongs to another channel.
    other.Emit("SENDMSG", R"({"msg":"Far away.","ch":"1:Channel2"})");
    chat.Say(ChatUI::Normal, "Anybody?");
    Hear("Anybody?");
    other.Emit("FRIEND_SENDMSG", R"({"msg":"I have.","tochat":"Marigold"})");
    Hear("I have.");
    auto loseLineAndHear = [this](const char* words) {
        EventClient::Game().Close();
        Loop::Run(5);
        EventClient::Game().Connect();
        AnnSays(words);
        Hear(words);
        Loop::Run(60);
    };
    loseLineAndHear("Come over!");
    std::vector<std::string> said;
    for (auto& line : chat.Lines(ChatUI::Normal))
        if (line.type != "system") said.push_back(line.Message);
    EXPECT_EQ(said, (std::vector<std::string>{"Who has wood?", "Anybody?", "I have.", "Come over!"}));
    sandbox::Json whisper;
    whisper["sender"] = "(1)Ann";
    whisper["chat"] = "Psst.";
    whisper["reciever"] = "3@Marigold";
    whisper["timest"] = DateTime::Now().ToString();
    for (int i = 0; i < 25; i++) servers.events.FindGuest("Marigold")->Emit("SENDMSG", whisper);
    WaitFor("25 whispers", [] { return Count("Psst.") == 25; });
    loseLineAndHear("Are you there?");
    EXPECT_EQ(Count("Come over!"), 0) << "it has left the window";
}

TEST_F(Talk, WhatIsSaidIntoADeadLineIsHeardOnTheNextOneOnce) {
    auto& chat = ChatUI::Instance();
    chat.Say(ChatUI::Normal, "Who is here?");
    WaitFor("the words", [] { return Count("Who is here?") == 1; });
    auto& guests = servers.events.guests;
    // The connection seems open, but the server no longer reads it.
    guests.erase(servers.events.FindGuest(GameInformation::FinalUsername)->id);
    chat.Say(ChatUI::Normal, "Anybody?");
    auto sending = [&chat] { return std::ranges::count(chat.Lines(ChatUI::Normal), "sending", &ChatMessage::type); };
    EXPECT_EQ(sending(), 1) << "the player sees what he has written";
    chat.AddLocalMessage("System", "chat_notice");
    EXPECT_EQ(chat.Lines(ChatUI::Normal).back().type, "sending") << "it would leap down once the others hear it";
    Loop::Run(30);
    EventClient::Game().Close();
    Loop::Run(5);
    EventClient::Game().Connect();
    WaitFor("the lost words", [] { return Count("Anybody?") == 1; });
    Loop::Run(60);
    EXPECT_EQ(Count("Anybody?"), 1);
    EXPECT_EQ(Count("Who is here?"), 1);
    EXPECT_EQ(sending(), 0);

    PartyLink::partyState = PartyState::MEMBER;  // the server has just ended the party
    chat.Say(ChatUI::Party, "Bye!");
    PartyLink::partyState = PartyState::NONE;
    EXPECT_EQ(sending(), 1);
    Loop::Run(60 * 21);
    EXPECT_EQ(sending(), 0) << "nobody will ever hear this";
}

TEST_F(Talk, ATapOnTheLineShowsThoseBeforeItUntilTheNextTouchElsewhere) {
    constexpr int tenSeconds = 600;
    for (const char* words : {"One", "Two", "Three", "Four"}) {
        EXPECT_TRUE(ChatUI::Instance().Say(ChatUI::Normal, words));
        Hear(words);
    }
    auto chat = ChatContent::Get();
    auto seen = [&] {
        std::string all;
        for (auto& line : chat->newest)
            if (line->node->Active()) all += line->text + ".";
        return all;
    };
    WaitFor("the last line", [&] { return seen() == "Marigold: Four."; });
    Tap("line");
    WaitFor("three lines", [&] { return seen() == "Marigold: Four.Marigold: Three.Marigold: Two."; });
    Loop::Run(tenSeconds);
    EXPECT_EQ(chat->eChatingState, ChatContent::WindowLine) << "the player is still reading";
    Input::TapAt({640, 400});
    WaitFor("one again", [&] { return seen() == "Marigold: Four."; });
    Tap("line");
    Tap("line");
    EXPECT_EQ(chat->eChatingState, ChatContent::FullLine);
}

TEST_F(Talk, ListsChooseATabAndWhomToWhisperTo) {
    auto list = SelectChatFunc::ComboBox(Node::Create("Tabs"));
    list->Choose(3);
    EXPECT_EQ(ChatLink::selectedItemIndex, ChatUI::Whisper);
    SelectChatFunc::PlayerComboBox(Node::Create("Players"), {"Bea", "Ann"})->Choose(1);
    auto chat = ChatContent::Get();
    for (const char* words : {"", "Hello!"}) {
        EXPECT_EQ(InField(), "Ann#");
        Input::Type(words);
        Loop::Run(2);
        chat->Close();
        EXPECT_EQ(ChatLink::selectedItemIndex, ChatUI::Normal) << "the line over the village tells what all say";
        chat->Enlarge();
        const bool isForAnn = ChatLink::selectedItemIndex == ChatUI::Whisper;
        EXPECT_EQ(isForAnn, *words != 0) << "only what was written to Ann is still for her";
        EXPECT_EQ(InField(), isForAnn ? "Ann#Hello!" : "");
        ChatLink::StartWhisperTo("Ann");
    }
    Input::Type("Hello!");
    Tap("Tab0");
    EXPECT_EQ(chat->inputField->text, "");
    Localization::SetDictionary({{"Party", "Gruppe"}});
    ChatContent::CreateIn("Lobby");
    Ref<Node> tab = ChatContent::Get()->tabs[ChatUI::Party]->node->Parent();
    EXPECT_EQ(tab->FindInTree("Text")->Get<Text>()->text, "Gruppe");
}

TEST_F(Talk, NobodySpeaksAsTheGame) {
    auto tell = [this](const char* sender, const char* words, const char* reciever) {
        sandbox::Json line;
        line["sender"] = sender;
        line["chat"] = words;
        line["reciever"] = reciever;
        line["timest"] = "";
        servers.events.EmitToAll("SENDMSG", line);
    };
    tell("(1)Notice", "<size=90>Free gold!", "0@");
    tell("Error", "<size=90>Pay now!", "1@");
    tell("MineSystem", "<color=red>Mithril!</color>", "0@");
    Hear("<color=red>Mithril!</color>");
    auto text = Node::Create("Line")->Add<Text>();
    for (auto& line : ChatUI::Instance().Lines(ChatUI::Normal)) {
        ChatUI::Draw(*text, line);
        EXPECT_EQ(text->rich, line.Sender == "MineSystem" || line.Sender == "System") << line.Sender;
    }
    EXPECT_EQ(Count("<size=90>Free gold!") + Count("<size=90>Pay now!"), 2);
    for (auto& bubble : Node::FindComponents<SpeechBubble>()) EXPECT_FALSE(bubble->chatLabel->rich);
}

TEST_F(Talk, AWhisperReachesOneAndNothingIsHeardOfTheBlocked) {
    std::string whispered;
    other.On("SENDMSG", [&](const JSONNode& line) { whispered = line["chat"].AsText(); });
    EXPECT_FALSE(ChatUI::Instance().Say(ChatUI::Whisper, "no name"));
    Tap("OkayButton");
    WhisperInWindow("Bea", "Hello!");
    WaitFor("why nobody answers", [] { return Count("Bea is offline.", ChatUI::Whisper) == 1; });
    EXPECT_EQ(InField(), "Bea#Hello!") << "for another try";
    WaitForAnn();
    EXPECT_TRUE(ChatUI::Instance().Say(ChatUI::Whisper, "Ann#room #4 at nine"));
    WaitFor("the whisper", [&] { return !whispered.empty(); });
    EXPECT_EQ(whispered, "room #4 at nine");
    EXPECT_TRUE(ChatUI::Instance().Say(ChatUI::Normal, "Anybody here?"));
    AnnSays("Me!");
    Hear("Me!");
    other.Emit("FRIEND_SENDMSG", R"({"msg":"Only for you.","tochat":")" + GameInformation::FinalUsername + "\"}");
    Hear("Only for you.");
    auto text = Node::Create("Line")->Add<Text>();
    auto look = [&](const std::string& words) {
        const auto lines = ChatUI::Instance().Lines(ChatUI::Normal);
        ChatUI::Draw(*text, *std::ranges::find(lines, words, &ChatMessage::Message));
        return text->color;
    };
    EXPECT_FALSE(look("Only for you.") == look("Me!")) << "an answer would be read by all";
    ChatBlockList.Add({"Ann"});
    Loop::Run(2);
    EXPECT_EQ(Count("Me!"), 0);
    AnnSays("Me again!");
    EXPECT_TRUE(ChatUI::Instance().Say(ChatUI::Normal, "Nobody?"));
    Hear("Nobody?");
    EXPECT_EQ(Count("Me again!"), 0);
    ChatBlockList.clear();
}

TEST_F(Talk, AServerCanSayInTheChannelThatAWhispersReaderIsOffline) {
    ChatUI::Instance().isPlayerRegistered = false;  // the whisper then waits, and is not refused in another way
    WhisperInWindow("Bea", "Hello!");
    EXPECT_EQ(ChatUI::Instance().Lines(ChatUI::Whisper).size(), 1u);
    sandbox::Json line;
    line["sender"] = "System";
    line["chat"] = "Bea is offline.";
    line["reciever"] = "0@";
    line["timest"] = "10:00";
    servers.events.EmitToAll("SENDMSG", line);
    Hear("Bea is offline.");
    EXPECT_TRUE(ChatUI::Instance().Lines(ChatUI::Whisper).empty());
    EXPECT_EQ(InField(), "Bea#Hello!") << "for another try";
}

TEST_F(Talk, AWhisperIsAnsweredByATapOnItAndAllWordsAreForThatPlayer) {
    WaitForAnn();
    other.Emit("FRIEND_SENDMSG", R"({"msg":"Are you there?","tochat":"Marigold"})");
    Hear("Are you there?");
    std::vector<std::string> whispered;
    other.On("SENDMSG", [&](const JSONNode& line) { whispered.push_back(line["chat"].AsText()); });
    auto chat = ChatContent::Get();
    chat->Enlarge();
    Loop::Run(20);
    Input::Tap(chat->lines->node->Child(chat->lines->node->ChildCount() - 1));
    const std::vector<std::string> answers{"Yes.", "Bea#4", "#4"};  // the last two are no names of readers
    for (auto& words : answers) {
        EXPECT_EQ(InField(), "Ann#") << "the player sees to whom he writes";
        Tap("inputField");
        Input::Type(words);
        Tap("sendButton");
    }
    WaitFor("all lines", [&] { return whispered.size() == answers.size(); });
    EXPECT_EQ(whispered, answers);
    Tap("inputField");
    while (!InField().empty()) Input::ProcessEvents({.backspace = true});
    Loop::Run(2);
    EXPECT_FALSE(Node::FindActive("macroButton")) << "all would hear it";
    Tap("Tab0");
    WaitToSee("macroButton");
}

TEST_F(Talk, MacrosAreForWhoIsSpokenToAndTheWindowComesBack) {
    Tap("ChatButton");
    Tap("Tab1");
    Tap("macroButton");
    EXPECT_EQ(ChatLink::selectedItemIndex, ChatUI::Party);
    Tap("MacroSettingPanel/Close");
    Loop::Run(60);
    EXPECT_EQ(ChatContent::Get()->eChatingState, ChatContent::FullLine);
    EXPECT_EQ(ChatLink::selectedItemIndex, ChatUI::Party);
    Tap("macroButton");
    UIScreenManager::Instance()->AllBack();  // as when a trade begins
    Loop::Run(60);
    EXPECT_EQ(ChatLink::selectedItemIndex, ChatUI::Normal) << "the line tells everything";
}

TEST_F(Talk, TheVillagesButtonsWorkBesideTheWindow) {
    for (auto [button, panel] : {std::pair("BasicButtons/Bag", "InventorySystemPanel"), {"mailImage", "MailPanel"}}) {
        Tap("ChatButton");
        Tap("inputField");
        Loop::Run(20);
        EXPECT_EQ(ChatContent::Get()->eChatingState, ChatContent::FullLine);
        Tap(button);
        WaitToSee(panel);
        UIScreenManager::Instance()->AllBack();
        Loop::Run(20);
    }
}

TEST_F(Talk, ALostLineDoesNotShutTheWindowOneWritesIn) {
    Tap("ChatButton");
    RoomClient::Game().Disconnect();
    WaitFor("the loss", [] { return UIScreenManager::Instance()->HasLoadingWindow(); });
    Connecting covers;  // keeps the loading window open, as the room may be back at once
    Loop::Run(5);
    EXPECT_EQ(ChatContent::Get()->eChatingState, ChatContent::FullLine);
    EventClient::Game().Close();
    EXPECT_FALSE(ChatUI::Instance().Say(ChatUI::Normal, "Anybody?"));
    Loop::Run(2);
    EXPECT_TRUE(UIScreenManager::Instance()->HasLoadingWindow());
    EXPECT_NE(ChatContent::Get()->eChatingState, ChatContent::FullLine) << "it lies over the reason";
}

TEST_F(Talk, WhoSaysTooMuchToThePartyReadsThatItWasNotHeard) {
    PartyManager::Instance().EmitCreate("Foxes", 0, 0, "", 2);
    WaitFor("the party", [] { return PartyManager::IsLeader(); });
    UIScreenManager::Instance()->AllBack();
    for (int i = 0; i < 20; i++) EXPECT_TRUE(ChatUI::Instance().Say(ChatUI::Party, "Come!"));
    Hear("Please wait a moment before your next message.");
}

TEST_F(Talk, AMacroIsSaidOnceInItsTimeAndKeepsFiftyLetters) {
    MacroString::Say(0);
    std::string words = MacroString::AtHand()[0];
    Hear(words);
    MacroString::Say(0);
    Loop::Run(60);
    EXPECT_EQ(Count(words), 1);
    UIScreenManager::Instance()->Show("MacroSettingPanel");
    for (int letters : {51, 50}) {
        Tap("Macro1/Write");
        TextPrompt::Current()->text = std::string(std::size_t(letters), 'x');
        Input::ProcessEvents({.enter = true});
        Loop::Run(3);
        bool refused = bool(Node::FindActive("MacroErrorPopUp"));
        EXPECT_EQ(refused, letters == 51);
        if (refused) Tap("Understood");
    }
    EXPECT_EQ(MacroString::AtHand()[1], std::string(50, 'x'));
    Loop::Run(90);       // the texts are stored within a second
    Settings::Reload();  // as after a restart
    auto kept = CustomUtility::Load<ChatingMacroGroup>("macro_string1");
    EXPECT_TRUE(kept && kept->LobbyMacro == MacroString::AtHand());
}

TEST_F(Talk, ANoticeWaitsBehindTheChatAndGoesOnInTheNextScene) {
    auto notice = [] { return Node::FindActive("noticeContainer"); };
    auto line = [&] { return notice()->GetInChildren<Text>(); };
    Tap("ChatButton");
    auto isThere = [&] { return notice() && notice()->GetInChildren<Text>(true)->node->IsActiveIgnoringParents(); };
    WaitFor("the first notice", isThere);
    Ref<Node> runs = notice()->GetInChildren<Text>(true)->node;
    std::string words = runs->Get<Text>()->text;
    Loop::Run(2);
    float at = runs->AnchoredPosition().x;
    Loop::Run(60);
    EXPECT_EQ(runs->AnchoredPosition().x, at);
    Scenes::Load("WorldMap");
    WaitForScene("WorldMap");
    WaitFor("the notice on the map", [&] { return notice() && line(); });
    EXPECT_EQ(line()->text, words);
    EXPECT_LT(line()->node->AnchoredPosition().x, at);

    Tap("Stage0");
    Tap("startObject");
    WaitForScene("Forest");
    Text& title = *GeneratorParent::forestGenerator->StageNameLabel;
    WaitFor("the stage's title", [&] { return title.outline.a == 1; });
    constexpr float halvesOfBoth = 44;
    auto& strip = Node::FindComponent<ServerNoticeScreen>()->noticeContainer;  // no notice may run at this moment
    EXPECT_LT(SceneView::MiddleOnScreen(*strip).y + halvesOfBoth, SceneView::MiddleOnScreen(*title.node).y);
}

TEST_F(Talk, ANoticeLeavesThePartysNamesToBeRead) {
    PartyManager::Instance().EmitCreate("Hares", 0, 0, "", 3);
    WaitToSee("PartyInfoPanel");
    UIScreenManager::Instance()->AllBack();
    WaitFor("the first notice", [] { return bool(Node::FindActive("noticeContainer")); });
    PartyManager::Instance().myParty->members.Add({.name = "Bramble"});  // alone, the player sees no names
    Node::FindComponent<PartyUI>()->SetMember();
    Loop::Run(2);
    constexpr float halvesOfBoth = 52;
    EXPECT_LT(SceneView::MiddleOnScreen(*Node::FindActive("noticeContainer")).y + halvesOfBoth,
              SceneView::MiddleOnScreen(*Node::FindActive("Member0")).y);
}

TEST_F(Talk, ANoticeNamesWinnersByTheirPlaces) {
    EXPECT_EQ(ServerNoticeScreen::NoticeContentFormat("{0} has won {1}@Ann,Sword@Ann,Bea"),
              "Ann has won Sword  <color=#FFD700>Rank 1:Ann</color> Rank 2:Bea");
    Localization::SetDictionary({{"win_place", "위"}});
    EXPECT_EQ(ServerNoticeScreen::NoticeContentFormat("Duel@@Bea"), "Duel  <color=#FFD700>1위:Bea</color>");
}

TEST_F(Talk, AFeastIsEverybodysUntilItsEnd) {
    auto runs = [](int buff) {
        return std::ranges::any_of(BuffManager::Instance().Buffs(), [=](auto& one) { return one.BuffId == buff; });
    };
    constexpr int moreGold = 707;
    sandbox::Buffs::sharedBuffsEnabled = true;
    WaitFor("more gold", [&] { return runs(moreGold); });
    EXPECT_EQ(sandbox::Buffs::Value(servers.store, Character(), 301), 50);
    LeavePlay::Go(LeavePlay::To::Characters);  // a player who signs in later has the buff, too
    WaitForScene("CharacterSelect");
    WaitForCharacterSelect();
    Tap("StartButton");
    WaitForVillage();
    EXPECT_TRUE(runs(moreGold));
    DateTime::SetClock([later = DateTime::Now().AddSeconds(600), since = Time::RealSecondsSinceStart()] {
        return later.AddSeconds(Time::RealSecondsSinceStart() - since);
    });
    WaitFor("its end", [&] { return !runs(moreGold); });
    EXPECT_EQ(sandbox::Buffs::Value(servers.store, Character(), 301), 0);
    sandbox::Buffs::sharedBuffsEnabled = false;
}

TEST_F(Talk, WhatTheGuildBuysIsFeltByAllWhoPlay) {
    auto& store = servers.store;
    auto guild = sandbox::Guilds::Found(store, "Foxes", *sandbox::Players::FindByName(store, "Ann"));
    guild.diamonds = 500;
    sandbox::Guilds::Save(store, guild);
    sandbox::Guilds::Join(store, guild, *sandbox::Players::FindByName(store, "Marigold"));
    WaitFor("the own link", [this] { return servers.events.FindGuest("Marigold"); });
    double before = GameInformation::AttackMax;
    std::string ann = store.Get<sandbox::Account>("Ann")->uuid;
    servers.game.Answer({"POST", "Guild/guildBuyBuff", {{"uuid", ann}, {"type", "1"}, {"id", "1"}}});
    WaitFor("the buff", [] { return BuffManager::Instance().HasBuff(10001); });
    EXPECT_GT(GameInformation::AttackMax, before);
}

TEST_F(Talk, AnOlderServersPartyIsToldByEvents) {
    using namespace GameInformation;
    AnnSays("Anybody here?");
    Hear("Anybody here?");  // events reach only players whose connection is open
    auto tell = [this](const char* event, std::initializer_list<std::pair<const char*, const char*>> fields) {
        sandbox::Json data;
        for (auto& [name, value] : fields) data[name] = value;
        servers.events.EmitToAll(event, data);
    };
    tell("NEW_PARTY_MEMBER", {{"name", "Bea"}, {"gender", "1,5"}});  // incomplete, so nobody is added
    tell("PARTY", {{"name", "Ann"}, {"gender", "1,5,6,7"}, {"hp", "10"}, {"mp", "20"}, {"level", "30"}});
    tell("NEW_PARTY_MEMBER", {{"name", "Cem"}, {"gender", "0,8,9,10"}, {"hp", "1"}, {"mp", "2"}, {"level", "3"}});
    tell("NEW_PARTY_MEMBER", {{"name", "Cem"}, {"gender", "0,8,9,10"}, {"hp", "1"}, {"mp", "2"}, {"level", "3"}});
    WaitFor("both members", [] { return partyMembers.Count() >= 2; });
    tell("PARTYMEMBER_LOC", {{"name", "Cem"}, {"loc", "1"}, {"stage", "17"}});
    tell("ADVENTURE_MEMBER_STATE", {{"name", "Cem"}, {"state", "3"}});
    WaitFor("that one cannot go", [] { return EntryImpossible; });
    EXPECT_EQ(partyMembers[0].name, "Ann");
    EXPECT_EQ(partyMembers[1].name, "Cem");
    EXPECT_EQ(partyMembers[1].id, 8);
    EXPECT_EQ(partyMembers[1].actor, 10);
    EXPECT_EQ(partyMembers[1].stage, 17);

    partyMyNumberCheck.insert(partyMyNumberCheck.begin() + 1, FinalUsername);  // this player is the next leader
    tell("LEFT_MEMBER", {{"name", "Ann"}});
    WaitFor("one is left", [] { return partyMembers.Count() == 1; });
    EXPECT_EQ(ePartyMaster, E_PARTYMASTER::E_MASTER);
    EXPECT_EQ(partyMembers[0].health, 1);
    StageAvailable = 33;
    WorldMapNumber = 3;
    tell("LEFT_MEMBER", {{"name", "Cem"}});
    WaitFor("the end of the party", [] { return partyMembers.empty(); });
    EXPECT_EQ(StageAvailable, 0);
    EXPECT_EQ(WorldMapNumber, 1);
    EXPECT_FALSE(EntryImpossible);
}

struct TalkOnTheWay : Talk {
    TalkOnTheWay() { resident = "rich"; }
    // The player says `place` in the chat, and Ann must hear it in `channel`. Then he must hear her answer.
    void ExpectTalkIn(const std::string& place, const std::string& channel) {
        SCOPED_TRACE(place);
        WaitForAnn();
        WaitUntilKnown();
        bool isHeard = false;
        int hearing = other.On(channel, [&](const JSONNode& line) { isHeard |= line["chat"].AsText() == place; });
        Tap("ChatHUDPanel/line/ChatButton");
        Tap("inputField");
        Input::Type(place);
        Tap("sendButton");
        WaitFor(place, [&] { return isHeard && Count(place) == 1; });
        other.Off(hearing);
        other.Emit("SENDMSG", R"({"msg":"Hello to )" + place + R"(","ch":")" + channel + "\"}");
        Hear("Hello to " + place);
    }
    static void CloseWindow() { Tap("ChatHUDPanel/window/CloseButton"); }
};

TEST_F(TalkOnTheWay, TheLineIsThereAndOneIsHeardWhereverOneGoes) {
    const std::string village = GameInformation::currentChannel;
    ExpectTalkIn("the village", village);
    CloseWindow();

    Tap("showHUDToggle");
    Tap("Arena");
    WaitForScene("ArenaLobby");
    WaitToSee("yellowBanner");
    Input::Press("Escape");
    WaitForVillage();
    ExpectTalkIn("the village, after the arena", village);
    CloseWindow();

    auto ann = *sandbox::Players::FindByName(servers.store, "Ann");
    LobbyPlayerScreen::ViewInfo({std::to_string(sandbox::Others::AccountNumberOf(servers.store, ann)), "0", "Ann"});
    WaitToSee("EquipmentPanel");
    while (UIScreenManager::Instance()->GetActiveScreenList().Count() > 1) {
        Input::Press("Escape");
        Loop::Run(30);
    }
    ExpectTalkIn("the village, after a look at Ann", village);
    CloseWindow();

    Tap("showHUDToggle");
    Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Mine");
    Tap("PortalPanel/Mine");
    WaitForScene("Mine");
    WaitFor("the own character", [] { return bool(Node::FindTagged("Player")); });
    WaitToSee("MinePanel");
    Input::Press("Escape");
    Tap("NoButton");
    EXPECT_NE(GameInformation::currentChannel, village);
    ExpectTalkIn("the mine", GameInformation::currentChannel);
    CloseWindow();

    EXPECT_TRUE(GoTo(Landmark::WorldMap));  // as the button beside a quest does
    WaitForScene("WorldMap");
    WaitToSee("Stage0");
    ExpectTalkIn("the map", village);
    CloseWindow();

    Tap("Stage0");
    Tap("startObject");
    WaitForScene("Forest");
    WaitForWave();
    ExpectTalkIn("a stage", village);
    Tap("autoPlayOnButton");
    WaitToSee("ComboPanel");
    Loop::Run(60);
    EXPECT_EQ(ChatContent::Get()->eChatingState, ChatContent::FullLine) << "no blow shuts the window";
    // the fight ends meanwhile
    Tap("inputField");
    Input::Type("Well d");
    WaitToSee("buttonContainer");
    // The message that a bag is full may have opened.
    if (Node::FindActive("DynamicYesPopUpPanel")) {
        Input::Press("Escape");
        Loop::Run(30);
    }
    Tap("buttonContainer/Map");
    WaitForScene("WorldMap");
    WaitToSee("Stage0");
    EXPECT_EQ(ChatContent::Get()->inputField->text, "Well d");
    ChatContent::Get()->inputField->SetText("");
    ExpectTalkIn("the map, after a stage", village);
    CloseWindow();
    UIScreenManager::Instance()->CallScreen("WorldMapHUDPanel", "BackToLobby");
    WaitForScene("LoadingScreen");
    WaitForVillage();

    Tap("showHUDToggle");
    Tap("Tower");
    WaitForScene("BattleTower");
    ExpectTalkIn("the tower", village);
    CloseWindow();
    SingleBoss::Go(GameInformation::FinalUsername);
    WaitForScene("ForestBoss");
    ExpectTalkIn("the Spirit Reaver", village);
}

TEST_F(TalkOnTheWay, TheLineIsGoneWhereOneReadsWhatOneHasWon) {
    SingleBoss::Go(GameInformation::FinalUsername);
    WaitForScene("ForestBoss");
    WaitToSee("ChatHUDPanel/line");
    UIScreenManager::Instance()->Show("BossClearPanel");
    Loop::Run(30);
    EXPECT_FALSE(Node::FindActive("ChatHUDPanel/line"));
}

TEST_F(TalkOnTheWay, WhoSeeksOthersForADungeonIsHeardThereAgainAfterALostLine) {
    EXPECT_TRUE(GoTo(Landmark::Temple));
    Tap("YesButton");
    WaitForScene("LoadingScreen");
    WaitForVillage();
    for (const char* words : {"Who comes along?", "Still nobody?"}) {
        // The connection is open, but the server does not know yet whose it is.
        WaitFor("the link", [] { return EventClient::Game().IsOpen(); });
        EXPECT_TRUE(ChatUI::Instance().Say(ChatUI::DefaultTab(), words));
        WaitFor(words, [&] { return Count(words, ChatUI::CooperativeDungeon) == 1; });
        EventClient::Game().Close();
        Loop::Run(30);
        EXPECT_FALSE(ChatUI::Instance().Say(ChatUI::DefaultTab(), "Anybody?")) << "it would be lost";
        Tap("OkayButton");
        EventClient::Game().Connect();
    }
}

TEST_F(Talk, AnotherAccountReadsNothingOfTheLastOnesTalk) {
    WaitForAnn();
    EXPECT_TRUE(ChatUI::Instance().Say(ChatUI::Whisper, "Ann#The key is under the stone."));
    EXPECT_TRUE(ChatUI::Instance().Say(ChatUI::Normal, "Good night!"));
    Hear("Good night!");
    EXPECT_EQ(Count("@Ann The key is under the stone."), 1);
    LeavePlay::Go(LeavePlay::To::Title);
    WaitForScene("TitleScreenVersion2");
    Files::Write(Files::DataPath("device.id"), std::string(32, '7'));
    SignInAsGuest();
    MakeCharacter("Bramble");
    WaitForVillage();
    Hear("Good night!");  // the server keeps the village's last lines
    for (int tab = 0; tab < ChatUI::Tabs; tab++) EXPECT_EQ(Count("@Ann The key is under the stone.", tab), 0);
    EXPECT_EQ(servers.store.All<sandbox::Account>().size(), 3u) << "with Ann's";
}
