// A player puts things on and takes them off, with the bag, the equipment panel and the thing's window.
#include "game/core/records/ViewedPlayer.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/flow/select/CharacterLook.h"
#include "game/items/Things_test.h"
#include "game/items/companions/CompanionPVEEquipScreen.h"
#include "game/items/equipment/EquipmentScreen.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/equipment/WornLook.h"
#include "game/items/slots/PlaceSlots.h"
#include "game/items/slots/PotionSlot.h"
#include "game/ui/TopNotification.h"
#include "sandbox/items/Catalogue.h"

using namespace Hands;
using sandbox::Fault;

struct Dressing : WithThings {
    Ref<EquipmentScreen> worn;
    int first = 0, other = 0;

    void SetUp() override {
        WithThings::SetUp();
        Own([&](auto&, sandbox::Belongings& own) {
            own.pieces = {NewPiece(1, 1), NewPiece(11, 1)};
            own.pieces[0].place = 1;
            first = own.pieces[0].id;
            other = own.pieces[1].id;
        });
        OpenBag();
        worn = Screens().Open<EquipmentScreen>("EquipmentPanel");
    }
    int InPlace(int place) {
        for (auto& slot : worn->equipmentSlotList)
            if (slot->place == place) return slot->thing.Id();
        return -1;
    }
};

TEST_F(Dressing, ASwordIsPutOnOnceTheServerHasIt) {
    ASSERT_TRUE(worn);
    EXPECT_EQ(InPlace(0), first);
    TapThing(other);
    Refuse("Equipment_Inventory_Real_Status", "SavePlayerEquipmentRealStatus");
    Press("equipButton");
    Message();
    Tap("OkayButton");
    EXPECT_EQ(InPlace(0), first) << "refused";
    EXPECT_EQ(Piece(first)->place, 1);

    servers.game.injectedFaults = {
        {"Equipment_Inventory_Real_Status", Fault::CutShort}};  // the server has done it, but its answer is lost
    if (!Screens().IsVisible("ItemDetailWindowPanel")) TapThing(other);
    Press("equipButton");
    WaitFor("the other sword", [&] { return InPlace(0) == other; });
    EXPECT_EQ(Piece(first)->place, 0);
    EXPECT_EQ(Piece(other)->place, 1);
    WaitFor("the strength with it", [] { return GameInformation::power > 0; });
    double armed = GameInformation::power;

    TapThing(other);
    Press("unequipButton");
    WaitFor("an empty hand", [&] { return InPlace(0) <= 0; });
    WaitFor("the strength without it", [&] { return GameInformation::power < armed; });
    EXPECT_EQ(Piece(other)->place, 0);
}

TEST_F(Dressing, WhatCouldNotBePutOnAgainComesOffOnlyAfterAQuestion) {
    Own([&](auto&, sandbox::Belongings& own) { own.pieces[0].kind = sandbox::Catalogue::BestPieceFor(1, 60).id; });
    GameInformation::PlayerLevel = 30;
    TapThing(first);
    Press("unequipButton");
    Tap("NoButton");
    EXPECT_EQ(InPlace(0), first);
    Screens().ForceHide("ItemDetailWindowPanel");
    TapThing(other);
    Press("equipButton");
    Tap("YesButton");
    WaitFor("the other sword", [&] { return InPlace(0) == other; });
}

TEST_F(Dressing, CostumesHavePlacesOfTheirOwn) {
    Own([&](auto&, sandbox::Belongings& own) { std::erase_if(own.costumes, [](auto& one) { return !one.place; }); });
    Press("CostumeButton");
    Loop::Run(3);
    EXPECT_EQ(bag->Tab(), ItemSlot::Costume);
    ASSERT_GE(Owned().costumes.size(), 4u);
    // Takes each costume off in the equipment panel, and puts it on again from the bag.
    for (auto& costume : Owned().costumes) {
        SCOPED_TRACE(costume.kind);
        Ref<EquipmentSlot> place;
        for (auto& slot : worn->equipmentSlotList)
            if (slot->thing.Id() == costume.id) place = slot;
        ASSERT_TRUE(place);
        Press(place->node->name);
        Press("unequipButton");
        WaitFor("an empty place", [&] { return !place->thing; });
        TapThing(costume.id);
        Press("equipButton");
        WaitFor("the costume", [&] { return place->thing.Id() == costume.id; });
    }
    Press("EquipmentButton");
    Loop::Run(3);
    EXPECT_EQ(bag->Tab(), ItemSlot::Weapon);
    EXPECT_EQ(InPlace(0), first);
}

