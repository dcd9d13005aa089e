// Tests what can be done with accessories: making, strengthening and promoting them, upgrading them with charms,
// passing on upgrades, and giving them up for pieces of a puzzle.
#include "sandbox/World_test.h"
#include "sandbox/items/AccessoryOptions.h"
#include "sandbox/items/Catalogue.h"

using namespace sandbox;

struct Jewels : WithAnn {
    // Gives Ann these accessories and plenty of everything else.
    void Hold(std::vector<int> kinds, int upgrade = 0) {
        With([&](Character& ann, Belongings& own) {
            own = Belongings::Much(world.store);
            own.accessories.clear();
            for (int kind : kinds) own.accessories.push_back(Belongings::New<OwnedAccessory>(world.store, kind));
            own.accessories[0].upgrade = upgrade;
            ann.gold = 9'000'000'000;
            ann.gems = 5000;
        });
    }
    OwnedAccessory One(int place = 0) { return Own().accessories[std::size_t(place)]; }
    std::string Id(int place = 0) { return std::to_string(One(place).id); }
    std::string Stack(int kind) {
        for (auto& stack : Own().materials)
            if (stack.kind == kind) return std::to_string(stack.id);
        return "0";
    }
    engine::JSONNode Smith(const std::string& script, const char* root, Form form) {
        return Ask(("Generate_Items/Blacksmith/" + script).c_str(), root, std::move(form));
    }
    bool MayRise() {
        auto bag =
            Ask("LoadPlayerData_SP/Player_Inventory/renew_Inventory", "Accessory_Inventory", {{"inventoryType", "4"}});
        return bag["AccessoryInventoryData"][0]["monthTryCheck"].AsInt() == 1;
    }
    void Refused(int code, const std::string& script, const char* root, Form form) {
        std::string before = Everything();
        EXPECT_EQ(Smith(script, root, form)["retCode"].AsInt(), code) << script;
        EXPECT_EQ(Everything(), before) << script;
    }
};

constexpr int copperRing = 201, silverRing = 202, rubyRing = 203, millRing = 205, tideRing = 204, shellNecklace = 214;

TEST_F(Jewels, OthersMakeThemGrowAndGoldPromotes) {
    constexpr const char *grow = "MakingAccessories/renew_GetAccessoryReinforce",
                         *promote = "MakingAccessories/renew_GetAdvancementAccessory";
    Hold({copperRing, rubyRing, copperRing, rubyRing});
    With([](Character&, Belongings& own) { own.accessories[3].place = 1; });
    std::string ring = Id();
    Refused(-10, grow, "AccessoryReinforce", {{"targetid", ring}, {"tid1", ring}});
    Refused(-10, grow, "AccessoryReinforce", {{"targetid", ring}, {"tid1", Id(1)}, {"tid2", Id(1)}});
    Refused(-10, grow, "AccessoryReinforce", {{"targetid", ring}, {"tid1", Id(3)}});
    Refused(-22, grow, "AccessoryReinforce", {{"targetid", ring}, {"tid1", ""}});
    Refused(-10, promote, "AdvancementAccessory", {{"targetid", ring}});

    double before = One().strength;
    auto grown = Smith(grow, "AccessoryReinforce", {{"targetid", ring}, {"tid1", Id(1)}, {"tid2", Id(2)}});
    EXPECT_EQ(grown["UpgradeLevel"].AsInt(), 4);
    EXPECT_EQ(grown["Exp"].AsInt(), 100);
    EXPECT_EQ(grown["Default_Amount"].AsDouble(), before + 4);
    EXPECT_EQ(Own().accessories.size(), 2u);

    With([](Character&, Belongings& own) { own.accessories[0].upgrade = 5; });
    auto promoted = Smith(promote, "AdvancementAccessory", {{"targetid", ring}});
    EXPECT_EQ(promoted["ItemName"].AsText(), "Silver Ring");
    EXPECT_EQ(One().kind, silverRing);
    EXPECT_EQ(One().upgrade, 0);

    for (int time = 1; time <= 3; time++) {
        Hold({rubyRing}, 15);
        EXPECT_EQ(MayRise(), time < 3) << "the bag tells it beforehand";
        EXPECT_EQ(Smith(promote, "AdvancementAccessory", {{"targetid", Id()}})["retCode"].AsInt(), time < 3 ? 1 : -26);
    }
}

