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

// In the order in which they stand in a member's record.
static List<std::string>* const texts[] = {&partyMembersName, &partyMembersGender, &partyMembersLevel, &partyMembersHP,
                                           &partyMembersMP};
static List<int>* const numbers[] = {&partyViewID, &partyMembersID};

static void ClearLists() {
    for (auto* list : texts) list->clear();
    for (auto* list : numbers) list->clear();
}
static void Add(const List<std::string>& fields) {  // name, view, gender, level, health, mana, id
    int view = ParseInt(fields[1]), id = ParseInt(fields[6]);
    partyMembersName.Add(fields[0]), partyViewID.Add(view), partyMembersGender.Add(fields[2]);
    partyMembersLevel.Add(fields[3]), partyMembersHP.Add(fields[4]), partyMembersMP.Add(fields[5]);
    partyMembersID.Add(id);
}

std::string RoomParty::Text() {
    std::string text = Format("{0},{1},{2},{3},{4},{5},{6},{7}", FinalUsername, myPhotonView ? myPhotonView->id : 0,
                              CharacterPlayer, PlayerLevel, MaxHp, MaxMp, UserIDRandNumber, 0);
    for (int i = 0; i < partyMembersName.Count(); i++)
        text += Format("@{0},{1},{2},{3},{4},{5},{6},{7}", partyMembersName[i], partyViewID[i], partyMembersGender[i],
                       partyMembersLevel[i], partyMembersHP[i], partyMembersMP[i], partyMembersID[i], i + 1);
    return text;
}

void RoomParty::Read(const std::string& data) {
    ClearLists();
    partyStageAvail = List<int>(std::size_t(PARTY_MEMBER_MAX), 0);
    ePartyMaster = E_PARTYMASTER::E_NORMAL;
    partyMasterName = data.substr(0, data.find(','));
    for (auto& record : Split(data, '@')) {
        auto fields = Split(record, ',');
        constexpr int all = 8;
        if (fields.Count() < all) Fail("a party's member lacks something");
        fields[0] == FinalUsername ? void(MyPartyIndex = ParseInt(fields[7])) : Add(fields);
    }
}

void RoomParty::Tell(const std::string& call, const std::string& text) {
    RoomClient& room = RoomClient::Game();
    for (auto& player : room.Others())
        if (partyMembersName.Contains(player.name)) room.Call(myPhotonView, call, player, {text});
}

void RoomParty::Enter(const std::string& leader, int id, int gender, int level) {
    ClearLists();
    ePartyMaster = E_PARTYMASTER::E_NORMAL;
    partyMasterName = leader, PartyID = leader + "_Party";
    if (!partyMyNumberCheck.Contains(FinalUsername)) partyMyNumberCheck.Add(FinalUsername);
    std::string number = std::to_string(id);
    Add({leader, number, std::to_string(gender), std::to_string(level), "0", "0", number});
    GameInfoProperties::SetProperties();
}
void RoomParty::Leave() {
    ClearPartyMembers();
    PartyID.clear(), ePartyMaster = E_PARTYMASTER::E_NONE;
}

void RoomParty::PartyPushMember(const std::string& name, int viewID, int gender, int level, int hp, int mp, int id) {
    partyMasterName = FinalUsername, PartyID = FinalUsername + "_Party";
    ePartyMaster = E_PARTYMASTER::E_MASTER;
    GameInfoProperties::SetProperties();
    auto text = [](int number) { return std::to_string(number); };
    if (!partyMembersName.Contains(name))
        Add({name, text(viewID), text(gender), text(level), text(hp), text(mp), text(id)});
    Tell("PartyData", Text());
}

void RoomParty::ReleaseParty(const std::string& name) {
    int member = partyMembersName.IndexOf(name);
    if (member < 0) return;
    for (auto* list : texts) list->RemoveAt(member);
    for (auto* list : numbers) list->RemoveAt(member);
    if (member < partyStageAvail.Count()) partyStageAvail[member] = 0;
    if (!partyMembersName.empty()) return;
    PartyID.clear(), ePartyMaster = E_PARTYMASTER::E_NONE;
    GameInfoProperties::SetProperties();
}

void RoomParty::PartyMasterChangeRPC(int, int, const std::string& strMasterName) {
    partyMasterName = strMasterName, PartyID = strMasterName + "_Party";
    TopNotificationManager::Tell(Format(Localization::Localize("{0} became the party leader."), strMasterName));
}

std::string RoomParty::Heir() {
    if (ePartyMaster != E_PARTYMASTER::E_MASTER) return "";
    for (auto& name : partyMembersName)
        if (name != FinalUsername) return name;
    return "";
}
void RoomParty::MasterChange() {
    RoomClient& room = RoomClient::Game();
    std::string heir = Heir();
    for (auto& player : room.Others())
        if (!heir.empty() && player.name == heir)
            return room.Call(myPhotonView, "PartyMasterAssignmentRPC", player, {});
}

void RoomParty::PaytyFired() {
    if (PartyLink::partyState != PartyState::NONE && PartyLink::EmitLeaveParty) PartyLink::EmitLeaveParty();
    DynamicErrorScreen::Say("You was fired from Party");
}