TEST_F(Dressing, RingsTakeTurns) {
    int rings[4] = {};
    Own([&](auto&, sandbox::Belongings& own) {
        own.accessories.clear();
        for (int& ring : rings) {
            own.accessories.push_back(sandbox::Belongings::New<sandbox::OwnedAccessory>(servers.store, 203));
            ring = own.accessories.back().id;
        }
    });
    Press("ThirdTabButton");
    for (int ring : rings) {
        TapThing(ring);
        Press("equipButton");
        WaitFor("the ring", [&] { return InPlace(6) == ring || InPlace(7) == ring; });
    }
    EXPECT_EQ((std::set{InPlace(6), InPlace(7)}), (std::set{rings[2], rings[3]}));
}

TEST_F(Dressing, WithoutItsGlovesTheSwordsLinesStay) {
    constexpr int cooldown = 8, sword = 101, gloves = 104;
    Own([&](auto&, sandbox::Belongings& own) {
        own.pieces = {NewPiece(sword, 6), NewPiece(gloves, 6)};
        own.pieces[0].place = 1;
        own.pieces[1].place = 4;
        own.pieces[0].lines = {{1, 1, cooldown, 3, -.03}};
    });
    auto sum = [] { return TierOptionDataHandler::Instance().GetActiveOption(TierOptionType::WEAPON, cooldown); };
    EXPECT_FLOAT_EQ(sum(), -.03f);
    Press("Fourth");
    Press("unequipButton");
    WaitFor("bare hands", [&] { return InPlace(3) <= 0; });
    EXPECT_FLOAT_EQ(sum(), -.03f);
}

TEST_F(Dressing, ARobeReachesTheFeetAlsoWhereCharactersAreChosen) {
    constexpr int trousers = 934, robe = 932, wings = 1104;
    int id = 0;
    Own([&](auto&, sandbox::Belongings& own) {
        own.costumes.clear();
        for (int kind : {trousers, wings, robe}) {
            own.costumes.push_back(sandbox::Belongings::New<sandbox::OwnedCostume>(servers.store, kind, kind != robe));
            id = own.costumes.back().id;
        }
    });
    Press("CostumeButton");
    TapThing(id);
    Press("equipButton");
    WaitFor("the robe", [&] { return InPlace(1) == id; });
    EXPECT_LE(InPlace(2), 0) << "no trousers beneath";
    Outfit worn = WornOutfit(false);
    EXPECT_EQ(worn.lowerCostume, "Angel");
    std::string here = std::exchange(GameInformation::SceneName, "BattleTower");
    EXPECT_NE(WornOutfit(false).lowerCostume, "Angel") << "the tower shows armour";
    GameInformation::SceneName = here;

    Wait(CharacterLook::Load(CharacterLook::ReadCharacters));
    Outfit chosen = CharacterLook::Of(GameInformation::CharacterPlayer).AsOutfit();
    EXPECT_EQ(chosen.upperCostume, worn.upperCostume);
    EXPECT_EQ(chosen.back, worn.back);
}

