// From the village into the mine, where ore is dug side by side, and back.
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Graphics.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/modes/mine/ProductionBase.h"
#include "game/modes/mine/ProductionManager.h"
#include "game/ui/UIScreenManager.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Guilds.h"
#include "tests/Playing.h"

using namespace GameInformation;
using namespace Hands;

struct MineOfThePlayers : Playing {
    void TearDown() override {
        sandbox::Deal::fate = 0;
        Playing::TearDown();
    }
    static void Enter(const char* place) {
        Tap("showHUDToggle"), Tap("/UiRoot/LobbyHUDPanel/hudContainer/Buttons/Mine");
        Tap(std::string("PortalPanel/") + place);
        WaitForScene("Mine");
        WaitFor("the own character at work", [] { return ProductionManager::Get()->production != nullptr; });
        WaitFor("the price of the work", [] { return ProductionManager::Get()->MpConsumption > 0; });
    }
    static void Wait(float seconds) { Loop::Run(int(seconds * 60)); }
    int Held(int kind) {
        auto account = servers.store.All<sandbox::Account>().at(0);
        return sandbox::Belongings::Of(servers.store, *sandbox::Players::Find(servers.store, account, account.place))
            .Held(kind);
    }
    static std::string Item() { return ProductionManager::Get()->production->m_ItemImage->sprite.Name(); }
};

TEST_F(MineOfThePlayers, OreRisesOverTheHeadAndLiesInTheBag) {
    constexpr int ironOre = 357;
    PlayAs("rich");
    std::string village = RoomClient::Game().GetRoom()->name;
    int before = Held(ironOre);
    sandbox::Deal::fate = 1;
    Enter("Mine");
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, "0:MineChannel1");
    float mana = CurMp;
    Tap("Work/Start");
    Wait(2);
    WaitFor("the find", [] { return Item() == "Iron Ore"; });
    EXPECT_EQ(Held(ironOre), before + 1);
    EXPECT_LT(CurMp, mana);
    Wait(5);
    Tap("Work/Start");
    EXPECT_FALSE(ProductionManager::Get()->production->Runs());
    Tap("Work/Village");
    WaitForVillage();
    EXPECT_EQ(RoomClient::Game().GetRoom()->name, village);
    EXPECT_EQ(CurMp, MaxMp);
}
