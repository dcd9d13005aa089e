// Tests the prices in shops, and what buyers get, with requests to the local server.
#include "engine/data/Format.h"
#include "sandbox/World_test.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/economy/Billing.h"
#include "sandbox/economy/Goods.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Mails.h"

using namespace sandbox;

struct ShopCalls : WithAnn {
    ~ShopCalls() override { Billing::isPaid = nullptr; }
    static std::string Text(int number) { return std::to_string(number); }
    int Buy(int product, int count, bool byMail = false) {
        return Ask("ItemMall_SP/Shop/renew_ItemMall_Buy", "buyItem",
                   {{"prodid", Text(product)}, {"count", Text(count)}, {"sendMail", byMail ? "1" : "0"}})["retCode"]
            .AsInt();
    }
    engine::JSONNode Pay(const char* product, const char* receipt) {
        return Ask("ItemMall_SP/Shop/renew_ItemMall_IAP_Pack_Pay", "ItemMall_IAP_Pack_PossibleBuy",
                   {{"productID", product}, {"transactionID", receipt}});
    }
};

TEST_F(ShopCalls, TheMallTakesWhatItsListSays) {
    constexpr int stamina = 301;
    constexpr int gold = 302;
    constexpr int moonStones = 1151;
    constexpr int moonStone = 601;
    constexpr int sageStone = 22;
    constexpr int draw = 13;
    With([](Character& ann, Belongings&) {
        ann.gems = 5000;
        ann.level = 21;
        ann.stamina = 10;
    });
    std::map<int, int> prices;
    auto list = Ask("ItemMall_SP/Shop/renew_ItemMall_DataList", "itemMallDateList", {})["dataList"];
    int goldOfOne = 0;
    for (int i = 0; i < list.Count(); i++) {
        int id = list[i]["ItemMall_ID"].AsInt();
        prices[id] = list[i]["Amount"].AsInt();
        if (id == gold) goldOfOne = std::stoi(list[i]["Title"].AsText());  // the title is like "17000#Gold"
    }
    EXPECT_EQ(prices[moonStones], 30) << "thirty of them";

    struct {
        int product, count;
        bool byMail;
        std::function<int()> owned;
        int gained;
    } cases[] = {{stamina, 1, false, [&] { return Ann().stamina; }, 50},
                 {gold, 3, false, [&] { return int(Ann().gold); }, 3 * goldOfOne},
                 {moonStones, 2, true, [&] { return int(Mails::In(world.store, Ann(), false).size()); }, 1},
                 {sageStone, 3, false, [&] { return Own().OwnedCount(799); }, 3}};
    for (auto& one : cases) {
        int gems = Ann().gems, before = one.owned();
        EXPECT_EQ(Buy(one.product, one.count, one.byMail), 1) << one.product;
        EXPECT_EQ(gems - Ann().gems, prices[one.product] * one.count) << one.product;
        EXPECT_EQ(one.owned() - before, one.gained) << one.product;
    }
    EXPECT_EQ(Mails::In(world.store, Ann(), false)[0].parcel.amounts[0].count, 60);
    std::string before = Everything();
    EXPECT_EQ(Buy(gold, 1), -410) << "three a day";
    EXPECT_EQ(Buy(moonStones, 19, true), -410) << "twenty a day";
    EXPECT_EQ(Buy(draw, 1), -10) << "draws have a script of their own";
    EXPECT_EQ(Buy(311, 1), -37) << "a pack for high levels";
    EXPECT_EQ(Everything(), before);
    EXPECT_EQ(Own().OwnedCount(moonStone), 0);
    constexpr int arenaTickets = 79;  // these are a counter, and lie in no bag
    EXPECT_EQ(Buy(arenaTickets, 1), 1);
    EXPECT_EQ(Counters::Of(world.store, Ann())["arenaTickets"], 100);
}

TEST_F(ShopCalls, WhateverIsBoughtForDiamondsCountsForTheMission) {
    With([](Character& ann, Belongings&) {
        ann.gems = 9000;
        ann.level = 20;
    });
    struct {
        const char *script, *root;
        Form form;
    } ways[] = {{"ItemMall_SP/Shop/renew_ItemMall_Buy", "buyItem", {{"prodid", "22"}, {"count", "1"}}},
                {"ItemMall_SP/BuyItem/buyItem", "BuyNewItem", {{"prodId", "22"}, {"count", "1"}}},
                {"ItemMall_SP/Shop/SpecialProductBuy", "SpecialProductBuy", {{"buff_id", "1"}}},
                {"ItemMall_SP/Shop/gachaProcess", "gachaProcess", {{"item_id", "8"}}}};
    int bought = 0;
    for (auto& way : ways) {
        EXPECT_EQ(Ask(way.script, way.root, way.form)["retCode"].AsInt(), 1) << way.script;
        EXPECT_EQ(Counters::Of(world.store, Ann())["today/mall"], ++bought) << way.script;
    }
}