TEST_F(Jewels, CharmsRaiseOrBreakThem) {
    constexpr const char *raise = "MakingAccessories/renew_GetAccessoryEventualityReinforce",
                         *root = "AccessoryEventualityReinforce";
    constexpr int ordinary = 563, perfect = 886;
    Hold({rubyRing});
    Refused(-10, raise, root, {{"targetId", Id()}, {"charmId", Stack(ordinary)}});
    Hold({millRing}, 4);
    Refused(-22, raise, root, {{"targetId", Id()}, {"charmId", Stack(310)}});
    auto act = [&](int charm, const char* shield) {
        return Smith(raise, root, {{"targetId", Id()}, {"charmId", Stack(charm)}, {"shield", shield}})["retCode"]
            .AsInt();
    };
    Deal::forcedLuck = -1;
    std::int64_t gold = Ann().gold;
    EXPECT_EQ(act(ordinary, "0"), -33);
    EXPECT_LT(Ann().gold, gold) << "a try costs as much";
    EXPECT_EQ(act(perfect, "0"), 1);
    EXPECT_EQ(One().upgrade, 5);
    EXPECT_EQ(act(ordinary, "1"), -33) << "shielded";
    constexpr int shield = 310;
    int shields = Own().OwnedCount(shield);
    EXPECT_EQ(act(perfect, "1"), 1);
    EXPECT_EQ(Own().OwnedCount(shield), shields) << "what cannot fail needs none";
    EXPECT_EQ(act(ordinary, "0"), -34);
    EXPECT_TRUE(Own().accessories.empty());
}

TEST_F(Jewels, ScrollsGiveOtherOptionsAndEachTryIsDearer) {
    constexpr const char* options = "MakingAccessories/renew_GetGivingOptionsAccessories";
    Hold({rubyRing});
    Refused(-10, options, "GivingOptionsAccessories", {{"targetid", Id()}, {"optionscroll", "565"}});
    std::int64_t start = Ann().gold;
    auto given = Smith(options, "GivingOptionsAccessories", {{"targetid", Id()}, {"optionscroll", "564"}});
    std::int64_t first = start - Ann().gold;
    EXPECT_EQ(given["Option_Count"].AsInt(), 1);
    EXPECT_EQ(given["Option3_Type"].AsInt(), One().lines[2].type);
    EXPECT_GT(One().lines[2].value, 0);
    Smith(options, "GivingOptionsAccessories", {{"targetid", Id()}, {"optionscroll", "564"}});
    EXPECT_GT(start - Ann().gold, 2 * first);

    Hold({tideRing});
    std::string scroll = Stack(834);
    Refused(-10, "MakingAccessories/HighOptionChange", "HighOptionChange", {{"itemId", Id()}, {"charmId", scroll}});
    Hold({tideRing}, 5);
    auto carved =
        Smith("MakingAccessories/HighOptionChange", "HighOptionChange", {{"itemId", Id()}, {"charmId", Stack(834)}});
    EXPECT_EQ(carved["highOption"][0]["isOpen"].AsInt(), 1);
    EXPECT_EQ(carved["highOption"][1]["isOpen"].AsInt(), 0);
    EXPECT_EQ(carved["gold"].AsLong(), Ann().gold);
}

TEST_F(Jewels, ANewOneIsNoBetterThanItsOptionsCanBeDrawn) {
    auto check = [&] {
        auto& kind = *Catalogue::Find(Catalogue::Accessories(), One().kind);
        auto compare = [&](const auto& lines, const auto& all) {
            for (auto& line : lines) {
                auto option = std::ranges::find(all, line.type, &AccessoryOption::type);
                ASSERT_NE(option, all.end()) << kind.name << " " << line.type;
                EXPECT_GE(line.value, option->At(0)) << kind.name << " " << line.type;
                EXPECT_LE(line.value, option->At(1)) << kind.name << " " << line.type;
            }
        };
        compare(One().lines, AccessoryOption::OptionsOf(kind));
        compare(One().imprints, AccessoryOption::ImprintsOf(kind, 1));
    };
    for (auto& kind : Catalogue::Accessories()) {
        bool canBePromoted = kind.grade <= 2;
        Hold({kind.id}, canBePromoted ? 5 * (kind.grade + 1) : 0);
        check();
        if (!canBePromoted) continue;
        Smith("MakingAccessories/renew_GetAdvancementAccessory", "AdvancementAccessory", {{"targetid", Id()}});
        check();
    }
}

TEST_F(Jewels, AMythInheritsWhatALegendHadReached) {
    Hold({millRing, tideRing, shellNecklace}, 10);
    auto form = [&](int main, int old) {
        return Form{{"mainId", Id(main)}, {"targetId", Id(old)}, {"inventoryType", "6"}};
    };
    Refused(-676, "MakingAccessories/SuccessionProcess", "SuccessionProcess", form(0, 1));
    Refused(-677, "MakingAccessories/SuccessionProcess", "SuccessionProcess", form(1, 2));
    std::string heir = Id(1);
    double before = One(1).strength;
    auto answer = Smith("MakingAccessories/SuccessionProcess", "SuccessionProcess", form(1, 0));
    EXPECT_EQ(answer["level"].AsInt(), 7);
    EXPECT_EQ(answer["dia"].AsInt(), 4500);
    ASSERT_EQ(Own().accessories.size(), 2u);
    EXPECT_EQ(Id(), heir);
    EXPECT_GT(One().strength, before);
}

