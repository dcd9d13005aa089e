// Tests what the smith does with a piece, from an ordinary sword to raid equipment.
#include "sandbox/World_test.h"
#include "sandbox/items/Catalogue.h"

using namespace sandbox;

constexpr const char* smith = "Generate_Items/Blacksmith/";

struct GreatWorks : WithAnn {
    std::string id;
    // Gives Ann one piece, and plenty of everything else.
    void Hold(int kind, int upgrade, int experience = 0) {
        With([&](Character& ann, Belongings& own) {
            own = Belongings::Much(world.store);
            own.pieces = {Belongings::New<OwnedPiece>(world.store, kind)};
            own.pieces[0].upgrade = upgrade;
            own.pieces[0].experience = experience;
            ann.gold = 9'000'000'000;
            ann.gems = 5000;
        });
        id = std::to_string(Own().pieces[0].id);
    }
    OwnedPiece Piece() { return Own().pieces[0]; }
    std::string Name() { return Catalogue::Find(Catalogue::Pieces(), Piece().kind)->name; }
    int Count(int kind) {
        int count = 0;
        for (auto& stack : Own().materials) count += stack.kind == kind ? stack.count : 0;
        return count;
    }
    engine::JSONNode Smith(const std::string& script, const char* root, Form form) {
        return Ask((smith + script).c_str(), root, std::move(form));
    }
    int Fuse(int stone, const char* shield = "0") {
        return Smith("StarGradeUpgrading/Fusion/renew_Fuse_Equipment", "fuseEquipment",
                     {{"inventoryIDs", id + "," + std::to_string(stone) + "," + shield},
                      {"stats", "9,9e9,9e9"}})["retCode"]
            .AsInt();
    }
};

TEST_F(GreatWorks, FusionMakesTheNextSetAndAFailureCostsOneStone) {
    constexpr int ironSword = 41, stone = 683, shield = 310;
    Hold(ironSword, 3);
    auto preview = Smith("StarGradeUpgrading/Fusion/renew_Stat_Preivew", "stat_preview", {{"invenID", id}});
    EXPECT_EQ(preview["Equipment"].AsText(), "Lantern Sword");

    Deal::forcedLuck = -1;
    std::int64_t gold = Ann().gold;
    EXPECT_EQ(Fuse(stone), 0);
    EXPECT_EQ(Name(), "Iron Sword");
    EXPECT_EQ(Ann().gold, gold);
    EXPECT_EQ(Count(stone), 239);
    EXPECT_EQ(Fuse(stone, "1"), 0);
    EXPECT_EQ(Count(stone), 239) << "the shield went in its place";
    EXPECT_EQ(Count(shield), 239);

    Deal::forcedLuck = 1;
    EXPECT_EQ(Fuse(stone), 1);
    EXPECT_EQ(Name(), "Lantern Sword");
    EXPECT_EQ(Piece().upgrade, 1);
    EXPECT_DOUBLE_EQ(Piece().strength, preview["Stat1"].AsDouble()) << "whatever the phone claims";
    EXPECT_LT(Ann().gold, gold);

    std::string before = Everything();
    EXPECT_EQ(Fuse(700), -10) << "no fusion stone";
    With([](Character& ann, Belongings&) { ann.gold = 3; });
    before = Everything();
    EXPECT_EQ(Fuse(stone), -16);
    EXPECT_EQ(Everything(), before);
}

TEST_F(GreatWorks, DiamondsDoNothingThatTheBenchRefuses) {
    Hold(std::ranges::find_if(Catalogue::Pieces(), [](auto& kind) { return kind.level > 70; })->id, 0);
    std::string before = Everything();
    for (const char* work : {"OneTouchUpgrade", "EquipmentReplication"}) {
        Form form{{"inventoryId", id}, {"inventoryType", "1"}};
        EXPECT_EQ(Smith("Generate_Equipment/" + std::string(work), work, form)["retCode"].AsInt(), -10) << work;
    }
    // Only companions that can evolve can be copied: those at the highest upgrade, with up to four stars.
    for (auto& one : Own().companions) {
        int grade = Catalogue::Find(Catalogue::Companions(), one.kind)->grade;
        if (grade < 5 && one.upgrade == Belongings::maxCompanionUpgrades) continue;
        Form form{{"inventoryId", std::to_string(one.id)}, {"inventoryType", "3"}};
        EXPECT_EQ(Smith("Generate_Equipment/EquipmentReplication", "EquipmentReplication", form)["retCode"].AsInt(),
                  -10)
            << grade;
    }
    EXPECT_EQ(Everything(), before);
}

