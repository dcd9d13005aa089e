// The wheel of summer, also over a bad connection.
#include "engine/core/Time.h"
#include "game/events/EventPanels_test.h"
#include "game/ui/UIScreenManager.h"

using namespace Hands;
using sandbox::Belongings;

TEST_F(EventPanels, TheWheelTakesACoinForEachTurnAndDinaJoinsOnce) {
    constexpr int coin = 701, dina = 439;
    List<std::string> reports;
    LogWatcher others = SetLogWatcher({});
    SetLogWatcher([&](bool isError, std::string_view line) {
        if (auto at = line.find("Event_3 "); at != line.npos) reports.Add(std::string(line.substr(at)));
        return others && others(isError, line);
    });
    Open(1);
    WaitToSee("SpinButton");
    int coins = Held(coin);
    Tap("multiTimesToggle/Ten");
    servers.game.injectedFaults = {{"eventPlayRoulette", sandbox::Fault::CutShort}};  // the answer is lost once
    auto poor = Character();
    poor.gold = 1000;  // so that the wheel's gold can be seen
    servers.store.Put(servers.store.Get<sandbox::NameOwner>(poor.name)->character, poor);
    auto purse = [] { return Node::FindActive("goldValueLabel")->Get<Text>()->text; };
    std::string gold = purse();
    Tap("SpinButton");
    WaitFor("the prizes", [&] {
        if (Node::FindActive(prizes) || Node::FindActive("EventPopUpScreen")) return true;
        EXPECT_EQ(purse(), gold) << "it tells nothing before the wheel stands still";
        return false;
    });
    EXPECT_EQ(Held(coin), coins - 10);
    if (Node::FindActive(prizes))
        CloseRewards();
    else
        Tap("OkButton");
    auto companions = [&] {
        auto all = Belongings::Of(servers.store, Character()).companions;
        return std::ranges::count(all, dina, &sandbox::OwnedCompanion::kind);
    };
    auto before = companions();
    Tap("RouletteEventPanel_SummerPet/Window/Right/Tabs/Tab1");
    Tap("petExButton");
    CloseRewards();
    Tap("OkayButton");
    EXPECT_EQ(companions(), before + 1);
    Input::Tap("petExButton");
    Loop::Run(60);
    EXPECT_EQ(companions(), before + 1);

    auto own = Belongings::Of(servers.store, Character());
    for (auto& one : own.companions) one.place = one.kind == dina ? 1 : 0;
    own.Save(servers.store, Character());
    Tap("petEvolButton");
    EXPECT_EQ(Message(), "Items and companions in use can't be exchanged.");
    EXPECT_EQ(reports, (List<std::string>{"Event_3 type=1", "Event_3 type=2"}));
    SetLogWatcher(others);
    errors.clear();
}

TEST_F(EventPanels, ATurnWhileTheLineHangsIsPaidOnce) {
    constexpr int coin = 701;
    Open(1);
    WaitToSee("SpinButton");
    Loop::Run(30);
    int coins = Held(coin);
    Loop::Off(poll);  // the servers stop answering
    Input::Tap("SpinButton");
    WaitToSee("LoadingWindowPanel2");  // it covers every button that could be tapped again
    UIScreenManager::Instance()->Back(1);
    WaitFor("a while", [until = Time::RealSecondsSinceStart() + 6] { return Time::RealSecondsSinceStart() > until; });
    EXPECT_TRUE(Node::FindActive("SpinButton")) << "nobody leaves a turn under way";
    poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
    WaitFor("what it brings", [] { return Node::FindActive(prizes) || Node::FindActive("EventPopUpScreen"); });
    if (Node::FindActive(prizes))
        CloseRewards();
    else
        Tap("OkButton");
    Loop::Run(60);
    EXPECT_EQ(Held(coin), coins - 1);
    EXPECT_FALSE(Node::FindActive(prizes) || Node::FindActive("EventPopUpScreen"));
    errors.clear();
}

TEST_F(EventPanels, AWheelThatIsGoneDoesNotStayOpen) {
    PlayAs("rich");
    Refuse("EventRouletteCheck", "eventRouletteCheck");
    Tap("rouletteEventButton");
    Tap("Row1/Open");
    Tap("OkayButton");
    WaitFor("it to close", [] { return !Node::FindActive("SpinButton"); });
}
