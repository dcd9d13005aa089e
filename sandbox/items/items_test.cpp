// Tests the scripts about items with requests like those of the game.
#include <map>
#include <numeric>

#include "sandbox/World_test.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"

using namespace sandbox;

SCRIPT("Test/Sharpen", "sharpen") {
    constexpr int stone = 601, attemptFailed = -53;
    Deal deal(call);
    OwnedPiece& sword = deal.Piece("itemId");
    for (int id : deal.Numbers("others")) sword.experience += deal.UseUp(deal.own.pieces, id).kind;
    deal.Use(stone, call.Number("stones"));
    deal.Pay(call.Number("gold"));
    if (deal.Luck(.5))
        sword.strength *= 2;
    else
        call.answer["retCode"] = attemptFailed;
    deal.Give(11);
    deal.Give(stone, 1000);
    deal.SaveAndAnswer(WeaponBag | MaterialBag);
}

struct Things : WithAnn {
    Things() {
        With([&](Character& ann, Belongings& own) {
            own = {};
            own.pieces = {Belongings::New<OwnedPiece>(world.store, 1, 1), Belongings::New<OwnedPiece>(world.store, 11),
                          Belongings::New<OwnedPiece>(world.store, 21)};
            own.materials = {Belongings::New<Owned>(world.store, 601, 0, 3)};
            ann.gold = 100;
            ann.gems = 5;
        });
    }
};

TEST_F(Things, ADealChangesAllOrNothing) {
    std::string sword = std::to_string(Own().pieces[0].id);
    std::string other = std::to_string(Own().pieces[1].id);
    std::string third = std::to_string(Own().pieces[2].id);
    std::string before = Everything();
    struct {
        const char* why;
        std::string id, others, stones, gold;
        int code;
    } refused[] = {{"not the character's", "999", "", "0", "0", -10},
                   {"no such id", "", "", "0", "0", -10},
                   {"uses itself up", sword, sword, "0", "0", -10},
                   {"twice", sword, other + "," + other, "0", "0", -10},
                   {"worn", other, sword, "0", "0", -10},
                   {"too few stones", sword, other, "4", "0", -22},
                   {"less than none", sword, other, "-1", "0", -22},
                   {"too poor", sword, other, "3", "101", -16},
                   {"earns by paying", sword, other, "3", "-5", -10}};
    for (auto& [why, id, others, stones, gold, code] : refused) {
        auto answer =
            Ask("Test/Sharpen", "sharpen", {{"itemId", id}, {"others", others}, {"stones", stones}, {"gold", gold}});
        EXPECT_EQ(answer["retCode"].AsInt(), code) << why;
        EXPECT_EQ(Everything(), before) << why;
    }

    Deal::forcedLuck = 1;
    auto answer = Ask("Test/Sharpen", "sharpen",
                      {{"itemId", sword}, {"others", other + "@" + third}, {"stones", "2"}, {"gold", "60"}});
    EXPECT_EQ(answer["retCode"].AsInt(), 1);
    EXPECT_EQ(answer["Gold"].AsInt(), 40);
    EXPECT_EQ(answer["WeaponInventory"]["WeaponInventoryData"].Count(), 2);
    EXPECT_EQ(answer["WeaponInventory"]["WeaponInventoryData"][0]["CurrentExp"].AsInt(), 32);
    EXPECT_TRUE(answer["CharacterStat"].HasKey("ATK"));
    auto stones = Own().materials;
    EXPECT_EQ(stones[0].count, 999);
    EXPECT_EQ(stones[1].count, 2) << "a full stack is followed by another";

    Deal::forcedLuck = -1;
    EXPECT_EQ(Ask("Test/Sharpen", "sharpen", {{"itemId", sword}, {"stones", "1"}, {"gold", "40"}})["retCode"].AsInt(),
              -53);
    EXPECT_EQ(Ann().gold, 0) << "a try that failed costs as much";
}

namespace earlier {
struct Owned {
    int id = 0, kind = 0, upgrade = 0, place = 0;
    std::vector<int> gems;
};
struct Belongings {
    std::vector<Owned> pieces, accessories, companions;
};
RECORD(Owned, id, kind, upgrade, place, gems)
RECORD(Belongings, pieces, accessories, companions)
}  // namespace earlier

TEST_F(Things, EarlierSavesAreFilledIn) {
    constexpr int ironSword = 41;
    constexpr int ruby = 511;
    constexpr int ring = 203;
    constexpr int fox = 401;
    world.store.Put("7",
                    earlier::Belongings{{{900, ironSword, 2, 1, {ruby, 0}}}, {{901, ring, 1}}, {{902, fox, 0, 3}}});
    Belongings own = Own();
    EXPECT_EQ(own.pieces[0].grade, 3);
    EXPECT_GT(own.pieces[0].strength, 65);
    ASSERT_EQ(own.pieces[0].gems.size(), 2u);
    EXPECT_EQ(own.pieces[0].gems[0].kind, ruby);
    EXPECT_EQ(own.pieces[0].gems[0].id, Own().pieces[0].gems[0].id) << "numbered once";
    EXPECT_EQ(own.pieces[0].gems[1].kind, 0);
    EXPECT_GT(own.accessories[0].strength, 0);
    EXPECT_EQ(own.companions[0].position, 3);
    EXPECT_EQ(own.places[0], 48);
}

