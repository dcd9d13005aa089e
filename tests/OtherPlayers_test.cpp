// Looking at another player's equipment and companions.
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Look.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/equipment/EquipmentAnswers.h"
#include "sandbox/items/Belongings.h"
#include "tests/World.h"

using namespace Hands;
using Others = World;

TEST_F(Others, AreSeenWithEverythingAndTheOwnTeamStays) {
    sandbox::Account rich{.id = "rich", .number = 777};
    sandbox::Character character{.name = "Thistle", .number = 99, .made = true};
    sandbox::Players::Save(servers.store, rich);
    sandbox::Players::Save(servers.store, rich, character);
    servers.store.Put("Thistle", sandbox::NameOwner{sandbox::Players::Key(rich, 0)});
    auto belongings = sandbox::Belongings::Much(servers.store);
    belongings.Save(servers.store, character);

    SignInAsGuest();
    MakeCharacter("Marigold");
    WaitForScene("Lobby");
    auto run = [](Task task) {
        auto handle = CoroutineHandler::Instance()->RunCoroutine(std::move(task));
        WaitFor("the answer", [&] { return !handle.Running(); });
    };
    auto& worn = EquipmentDataHandlerVer2::Instance();
    auto& teams = PetPVEEquipmentDataHandler::Instance();
    std::string ownWeapon = worn.weaponSlot.weaponItemData->itemName,
                ownFriend = teams.petEquipSlotArray[0].petItemData->petName;

    run([]() -> Task { co_await OtherPlayerEquipment::EquipmentItemRest({}, 777, 0, "Thistle"); }());
    EXPECT_EQ(worn.otherWeaponSlot.equipSlotStatus, EquipmentSlotData::SlotStatus::EQUIPPED);
    EXPECT_EQ(GameInformation::OtherSwordAtlasName, worn.otherWeaponSlot.weaponItemData->itemName);
    EXPECT_EQ(worn.othernecklaceSlot.equipSlotStatus, EquipmentSlotData::SlotStatus::EQUIPPED);
    EXPECT_EQ(worn.necklaceSlot.equipSlotStatus, EquipmentSlotData::SlotStatus::EMPTY);
    EXPECT_EQ(worn.weaponSlot.weaponItemData->itemName, ownWeapon);
    EXPECT_EQ(teams.petOtherEquipSlotArray[3].petEquipmentSlotStatus, PetEquipmentSlotData::SlotStatus::EQUIPPED);

    servers.game.injectedFaults.push_back({"renew_Ally_Equipped", {}, 200, R"({"allyEquipped":{"retCode":-1}})"});
    run(CompanionTeam::Load());
    EXPECT_EQ(teams.petEquipSlotArray[0].petItemData->petName, ownFriend) << "a failed answer leaves the team alone";
    EXPECT_FALSE(PetInventoryDataHandler::Instance().isFirstEquipLoadPetInventory);
    run(CompanionTeam::Load());
    EXPECT_EQ(teams.petEquipSlotArray[0].petItemData->petName, ownFriend);
    EXPECT_TRUE(PetInventoryDataHandler::Instance().isFirstEquipLoadPetInventory);
}
