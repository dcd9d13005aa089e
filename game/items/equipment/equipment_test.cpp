// What is worn, as a player changes it: beside the bag, by the thing's window.
#include "game/items/Things_test.h"
#include "game/items/equipment/EquipmentScreen.h"
#include "game/items/slots/PlaceSlots.h"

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
            first = own.pieces[0].id, other = own.pieces[1].id;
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
    servers.game.troubles = {{"Equipment_Inventory_Real_Status", Fault::None, 200,
                              R"({"SavePlayerEquipmentRealStatus":{"retCode":-10}})"}};
    Press("equipButton");
    Message();
    Tap("OkayButton");
    EXPECT_EQ(InPlace(0), first) << "refused";
    EXPECT_EQ(Piece(first)->place, 1);

    servers.game.troubles = {{"Equipment_Inventory_Real_Status", Fault::CutShort}};  // done, but the answer was lost
    if (!Screens().IsVisible("ItemDetailWindowPanel")) TapThing(other);
    Press("equipButton");
    WaitFor("the other sword", [&] { return InPlace(0) == other; });
    EXPECT_EQ(Piece(first)->place, 0);
    EXPECT_EQ(Piece(other)->place, 1);

    TapThing(other);
    Press("unequipButton");
    WaitFor("an empty hand", [&] { return InPlace(0) <= 0; });
    EXPECT_EQ(Piece(other)->place, 0);
}

TEST_F(Dressing, CostumesHavePlacesOfTheirOwn) {
    Press("CostumeButton");
    Loop::Run(3);
    EXPECT_EQ(bag->Tab(), ItemSlot::Costume);
    EXPECT_TRUE(worn->isCostumeView);
    Press("EquipmentButton");
    Loop::Run(3);
    EXPECT_EQ(bag->Tab(), ItemSlot::Weapon);
    EXPECT_EQ(InPlace(0), first);
}