TEST_F(GreatWorks, ACopyWithoutRoomNamesTheFullBag) {
    constexpr int ironSword = 41, companionsFull = -40, weaponsFull = -38;
    Hold(ironSword, 3);
    std::string companion;
    With([&](Character&, Belongings& own) {
        own.Places(WeaponBag) = own.Places(CompanionBag) = 1;
        own.companions[0] = Belongings::New<OwnedCompanion>(world.store, 401);
        own.companions[0].upgrade = Belongings::maxCompanionUpgrades;
        companion = std::to_string(own.companions[0].id);
    });
    for (auto& [type, thing, code] : {std::tuple("1", id, weaponsFull), {"3", companion, companionsFull}}) {
        Form form{{"inventoryId", thing}, {"inventoryType", type}};
        EXPECT_EQ(Smith("Generate_Equipment/EquipmentReplication", "EquipmentReplication", form)["retCode"].AsInt(),
                  code);
    }
}

TEST_F(GreatWorks, AFinishedPieceAscendsIsReforgedAndGainsStars) {
    constexpr int highlandSword = 161, ultimate = 686, breakthrough = 798;
    Hold(highlandSword, 4);
    Deal::forcedLuck = 1;
    EXPECT_EQ(Fuse(ultimate), -10) << "a blow is missing";
    Hold(highlandSword, 5);
    EXPECT_EQ(Fuse(ultimate), 1);
    EXPECT_EQ(Name(), "Comet Sword");
    EXPECT_EQ(Piece().grade, 7);
    EXPECT_EQ(Piece().upgrade, 0);

    double plain = Piece().strength;
    auto star = [&](const char* position) {
        return Smith("StarGradeUpgrading/renew_GradeAdvancing_Equipment", "gradeAdvancingEquipment",
                     {{"invenType", "1"}, {"main_inventoryID", id}, {"item_position", position}});
    };
    EXPECT_EQ(star("0")["retCode"].AsInt(), -10) << "not reforged";
    auto reforge = [&](const std::string& stones) {
        return Smith("Generate_Equipment/Upgrade_Equipment_V2/new_Process_7Star_UpgradingEquipment",
                     "star7upgradEquipment", {{"main_inventoryID", id}, {"matUpgradeInfo", stones}});
    };
    auto answer = reforge("771:5,772:0,773:0,774:0,775:0");
    EXPECT_EQ(answer["Current_Exp"].AsInt(), 300) << "the day of swords counts half as much again";
    std::string before = Everything();
    EXPECT_EQ(reforge("771:99999")["retCode"].AsInt(), -22);
    EXPECT_EQ(Everything(), before);
    reforge("771:20");
    EXPECT_EQ(Piece().experience, 700);
    EXPECT_NEAR(Piece().strength, plain * 1.0273, 1);

    Deal::forcedLuck = -1;
    int stones = Count(breakthrough);
    std::int64_t gold = Ann().gold;
    EXPECT_EQ(star("0")["retCode"].AsInt(), -195);
    EXPECT_EQ(Count(breakthrough), stones - 1);
    EXPECT_LT(Ann().gold, gold) << "a try costs";
    Deal::forcedLuck = 1;
    std::size_t options = Piece().lines.size();
    for (int stars = 1; stars <= 3; stars++) {
        if (stars > 1) reforge("771:99");
        EXPECT_EQ(star("1")["Upgrade_Level"].AsInt(), stars);
    }
    EXPECT_EQ(Piece().lines.size(), options + 1) << "opens with the third star";
    EXPECT_EQ(Piece().experience, 0);
    constexpr int auroraSword = 181;  // a ticket gives this sword without options
    Hold(auroraSword, 2, 700);
    star("1");
    ASSERT_EQ(Piece().lines.size(), 1u);
    EXPECT_EQ(Piece().lines[0].number, 1);
}

TEST_F(GreatWorks, AWellWeighedOptionOnlyGrows) {
    constexpr int auroraSword = 181, attack = 1;
    Hold(auroraSword, 0);
    With([](Character&, Belongings& own) {
        own.pieces[0].lines = {{.number = 1, .kind = 1, .type = attack, .level = 5, .value = .06}};
    });
    Deal::forcedLuck = -1;
    Smith("StarGradeUpgrading/renew_GetLevelupOptionsEquipment", "getLevelUpOptionsEquipment",
          {{"invenType", "1"}, {"main_inventoryID", id}, {"optionslot", "1"}});
    EXPECT_EQ(Piece().lines[0].level, 6);
    EXPECT_NEAR(Piece().lines[0].value, .07, 1e-9);
}

