// The price, chance and result that a smith's panel shows before the player starts are what the server then takes and
// gives. Client and server work them out separately, each from tables of its own.
#include "game/core/runtime/CustomUtility.h"
#include "game/core/text/Localization.h"
#include "game/items/Things_test.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/growth/CompanionStrengthenScreen.h"
#include "game/items/reforge/BlacksmithFusionScreen.h"
#include "game/items/reforge/BlacksmithReforgeScreen.h"
#include "game/items/slots/SmithSlots.h"
#include "sandbox/items/Catalogue.h"
#include "tests/ScopedChanges.h"

using namespace Hands;
using sandbox::Catalogue, sandbox::Deal;

struct Promised : WithThings {
    int first = 0, other = 0;

    // Gives the character two equal things, `first` and `other`, and plenty of money and materials.
    template <class T>
    void Have(std::vector<T> sandbox::Belongings::*bag, T one) {
        Own([&](sandbox::Character& character, sandbox::Belongings& own) {
            character.gold = 3'000'000'000;
            character.gems = 100'000;
            T copy = one;
            copy.id = int(servers.store.NextNumber("thing"));
            (own.*bag) = {one, copy};
            first = one.id;
            other = copy.id;
            for (auto& stack : own.materials) stack.count = stack.count > 1 ? 999 : 1;
        });
    }
    void HaveTwo(const sandbox::OwnedCompanion& one) {
        Have(&sandbox::Belongings::companions, one);
        Wait(PetInventoryDataHandler::Instance().LoadCompanionInventoryData());
    }
    void Have(int kind, int grade, int upgrade, int experience = 0) {
        constexpr int ruby = 511, jade = 519;
        auto piece = NewPiece(kind, grade, upgrade);
        piece.experience = experience;
        bool isSword = Catalogue::Find(Catalogue::Pieces(), kind)->place == 1;
        if (grade == 7) piece.gems = {{int(servers.store.NextNumber("thing")), isSword ? ruby : jade, 5}};
        Have(&sandbox::Belongings::pieces, piece);
    }
    static std::string Shape(const Thing& thing) {
        auto piece = thing.Piece();
        std::string strength = UpgradeSlot::Strength(thing, true);
        return piece ? Format("{0}, {1} stars, +{2}: {3}", thing.Name(), int(piece->itemGrade), piece->itemUpgradeLevel,
                              strength)
                     : strength;
    }
    static std::int64_t Number(const std::string& text) {
        std::string digits;
        for (char c : text)
            if (c >= '0' && c <= '9') digits += c;
        return std::atoll(digits.c_str());
    }
    void Work(std::string price) {
        Deal::forcedLuck = 1;
        auto before = Character();
        Press("startButton");
        for (int i = 0; i < 10 && !Screens().IsVisible("DynamicYesNoConfirmationPanel"); i++) Loop::Run(1);
        if (Screens().IsVisible("DynamicYesNoConfirmationPanel")) Press("YesButton");
        WaitToSee("close");
        EXPECT_TRUE(Node::FindActive("succeeded"));
        auto after = Character();
        EXPECT_EQ(before.gold - after.gold + before.gems - after.gems, Number(price));
        Screens().AllBack();
        Loop::Run(5);
    }
    static void WaitForPreview() {  // also waits for a preview that the server must send
        Loop::Run(2);
        WaitFor("the server's preview", [] { return CustomUtility::g_setURL.empty(); });
        Loop::Run(30);
    }
    template <class T>
    Ref<T> Bench(const char* panel, int kind) {
        Screens().AllBack();
        Loop::Run(5);
        BenchScreen::OpenWith(panel, Thing::Find(kind, first));
        WaitToSee("startButton");
        Loop::Run(10);
        return Screens().Open<T>(panel);
    }
    void KeepsItsWord(const char* panel, int kind, const std::function<void(GreatWork&)>& prepare = {}) {
        auto bench = Bench<GreatWork>(panel, kind);
        if (prepare) prepare(*bench);
        WaitFor("the preview", [&] { return bool(bench->resultSlot->thing); });
        WaitForPreview();
        std::string shown = Shape(bench->resultSlot->thing), chance = bench->chanceText->text;
        if (std::string text = bench->resultSlot->strengthText->text; text.find('?') == text.npos)
            EXPECT_TRUE(shown.ends_with(": " + text)) << text << " was to be read, not " << shown;
        Deal::tried = 1;
        Work(bench->goldText->text);
        EXPECT_EQ(Shape(Thing::Find(kind, first)), shown) << panel;
        if (chance.ends_with("%")) EXPECT_EQ(Format("{0:0.##}%", Deal::tried * 100), chance) << panel;
    }
    void SmithKeepsHisWord(const char* panel, int kind) {
        auto bench = Bench<SmithBench>(panel, kind);
        bench->Take(Thing::Find(kind, other));
        for (int i = 0; i < 10 && !Screens().IsVisible("DynamicYesNoConfirmationPanel"); i++) Loop::Run(1);
        if (Screens().IsVisible("DynamicYesNoConfirmationPanel")) Press("YesButton");
        WaitForPreview();
        std::string shown = bench->afterValueLabel->text;
        Work(bench->goldValue->text);
        EXPECT_EQ(UpgradeSlot::Strength(Thing::Find(kind, first), true), shown) << panel;
    }
};

