// A socket is opened, filled, upgraded and emptied again in the item window.
#include "game/core/tables/Items.h"
#include "game/items/Things_test.h"
#include "tests/ScopedChanges.h"

using namespace Hands;

TEST_F(WithThings, ASocketIsOpenedFilledRaisedAndEmptied) {
    constexpr int ruby = 511, fragment = 272;
    int sword = OpenSwordForGems(fragment);
    std::int64_t gold = GameInformation::PlayerGold();

    Press("ItemDetailWindowPanel/Window/Right/Sockets/Socket");
    Press("unlockButton");
    Press("YesButton");
    WaitFor("the open socket", [&] { return Piece(sword)->gems.size() == 1; });
    WaitFor("the gold", [&] { return GameInformation::PlayerGold() < gold; });
    EXPECT_EQ(GameInformation::PlayerGold(), Character().gold);
    double attack = Piece(sword)->strength;

    Press("ItemDetailWindowPanel/Window/Right/Sockets/Socket");
    Press("gemstoneAddButton");
    Press("YesButton");
    WaitFor("the gem", [&] { return Piece(sword)->gems[0].kind == ruby; });
    auto has = [](int fragments) {
        WaitFor("the fragments",
                [=] { return InventoryDataHandler::Instance().OwnedMaterialCount(fragment) == fragments; });
    };
    has(90);
    EXPECT_EQ(Thing::Find(1, sword).Piece()->sockets[0].gemstoneID, Piece(sword)->gems[0].id);

    Press("ItemDetailWindowPanel/Window/Right/Sockets/Socket");
    Press("upgradeCost");  // the costs lie on the button, and a tap there counts as well
    Press("YesButton");
    WaitFor("its next level", [&] { return Piece(sword)->gems[0].level == 1; });
    has(80);

    Press("hammerButton");
    Press("YesButton");
    WaitFor("the empty socket", [&] { return Piece(sword)->gems[0].kind == 0; });
    WaitFor("it here, too", [&] { return !Thing::Find(1, sword).Piece()->sockets[0].gemstoneID; });
    EXPECT_EQ(Piece(sword)->strength, attack);
    has(100);  // all fragments came back
}

TEST_F(WithThings, AGemstoneThatWasMadeIsSetInAsItIs) {
    constexpr int ruby = 511;
    int sword = OpenSwordForGems(ruby);
    Own([](auto&, sandbox::Belongings& own) { own.pieces[0].gems = {{}}; });
    Press("ItemDetailWindowPanel/Window/Right/Sockets/Socket");
    Press("gemstoneAddButton");
    Press("YesButton");
    WaitFor("the gem", [&] { return Piece(sword)->gems[0].kind == ruby; });
    EXPECT_EQ(Piece(sword)->gems[0].level, GemCosts::craftedGemLevel);
    EXPECT_EQ(Owned().OwnedCount(ruby), 99);
    Press("ItemDetailWindowPanel/Window/Right/Sockets/Socket");
    Press("hammerButton");
    Press("YesButton");
    WaitFor("it back", [&] { return Owned().OwnedCount(ruby) == 100; });
}

TEST_F(WithThings, FragmentsBecomeTheirGemstoneInWhateverOrderTheServerListsThem) {
    constexpr int ruby = 511, fragment = 272, sand = 603;
    Own([&](auto&, sandbox::Belongings& own) {
        own.materials.clear();
        for (int kind : {fragment, sand})
            own.materials.push_back(sandbox::Belongings::New<sandbox::Owned>(servers.store, kind, 0, 100));
    });
    ScopedValue gems(InventoryDataHandler::Instance().availableGemStones, {"Sapphire Gemstone", "Ruby Gemstone"});
    ScopedValue listed(GameDictionary::equipmentInfoList, {});  // what is in the bag counts all the same
    Screens().Show("GemStoneCreateSelectPanel");
    Press("Kind1");
    WaitToSee("GemStoneCreationPanel");
    Press("GemStoneCreationPanel/Window/Sands/Sand0/Cell");
    EXPECT_EQ(Node::FindActive("GemStoneCreationPanel/Window/headerLabel")->Get<Text>()->text, "Ruby Gemstone");
    Press("GemStoneCreationPanel/Window/createButton");
    WaitToSee("CraftResultPanel");
    EXPECT_EQ(Owned().OwnedCount(ruby), 1);
}
