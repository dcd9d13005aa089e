// Direct trades over bare event links: exchanges, offers taken back, lost links, and false offers.
#include "engine/core/Loop.h"
#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "sandbox/World_test.h"
#include "sandbox/economy/TradeRules.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Parcel.h"

using namespace engine;
using namespace sandbox;

namespace {

constexpr int ironSword = 41, potion = 254, ruby = 511;
// as the events number them
constexpr int weapons = 1, potions = 4;
constexpr int ready = 1, sure = 2;

struct Trader {
    std::string name;
    std::unique_ptr<EventClient> link;
    std::vector<std::pair<std::string, JSONNode>> heard;
    int trade = 0;

    void Connect(Sandbox& world) {
        link = std::make_unique<EventClient>();
        link->SetAddress(world.WebAddress());
        for (const char* event :
             {"TRADE_INVITE", "TRADE_INVITE_ACCEPT", "TRADE_INVITE_CANCEL", "TRADE_ADDITEM", "TRADE_DELETEITEM",
              "TRADE_GOLD", "TRADE_SETREADY", "TRADE_LASTCHECK", "TRADE_EXIT", "TRADE_CHAT"})
            link->On(event, [this, event](const JSONNode& data) {
                heard.emplace_back(event, data);
                if (data.HasKey("tradeId")) trade = data["tradeId"].AsInt();
            });
        link->On("YOUR_NAME", [this, uuid = SignIn(world.store, name)](const JSONNode&) {
            link->Emit("MY_NAME", "{\"name\":\"" + name + "\",\"uuid\":\"" + uuid + "\"}");
        });
        link->Connect();
    }
    void Say(const char* event, const std::string& fields = "") {
        link->Emit(event, "{\"tradeId\":" + std::to_string(trade) + (fields.empty() ? "" : "," + fields) + "}");
    }
    void Put(int type, int id, int count) {
        Say("TRADE_ADDITEM", Format("\"inventoryType\":{0},\"itemID\":{1},\"itemCount\":{2}", type, id, count));
    }
};

}  // namespace

struct TradeTest : testing::Test {
    Sandbox world{""};
    Trader ann{"Ann"}, ben{"Ben"};
    int hook = 0;

    void SetUp() override {
        for (Trader* player : {&ann, &ben}) {
            SignIn(world.store, player->name);
            With(*player, [&](Character& one, Belongings& own) {
                one.level = 30;
                one.gold = 1000;
                own = Belongings::First(world.store);
                own.pieces.push_back(Belongings::New<OwnedPiece>(world.store, ironSword));
                own.pieces.back().gems = {{.id = 77, .kind = ruby, .level = 3}};
                Belongings::Add(world.store, own.potions, potion, 20);
            });
            player->Connect(world);
        }
        hook = Loop::On(Loop::Phase::Receive, [this] {
            world.Poll();
            for (Trader* player : {&ann, &ben})
                if (player->link) player->link->Poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        });
        Loop::WaitForNetworkAnswer([&] { return world.events.FindGuest("Ann") && world.events.FindGuest("Ben"); });
    }
    void TearDown() override { Loop::Off(hook); }

    template <class Change>
    void With(const Trader& player, Change change) {
        Character one = *Players::FindByName(world.store, player.name);
        Belongings own = Belongings::Of(world.store, one);
        change(one, own);
        own.Save(world.store, one);
        world.store.Put(world.store.Get<NameOwner>(player.name)->character, one);
    }
    Belongings Of(const Trader& player) {
        return Belongings::Of(world.store, *Players::FindByName(world.store, player.name));
    }
    std::int64_t GoldOf(const Trader& player) { return Players::FindByName(world.store, player.name)->gold; }
    JSONNode Hears(Trader& player, const std::string& event) {
        JSONNode data;
        bool came = Loop::WaitForNetworkAnswer([&] {
            auto found = std::ranges::find(player.heard, event, [](auto& one) { return one.first; });
            if (found == player.heard.end()) return false;
            data = found->second;
            player.heard.erase(found);
            return true;
        });
        EXPECT_TRUE(came) << player.name << " " << event;
        return data;
    }
    void Open() {
        ann.heard.clear();
        ben.heard.clear();
        ann.link->Emit("TRADE_INVITE", R"({"target":"Ben"})");
        EXPECT_EQ(Hears(ben, "TRADE_INVITE")["invite"].AsText(), "Ann");
        Hears(ann, "TRADE_INVITE");
        ben.Say("TRADE_INVITE_ACCEPT");
        Hears(ann, "TRADE_INVITE_ACCEPT");
        Hears(ben, "TRADE_INVITE_ACCEPT");
    }
    int Sword(const Trader& player) { return Of(player).pieces.back().id; }
    void BothSay(int readiness) {
        for (Trader* player : {&ann, &ben}) {
            player->Say("TRADE_SETREADY", "\"ready\":" + std::to_string(readiness));
            Hears(ann, "TRADE_SETREADY");
            Hears(ben, "TRADE_SETREADY");
        }
    }
    void Check() {
        for (Trader* player : {&ann, &ben}) player->Say("TRADE_LASTCHECK", "\"check\":1");
    }
};