TEST_F(ShopCalls, DrawsGiveEachCompanionOnceBeforeAnyComesAgain) {
    With([](Character& ann, Belongings&) { ann.gems = 900; });
    auto draw = [&](int product) {
        return Ask("ItemMall_SP/Shop/renew_ItemMall_Buy_Companion", "buyCompanion", {{"prodID", Text(product)}});
    };
    Deal::forcedLuck = -1;  // each draw gives three stars; there are three such companions
    auto ten = draw(14);
    EXPECT_EQ(ten["retCode"].AsInt(), 1);
    std::map<int, int> kinds;
    for (auto& companion : Own().companions) kinds[companion.kind]++;
    kinds.erase(401);
    EXPECT_EQ(kinds.size(), 3u);
    for (auto [kind, count] : kinds) EXPECT_GE(count, 3) << kind;
    With([](Character&, Belongings& own) { own.Places(CompanionBag) = 15; });
    EXPECT_EQ(draw(14)["retCode"].AsInt(), -40) << "no room: nothing is paid";
    EXPECT_EQ(Ann().gems, 450);
}

TEST_F(ShopCalls, ABadDrawCostsAsMuchAsAGoodOneAlsoWithFullBags) {
    constexpr int wheelCoin = 701;
    constexpr int golemFragment = 847;
    constexpr int plenty = 10'000;
    constexpr int tries = 20;
    With([&](Character& ann, Belongings& own) {
        ann.level = 20;
        ann.gems = plenty;
        ann.eventItems = plenty;
        for (int kind : {wheelCoin, golemFragment}) Belongings::Add(world.store, own.materials, kind, 900);
        for (BagBit bag : {MaterialBag, ArmorBag}) own.Places(bag) = own.Filled(bag);
    });
    struct {
        const char* script;
        Form form;
        std::function<int()> spent;
    } draws[] = {
        {"ItemMall_SP/Shop/gachaProcess", {{"item_id", "19"}}, [&] { return -Own().OwnedCount(golemFragment); }},
        {"Event/EventPlayRoulette", {{"count", "1"}}, [&] { return -Own().OwnedCount(wheelCoin); }},
        {"ItemMall_SP/Shop/GachaPoolReward", {{"pool", "1"}, {"count", "1"}}, [&] { return -Ann().eventItems; }},
        {"ItemMall_SP/Shop/renew_ItemMall_Buy_Equipment_Gacha", {{"prodID", "42"}}, [&] { return -Ann().gems; }}};
    for (auto& draw : draws)
        for (int i = 0; i < tries; i++) {
            int before = draw.spent();
            Ask(draw.script, "", draw.form);
            EXPECT_GT(draw.spent(), before) << draw.script;
        }
}

TEST_F(ShopCalls, PiecesAreDrawnForTheLevelOneHasNow) {
    constexpr int five = 2, atEntry = 10, now = 30;
    With([](Character& ann, Belongings& own) {
        ann.level = atEntry;
        ann.gold = 1'000'000;
        own.pieces.clear();
    });
    auto draws = Ask("LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", "Character_Basic_Info",
                     {{"isMine", "1"}})["gachaLevel"];
    With([](Character& ann, Belongings&) { ann.level = now; });
    EXPECT_EQ(Ask("ItemMall_SP/Shop/gachaProcess", "gachaProcess", {{"item_id", Text(five)}})["retCode"].AsInt(), 1);
    EXPECT_EQ(1'000'000 - Ann().gold, draws[0]["list"][1]["amount"].AsLong()) << "the price that was shown";
    ASSERT_EQ(Own().pieces.size(), 5u);
    for (auto& piece : Own().pieces) EXPECT_EQ(Catalogue::Find(Catalogue::Pieces(), piece.kind)->level, now);
}