TEST_F(GreatWorks, AnOptionAtTheHighestLevelStaysThereAndCanStillBeChanged) {
    constexpr int auroraSword = 181, restructureStone = 691;
    Hold(auroraSword, 5, 700);
    With([](Character&, Belongings& own) {
        own.pieces[0].lines = {{.number = 1, .kind = 1, .type = 1, .level = 10, .value = .1},
                               // old saves can have more than the highest level
                               {.number = 2, .kind = 3, .type = 3, .level = 12, .value = .12}};
    });
    Deal::forcedLuck = 1;
    EXPECT_EQ(Smith("StarGradeUpgrading/renew_GradeAdvancing_Equipment", "gradeAdvancingEquipment",
                    {{"invenType", "1"}, {"main_inventoryID", id}, {"item_position", "1"}})["Upgrade_Level"]
                  .AsInt(),
              6);
    for (int number : {1, 2}) {
        auto line = Piece().lines[std::size_t(number - 1)];
        EXPECT_EQ(line.level, number == 1 ? 10 : 12);
        EXPECT_DOUBLE_EQ(line.value, number == 1 ? .1 : .12);
        int stones = Count(restructureStone);
        Smith("StarGradeUpgrading/renew_GetGivingOptionsEquipment", "getGivingOptionsEquipment",
              {{"invenType", "1"}, {"main_inventoryID", id}, {"optionslot", std::to_string(number)}});
        EXPECT_NE(Piece().lines[std::size_t(number - 1)].type, line.type);
        EXPECT_EQ(Count(restructureStone), stones - 12);
    }
}

TEST_F(GreatWorks, BossesLeaveWhatRaidPiecesAreMadeOf) {
    constexpr int starfallSword = 101, demonSword = 131;
    Hold(starfallSword, 7);
    auto make = [&](const char* pair) {
        return Ask("Generate_Items/Exchange/bossRaidItemExchange", "bossRaidItemExchange",
                   {{"exchangePairId", pair}, {"mainItemId", id}});
    };
    auto raise = [&] {
        return Smith("Generate_Equipment/equipmentUpgradeWithMaterial", "equipmentUpgradeWithMaterial",
                     {{"itemId", id}});
    };
    EXPECT_EQ(make("2")["retCode"].AsInt(), -158) << "a shirt is made of a shirt";
    EXPECT_EQ(raise()["retCode"].AsInt(), -10);
    Deal::forcedLuck = -1;
    EXPECT_EQ(make("1")["retCode"].AsInt(), -161);
    EXPECT_EQ(Name(), "Starfall Sword");
    Deal::forcedLuck = 1;
    EXPECT_EQ(make("1")["list"]["stat1"].AsDouble(), 420e3);
    EXPECT_EQ(Name(), "Golem Sword");
    EXPECT_EQ(raise()["sof"].AsInt(), 1);
    EXPECT_NEAR(raise()["stat1"].AsDouble(), 420e3 * 1.24, 1);

    With([&](Character&, Belongings& own) {
        own.pieces.push_back(Belongings::New<OwnedPiece>(world.store, demonSword));
    });
    auto succeed = [&](int main, int material) {
        return Smith(
            "MakingAccessories/SuccessionProcess", "SuccessionProcess",
            {{"mainId", std::to_string(main)}, {"targetId", std::to_string(material)}, {"inventoryType", "1"}});
    };
    int golem = Own().pieces[0].id, demon = Own().pieces[1].id;
    std::string before = Everything();
    EXPECT_EQ(succeed(golem, demon)["retCode"].AsInt(), -158) << "the younger one inherits";
    EXPECT_EQ(succeed(demon, demon)["retCode"].AsInt(), -10);
    EXPECT_EQ(Everything(), before);
    EXPECT_EQ(succeed(demon, golem)["dia"].AsInt(), 3500);
    ASSERT_EQ(Own().pieces.size(), 1u);
    EXPECT_EQ(Own().pieces[0].upgrade, 2);
    EXPECT_EQ(Name(), "Demon Sword");
}
