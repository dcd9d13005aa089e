// Requests that cost something, with all that can go wrong on the way.
#include "game/net/Ask.h"

#include "game/core/runtime/CustomUtility.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

namespace sandbox {
SCRIPT("Tests/Pay", "paid") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    if (int code = call.Number("refuse")) call.Refuse(code);
    if (int code = call.Number("fail")) call.answer["retCode"] = code;
    call.answer["Gold"] = character.gold -= call.Number("price");
    Players::Save(call.store, Players::Of(call), character);
}
}  // namespace sandbox

struct AskTest : Playing {
    List<std::string> order;  // the requests' names, in the order of their answers
    InventoryDataHandler& bags = InventoryDataHandler::Instance();

    Request Pay(int price, std::string name = "") {
        return {.script = "Tests/Pay",
                .root = "paid",
                .form = {{"price", std::to_string(price)}},
                .take = [this, name](const JSONNode&) { order.Add(name); }};
    }
    Answer Get(Request request) {
        auto answer = std::make_shared<std::optional<Answer>>();
        CoroutineHandler::Instance()->RunCoroutine([](Request request, auto answer) -> Task {
            *answer = co_await Ask(std::move(request));
        }(std::move(request), answer));
        WaitFor("the answer", [&] { return answer->has_value(); });
        return **answer;
    }
};

TEST_F(AskTest, WhatGetsLostIsPaidOnce) {
    Play();
    std::int64_t all = Character().gold;
    for (auto fault : {Fault::CutShort, Fault::Close}) {  // the answer is lost; the request is lost
        std::int64_t gold = Character().gold;
        servers.game.injectedFaults = {{"Tests/Pay", fault, 200, "", 2}};
        EXPECT_TRUE(Get(Pay(30)));
        EXPECT_EQ(Character().gold, gold - 30);
        EXPECT_EQ(GameInformation::PlayerGold(), gold - 30);
    }
    // two equal requests are both paid
    Get(Pay(30));
    Get(Pay(30));
    EXPECT_EQ(Character().gold, all - 4 * 30);
}

