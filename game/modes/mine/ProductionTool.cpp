// Back from a panel of the mine, the character holds its tool again, for all to see.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/figure/MeshPartsChanger.h"
#include "game/core/state/Account.h"
#include "game/core/state/Look.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/items/inventory/InventorySystemScreen.h"

using namespace GameInformation;

static void TakeToolAgain() {
    if (Scenes::Active() != "Mine" || !RoomClient::Game().IsConnected() || !myPhotonView) return;
    std::string tool = SkillsDataHandler::Instance().ProductionTool();
    SetSwordAtlasName(tool);
    RoomClient::Game().SetLocalName(FinalUsername, userUniqueID);
    GameInfoProperties::SetProperties();
    MeshPartsChanger::ChangeEquipment(myPhotonView->node->GetInChildren<SkeletonAnimation>(true), DressKind::Sword,
                                      tool);
}

static const bool hears = (InventorySystemScreen::takeToolAgain = TakeToolAgain, true);
