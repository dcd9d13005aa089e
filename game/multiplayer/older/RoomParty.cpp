#include "game/multiplayer/older/RoomParty.h"

#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"

using namespace GameInformation;

// A member as text, with the fields in the order that other games read.
static std::string Written(const Member& who, int place) {
    return Format("{0},{1},{2},{3},{4},{5},{6},{7}", who.name, who.view, who.gender, who.level, who.health, who.mana,
                  who.id, place);
}

std::string RoomParty::Text() {
    int view = myPhotonView ? myPhotonView->id : 0;
    std::string text =
        Written({FinalUsername, UserIDRandNumber, CharacterPlayer, PlayerLevel, false, MaxHp, MaxMp, view}, 0);
    for (int i = 0; i < partyMembers.Count(); i++) text += "@" + Written(partyMembers[i], i + 1);
    return text;
}

void RoomParty::Read(const std::string& data) {
    partyMembers.clear();
    ePartyMaster = E_PARTYMASTER::E_NORMAL;
    partyMasterName = data.substr(0, data.find(','));
    for (auto& record : Split(data, '@')) {
        auto fields = Split(record, ',');
        constexpr int all = 8;
        if (fields.Count() < all) Fail("a party's member lacks something");
        auto number = [&](int field) { return ParseInt(fields[field]); };
        if (fields[0] == FinalUsername)
            MyPartyIndex = number(7);
        else
            partyMembers.Add({fields[0], number(6), number(2), number(3), false, ToDoubleOr0(fields[4]),
                              float(ToDoubleOr0(fields[5])), number(1)});
    }
}

void RoomParty::SendToMembers(const std::string& call, const std::string& text) {
    RoomClient& room = RoomClient::Game();
    for (auto& player : room.Others())
        if (std::ranges::count(partyMembers, player.name, &Member::name)) room.Call(myPhotonView, call, player, {text});
}

void RoomParty::Enter(const std::string& leader, int id, int gender, int level) {
    ePartyMaster = E_PARTYMASTER::E_NORMAL;
    partyMasterName = leader;
    PartyID = leader + "_Party";
    if (!partyMyNumberCheck.Contains(FinalUsername)) partyMyNumberCheck.Add(FinalUsername);
    partyMembers = {{.name = leader, .id = id, .gender = gender, .level = level, .view = id}};
    GameInfoProperties::SetProperties();
}
void RoomParty::Leave() {
    partyMembers.clear();
    partyMyNumberCheck.clear();
    PartyID.clear();
    ePartyMaster = E_PARTYMASTER::E_NONE;
}

void RoomParty::PartyPushMember(const std::string& name, int viewID, int gender, int level, int hp, int mp, int id) {
    partyMasterName = FinalUsername;
    PartyID = FinalUsername + "_Party";
    ePartyMaster = E_PARTYMASTER::E_MASTER;
    GameInfoProperties::SetProperties();
    if (!std::ranges::count(partyMembers, name, &Member::name))
        partyMembers.Add({name, id, gender, level, false, double(hp), float(mp), viewID});
    SendToMembers("PartyData", Text());
}

void RoomParty::ReleaseParty(const std::string& name) {
    auto isHe = [&](const Member& one) { return one.name == name; };
    if (!std::erase_if(partyMembers, isHe) || !partyMembers.empty()) return;
    PartyID.clear();
    ePartyMaster = E_PARTYMASTER::E_NONE;
    GameInfoProperties::SetProperties();
}

void RoomParty::PartyMasterChangeRPC(int, int, const std::string& strMasterName) {
    partyMasterName = strMasterName;
    PartyID = strMasterName + "_Party";
    TopNotificationManager::ShowText(Format(Localization::Localize("{0} became the party leader."), strMasterName));
}

std::string RoomParty::NextLeaderName() {
    return ePartyMaster == E_PARTYMASTER::E_MASTER && !partyMembers.empty() ? partyMembers[0].name : "";
}
void RoomParty::MasterChange() {
    RoomClient& room = RoomClient::Game();
    std::string heir = NextLeaderName();
    for (auto& player : room.Others())
        if (!heir.empty() && player.name == heir)
            return room.Call(myPhotonView, "PartyMasterAssignmentRPC", player, {});
}

void RoomParty::PaytyFired() {
    if (PartyLink::partyState != PartyState::NONE && PartyLink::EmitLeaveParty) PartyLink::EmitLeaveParty();
    DynamicErrorScreen::Say("You was fired from Party");
}
