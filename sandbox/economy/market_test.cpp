// The market's requests.
#include "sandbox/economy/Market.h"

#include "sandbox/World_test.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/social/Mails.h"

using namespace sandbox;

constexpr int ironSword = 41, potion = 254;
constexpr int weapon = 1, potions = 4;  // types of things, as the market's requests number them

struct MarketCalls : WithAnn {
    Account seller{.id = "ben", .number = 2};
    int sword = 0;

    MarketCalls() {
        Character ben{.name = "Ben", .number = 8};
        Begin(world.store, ben);
        world.store.Put(ben.name, NameOwner{Players::Key(seller, 0)});
        Players::NewUuid(world.store, seller);
        for (auto* account : {&account, &seller}) {
            Character one = account == &seller ? ben : Ann();
            one.level = 30;
            one.gold = 10'000'000;
            one.gems = 100;
            Belongings own = Belongings::Of(world.store, one);
            own.pieces.push_back(Belongings::New<OwnedPiece>(world.store, ironSword));
            own.pieces.back().upgrade = 2;
            own.pieces.back().gems = {{.id = 5, .kind = 511, .level = 4}};
            Belongings::Add(world.store, own.potions, potion, 50);
            if (account == &seller) sword = own.pieces.back().id;
            own.Save(world.store, one);
            Players::Save(world.store, *account, one);
        }
    }
    engine::JSONNode AskAs(const Account& who, const char* script, const char* root, Form form) {
        form.insert(form.begin(), {"uuid", who.uuid});
        return engine::JSONNode::Parse(world.game.Answer({"POST", script, form}).body)[root];
    }
    int List(int type, int id, int count, int price) {
        return AskAs(seller, "Market/renew_Add_Item", "addItem",
                     {{"inventoryType", std::to_string(type)},
                      {"inventoryID", std::to_string(id)},
                      {"count", std::to_string(count)},
                      {"priceG", std::to_string(price)},
                      {"dur_type", "1"}})["retCode"]
            .AsInt();
    }
    engine::JSONNode Newest() {
        auto list = Ask("Market/renew_Item_List", "itemList", {})["item_list"];
        for (int i = 0; i < list.Count(); i++)
            // Ben's prices end with 07, which tells his listings from those of others
            if (list[i]["isOwn"].AsInt() || list[i]["Gold_Price"].AsInt() % 100 == 7) return list[i];
        return {};
    }
    int Buy(int id, int count) {
        return Ask("Market/renew_Buy_Item", "buyItem",
                   {{"market_id", std::to_string(id)}, {"currency", "1"}, {"count", std::to_string(count)}})["retCode"]
            .AsInt();
    }
    Character Ben() { return *Players::Find(world.store, seller, 0); }
};

TEST_F(MarketCalls, TheVerySwordAndItsPriceComeByMail) {
    EXPECT_EQ(List(weapon, sword, 1, 5007), 1);
    EXPECT_EQ(Ben().gold, 10'000'000 - 5000);
    int id = Newest()["Market_ID"].AsInt();
    auto seen = Ask("Market/renew_Item_View", "itemList", {{"market_id", std::to_string(id)}});
    EXPECT_EQ(seen["up_level"].AsInt(), 2);
    EXPECT_EQ(seen["gem_level"].AsText(), "4");
    EXPECT_EQ(Buy(id, 1), 1);
    EXPECT_EQ(Buy(id, 1), -120) << "it is sold";
    EXPECT_EQ(Ann().gold, 10'000'000 - 5007);
    auto bought = Mails::In(world.store, Ann(), false).at(0);
    EXPECT_EQ(bought.title, "Item Purchase");
    EXPECT_EQ(bought.parcel.things.pieces.at(0).id, sword);
    auto earned = Mails::In(world.store, Ben(), false).at(0);
    EXPECT_EQ(earned.parcel.amounts.at(0).count, 5007);
}

