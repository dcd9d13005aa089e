// Tests parcels: things and money that leave one bag and reach another, by letter or purchase.
#include "sandbox/World_test.h"
#include "sandbox/economy/Goods.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"
#include "sandbox/social/Mails.h"

using namespace sandbox;

constexpr int ironSword = 41, potion = 253, stardust = 610, fox = 401;

static const bool sold = Goods::Add({{.shelf = Good::Exchanges,
                                      .id = 9001,
                                      .costs = {{Gems, 3}, {stardust, 2}},
                                      .gives = {{ironSword}},
                                      .maxPerDay = 3,
                                      .chance = .5}});
SCRIPT("Test/Exchange", "exchange") {
    Deal deal(call);
    Sale sale = Goods::Buy(deal, Good::Exchanges, call.Number("id"), call.Number("count"));
    deal.GiveAll(sale);
    deal.SaveAndAnswer();
}

struct Parcels : WithAnn {
    int Open(const Parcel& parcel) {
        int code = 0;
        With([&](Character& ann, Belongings& own) { code = parcel.Open(world.store, ann, own); });
        return code;
    }
    int Exchange(int id, int count) {
        return Ask("Test/Exchange", "exchange",
                   {{"id", std::to_string(id)}, {"count", std::to_string(count)}})["retCode"]
            .AsInt();
    }
};

TEST_F(Parcels, BringThingsAsTheyWere) {
    Parcel parcel{{Clears(1.5), {Gems, 5}, {potion, 20}, {fox, 2}}};
    With([&](Character& ann, Belongings& own) {
        ann.level = 20;
        auto& sword = own.pieces.emplace_back(Belongings::New<OwnedPiece>(world.store, ironSword));
        sword.gems = {{77, 512, 3}};
        sword.strength = 99;
        Belongings::Add(world.store, own.materials, stardust, 10);
        int dust = own.materials.back().id;
        EXPECT_EQ(parcel.Take(own, WeaponBag, own.pieces[0].id), -194) << "worn";
        EXPECT_EQ(parcel.Take(own, WeaponBag, 123456), -10) << "not there";
        EXPECT_EQ(parcel.Take(own, MaterialBag, dust, 11), -160) << "too many";
        EXPECT_EQ(parcel.Take(own, MaterialBag, dust, 4), 1);
        EXPECT_EQ(parcel.Take(own, WeaponBag, own.pieces.back().id), 1);
    });
    EXPECT_EQ(Own().pieces.size(), 5u);
    EXPECT_EQ(Own().OwnedCount(stardust), 6);
    EXPECT_EQ(parcel.Bags(), WeaponBag | PotionBag | MaterialBag | CompanionBag);

    int potions = Own().OwnedCount(potion);
    EXPECT_EQ(Open(parcel), 1);
    EXPECT_EQ(Own().pieces.back().gems[0].id, 77);
    EXPECT_EQ(Own().pieces.back().strength, 99);
    EXPECT_EQ(Own().OwnedCount(stardust), 10);
    EXPECT_EQ(Own().OwnedCount(potion), potions + 20);
    EXPECT_EQ(Own().companions.back().level, 20) << "as high as its owner";
    EXPECT_EQ(Ann().gold, 1000 + std::lround(1.5 * (1350 + 250)));
    EXPECT_EQ(Ann().gems, 15);
}

TEST_F(Parcels, AFullBagTakesNothingOfThem) {
    With([](Character&, Belongings& own) { own.Places(WeaponBag) = 2; });
    std::string before = Everything();
    EXPECT_EQ(Open({{{Gold, 5}, {ironSword, 2}}}), -38);
    EXPECT_EQ(Everything(), before);
    EXPECT_EQ(Open({{{Gold, 5}, {ironSword}}}), 1);
    With([](Character&, Belongings& own) { own.Places(PotionBag) = 1; });
    EXPECT_EQ(Open({{{potion, 5}}}), 1) << "lies with the others of its kind";
    EXPECT_EQ(Open({{{potion, 2000}}}), 1) << "however many";
}

