#include "game/multiplayer/worldmap/WorldMapPhoton.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/modes/worldmap/PartyOrders.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(WorldMapPhoton, Component, label)
OWNER_CALLS(WorldMapPhoton, WorldMapStageIntantiatePlayer)
FIELDS(PartyWorldMapPhotonViewCreate, Component)

// Looks travel by name, "MaleNormalHair 3"; the others' figures want the number.
static int Last(const std::string& name) { return ToIntOr0(name.substr(name.rfind(' ') + 1)); }

void WorldMapPhoton::WorldMapStageIntantiatePlayer(int gender, std::string pants, std::string shirt, std::string gloves,
                                                   std::string shoes, std::string sword, std::string hair,
                                                   std::string face) {
    auto view = node->Get<NetworkView>();
    auto* owner = view->client->ByActor(view->owner);
    auto map = WorldMapStage::Instance();
    if (!map || !owner || owner->name != partyMasterName || SceneName != "WorldMap") return;
    int sex = gender ? 1 : 0;
    for (int i = 0; i < map->avatar->ChildCount(); i++) map->avatar->Child(i)->SetActive(i == sex);
    Outfit outfit{.gender = sex, .hair = Last(hair), .face = Last(face)};
    outfit.shorts = pants, outfit.shirt = shirt, outfit.gloves = gloves, outfit.boots = shoes, outfit.weapon = sword;
    outfit.Wear(map->avatar->Child(sex)->Get<SkeletonAnimation>());
}

void WorldMapPhoton::OnFirstFrame() {
    bool waits = node->Get<NetworkView>()->IsMine() && !PartyManager::Leads();
    label->text = waits ? Localization::Localize("tParty_waitchoice") : "";
}

void PartyWorldMapPhotonViewCreate::OnCreated() { RoomClient::Game().AddReceiver(this, this); }

void PartyWorldMapPhotonViewCreate::OnJoinedRoom() {
    RoomClient::Game().RemoveMyCalls();
    RoomClient::Game().DestroyMine();
    StartTask(CreatePhotonView());
}

Task PartyWorldMapPhotonViewCreate::CreatePhotonView() {
    while (!UIScreenManager::Instance()->IsVisible("WorldMapHUDPanel")) co_await RealSeconds(.1f);
    RoomClient& room = RoomClient::Game();
    room.Hold(false);
    Ref<Node> own;
    while (!(own = room.Instantiate("WorldMapPhotonInstance", {}))) co_await RealSeconds(.1f);
    own->SetParent(node->Parent(), false);
    myPhotonView = own->Get<NetworkView>();
    if (!PartyManager::Leads()) co_return;
    Outfit look = Outfit::Own();
    std::string sex = look.gender ? "Female" : "Male";
    room.Call(myPhotonView, "WorldMapStageIntantiatePlayer", RoomTarget::AllBuffered,
              {look.gender, look.shorts, look.shirt, look.gloves, look.boots, look.weapon,
               sex + "NormalHair " + std::to_string(look.hair), sex + "NormalFace " + std::to_string(look.face)});
}

void PartyWorldMapPhotonViewCreate::OnPlayerJoined(const RoomPlayer&) {
    if (auto map = WorldMapStage::Instance()) PartyOrders::Send(PartyOrders::JumpToMap, map->mapNumber);
}