TEST_F(ShopCalls, DrawnSwordsAreNotAllAlike) {
    constexpr int one = 1, five = 2, days = 4;
    With([](Character& ann, Belongings& own) {
        ann.level = 30;
        ann.gold = 10'000'000;
        own.pieces.clear();
    });
    auto draw = [&](int id) {
        return Ask("ItemMall_SP/Shop/gachaProcess", "gachaProcess", {{"item_id", Text(id)}})["retCode"].AsInt();
    };
    engine::DateTime day = engine::DateTime::Of(2026, 1, 12, 12);
    engine::DateTime::SetClock([&] { return day; });
    for (int i = 0; i < days; i++, day = day.AddDays(1)) {
        EXPECT_EQ(draw(five), 1);
        EXPECT_EQ(draw(one), -410) << "five a day";
    }
    engine::DateTime::SetClock({});
    std::map<int, double> strengths;  // the strength of a piece, by its upgrades
    for (auto& piece : Own().pieces) strengths[piece.upgrade] = piece.strength;
    ASSERT_GT(strengths.size(), 1u);
    EXPECT_GT(strengths.rbegin()->second, strengths.begin()->second);
}

TEST_F(ShopCalls, RegularCustomersPayLess) {
    auto buy = [&](int count) {
        return Ask("UpdatePlayerData_SP/Merchant/renew_Buy_Potions", "buyPotions",
                   {{"id", "253"}, {"count", Text(count)}})["retCode"]
            .AsInt();
    };
    auto potions = Ask("Merchant/renew_Merchant_ItemList_Consumables", "potions", {})["potions"];
    EXPECT_EQ(potions[0]["Price"].AsInt(), 31) << "a tenth of a stage";
    EXPECT_GT(potions[2]["Price"].AsInt(), 31) << "medium ones do more";
    EXPECT_EQ(buy(10), 1);
    EXPECT_EQ(Ann().gold, 1000 - 310);
    With([](Character&, Belongings& own) { own.skills.push_back({PotionRebate, 3}); });
    EXPECT_EQ(buy(10), 1);
    EXPECT_EQ(Ann().gold, 1000 - 310 - 273);
    EXPECT_EQ(buy(26), -10);
    EXPECT_EQ(buy(25), -16);
}