TEST_F(Parcels, AFullPurseStaysFull) {
    With([](Character& ann, Belongings&) {
        ann.gold = 8'999'999'999'999'999'990;
        ann.gems = 1'999'999'990;
    });
    for (int again = 0; again < 2; again++)
        EXPECT_EQ(Open({{{Gold, 1'000'000'000'000'000'000}, {Gems, 1'000'000'000}}}), 1);
    EXPECT_EQ(Ann().gold, 9'000'000'000'000'000'000);
    EXPECT_EQ(Ann().gems, 2'000'000'000);
}

TEST_F(Parcels, APotionsPriceFitsAtEveryLevel) {
    EXPECT_LT(Clears(.2).For({.level = Progress::levels}).count, INT_MAX);
}

TEST_F(Parcels, GoodsCostWhatTheyCostAlsoWhenATryFails) {
    With([&](Character&, Belongings& own) { Belongings::Add(world.store, own.materials, stardust, 9); });
    std::string before = Everything();
    EXPECT_EQ(Exchange(9002, 1), -10);
    EXPECT_EQ(Exchange(9001, 0), -10);
    EXPECT_EQ(Exchange(9001, 4), -410) << "three a day";
    With([](Character&, Belongings& own) { own.Places(WeaponBag) = 1; });
    before = Everything();
    Deal::forcedLuck = 1;
    EXPECT_EQ(Exchange(9001, 1), -38) << "no room: nothing is paid";
    EXPECT_EQ(Everything(), before);
    Deal::forcedLuck = -1;
    EXPECT_EQ(Exchange(9001, 1), 1);
    EXPECT_EQ(Ann().gems, 7);
    EXPECT_EQ(Own().OwnedCount(stardust), 7);
    With([](Character&, Belongings& own) { own.Places(WeaponBag) = 48; });
    Deal::forcedLuck = 1;
    auto answer = Ask("Test/Exchange", "exchange", {{"id", "9001"}, {"count", "2"}});
    EXPECT_EQ(answer["WeaponInventory"]["WeaponInventoryData"].Count(), 3) << "bags that changed are told";
    EXPECT_TRUE(answer.HasKey("Material_Inventory"));
    EXPECT_EQ(Exchange(9001, 1), -410);
}

TEST_F(Parcels, OneCompanionIsExchangedForOne) {
    constexpr const char* moonDinaForOne = "199";
    constexpr int dina = 439, moonDina = 440, fullMoonStone = 855;
    With([&](Character&, Belongings& own) {
        own.companions.push_back(Belongings::New<OwnedCompanion>(world.store, dina));
        Belongings::Add(world.store, own.materials, fullMoonStone, 5);
    });
    auto exchange = [&](const char* count) {
        return Ask("Generate_Items/Exchange/renew_ExchangeMakingItem", "ExchangeMakingItem",
                   {{"exchangePairId", moonDinaForOne}, {"exchangeCount", count}})["retCode"]
            .AsInt();
    };
    EXPECT_EQ(exchange("5"), -10);
    EXPECT_EQ(exchange("1"), 1);
    EXPECT_EQ(std::ranges::count(Own().companions, moonDina, &OwnedCompanion::kind), 1);
}

TEST_F(Parcels, ARecipeIsCarriedOutThousandsOfTimesAtOnce) {
    constexpr int weaponFragment = 318;
    constexpr int ironOre = 357;
    constexpr int fragments = 10;
    constexpr int ores = 8;
    constexpr int most = 10'000;
    With([&](Character&, Belongings& own) {
        Belongings::Add(world.store, own.materials, weaponFragment, fragments * (most + 1));
        own.Places(MaterialBag) = 150;
    });
    for (int count : {most + 1, most})
        Ask("Generate_Items/Exchange/renew_ExchangeMakingItem", "ExchangeMakingItem",
            {{"exchangePairId", "37"}, {"exchangeCount", std::to_string(count)}});
    EXPECT_EQ(Own().OwnedCount(ironOre), ores * most);
    EXPECT_EQ(Own().OwnedCount(weaponFragment), fragments);
}

TEST_F(Parcels, LettersWaitInTheRightBox) {
    Mails::Send(world.store, Ann(),
                {.title = "Hello", .parcel = {{{Gold, 1}, {Gems, 1}, {potion, 1}, {ironSword, 50}}}});
    Mails::Send(world.store, Ann(), {.title = "For all", .ofAccount = true});
    Mails::Send(world.store, Ann(), {.title = "Too late", .days = 0});
    auto own = Mails::In(world.store, Ann(), false);
    ASSERT_EQ(own.size(), 2u) << "one holds no more than three kinds";
    EXPECT_EQ(own[0].parcel.amounts[0].count, 50) << "the newest first";
    EXPECT_EQ(own[1].parcel.amounts.size(), 3u);
    EXPECT_EQ(Mails::In(world.store, Ann(), true).size(), 1u);
    Mails::Remove(world.store, Ann(), own[0]);
    EXPECT_EQ(Mails::In(world.store, Ann(), false).size(), 1u);

    Character villager = Villagers::All(world.store)[5];
    Mails::Send(world.store, villager, {.title = "Anybody there?"});
    EXPECT_TRUE(Mails::In(world.store, villager, false).empty());
}

TEST_F(Parcels, VillagersAreFoundAndStrangersRefused) {
    auto all = Villagers::All(world.store);
    ASSERT_EQ(all.size(), 30u);
    EXPECT_EQ(all.front().level, 1);
    EXPECT_EQ(all.back().level, 110);
    auto stats = [&](Form who) {
        return Ask("LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats", "Character_InfoAndStats", who);
    };
    double attack = stats({{"name", all.back().name}})["CharacterStat"]["ATK"].AsDouble();
    EXPECT_GT(attack, LevelCurve::Sword(110));
    EXPECT_EQ(stats({{"idnum", std::to_string(all.back().number)}})["CharacterStat"]["ATK"].AsDouble(), attack);
    EXPECT_EQ(stats({})["CharacterStat"]["STR"].AsInt(), 5) << "nobody named: the own one";
    for (const char* stranger : {"idnum", "name"}) EXPECT_EQ(stats({{stranger, "4711"}})["retCode"].AsInt(), -14);
}

FURNISH(rich) { Mails::Send(store, character, {.title = "Furnished"}); }

TEST_F(Parcels, TwoRichOnesAreFurnishedAlike) {
    for (const char* name : {"rich", "second"}) {
        auto account = SamplePlayers::CreateAccount(world.store, SamplePlayers::DeviceIdOf(name));
        auto character = Players::Find(world.store, *account, 0);
        EXPECT_FALSE(Mails::In(world.store, *character, false).empty()) << name;
    }
}
