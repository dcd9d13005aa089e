#include "game/modes/worldmap/WorldMapPhoton.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/net/LineWords.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(WorldMapPhoton, Component, label)
OWNER_CALLS(WorldMapPhoton, WorldMapStageIntantiatePlayer)
FIELDS(PartyWorldMapPhotonViewCreate, Component)

// Hair and face are sent by name, "MaleNormalHair 3". Figures need the number.
static int NumberAtEnd(const std::string& name) { return ToIntOr0(name.substr(name.rfind(' ') + 1)); }

void WorldMapPhoton::WorldMapStageIntantiatePlayer(int gender, std::string pants, std::string shirt, std::string gloves,
                                                   std::string shoes, std::string sword, std::string hair,
                                                   std::string face) {
    look = {.gender = gender ? 1 : 0, .hair = NumberAtEnd(hair), .face = NumberAtEnd(face)};
    look.shorts = pants;
    look.shirt = shirt;
    look.gloves = gloves;
    look.boots = shoes;
    look.weapon = sword;
    // no hat and no wings, as these are not sent
    look.head = "EmptyHeadAtlas";
    look.back = "WingCostume_Blink";
    hasReceivedLook = true;
    Show();
}

void WorldMapPhoton::Show() {
    auto view = node->Get<NetworkView>();
    if (!view || !view->client) return;
    auto* owner = view->client->FindPlayer(view->owner);
    auto map = WorldMapStage::Instance();
    const bool isLeader = owner && owner->name == partyMasterName;
    if (!hasReceivedLook || !map || !isLeader || SceneName != "WorldMap") return;
    Outfit fullLook = Outfit::Of(owner->name).value_or(look);  // `look` lacks the hat and the wings
    if (!view->IsMine()) {                                     // he may have changed since he was met in the village
        if (fullLook.shirt != look.shirt) fullLook.shirtEffect.clear();  // that of the old shirt
        if (fullLook.boots != look.boots) fullLook.bootsEffect.clear();
        for (auto piece : {&Outfit::shirt, &Outfit::shorts, &Outfit::gloves, &Outfit::boots, &Outfit::weapon})
            fullLook.*piece = look.*piece;
    }
    map->ShowFigure(fullLook);
}

std::string WorldMapPhoton::WaitText() { return LineWords(PartyOrders::WaitText(IsPartyLeaderHere())); }
void WorldMapPhoton::OnFrame() {
    auto view = node->Get<NetworkView>();
    label->text = view && view->IsMine() ? WaitText() : "";
}

void PartyWorldMapPhotonViewCreate::OnCreated() { RoomClient::Game().AddReceiver(this, this); }

void PartyWorldMapPhotonViewCreate::OnJoinedRoom() {
    RoomClient::Game().RemoveMyBufferedCalls();
    RoomClient::Game().DestroyOwnObjects();
    StopAllTasks();  // ends the tasks that belong to the last room
    StartTask(CreatePhotonView());
}

Task PartyWorldMapPhotonViewCreate::CreatePhotonView() {
    while (!UIScreenManager::Instance()->IsVisible("WorldMapHUDPanel")) co_await RealSeconds(.1f);
    RoomClient& room = RoomClient::Game();
    room.HoldMessages(false);  // they waited while the scene changed
    Ref<Node> own = room.Instantiate("WorldMapPhotonInstance", {});
    while (!own) {  // the room may not be ready yet
        co_await RealSeconds(.1f);
        own = room.Instantiate("WorldMapPhotonInstance", {});
    }
    own->SetParent(node->Parent(), false);
    myPhotonView = own->Get<NetworkView>();
    SendOutfitOnce();
    SendMapAndStage();
}

// The leader's figure stands on the party's map, so his game sends its outfit once into each room.
void PartyWorldMapPhotonViewCreate::SendOutfitOnce() {
    if (!PartyManager::IsLeader() || !myPhotonView || !myPhotonView->node->Get<WorldMapPhoton>()) return;
    if (viewWithSentOutfit == myPhotonView->id) return;
    viewWithSentOutfit = myPhotonView->id;
    SendOutfit();
}

void PartyWorldMapPhotonViewCreate::SendOutfit() {
    if (!myPhotonView || !myPhotonView->node->Get<WorldMapPhoton>()) return;
    RoomClient& room = RoomClient::Game();
    Outfit look = Outfit::Own();
    std::string sex = look.gender ? "Female" : "Male";
    room.Call(myPhotonView, "WorldMapStageIntantiatePlayer", RoomTarget::AllBuffered,
              {look.gender, look.shorts, look.shirt, look.gloves, look.boots, look.weapon,
               sex + "NormalHair " + std::to_string(look.hair), sex + "NormalFace " + std::to_string(look.face)});
}

static const bool follows = [] {
    PartyManager::onPartyChanged.push_back([] {  // another member may be the leader now
        if (SceneName != "WorldMap") return;
        if (auto map = Node::FindComponent<PartyWorldMapPhotonViewCreate>()) map->SendOutfitOnce();
        for (auto& member : Node::FindComponents<WorldMapPhoton>()) member->Show();
    });
    return true;
}();

// Members who come later, or came before the leader, get the map and the stage that he sees.
void PartyWorldMapPhotonViewCreate::OnPlayerJoined(const RoomPlayer&) { SendMapAndStage(); }
void PartyWorldMapPhotonViewCreate::SendMapAndStage() {
    if (auto map = WorldMapStage::Instance()) PartyOrders::Send(PartyOrders::JumpToMap, map->mapNumber);
    if (UIScreenManager::Instance()->IsVisible("WorldMapStartPanel"))
        PartyOrders::Send(PartyOrders::OpenStage, GameInformation::StageAvailable);
}