TEST_F(WithThings, WhoIsLookedAtLastIsShown) {
    sandbox::SamplePlayers::CreateAccount(servers.store, sandbox::SamplePlayers::DeviceIdOf("newcomer"));
    auto look = [](const char* name) { LobbyPlayerScreen::ViewInfo({"-1", "-1", name}); };
    auto seen = [] { return EquipmentDataHandlerVer2::Instance().otherWeaponSlot.Worn().Name(); };
    servers.game.injectedFaults = {{"renew_Equipped_Items", Fault::Silence}};
    look("Goldfinch");  // closed before the answer comes
    Loop::Run(5);
    Screens().CallScreen("CompanionPVEEquipPanel", "OnBack");
    Loop::Run(2);
    look("Fledgling");
    WaitFor("a sword", [&] { return !seen().empty(); });
    EXPECT_EQ(seen(), "Training Sword");
    Loop::Run(120);
    EXPECT_EQ(seen(), "Training Sword");
    EXPECT_EQ(Node::FindActive("EquipmentPanel/Window/First/itemLevelText")->Get<Text>()->text, "Lv. 1");
    EXPECT_EQ(WornOutfit(true).gender, 0);
    Tap("DetailsButton");
    Screens().CallScreen("CompanionPVEEquipPanel", "OnBack");

    servers.game.injectedFaults = {{"renew_Character_InfoAndStats", Fault::Slow}};
    look("Goldfinch");
    auto team = Screens().Open<CompanionPVEEquipScreen>("CompanionPVEEquipPanel");
    WaitFor("the companions", [&] { return bool(team->petEquipmentSlotList[0]->thing); });
    auto details = Node::FindActive("DetailsButton")->Get<Button>();
    EXPECT_FALSE(details->interactable);
    WaitFor("the values", [&] {
        EXPECT_FALSE(Node::FindActive("LoadingWindowPanel2")) << "nothing hides the things until then";
        return details->interactable;
    });
    Tap("/UiRoot/CompanionPVEEquipPanel/backButton");
    Loop::Run(10);
    EXPECT_EQ(Screens().GetActiveScreenList().Count(), 1) << "one way back for both";

    Refuse("renew_Equipped_Items", "Equipped_Items");
    look("Fledgling");
    Message();
    Tap("OkayButton");
    Loop::Run(10);
    OpenBag();
    EXPECT_FALSE(EquipmentScreen::ShowsOtherPlayer()) << "the own things again";
}

TEST_F(Dressing, APotionIsChangedAndAnotherDrunkFromTheBag) {
    constexpr int medium = 254, large = 255, gold = 350;
    auto taken = [] { return EquipmentDataHandlerVer2::Instance().potionSlotOne.itemData->itemID; };
    auto left = [&](int kind) {
        for (auto& potion : Owned().potions)
            if (potion.kind == kind) return potion.count;
        return 0;
    };
    Press("ChangeTabButton");
    EXPECT_EQ(taken(), large);
    TapThing(medium);
    Press("equipButton");
    EXPECT_EQ(Message(), Localization::Localize("There is already HP Potion equipped"));
    Tap("OkayButton");
    TapThing(large);
    Press("unequipButton");
    WaitFor("an empty slot", [&] { return taken() == 0; });
    TapThing(medium);
    Press("equipButton");
    WaitFor("the other potion", [&] { return taken() == medium; });
    auto hud = Screens().Open<LobbyHUDScreen>("LobbyHUDPanel");
    WaitFor("it in the village, too", [&] { return hud->potionSlotOne->potionSlotData.itemData->itemID == medium; });

    int had = left(gold);
    Refuse("UseBlessedPotion", "UsePotion");
    TapThing(gold);
    Press("useButton");
    Message();
    Tap("OkayButton");
    EXPECT_EQ(left(gold), had);
    Press("useButton");
    WaitFor("its end", [&] { return !Screens().IsVisible("ItemDetailWindowPanel"); });
    EXPECT_EQ(left(gold), had - 1);
    EXPECT_EQ(Thing::Find(ItemSlot::Consumable, gold).Count(), had - 1);
    EXPECT_EQ(TopNotificationManager::Instance()->topNotificationPanel->message->text, "+50% gold for an hour.");
}

TEST_F(Dressing, TakingOffNeedsNoFreePlaceAndAFullBagLeadsToMoreRoom) {
    Own([&](auto&, sandbox::Belongings& own) {
        while (int(own.pieces.size()) < own.Places(sandbox::WeaponBag)) own.pieces.push_back(NewPiece(11, 1));
    });
    Press("First");
    Press("unequipButton");
    WaitFor("the sword to be taken off", [&] { return InPlace(0) != first; });
    auto& bags = InventoryDataHandler::Instance();
    EXPECT_TRUE(bags.InventoryFullCheck(bags.BagForKind(ItemSlot::Weapon).type));
    WaitToSee("DynamicYesPopUpPanel");
    Tap("Get");
    WaitToSee("AdPopUpPanel");
    Tap("ButtonImage");
    WaitToSee("InventoryExpansionPanel");
}