TEST_F(ShopCalls, TheMerchantsPotionsBringLessThanTheyCost) {
    constexpr int tradingFrom = 20, most = 10;
    auto goods = Ask("Merchant/renew_Merchant_ItemList_Consumables", "potions", {})["potions"];
    for (int level : {5, 11, 20, 30})
        for (int i = 0; i < goods.Count(); i++) {
            std::string id = goods[i]["Primary_key"].AsText();
            With([&](Character& ann, Belongings& own) {
                ann.level = level;
                ann.gold = 10'000;
                own.potions.clear();
                own.skills = {{PotionRebate, std::min(level - 1, most)}};
                if (level >= tradingFrom) own.skills.push_back({Trading, std::min(level - 1 - most, most)});
            });
            EXPECT_EQ(Ask("UpdatePlayerData_SP/Merchant/renew_Buy_Potions", "buyPotions",
                          {{"id", id}, {"count", "25"}})["retCode"]
                          .AsInt(),
                      1);
            EXPECT_EQ(Ask("UpdatePlayerData_SP/Player_Sell_InventoryEquipment/renew_Sell_InventoryItems", "Sell_Items",
                          {{"data", id + ":4:25"}})["retCode"]
                          .AsInt(),
                      1);
            EXPECT_LT(Ann().gold, 10'000) << id << " at level " << level;
        }
}

TEST_F(ShopCalls, AnEndedBoostCanBeBoughtAgainAtOnce) {
    constexpr int moreGold = 705;
    engine::DateTime now = engine::DateTime::Of(2026, 1, 12, 12);
    engine::DateTime::SetClock([&] { return now; });
    With([](Character& ann, Belongings&) { ann.gems = 3000; });
    auto buy = [&] {
        return Ask("ItemMall_SP/Shop/SpecialProductBuy", "SpecialProductBuy", {{"buff_id", "1"}})["retCode"].AsInt();
    };
    Buffs::Give(world.store, Ann(), moreGold, 20);
    EXPECT_EQ(buy(), -679);
    // Games report only every half minute, so all 21 seconds count as play time.
    now = now.AddSeconds(21);
    EXPECT_EQ(buy(), 1);
    auto left = [&] {
        return Ask("LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", "Character_Basic_Info",
                   {})["Buff"][0]["remainSecond"]
            .AsInt();
    };
    int bought = left();
    EXPECT_GT(bought, 0);
    now = now.AddSeconds(9 * 3600);
    EXPECT_EQ(left(), bought) << "she was away";
    Ask("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina", "", {{"stage", "0"}, {"use", "0"}});
    now = now.AddSeconds(60);
    EXPECT_LT(left(), bought) << "whoever signs in again and again while she fights saves nothing";
    bought = left();
    now = now.AddSeconds(9 * 3600);
    EXPECT_EQ(left(), bought) << "she has given that fight up";
    engine::DateTime::SetClock({});
}

TEST_F(ShopCalls, WhatWasPaidForIsGivenOnce) {
    auto check = [&] {
        return Ask("ItemMall_SP/Shop/renew_ItemMall_IAP_Pack_Buy_Check", "IAP_Pack_Check", {})["retCode"];
    };
    EXPECT_EQ(check().AsInt(), 0) << "nobody can pay here";
    EXPECT_EQ(Pay("kelvarune.gem.120", "anything")["retCode"].AsInt(), -10);
    Billing::isPaid = [](auto& product, auto& receipt) { return receipt == "real " + product; };
    EXPECT_EQ(check().AsInt(), 1);
    EXPECT_EQ(Pay("kelvarune.gem.120", "forged")["retCode"].AsInt(), -10);
    EXPECT_EQ(Pay("kelvarune.pack.smith", "real kelvarune.gem.120")["retCode"].AsInt(), -10) << "another's receipt";
    for (int again : {0, 1}) {
        auto answer = Pay("kelvarune.stepup.1", "real kelvarune.stepup.1");
        EXPECT_EQ(answer["retCode"].AsInt(), 1) << again;
        EXPECT_EQ(answer["Gem"].AsInt(), 70);
        EXPECT_EQ(answer["purchaseCount"].AsInt(), 1);
    }
    EXPECT_EQ(Pay("kelvarune.captain.set", "real kelvarune.captain.set")["retCode"].AsInt(), 1);
    EXPECT_EQ(Mails::In(world.store, Ann(), false).size(), 2u) << "four costumes, three a letter";
}

TEST_F(ShopCalls, PackagesOfTheDayComeAgainAndThoseForATimeLieInTheBag) {
    constexpr int moonStone = 601;
    Billing::isPaid = [](auto&, auto&) { return true; };
    auto isSold = [&] {
        return Ask("ItemMall_SP/Shop/renew_ItemMall_IAP_Fixed_term_Pack", "ItemMall_IAP_Fixed_term_Pack",
                   {})["dailyList"][0]["isCanBuy"]
            .AsInt();
    };
    Pay("kelvarune.daily.potions", "first");
    EXPECT_FALSE(isSold());
    Counters counters = Counters::Of(world.store, Ann());
    counters.day = "yesterday";
    counters.Save(world.store, Ann());
    EXPECT_TRUE(isSold());
    Pay("kelvarune.term.stones", "second");
    EXPECT_EQ(Own().OwnedCount(moonStone), 50);
}

// Otherwise players could gain gold by buying, making and selling again and again.
TEST_F(ShopCalls, WhatTheMerchantSellsIsWorthNoMoreOnceSomethingIsMadeOfIt) {
    // Factors on the usual prices, for a player with all levels of two crafts. `regularsPay`: for what the merchant
    // sells to him. `goldenTouch`: for what he sells.
    constexpr double regularsPay = .6, goldenTouch = 1.8;
    constexpr int taughtFrom = 20;
    With([](Character& ann, Belongings&) { ann.level = taughtFrom; });
    std::map<int, double> costs;
    for (auto& good : Goods::On(Good::Merchant))
        costs[good.gives[0].kind] = regularsPay * double(Goods::Price(good.costs[0], Ann()));
    for (bool changes = true; changes;) {
        changes = false;
        for (auto& recipe : Goods::On(Good::Exchanges)) {
            double price = 0;
            for (auto& cost : recipe.costs)
                price += costs.contains(cost.kind) ? double(cost.count) * costs[cost.kind] : INFINITY;
            if (recipe.onBought || price == INFINITY) continue;
            for (auto& gives : recipe.gives) {
                double each = price / double(gives.count) / recipe.chance;
                if (!costs.contains(gives.kind) || each < costs[gives.kind] - .001) {
                    costs[gives.kind] = each;
                    changes = true;
                }
            }
        }
    }
    EXPECT_GT(costs.size(), Goods::On(Good::Merchant).size()) << "some recipes need nothing else";
    for (auto& [kind, cost] : costs)
        EXPECT_LT(goldenTouch * Belongings::SellPrice({.kind = kind}), cost) << Amount{kind}.Name();
}
