// The character wears a better sword, strengthens it, adds a gem and sells the old one. All of that is still so after
// the game has been started again.
#include "game/core/state/Stats.h"
#include "game/core/tables/Accessories.h"
#include "game/items/Things_test.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/gems/GemCosts.h"

using namespace Hands;
using sandbox::Deal;

TEST_F(WithThings, WhatIsDoneToThemIsStillThereTheNextDay) {
    constexpr int fragment = 272, moonStone = 601;
    int sword = 0, old = 0, spare = 0;
    Own([&](sandbox::Character& character, sandbox::Belongings& own) {
        character.gold = 1'000'000;
        own.pieces = {NewPiece(11, 1), NewPiece(31, 2), NewPiece(31, 2)};
        old = own.pieces[0].id;
        sword = own.pieces[1].id;
        spare = own.pieces[2].id;
        own.materials.clear();
        for (int kind : {fragment, moonStone})
            own.materials.push_back(sandbox::Belongings::New<sandbox::Owned>(servers.store, kind, 0, 50));
    });
    auto worn = [] { return EquipmentDataHandlerVer2::Instance().weaponSlot.Worn().Id(); };
    double attack = 0;

    OpenBag();
    for (int better : {old, sword}) {
        TapThing(better);
        Press("equipButton");
        WaitFor("the better sword", [&] { return worn() == better; });
        if (attack) EXPECT_GT(GameInformation::AttackMin, attack) << "felt in the next fight";
        attack = GameInformation::AttackMin;
    }

    Deal::forcedLuck = 1;
    TapThing(sword);
    Press("ItemDetailWindowPanel/Window/Works/Work");  // strengthen it
    WaitToSee("BlacksmithUpgradeEquipmentPanel");
    TapThing(spare);
    Press("BlacksmithUpgradeEquipmentPanel/Window/startButton");
    WaitToSee(InPanel("UpgradeSucessPanel/Next/Ways/close"));
    Press("UpgradeSucessPanel/Next/Ways/close");
    Screens().ForceHide("BlacksmithUpgradeEquipmentPanel");
    EXPECT_GT(GameInformation::AttackMin, attack);

    TapThing(sword);
    for (const char* button : {"unlockButton", "gemstoneAddButton"}) {
        WaitToSee("ItemDetailWindowPanel");
        Press("ItemDetailWindowPanel/Window/Right/Sockets/Socket");
        Press(button);
        Press("YesButton");
        WaitFor("the socket", [&] { return !Screens().IsVisible("AddGemStonePanel"); });
    }
    ASSERT_EQ(Piece(sword)->gems.size(), 1u);
    EXPECT_NE(Piece(sword)->gems[0].kind, 0);
    Screens().ForceHide("ItemDetailWindowPanel");

    TapThing(old);
    Press("sellButton");  // opens the sale with this thing already picked
    Press("sell_button");
    WaitFor("the old one to go", [&] { return !Thing::Find(1, old); });
    std::int64_t gold = GameInformation::PlayerGold();
    attack = GameInformation::AttackMin;

    RestartGame();
    SignInAsGuest();
    Tap("StartButton");
    WaitForScene("Lobby");
    WaitFor("the own character", [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    OpenBag();
    Thing again = Thing::Find(1, sword);
    ASSERT_TRUE(again);
    EXPECT_EQ(worn(), sword);
    EXPECT_EQ(again.Piece()->itemUpgradeLevel, 1);
    EXPECT_EQ(again.Piece()->sockets[0].gemstoneStatus, "FULL");
    EXPECT_EQ(InventoryDataHandler::Instance().Things(1).Count(), 1);
    EXPECT_EQ(GameInformation::PlayerGold(), gold);
    EXPECT_FLOAT_EQ(GameInformation::AttackMin, attack);
}

// A panel can be closed while its request is under way: by a party's call to a stage, or by a lost connection.
TEST_F(WithThings, WhatWasAskedHappensAlsoIfItsPanelCloses) {
    constexpr int fragment = 272, moonStone = 601;
    int sword = 0, spare = 0, old = 0;
    Own([&](sandbox::Character& character, sandbox::Belongings& own) {
        character.gold = 1'000'000;
        own.pieces = {NewPiece(31, 2), NewPiece(31, 2), NewPiece(11, 1)};
        sword = own.pieces[0].id;
        spare = own.pieces[1].id;
        old = own.pieces[2].id;
        own.materials.clear();
        for (int kind : {fragment, moonStone})
            own.materials.push_back(sandbox::Belongings::New<sandbox::Owned>(servers.store, kind, 0, 50));
    });
    auto closeAll = [&] {
        Screens().AllBack();
        EXPECT_FALSE(Screens().IsVisible("InventorySystemPanel"));
    };
    auto mine = [&] { return Thing::Find(1, sword).Piece(); };
    Deal::forcedLuck = 1;
    const sandbox::GameServer::InjectedFault slow{"", sandbox::Fault::Slow};

    Screens().Show("BlacksmithUpgradeEquipmentPanel");
    Loop::Run(30);
    if (Screens().IsVisible("NominationPanel")) Screens().ForceHide("NominationPanel");
    TapThing(sword);
    TapThing(spare);
    servers.game.injectedFaults = {slow};
    Press("BlacksmithUpgradeEquipmentPanel/Window/startButton");
    EXPECT_EQ(mine()->itemUpgradeLevel, 0) << "the answer is on its way";
    closeAll();
    WaitFor("the upgrade", [&] { return mine()->itemUpgradeLevel == 1; });
    EXPECT_FALSE(Thing::Find(1, spare));

    OpenBag();
    TapThing(sword);
    Press("ItemDetailWindowPanel/Window/Right/Sockets/Socket");
    Press("unlockButton");
    servers.game.injectedFaults = {slow};
    Press("YesButton");
    EXPECT_EQ(mine()->sockets[0].gemstoneStatus, "");
    closeAll();
    WaitFor("the socket", [&] { return mine()->sockets[0].gemstoneStatus == "OPENED"; });

    OpenBag();
    TapThing(old);
    Press("sellButton");  // opens the sale with this thing already picked
    servers.game.injectedFaults = {slow};
    Press("sell_button");
    EXPECT_TRUE(Thing::Find(1, old));
    closeAll();
    WaitFor("the sale", [&] { return !Thing::Find(1, old); });
    EXPECT_EQ(GameInformation::PlayerGold(), Character().gold);
}

TEST_F(WithThings, NothingOfItIsSeenByTheNextCharacter) {
    struct Seen {
        int accessories = InventoryDataHandler::Instance().Things(ItemSlot::Accessory).Count();
        int companions = InventoryDataHandler::Instance().Things(ItemSlot::Companion).Count();
        std::string team = CompanionTeam::LineUpText();
        List<int> pieces = GameDictionary::puzzleNeedMaterials.Find(1)->materialCounts;
        int ring = EquipmentDataHandlerVer2::Instance().ring1Slot.Worn().Id();
        bool operator==(const Seen&) const = default;
    };
    auto choose = [] {
        Tap("settingsButton");
        Tap("Account");
        Tap("Characters");
        Tap("YesButton");
        WaitForScene("CharacterSelect");
        Loop::Run(30);
    };
    auto play = [] {
        WaitForScene("Lobby");
        WaitFor("the own character",
                [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    };
    auto counters = sandbox::Counters::Of(servers.store, Character());
    counters["puzzle/1/4"] = 1;
    counters.Save(servers.store, Character());
    choose();
    Tap("StartButton");
    play();
    Seen rich;
    EXPECT_EQ(rich.pieces[3], 1);
    EXPECT_TRUE(rich.ring);

    choose();
    Tap("/UiRoot/Right");
    MakeCharacter("Rowan");
    play();
    Seen next;
    EXPECT_EQ(next.accessories, 0);
    EXPECT_EQ(next.companions, 1);
    EXPECT_EQ(next.team.find(','), std::string::npos) << next.team;
    EXPECT_EQ(next.pieces, List<int>(9, 0));
    EXPECT_FALSE(next.ring);

    choose();
    Tap("/UiRoot/Left");
    Tap("StartButton");
    play();
    EXPECT_EQ(Seen(), rich);
}