TEST_F(MarketCalls, AnAdvancedSwordHasTheSameStarsEverywhere) {
    constexpr int stars = 5, upgrades = 4;  // usually, this sword has three stars
    Belongings own = Belongings::Of(world.store, Ben());
    for (auto& piece : own.pieces)
        if (piece.id == sword) {
            piece.grade = stars;
            piece.upgrade = upgrades;
        }
    own.Save(world.store, Ben());
    EXPECT_EQ(List(weapon, sword, 1, 5007), 1);
    auto card = Newest();
    EXPECT_EQ(card["Star_GradeID"].AsInt(), stars);
    auto seen = Ask("Market/renew_Item_View", "itemList", {{"market_id", card["Market_ID"].AsText()}});
    EXPECT_EQ(seen["grade"].AsInt(), stars);
    EXPECT_EQ(Buy(card["Market_ID"].AsInt(), 1), 1);
    std::string told = "(" + card["Equipment_Name"].AsText() + "+4)";
    EXPECT_NE(Mails::In(world.store, Ben(), false).at(0).text.find(told), std::string::npos)
        << "one may sell several alike";
    auto letter = Ask("Mail/renew_Mail_with_MartketItem", "withMarketItem", {})["mailData"][0];
    EXPECT_EQ(letter["mail_reward1_ItemGrade"].AsInt(), stars);
    EXPECT_EQ(letter["mail_reward1_Upgrade"].AsInt(), upgrades);
    Ask("Mail/renew_Claim_Mail_Reward", "mailReward", {{"mail_id", letter["mail_ID"].AsText()}});
    auto bag = Ask("LoadPlayerData_SP/Player_Inventory/renew_Inventory", "WeaponInventory", {{"inventoryType", "1"}});
    auto swords = bag["WeaponInventoryData"];
    bool isThere = false;
    for (int i = 0; i < swords.Count(); i++)
        isThere |= swords[i]["WeaponID"].AsInt() == sword && swords[i]["Grade"].AsText() == "FIVESTAR";
    EXPECT_TRUE(isThere);
}