TEST_F(Things, WhatIsWornMakesStronger) {
    constexpr int copperRing = 201, companionsRing = 221;
    With([&](Character&, Belongings& own) {
        for (int kind : {copperRing, companionsRing}) {
            own.accessories.push_back(Belongings::New<OwnedAccessory>(world.store, kind));
            own.accessories.back().strength = 50;
        }
    });
    With([&](Character& ann, Belongings& own) { own.Dress(ann); });
    double alone = StatsOf(Ann()).attackMax;
    auto wear = [&](int which, int holder) {
        With([&](Character& ann, Belongings& own) {
            own.accessories[std::size_t(which)].place = 1;
            own.accessories[std::size_t(which)].holder = holder;
            own.Dress(ann);
        });
    };
    wear(1, 900);
    EXPECT_DOUBLE_EQ(StatsOf(Ann()).attackMax, alone) << "a companion wears this one";
    wear(0, 0);
    EXPECT_NEAR(StatsOf(Ann()).attackMax, 1.5 * alone, .001);
}

TEST_F(Things, DinasLuckIsToldWithTheStats) {  // the screen at a stage's end shows these stats
    constexpr int dina = 439;
    auto luck = [&] { return StatsOf(Ann()).gains[std::size_t(Gain::Experience)]; };
    double before = luck();
    With([&](Character& ann, Belongings& own) {
        own.companions = {Belongings::New<OwnedCompanion>(world.store, dina, 1)};
        own.Dress(ann);
    });
    EXPECT_NEAR(luck(), before + .1, .001);
}

TEST_F(Things, EachCostumeAndEachOptionGivesWhatItSays) {
    auto gains = [&](auto change) {
        With([&](Character& ann, Belongings& own) {
            own = {};
            change(own);
            own.Dress(ann);
        });
        return Ann().gains;
    };
    auto before = gains([](Belongings&) {});
    for (auto& kind : Catalogue::Costumes()) {
        std::vector<Line> lines;
        auto after = gains([&](Belongings& own) {
            own.costumes = {Belongings::New<OwnedCostume>(world.store, kind.id, 1)};
            own.costumes[0].upgrade = 1;
            lines = Belongings::BonusLines(own.costumes[0], 1);
        });
        double told = 0, given = 0;
        for (auto& line : lines) told += line.value;
        for (std::size_t i = 0; i < after.size(); i++) given += after[i] - before[i];
        EXPECT_GT(told, 0) << kind.name;
        EXPECT_NEAR(given, told, 1e-9) << kind.name;
    }
    std::map<int, int> byPlace;
    for (auto& option : Catalogue::Options()) {
        for (int place : {1, 2}) byPlace[place] += option.kind == place || option.kind == 3;
        // The game itself applies the options of these types. On armour, type 8 is protection from bosses.
        constexpr int cost = 6, cooldown = 8;
        if (option.type == cost || option.type == cooldown) continue;
        auto after = gains([&](Belongings& own) {
            own.pieces = {Belongings::New<OwnedPiece>(world.store, 1, 1)};
            own.pieces[0].gems.clear();
            own.pieces[0].lines = {{1, option.kind, option.type, 3, .25}};
        });
        EXPECT_NEAR(std::accumulate(after.begin(), after.end(), 0.), std::accumulate(before.begin(), before.end(), .25),
                    1e-9)
            << option.name;
    }
    EXPECT_GT(byPlace[1], 6) << "six lines, and another to change to";
    EXPECT_GT(byPlace[2], 6);
}

TEST_F(Things, ADarkCostumeMultipliesTheAttack) {
    constexpr int darkSwanShirt = 1141;
    With([&](Character& ann, Belongings& own) { own.Dress(ann); });
    double plain = StatsOf(Ann()).attackMax;
    With([&](Character& ann, Belongings& own) {
        own.costumes = {Belongings::New<OwnedCostume>(world.store, darkSwanShirt, 1)};
        own.Dress(ann);
    });
    EXPECT_NEAR(StatsOf(Ann()).attackMax, 1.15 * plain, .001);
}

TEST_F(Things, StonesOfAnyClassHelpToAFifthStar) {
    constexpr int choiceBox = 578;
    constexpr int mageStone = 314;
    constexpr int betterMageStone = 716;
    constexpr int betterSupportStone = 714;
    constexpr int bellWitch = 411;
    With([&](Character& ann, Belongings& own) {
        ann.gold = 1'000'000;
        own.materials = {Belongings::New<Owned>(world.store, choiceBox)};
        own.companions = {2, Belongings::New<OwnedCompanion>(world.store, bellWitch)};
        for (auto& one : own.companions) one.upgrade = Belongings::maxCompanionUpgrades;
        own.companions[1].id++;
    });
    Deal::forcedLuck = 1;
    auto text = [](int number) { return std::to_string(number); };
    Ask("Achievement/Version3/renew_Character_Claim_SelectFragReward", "",
        {{"matinventid", text(Own().materials[0].id)}, {"selstoneid", text(mageStone)}});
    for (int made = 0; made < 2; made++)
        Ask("LoadPlayerData_SP/Life_Fragment/renew_Craft2", "", {{"equipmentId", text(betterMageStone)}});
    Ask("Generate_Items/Exchange/renew_ExchangeMakingItem", "", {{"exchangePairId", "25"}, {"exchangeCount", "2"}});
    EXPECT_EQ(Own().OwnedCount(betterSupportStone), 2);
    EXPECT_EQ(Own().materials.size(), 1u) << "nothing is left over";
    Ask("Generate_Items/CompanionEvolve/renew_Evolving_Companion2", "",
        {{"main_inventID", text(Own().companions[0].id)}, {"recipe_inventID", text(Own().companions[1].id)}});
    ASSERT_EQ(Own().companions.size(), 1u);
    EXPECT_EQ(Catalogue::Find(Catalogue::Companions(), Own().companions[0].kind)->grade, 5);
    EXPECT_EQ(Own().OwnedCount(betterSupportStone), 0);
}