TEST_F(TradeTest, SwapsASwordWithItsGemForPotionsAndGold) {
    Open();
    int sword = Sword(ann);
    ann.Put(weapons, sword, 1);
    EXPECT_EQ(Hears(ben, "TRADE_ADDITEM")["itemData"]["gemstoneName_One"].AsText(),
              Catalogue::Find(Catalogue::Materials(), ruby)->name);
    ben.Put(potions, potion, 15);
    ben.Say("TRADE_GOLD", "\"gold\":\"400\"");
    EXPECT_EQ(Hears(ann, "TRADE_GOLD")["gold"].AsText(), "400");
    int before = Of(ann).OwnedCount(potion);
    BothSay(ready);
    BothSay(sure);
    Check();
    EXPECT_EQ(Hears(ann, "TRADE_LASTCHECK")["gold"].AsText(), "1400");
    EXPECT_EQ(Hears(ben, "TRADE_LASTCHECK")["retCode"].AsInt(), 1);
    Belongings bens = Of(ben);
    auto given = std::ranges::find(bens.pieces, sword, &OwnedPiece::id);
    ASSERT_NE(given, bens.pieces.end());
    EXPECT_EQ(given->gems.at(0).level, 3);
    EXPECT_EQ(std::ranges::count(Of(ann).pieces, sword, &OwnedPiece::id), 0);
    EXPECT_EQ(Of(ann).OwnedCount(potion), before + 15);
    EXPECT_EQ(GoldOf(ann), 1400);
    EXPECT_EQ(GoldOf(ben), 600);
}

TEST_F(TradeTest, WhoAskEachOtherTradeAtOnce) {
    ann.link->Emit("TRADE_INVITE", R"({"target":"Ben"})");
    ben.link->Emit("TRADE_INVITE", R"({"target":"Ann"})");
    Hears(ann, "TRADE_INVITE_ACCEPT");
    Hears(ben, "TRADE_INVITE_ACCEPT");
}

TEST_F(TradeTest, WhateverChangesBothDecideAnew) {
    Open();
    ben.Put(potions, potion, 15);
    Hears(ann, "TRADE_ADDITEM");
    BothSay(ready);
    ben.Say("TRADE_DELETEITEM", Format("\"inventoryType\":4,\"itemID\":{0},\"itemCount\":5", potion));
    EXPECT_EQ(Hears(ann, "TRADE_DELETEITEM")["itemList"][0]["itemCount"].AsInt(), 10);
    Hears(ann, "TRADE_SETREADY");
    auto told = Hears(ann, "TRADE_SETREADY");
    EXPECT_EQ(told["me"].AsInt() + told["other"].AsInt(), 0);
    // has no effect: after the change, she must be ready first
    ann.Say("TRADE_SETREADY", "\"ready\":2");
    Check();
    BothSay(ready);
    BothSay(sure);
    Check();
    Hears(ann, "TRADE_LASTCHECK");
    EXPECT_EQ(Of(ben).OwnedCount(potion), Of(ann).OwnedCount(potion) - 20);
}

TEST_F(TradeTest, NobodyGivesWhatIsNotHisOrTwice) {
    std::function<void()> frauds[] = {[&] { ann.Put(weapons, Sword(ben), 1); }, [&] { ann.Put(potions, potion, 5000); },
                                      [&] {
                                          ann.Put(weapons, Sword(ann), 1);
                                          ann.Put(weapons, Sword(ann), 1);
                                      },
                                      [&] { ann.Say("TRADE_GOLD", "\"gold\":\"-5\""); }};
    for (auto& offerFalsely : frauds) {
        Open();
        offerFalsely();
        Hears(ben, "TRADE_EXIT");
        Hears(ann, "TRADE_EXIT");
    }
    Open();
    int sword = Sword(ann);
    ann.Put(weapons, sword, 1);
    Hears(ben, "TRADE_ADDITEM");
    // the sword is no longer as both games were told
    With(ann, [](Character&, Belongings& own) { own.pieces.back().upgrade++; });
    BothSay(ready);
    BothSay(sure);
    Check();
    EXPECT_LT(Hears(ben, "TRADE_LASTCHECK")["retCode"].AsInt(), 1);
    EXPECT_EQ(Sword(ann), sword);
}