TEST_F(MarketCalls, StaminaAbove500IsSoldAsKeys) {
    constexpr int keys = 8;
    Character ben = Ben();
    ben.stamina = 700;
    ben.staminaAt = ServerTime();
    Players::Save(world.store, seller, ben);
    auto bag = AskAs(seller, "LoadPlayerData_SP/Player_Inventory/renew_Inventory", "Material_Inventory",
                     {{"inventoryType", "16"}})["MaterialInventoryData"];
    auto row = bag[bag.Count() - 1];
    EXPECT_EQ(row["Material"].AsText(), "Key");
    int id = row["Inventory_ID"].AsInt();
    EXPECT_NE(List(keys, id, 201, 507), 1) << "everybody keeps 500";
    EXPECT_EQ(List(keys, id, 150, 15'007), 1);
    EXPECT_EQ(Ben().stamina, 550);
    auto card = Newest();
    EXPECT_EQ(card["Equipment_Name"].AsText(), "Key");
    EXPECT_EQ(Buy(card["Market_ID"].AsInt(), 50), 1);
    auto bought = Mails::In(world.store, Ann(), false).at(0).parcel.amounts.at(0);
    EXPECT_EQ(bought.kind, Stamina);
    EXPECT_EQ(bought.count, 50);
    for (auto& stack : Belongings::Of(world.store, Ben()).materials) EXPECT_GT(stack.kind, 0);
}

TEST_F(MarketCalls, SomeOfAStackLeaveTheRest) {
    EXPECT_EQ(List(potions, potion, 5, 107), 1);
    int id = Newest()["Market_ID"].AsInt();
    EXPECT_EQ(Buy(id, 3), 1);
    EXPECT_EQ(Ann().gold, 10'000'000 - 63);
    EXPECT_EQ(Mails::In(world.store, Ann(), false).at(0).parcel.things.potions.at(0).count, 3);
    EXPECT_EQ(Buy(id, 3), -120) << "so many are not left";
    EXPECT_EQ(Buy(id, 2), 1);
    EXPECT_EQ(Ann().gold, 10'000'000 - 107) << "all of it costs its price";
}

TEST_F(MarketCalls, NobodyPaysMoreThanThePriceThatWasSeen) {
    EXPECT_EQ(List(potions, potion, 1, 107), 1);
    int seen = Newest()["Market_ID"].AsInt();
    auto changed = AskAs(seller, "Market/renew_Edit_Price", "editPrice",
                         {{"market_id", std::to_string(seen)}, {"currency", "1"}, {"amount", "900007"}});
    EXPECT_EQ(changed["Amount"].AsInt(), 900'007);
    EXPECT_EQ(Buy(seen, 1), -120);
    EXPECT_EQ(Ann().gold, 10'000'000);
    EXPECT_EQ(Buy(Newest()["Market_ID"].AsInt(), 1), 1);
    EXPECT_EQ(Ann().gold, 10'000'000 - 900'007);
}

TEST_F(MarketCalls, AFairOfferFindsAVillagerAndWhatNobodyBuysComesHome) {
    constexpr int dear = 90'000'007, fair = 5007, tenMinutes = 600;
    auto age = [&](int seconds) {
        for (auto& listing : world.store.All<Listing>(Listing::all)) {
            Listing older = listing;
            older.since -= seconds;
            older.until -= seconds;
            world.store.Put(Listing::Key(older.id), older);
        }
    };
    auto letter = [&] { return Mails::In(world.store, Ben(), false).at(0); };
    EXPECT_EQ(List(weapon, sword, 1, dear), 1);
    age(tenMinutes);
    EXPECT_TRUE(Newest()) << "nobody pays so much";
    age(1800);
    EXPECT_FALSE(Newest());
    EXPECT_EQ(letter().parcel.things.pieces.at(0).id, sword);
    EXPECT_EQ(letter().parcel.things.pieces.at(0).gems.at(0).level, 4);

    Belongings own = Belongings::Of(world.store, Ben());
    own.pieces.push_back(letter().parcel.things.pieces[0]);
    own.Save(world.store, Ben());
    EXPECT_EQ(List(weapon, sword, 1, fair), 1);
    EXPECT_TRUE(Newest()) << "it takes a while";
    age(tenMinutes);
    // A game whose player is in the village asks for new mail. This request also ends listings, so nobody needs to open
    // the market.
    AskAs(seller, "Login/Check_UserMail", "Check_Mail", {});
    EXPECT_EQ(letter().parcel.amounts.at(0).count, fair);
    EXPECT_FALSE(Newest());
}

TEST_F(MarketCalls, WhoTakesADeletedSellersNameEarnsNothing) {
    EXPECT_EQ(List(weapon, sword, 1, 5007), 1);
    Character another = Ben();
    another.number = 9;
    Players::Save(world.store, seller, another);
    EXPECT_EQ(Buy(Newest()["Market_ID"].AsInt(), 1), 1);
    EXPECT_TRUE(Mails::In(world.store, another, false).empty());
}

TEST_F(MarketCalls, RefusesWhatCannotBeSold) {
    std::string before = engine::ToJson(Ben());
    struct {
        int type, id, count, price, code;
    } wrong[] = {{1, sword, 1, 0, -10}, {1, 999999, 1, 7, -73}, {4, potion, 500, 7, -73},
                 {8, 1, 1, 7, -73},     {1, sword, 5, 7, -73},  {4, potion, -3, 7, -10}};
    for (auto& [type, id, count, price, code] : wrong) EXPECT_EQ(List(type, id, count, price), code) << id;
    EXPECT_EQ(engine::ToJson(Ben()), before);
    for (int i = 0; i < 4; i++) EXPECT_EQ(List(potions, potion, 1, 107), 1);
    EXPECT_EQ(Ben().gems, 50) << "the fourth of a day costs diamonds, too";
    With([](Character& ann, Belongings&) { ann.level = 19; });
    EXPECT_EQ(Ask("Market/renew_Item_List", "itemList", {})["retCode"].AsInt(), -37);
}