TEST_F(Jewels, ImprintsOfACompanionsRingAreItsOwnKindsAndSmaller) {
    constexpr int burrowRing = 225;
    constexpr int carveScroll = 834;
    constexpr int kinds = 7;
    constexpr int tries = 30;
    constexpr double most = 8.5;  // imprints of a character's accessory go up to 31
    Hold({burrowRing}, 5);
    for (int i = 0; i < tries; i++) {
        auto carved = Smith("MakingAccessories/HighOptionChange", "HighOptionChange",
                            {{"itemId", Id()}, {"charmId", Stack(carveScroll)}});
        ASSERT_EQ(carved["retCode"].AsInt(), 1);
        for (auto& line : One().imprints) {
            EXPECT_LE(line.type, kinds);
            EXPECT_LE(line.value, most);
        }
    }
}

TEST_F(Jewels, SeveralAreMadeAtOnceAndPuzzlesGiveBetterOnes) {
    constexpr const char* making = "MakingAccessories/renew_GetMakingAccessories";
    Hold({millRing, rubyRing});
    Refused(-10, making, "MakingAccessory", {{"count", "11"}, {"rank", "0"}});
    auto made = Smith(making, "MakingAccessory", {{"count", "4"}, {"rank", "1"}});
    EXPECT_EQ(made["ItemName"].Count(), 4);
    EXPECT_EQ(Own().accessories.size(), 6u);
    for (int i = 0; i < 4; i++) EXPECT_GE(made["ItemRank"][i].AsInt(), 1);

    constexpr const char *insert = "Generate_Equipment/puzzleInsertProcess",
                         *obtain = "Generate_Equipment/puzzleMakingItem", *root = "puzzleInsertProcess";
    Refused(-10, insert, root, {{"puzzleId", "1"}, {"inventoryType", "6"}, {"itemId", Id(1)}});
    Refused(-10, insert, root, {{"puzzleId", "1"}, {"inventoryType", "5"}, {"itemId", Stack(931)}});
    auto piece = Smith(insert, root, {{"puzzleId", "1"}, {"inventoryType", "6"}, {"itemId", Id()}});
    EXPECT_EQ(piece["pieceCount"].AsInt(), 1);
    EXPECT_EQ(Own().accessories.size(), 5u);
    Refused(-684, obtain, root, {{"puzzleId", "1"}});
    Counters counters = Counters::Of(world.store, Ann());
    for (int i = 1; i <= 9; i++) counters["puzzle/1/" + std::to_string(i)] = i == 4 ? 3 : 1;
    counters.Save(world.store, Ann());
    auto given = Smith(obtain, root, {{"puzzleId", "1"}});
    EXPECT_EQ(given["itemList"][0]["starGrade"].AsInt(), 4);
    EXPECT_EQ(given["puzzleUserState"]["pieceList"][3]["pieceCount"].AsInt(), 2);
    EXPECT_EQ(Own().accessories.size(), 6u);
}

TEST_F(Jewels, EachPuzzleGivesOneGradeAlone) {
    constexpr int tries = 12;
    struct {
        const char* puzzle;
        int pieces, grade;
    } cases[] = {{"1", 9, 4}, {"3", 9, 5}, {"2", 16, 6}};
    for (auto [puzzle, pieces, grade] : cases) {
        Counters counters = Counters::Of(world.store, Ann());
        for (int i = 1; i <= pieces; i++) counters["puzzle/" + std::string(puzzle) + "/" + std::to_string(i)] = tries;
        counters.Save(world.store, Ann());
        for (int i = 0; i < tries; i++)
            EXPECT_EQ(Smith("Generate_Equipment/puzzleMakingItem", "puzzleInsertProcess",
                            {{"puzzleId", puzzle}})["itemList"][0]["starGrade"]
                          .AsInt(),
                      grade);
    }
}

TEST_F(Jewels, WhatCompanionsWearTakesNoPlaceInTheBag) {
    constexpr int braidedRing = 221, bagFull = -43;
    Hold({copperRing, braidedRing});
    With([](Character&, Belongings& own) {
        own.accessories[1].holder = own.companions[0].id;
        own.accessories[1].place = 2;
        own.Places(AccessoryBag) = 2;
    });
    for (int code : {1, bagFull})
        EXPECT_EQ(Smith("MakingAccessories/renew_GetMakingAccessories", "MakingAccessory",
                        {{"count", "1"}, {"rank", "0"}})["retCode"]
                      .AsInt(),
                  code);
}