TEST_F(TradeTest, AFullBagIsNamedAndNothingChangesHands) {
    With(ben, [&](Character&, Belongings& own) { own.Places(WeaponBag) = own.Filled(WeaponBag); });
    Open();
    int sword = Sword(ann);
    ann.Put(weapons, sword, 1);
    Hears(ben, "TRADE_ADDITEM");
    BothSay(ready);
    BothSay(sure);
    Check();
    auto told = Hears(ann, "TRADE_LASTCHECK");
    EXPECT_EQ(told["retCode"].AsInt(), -38);
    EXPECT_EQ(told["errorTarget"].AsText(), "Ben");
    EXPECT_EQ(Sword(ann), sword);
}

TEST_F(TradeTest, ALostLineEndsItAndTheLastWordIsHeardOnComingBack) {
    Open();
    ann.link.reset();
    EXPECT_EQ(Hears(ben, "TRADE_EXIT")["photon"].AsInt(), 1);
    ann.heard.clear();
    ann.Connect(world);
    EXPECT_EQ(Hears(ann, "TRADE_EXIT")["photon"].AsInt(), 1);
    ann.link->Emit("TRADE_INVITE", R"({"target":"Ben"})");
    Hears(ben, "TRADE_INVITE");
    ann.link.reset();
    Hears(ben, "TRADE_INVITE_CANCEL");
    ann.Connect(world);
    EXPECT_EQ(Hears(ann, "TRADE_INVITE_CANCEL")["who"].AsText(), "Ann") << "else she would wait for ever";
    Open();  // a new trade can begin
}

TEST_F(TradeTest, WhoseLineDiedUnnoticedHearsOfTheExchangeOnTheNextOne) {
    Open();
    ann.Say("TRADE_GOLD", "\"gold\":\"300\"");
    Hears(ann, "TRADE_GOLD");
    BothSay(ready);
    BothSay(sure);
    ann.Say("TRADE_LASTCHECK", "\"check\":1");
    Loop::Run(60);
    auto dead = std::move(ann.link);  // still open, but nobody listens
    ben.Say("TRADE_LASTCHECK", "\"check\":1");
    Hears(ben, "TRADE_LASTCHECK");
    ann.Connect(world);
    EXPECT_EQ(Hears(ann, "TRADE_LASTCHECK")["gold"].AsInt(), 700);
    Loop::Run(60);
    ann.link.reset();
    ann.heard.clear();
    Loop::WaitForNetworkAnswer([&] { return !world.events.FindGuest("Ann"); });
    ann.Connect(world);
    Loop::WaitForNetworkAnswer([&] { return world.events.FindGuest("Ann"); });
    Loop::Run(60);
    EXPECT_TRUE(ann.heard.empty()) << "once";
}

TEST_F(TradeTest, WhoIsDeletedDoesNotTradeForWhoeverGetsHisName) {
    Open();
    std::string uuid = SignIn(world.store, "Ann");
    world.game.Answer({"POST", "DeleteCharacter/renew_DeleteChar", {{"uuid", uuid}, {"chargen", "0"}}});
    Hears(ben, "TRADE_EXIT");
    Account other{.id = "other"};
    Character newAnn{.name = "Ann", .number = 777, .level = 30, .gold = 777'000};
    Players::Save(world.store, other, newAnn);
    world.store.Put("Ann", NameOwner{Players::Key(other, 0)});
    ann.link->Emit("TRADE_INVITE", R"({"target":"Ben"})");
    ben.link->Emit("TRADE_INVITE", R"({"target":"Ann"})");
    constexpr int notHere = -103;
    EXPECT_EQ(Hears(ben, "TRADE_INVITE")["retCode"].AsInt(), notHere);
}

TEST_F(TradeTest, WhoAsksSomebodyTooYoungReadsWhoIsMeant) {
    Character young = *Players::FindByName(world.store, "Ben");
    young.level = 19;
    world.store.Put(world.store.Get<NameOwner>("Ben")->character, young);
    ann.link->Emit("TRADE_INVITE", R"({"target":"Ben"})");
    ben.link->Emit("TRADE_INVITE", R"({"target":"Ann"})");
    EXPECT_EQ(Hears(ann, "TRADE_INVITE")["why"].AsText(), "The other player needs to be level 20 to trade.");
    EXPECT_EQ(Hears(ben, "TRADE_INVITE")["why"].AsText(), TradeRules::levelTooLowText);
}