constexpr int swords = ItemSlot::Weapon, suits = ItemSlot::Armor, full = 700;

TEST_F(Promised, APlainPieceBecomesWhatTheSmithShows) {
    constexpr int sword = 41, shirt = 42, breaks = 3;
    for (int kind : {sword, shirt}) {
        int bag = kind == sword ? swords : suits;
        for (int upgrade = 0; upgrade < 5; upgrade++) {
            Have(kind, 5, upgrade);
            SmithKeepsHisWord("BlacksmithUpgradeEquipmentPanel", bag);
        }
        for (int grade = 2; grade <= breaks; grade++) {
            Have(kind, grade, grade);
            SmithKeepsHisWord("BlacksmithAdvancePanel", bag);
        }
        Have(kind, 3, 3);
        ScopedValue isStrict(sandbox::Protocol::isStrict, false);  // only the local servers foretell the new upgrades
        KeepsItsWord("BlacksmithFusionSystemPanel", bag,
                     [](GreatWork& bench) { static_cast<BlacksmithFusionScreen&>(bench).ChooseStone(5); });
    }
}

TEST_F(Promised, APieceOfTheTiersBecomesWhatTheSmithShows) {
    constexpr int sword = 171, shirt = 172;  // both of level 75
    for (int kind : {sword, shirt}) {
        int bag = kind == sword ? swords : suits;
        Have(kind, 7, 0);
        KeepsItsWord("BlacksmithReforgePanel", bag,
                     [](GreatWork& bench) { static_cast<BlacksmithReforgeScreen&>(bench).ChooseStone(0); });
        for (int star = 0; star < 7; star++) {
            Have(kind, 7, star, full);
            KeepsItsWord("BlacksmithTranscendencePanel", bag);
        }
        Have(kind, 7, 7, full);
        KeepsItsWord("BlacksmithAscensionPanel", bag,
                     [](GreatWork& bench) { static_cast<BlacksmithFusionScreen&>(bench).ChooseStone(5); });
    }
}

TEST_F(Promised, ARaidPieceBecomesWhatTheSmithShows) {
    constexpr int sword = 121, shirt = 132, upgrades = 10;
    for (int kind : {sword, shirt})
        for (int upgrade = 0; upgrade < upgrades; upgrade += 3) {
            int bag = kind == sword ? swords : suits;
            auto piece = NewPiece(kind, 7);
            for (; piece.upgrade < upgrade; piece.upgrade++)
                piece.strength *= sandbox::Belongings::UpgradeMultiplier(piece);
            Have(&sandbox::Belongings::pieces, piece);
            Screens().AllBack();
            Loop::Run(5);
            Screens().Show("BlacksmithRaidUpgrade");
            WaitToSee("startButton");
            Screens().CallScreen("BlacksmithRaidUpgrade", "SetIsCreate", {false});
            auto bench = Screens().Open<GreatWork>("BlacksmithRaidUpgrade");
            bench->Take(Thing::Find(bag, first));
            Loop::Run(10);
            std::string shown = Shape(bench->resultSlot->thing), chance = bench->chanceText->text;
            Work(bench->goldText->text);
            EXPECT_EQ(Format("{0:0.##}%", Deal::tried * 100), chance);
            EXPECT_EQ(Shape(Thing::Find(bag, first)), shown);
        }
}