TEST_F(AskTest, WhatWasAnsweredIsNotAskedForAgain) {  // not all servers know a request by its number
    Play();
    servers.game.injectedFaults = {
        {"Tests/Pay", Fault::None, 200, R"(<br />Warning: line 5<br />{"paid":{"retCode":1,"Gold":77}})"}};
    EXPECT_TRUE(Get(Pay(30)));
    EXPECT_EQ(GameInformation::PlayerGold(), 77);
    servers.game.injectedFaults = {{"Tests/Pay", Fault::None, 200, R"({"paid":{"retCode":1,"Go)"}};
    EXPECT_EQ(Get(Pay(30)).code, 0);
    EXPECT_TRUE(Node::FindActive("messageLabel"));
    EXPECT_EQ(servers.game.asked["Tests/Pay"], 2);
    errors.clear();
}

TEST_F(AskTest, AFailureIsReportedOnce) {
    Play();
    struct {
        const char *name, *answer;
        int reports = 1;
        bool throws = false;
    } cases[] = {{"an unknown code", R"({"paid":{"retCode":-777}})"},
                 {"too little gold", R"({"paid":{"retCode":-16}})", 0},
                 {"a full bag", R"({"paid":{"retCode":-38}})", 0},
                 {"no code", R"({"paid":{"Gold":5}})"},
                 {"no JSON", "{"},
                 {"what takes it fails", R"({"paid":{"retCode":1}})", 1, true},
                 {"another name", R"({"bought":{"retCode":1}})", 0}};
    for (auto& one : cases) {
        SCOPED_TRACE(one.name);
        int before = servers.game.asked["Error/GamePlayerErrorStatus"];
        servers.game.injectedFaults = {{"Tests/Pay", Fault::None, 200, one.answer}};
        Request request = Pay(0);
        if (one.throws) request.take = [](const JSONNode&) { Fail("no place for it"); };
        Get(request);
        Loop::Run(30);
        EXPECT_EQ(servers.game.asked["Error/GamePlayerErrorStatus"] - before, one.reports);
    }
    EXPECT_EQ(errors.back(), R"(Tests/Pay answers under "bought", not "paid")");
    errors.clear();
}

TEST_F(AskTest, WhoWaitsInVainSaysWhatWasRefused) {
    Play();
    Request request = Pay(0);
    request.form.push_back({"refuse", "-21"});
    Get(request);
    auto start = std::chrono::steady_clock::now();
    std::string why;
    try {
        WaitFor("the reward", [] { return false; });
    } catch (const Failure& failure) {
        why = failure.what();
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(30)) << "5 on a machine at rest";
    for (auto words : {"the reward", "Tests/Pay was refused with code -21", "our bag is full"})
        EXPECT_NE(why.find(words), why.npos) << words << " is not in: " << why;
}

TEST_F(AskTest, ABareWordIsAYesWhereNoCodeIsNeeded) {
    Play();
    servers.game.injectedFaults = {{"Tests/Pay", Fault::None, 200, "1"}};
    Request request = Pay(0, "taken");
    request.isResultCodeOptional = true;
    EXPECT_TRUE(Get(request));
    EXPECT_EQ(order, List<std::string>{"taken"});
}

TEST_F(AskTest, AnotherAnswerLeavesTheWindowToWhoStillWaits) {
    Play();
    auto waits = [] { return UIScreenManager::Instance()->IsVisible("LoadingWindowPanel2"); };
    servers.game.injectedFaults = {{"Tests/Pay", Fault::CutShort}};
    CoroutineHandler::Instance()->RunCoroutine(
        [](Request request) -> Task { co_await Ask(std::move(request)); }(Pay(1, "paid")));
    Wait(ServerFunction::CheckEventReward());
    Loop::Run(3);
    EXPECT_TRUE(order.empty() && waits());
    WaitFor("the answer", [&] { return order.Count() == 1; });
    Loop::Run(3);
    EXPECT_FALSE(waits());
}

TEST_F(AskTest, APanelAtWorkShowsThatAQuietAnswerTakesLong) {
    Play();
    auto waits = [] { return UIScreenManager::Instance()->IsVisible("LoadingWindowPanel2"); };
    servers.game.injectedFaults = {{"Tests/Pay", Fault::CutShort}};
    Request quiet = Pay(1, "quiet");
    quiet.quiet = true;
    UIScreenManager::working++;
    CoroutineHandler::Instance()->RunCoroutine(
        [](Request request) -> Task { co_await Ask(std::move(request)); }(std::move(quiet)));
    WaitFor("the sign", waits);
    EXPECT_TRUE(order.empty());
    WaitFor("the answer", [&] { return order.Count() == 1; });
    UIScreenManager::working--;
    WaitFor("its end", [&] { return !waits(); });
}

TEST_F(AskTest, EachWaitsItsTurnAndNeedsNobodyWaiting) {
    Play();
    std::int64_t all = Character().gold;
    struct Screen : Component {};
    auto screen = Node::Create("Screen")->Add<Screen>();
    servers.game.injectedFaults = {{"Tests/Pay", Fault::CutShort}};
    for (const char* name : {"first", "second", "third"})
        screen->StartTask([](Request request) -> Task { co_await Ask(std::move(request)); }(Pay(1, name)));
    screen->node->DestroyNow();
    WaitFor("all answers", [&] { return order.Count() == 3; });
    EXPECT_EQ(order, List<std::string>({"first", "second", "third"}));
    EXPECT_EQ(Character().gold, all - 3);
}

TEST_F(AskTest, WhoWaitsBehindAQuietOneCannotTapMeanwhile) {
    Play();
    auto waits = [] { return UIScreenManager::Instance()->IsVisible("LoadingWindowPanel2"); };
    servers.game.injectedFaults = {{"Tests/Pay", Fault::Slow}};
    Request quiet = Pay(1, "quiet");
    quiet.quiet = true;
    for (Request& request : List<Request>{quiet, Pay(1, "paid")}) {
        EXPECT_FALSE(waits());
        CoroutineHandler::Instance()->RunCoroutine(
            [](Request request) -> Task { co_await Ask(std::move(request)); }(std::move(request)));
        Loop::Run(3);
    }
    EXPECT_TRUE(order.empty() && waits());
    WaitFor("both answers", [&] { return order.Count() == 2; });
    Loop::Run(3);
    EXPECT_FALSE(waits());
}

TEST_F(AskTest, WhoIsRefusedKnowsWhyAndHasFreshBags) {
    Play();
    struct Case {
        const char* field;
        int code;
        const char* told;  // null: a failed try, which the panel itself shows
    } cases[] = {{"refuse", -16, "You don't have enough gold."},
                 {"refuse", -1, "The server is busy."},
                 {"refuse", -148, "The lowest price is 100 gold."},
                 {"refuse", -22, "You don't have enough materials."},
                 {"refuse", -36, "No such herb."},
                 {"refuse", -777, "Something went wrong"},
                 {"fail", -53, nullptr}};
    for (auto& [field, code, told] : cases) {
        SCOPED_TRACE(code);
        Request request = Pay(0);
        request.form.push_back({field, std::to_string(code)});
        request.words = {{-36, "No such herb."}};
        request.failedAttemptCodes = {-53};
        request.bags = 1;
        auto sword = bags.weaponInventorySlot[0];
        order.clear();
        Answer answer = Get(request);
        EXPECT_FALSE(answer);
        EXPECT_EQ(answer.code, code);
        EXPECT_EQ(order.Count(), told ? 0 : 1);
        EXPECT_TRUE(bags.firstLoadWeapon);
        EXPECT_NE(bags.weaponInventorySlot[0], sword);
        EXPECT_EQ(bags.weaponInventorySlot[0]->itemID, sword->itemID);
        if (told) {
            EXPECT_NE(Message().find(told), std::string::npos) << Message();
            UIScreenManager::Instance()->Back(1);
        } else
            EXPECT_FALSE(Node::FindActive("messageLabel"));
        Loop::Run(3);
    }
    errors.clear();
}

TEST_F(AskTest, ABagThatWasOnItsWayDuringTheChangeIsOld) {
    Play();
    bags.MarkBagsStale(1);
    servers.game.injectedFaults = {{"renew_Inventory", Fault::Slow}};
    CoroutineHandler::Instance()->RunCoroutine(bags.LoadInventoryData());
    Request request = Pay(0);
    request.take = [](const JSONNode&) { InventoryDataHandler::Instance().weaponInventorySlot.clear(); };
    request.bags = 1;
    Get(request);
    EXPECT_GT(bags.weaponInventorySlot.Count(), 0) << "loaded once more";
    EXPECT_EQ(servers.game.asked["LoadPlayerData_SP/Player_Inventory/renew_Inventory"], 2);
}

TEST_F(AskTest, NothingIsDoneToTheNextCharacter) {
    Play();
    servers.game.injectedFaults = {{"Tests/Pay", Fault::CutShort}};
    for (const char* name : {"tried", "waiting"})
        CoroutineHandler::Instance()->RunCoroutine(
            [](Request request) -> Task { co_await Ask(std::move(request)); }(Pay(5, name)));
    WaitFor("the first try", [&] { return servers.game.asked["Tests/Pay"] == 1; });
    CancelRequests();
    Loop::Run(240);
    EXPECT_EQ(servers.game.asked["Tests/Pay"], 1);
    EXPECT_TRUE(CustomUtility::g_setURL.empty());
    EXPECT_TRUE(Get(Pay(5)));
}
