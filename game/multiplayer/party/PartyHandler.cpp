#include "game/multiplayer/party/PartyHandler.h"

#include "engine/data/JsonValue.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/party/PartyMembers.h"
#include "game/multiplayer/players/PhotonNetworkMovement.h"

using namespace GameInformation;

FIELDS(PartyHandler, Component)

static const bool handlerRegistered = [] {
    PhotonNetworkMovement::onCharacterSpawned.push_back([](PhotonNetworkMovement& character, NetworkView& view) {
        if (view.IsMine() && SceneName == "Lobby") character.node->Add<PartyHandler>();
    });
    return true;
}();

std::string PartyHandler::GetJSonString() {
    JsonValue summary;
    summary["member_Name"] = FinalUsername;
    summary["member_Level"] = PlayerLevel;
    summary["member_AvailStage"] = ChangeStageAvail;
    return summary.Text();
}

void PartyHandler::OnFixedStep() {  // `partyTransData`: the party has just come back, and the leader must be told
    if (!partyTransData || PartyID.empty()) return;
    const RoomPlayer* leader = PartyManager::FindPlayerInRoom(partyMasterName);
    if (!leader) return;  // he is still on his way
    if (!leader->isLocal) RoomClient::Game().Call(myPhotonView, "SendingMyPartyInfo", *leader, {GetJSonString()});
    partyTransData = false;
}

void PartyHandler::ModifyPartyInfo(const PartyMember& member) {
    auto known = std::ranges::find(partyMembers, member.m_name, &Member::name);
    if (member.m_partyID != PartyID || known == partyMembers.end()) return;
    known->health = member.m_curHP;
    known->mana = member.m_curMP;
    known->level = member.m_level;
    if (auto view = Node::FindComponent<PartyView>()) view->PartySlotUpdate(int(known - partyMembers.begin()), member);
}