TEST_F(Promised, AnAccessoryIsPromotedWithWhatItGives) {
    constexpr int last = 2, upgrades[] = {5, 10, 15};
    for (auto& kind : Catalogue::Accessories()) {
        if (kind.grade > last) continue;
        auto one = sandbox::Belongings::New<sandbox::OwnedAccessory>(servers.store, kind.id);
        one.upgrade = upgrades[kind.grade];
        one.strength += one.upgrade;
        Have(&sandbox::Belongings::accessories, one);
        Own([&](sandbox::Character& character, sandbox::Belongings&) {
            sandbox::Counters counters = sandbox::Counters::Of(servers.store, character);
            counters[sandbox::Belongings::LegendaryPromotionsCounterKey()] = 0;
            counters.Save(servers.store, character);
        });
        KeepsItsWord("BlacksmithAccessoryEvolution", ItemSlot::Accessory);
    }
}

TEST_F(Promised, ACompanionGrowsAsShown) {
    for (auto& kind : Catalogue::Companions()) {
        // The lower grades are enough: they have companions of every class but SupportDeBuff.
        if (kind.grade > 3) continue;
        auto one = sandbox::Belongings::New<sandbox::OwnedCompanion>(servers.store, kind.id);
        one.level = 7;
        one.upgrade = kind.id % 5;
        HaveTwo(one);
        Screens().AllBack();
        BenchScreen::OpenWith("CompanionStrengthenPanel", Thing::Find(ItemSlot::Companion, first));
        Loop::Run(10);
        auto bench = Screens().Open<CompanionStrengthenScreen>("CompanionStrengthenPanel");
        auto shown = [&](int line) { return std::atoi(bench->values[line]->text.c_str()); };
        int promised[2];
        for (int line : {0, 1}) promised[line] = shown(line) + std::atoi(bench->gains[line]->text.c_str() + 1);
        EXPECT_GT(shown(0), 0);
        Own([](sandbox::Character&, sandbox::Belongings& own) { own.companions[0].upgrade++; });
        Wait(PetInventoryDataHandler::Instance().LoadCompanionInventoryData());
        UIScreenManager::Redraw();
        Loop::Run(10);
        for (int line : {0, 1}) EXPECT_EQ(shown(line), promised[line]) << kind.name << ", line " << line;
    }
}

// Compares the server's stats for each companion that can become another one of its class, and for the troll that
// evolves in the tutorial.
TEST_F(Promised, WhoEvolvesWithinAClassIsWeakerInNothing) {
    constexpr int troll = 441, squire = 406, levels[] = {1, 45, 112};
    std::vector<std::pair<int, int>> steps{{troll, squire}};
    for (auto& kind : Catalogue::Companions())
        for (auto& next : Catalogue::Companions())
            if (next.grade == kind.grade + 1 && kind.grade < 5 && std::string_view(kind.type) == next.type)
                steps.push_back({kind.id, next.id});
    for (auto [kind, next] : steps)
        for (int level : levels) {
            sandbox::OwnedCompanion before, after;
            before.kind = kind;
            before.upgrade = 5;
            after.kind = next;
            after.upgrade = 4;
            before.level = after.level = level;
            auto old = sandbox::Belongings::PowerOf(before), now = sandbox::Belongings::PowerOf(after);
            for (auto value :
                 {&sandbox::CompanionPower::attackMin, &sandbox::CompanionPower::attackMax,
                  &sandbox::CompanionPower::hp, &sandbox::CompanionPower::defense, &sandbox::CompanionPower::critical})
                EXPECT_GE(now.*value, old.*value * .9999) << kind << " becomes " << next;
        }
    auto one = sandbox::Belongings::New<sandbox::OwnedCompanion>(servers.store, troll);
    one.upgrade = 5;
    HaveTwo(one);
    Screens().AllBack();
    BenchScreen::OpenWith("CompanionEvolvePanel", Thing::Find(ItemSlot::Companion, first));
    Loop::Run(10);
    Screens().Open<BenchScreen>("CompanionEvolvePanel")->Take(Thing::Find(ItemSlot::Companion, other));
    Press("EvolveButton");
    WaitToSee("goButton");
    auto made = Owned().companions;
    ASSERT_EQ(made.size(), 1u);
    EXPECT_EQ(made[0].kind, squire);
    EXPECT_EQ(made[0].upgrade, 4);
}
