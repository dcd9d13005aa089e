#include "game/multiplayer/older/PartyInviter.h"

#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Stats.h"
#include "game/multiplayer/older/RoomParty.h"
#include "game/multiplayer/party/PartyHandler.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/net/OlderRequest.h"
#include "game/ui/DynamicErrorScreen.h"

using namespace GameInformation;

FIELDS(PartyInviter, Component, yesButton, noButton)
CALLS(PartyInviter, OnAcceptPartyInviteClick, OnDeclinePartyInviteClick)

static void Tell(const std::string& name, const std::string& call, const Values& arguments) {
    const RoomPlayer* player = PartyManager::FindPlayerInRoom(name);
    if (player && !player->isLocal) RoomClient::Game().Call(myPhotonView, call, *player, arguments);
}

void PartyInviter::EnableButtons(bool on) { yesButton->interactable = noButton->interactable = on; }

void PartyInviter::OnAcceptPartyInviteClick() {
    for (int i = 0; i < node->ChildCount(); i++) node->Child(i)->SetActive(false);
    isSuccess = true;
    RoomParty::Enter(inviterName, inviterID, inviterGender, inviterLevel);
    Tell(inviterName, "PartyPushMember",
         {FinalUsername, myPhotonView ? myPhotonView->id : 0, CharacterPlayer, PlayerLevel, int(MaxHp), int(MaxMp),
          UserIDRandNumber});
    Tell(inviterName, "SendingMyPartyInfo", {PartyHandler::GetJSonString()});
}
void PartyInviter::OnDeclinePartyInviteClick() {
    EnableButtons(false);
    isCancel = true;
    Tell(inviterName, "PartyNo", {FinalUsername, true});
}

Task PartyInviter::PartyAccept(int inviterId, int gender, int party) {
    std::string answer;
    co_await OlderRequest::Post("Party/Accept_Invite",
                                {{"idnum_inv", std::to_string(inviterId)},
                                 {"chargen_inv", std::to_string(gender)},
                                 {"partyid", std::to_string(party)}},
                                [&](const std::string& text) { answer = text; });
    if (answer == "0") co_return void(DynamicErrorScreen::Say("Party is already full"));
    if (answer == "-1") co_return void(DynamicErrorScreen::Say("Player is already in a party"));
    if (answer != "1") co_return Log("The party was not joined: " + answer);
    PartyID = std::to_string(party);
    int view = myPhotonView ? myPhotonView->id : 0;
    JsonValue own;
    own["partyid"] = PartyID;
    own["name"] = FinalUsername;
    own["gender"] =
        Format("{0},{1},{2},{3}", CharacterPlayer, UserIDRandNumber, view, RoomClient::Game().Local().actor);
    own["level"] = std::to_string(PlayerLevel);
    own["hp"] = ToText(MaxHp);
    own["mp"] = ToText(MaxMp);
    own["curhp"] = ToText(CurHp);
    own["curmp"] = ToText(CurMp);
    own["master"] = ePartyMaster == E_PARTYMASTER::E_MASTER ? "1" : "0";
    own["place"] = "1";
    EventClient::Game().Emit("ACCEPT_PARTY", own.Text());
    node->SetActive(false);
}

Task PartyInviter::LeaveParty(std::string party) {
    std::string answer;
    co_await OlderRequest::Post("Party/Leave_Party", {{"partyid", party}},
                                [&](const std::string& text) { answer = text; });
    if (answer != "1" && answer != "2") co_return Log("The party was not left: " + answer);
    JsonValue own;
    own["partyid"] = party;
    own["name"] = FinalUsername;
    EventClient::Game().Emit("LEAVE_PARTY", own.Text());
    RoomParty::Leave();
}
