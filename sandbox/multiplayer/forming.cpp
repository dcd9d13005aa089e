// How parties form and change: founding, invitations, requests to join, expelling and leaving.
#include "engine/data/Digest.h"
#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/multiplayer/Parties.h"

namespace sandbox {

struct PartyRequest {  // the player who has sent an event, and his party
    Parties& parties;
    const std::string& name;
    Party* party;
    bool leads;

    explicit PartyRequest(EventCall& call)
        : parties(Parties::Of(call.server)),
          name(call.from.name),
          party(parties.With(name)),
          leads(party && party->Leader() == name) {}
};

static void Refuse(EventCall& call, std::string_view event, std::string_view why, Json answer = Json::Object()) {
    answer["message"] = why;
    call.from.Emit(event, answer);
}

static bool IsValidName(const std::string& name) {
    constexpr int minLetters = 2, maxLetters = 12;
    auto beginsLetter = [](unsigned char byte) { return (byte & 0xC0) != 0x80; };  // in UTF-8
    const auto letters = std::ranges::count_if(name, beginsLetter);
    return letters >= minLetters && letters <= maxLetters && name.find_first_not_of(' ') != name.npos;
}

static bool IsNameTaken(const Parties& parties, const std::string& name) {
    return std::ranges::any_of(parties.all, [&](auto& party) { return party.name == name; });
}

// Parties are stored on disk, where nobody should be able to read passwords, because people use one password for many
// things.
static std::string PasswordDigest(const Party& party, const std::string& password) {
    return password.empty() ? "" : engine::Sha256(party.name + "/" + password);
}

EVENT("PARTY_GET_LIST") {
    PartyRequest asked(call);
    const bool isInTempleHall = call.data["dungeonType"].AsInt() == Party::cooperative;
    Json answer = asked.parties.JoinRequestsToJson(asked.name);
    answer["partyList"] = Json::Array();
    for (auto& party : asked.parties.all) {
        const bool isForTemple = party.dungeonType == Party::cooperative;
        const bool isReachable =
            isInTempleHall || party.server == call.from.notes["server"];  // all servers share the hall
        if (isForTemple == isInTempleHall && isReachable) answer["partyList"].Add(asked.parties.PartyToJson(party));
    }
    call.from.Emit("PARTY_GET_LIST", answer);
}

EVENT("PARTY_CREATE") {
    PartyRequest asked(call);
    Party made;
    made.name = engine::ToCleanSingleLine(call.data["partyName"].AsText());
    made.password = PasswordDigest(made, call.data["pass"].AsText());
    made.type = call.data["type"].AsInt() == Party::hidden ? Party::hidden : 0;
    made.dungeonType = std::clamp(call.data["dungeonType"].AsInt(), 0, int(Party::cooperative));
    made.size = call.data["maxMember"].AsInt();
    made.server = call.from.notes["server"];
    auto fail = [&](const char* why) { Refuse(call, "PARTY_CREATE_FAIL", why); };
    if (asked.leads && asked.party->name == made.name)  // the player has tapped twice
        return call.from.Emit("PARTY_CREATE", asked.parties.Answer(*asked.party));
    if (asked.name.empty() || asked.party) return fail("You're already in a party.");
    if (made.name.find_first_of("@/\"<") != made.name.npos)
        return fail("Party names can't contain symbols like / or <.");
    if (!IsValidName(made.name)) return fail("Party names are 2 to 12 letters long.");
    if (IsNameTaken(asked.parties, made.name)) return fail("That name is taken. Try another.");
    constexpr int minSize = 2, maxSize = 5;
    if (made.size < minSize || made.size > maxSize) return fail("Parties can have 2 to 5 members.");
    if (made.type == Party::hidden && made.password.empty()) return fail("A private party needs a password.");
    call.from.Emit("PARTY_CREATE", asked.parties.Answer(asked.parties.FoundParty(made, asked.name)));
}

// --- Invitations

EVENT("PARTY_INVITE") {
    PartyRequest asked(call);
    std::string target = call.data["targetName"].AsText();
    auto fail = [&](const char* why) { Refuse(call, "PARTY_INVITE_FAIL", why + ("@" + target)); };
    EventGuest* guest = call.server.FindGuest(target);
    if (!guest || target == asked.name) return fail("{0} isn't online.");
    std::string scene = guest->notes.contains("scene") ? guest->notes["scene"] : "Lobby";
    const bool isInVillage = scene == "Lobby" || scene.empty();
    if (!isInVillage || IsPlayingNewcomerGuide(call.world.store, target)) return fail("{0} isn't in the village.");
    const Party* hisParty = asked.parties.With(target);
    if (hisParty && hisParty->HasOtherMembers()) return fail("{0} is already in a party.");
    const bool mayInvite = !asked.party || (asked.leads && !asked.party->IsFull());
    if (!mayInvite) return fail("You can't invite {0}.");
    constexpr double secondsValid = 60;
    std::erase_if(asked.parties.invitations, [&](auto& one) { return one.from == asked.name && one.to == target; });
    asked.parties.invitations.push_back(
        {asked.name, target, asked.party ? asked.party->number : -1, Parties::Now() + secondsValid});
    Json invitation;
    invitation["user_name"] = asked.name;
    if (asked.party) {
        invitation["partyName"] = asked.party->Name();
        invitation["partyId"] = asked.party->number;
    }
    guest->Emit("PARTY_INVITE", invitation);
}

// Founds the party of a player whose invitation was accepted. He becomes its leader.
static Party& FoundByInvitation(EventCall& call, Parties& parties, const std::string& inviter) {
    Party made;
    made.server = call.from.notes["server"];
    // The inviter's room decides what the party is for: friends can also invite each other from different rooms.
    std::string room = call.world.rooms.core.RoomOf(inviter);
    const bool isForTemple =
        room.empty() ? call.data["dungeonType"].AsInt() == Party::cooperative : room.starts_with("All:Cooperation");
    made.dungeonType = isForTemple ? Party::cooperative : 0;
    return parties.FoundParty(made, inviter);
}

// Whether the inviter's party is still the one to which he has invited.
static bool IsForSameParty(const Parties::Invitation& invitation, const Party* party) {
    const bool hadNoParty = invitation.party < 0;
    if (hadNoParty) return !party || party->Leader() == invitation.from;  // he may have founded one since
    return party && party->number == invitation.party;
}

// The others may have gone to the map while the new member read the invitation: then he follows them.
static void CallToMap(EventCall& call, Parties& parties, Party& party, const std::string& newMember) {
    const std::string leadersRoom = call.world.rooms.core.RoomOf(party.Leader());
    const bool hasLeaderLeftMap = !leadersRoom.empty() && !leadersRoom.starts_with("PartyRoom:");
    if (!party.isOnWorldMap || hasLeaderLeftMap) return;
    constexpr int noStage = -1;
    Json order;
    order["stage"] = noStage;
    parties.Call(party, newMember, "PARTY_GO_WORLDMAP", order);
}

EVENT("PARTY_INVITE_OK") {
    PartyRequest asked(call);
    auto& invitations = asked.parties.invitations;
    std::string inviter = call.data["inviter"].AsText();
    auto invitation =
        std::ranges::find_if(invitations, [&](auto& one) { return one.from == inviter && one.to == asked.name; });
    auto fail = [&](const char* why) { Refuse(call, "PARTY_INVITE_OK_FAIL", why); };
    if (asked.party && asked.party->members.Contains(inviter))  // they had invited each other, and both have accepted
        return call.from.Emit("PARTY_INVITE_OK", asked.parties.Answer(*asked.party));
    if (invitation == invitations.end()) return fail("This invitation has expired.");
    if (asked.party && asked.party->HasOtherMembers()) return fail("You're already in a party.");
    Party* party = asked.parties.With(inviter);
    if (!IsForSameParty(*invitation, party)) {
        const bool stillExists = asked.parties.FindByNumber(invitation->party);
        return fail(stillExists ? "This invitation has expired." : "Party not found.");
    }
    if (party && party->IsFull()) return fail("Party is already full");
    if (!party && !call.server.FindGuest(inviter)) return fail("Party not found.");
    if (asked.party) {  // a party of his own, without others
        asked.parties.Remove(asked.name);
        party = asked.parties.With(inviter);  // it has moved in the list
    }
    if (!party) party = &FoundByInvitation(call, asked.parties, inviter);
    asked.parties.Enter(*party, asked.name);
    asked.parties.SendToMembers(*party, "PARTY_INVITE_OK", asked.parties.Answer(*party));
    CallToMap(call, asked.parties, *party, asked.name);
}

// --- Requests to join

EVENT("PARTY_JOIN") {
    PartyRequest asked(call);
    Party* party = asked.parties.FindByNumber(call.data["partyId"].AsInt());
    enum ListOfParties { IsValid, IsOutdated };  // the game loads an outdated one again
    auto fail = [&](const char* why, ListOfParties list) {
        Json answer;
        answer["reset"] = list == IsOutdated;
        Refuse(call, "PARTY_JOIN_FAIL", why, answer);
    };
    if (asked.party || asked.name.empty()) return fail("You're already in a party.", IsValid);
    if (!party) return fail("Party not found.", IsOutdated);
    if (party->IsFull()) return fail("Party is already full", IsOutdated);
    if (party->type == Party::hidden && party->password != PasswordDigest(*party, call.data["pass"].AsText()))
        return fail("Wrong password.", IsValid);
    if (!party->asking.Contains(asked.name)) party->asking.Add(asked.name);
    call.from.Emit("PARTY_JOIN", asked.parties.JoinRequestsToJson(asked.name));
    asked.parties.SendJoinRequestNotice(*party);
}

EVENT("PARTY_JOIN_CANCEL") {
    PartyRequest asked(call);
    Party* party = asked.parties.FindByNumber(call.data["partyId"].AsInt());
    if (party) asked.parties.RemoveJoinRequest(*party, asked.name);
    call.from.Emit("PARTY_JOIN_CANCEL", asked.parties.JoinRequestsToJson(asked.name));
}

static void SendWaitingList(EventCall& call, const char* event) {
    PartyRequest asked(call);
    if (!asked.leads) return;
    Json answer = Json::Object();
    asked.parties.AnswerWithWaitingList(*asked.party, answer);
    call.from.Emit(event, answer);
}
EVENT("PARTY_GET_JOIN_WAITING_LIST") { SendWaitingList(call, "PARTY_GET_JOIN_WAITING_LIST"); }

EVENT("PARTY_JOIN_REJECT") {
    PartyRequest asked(call);
    if (!asked.leads) return;
    std::string rejected = call.data["userName"].AsText();
    if (!std::erase(asked.party->asking, rejected)) return;
    Json answer = asked.parties.JoinRequestsToJson(rejected);
    answer["rejectedBy"] = asked.name;
    asked.parties.SendToPlayer(rejected, "PARTY_JOIN_CANCEL", answer);
    SendWaitingList(call, "PARTY_JOIN_REJECT");
}

EVENT("PARTY_JOIN_OK") {
    PartyRequest asked(call);
    if (!asked.leads) return;
    std::string newMember = call.data["userName"].AsText();
    if (asked.party->members.Contains(newMember)) return;  // the player has tapped twice
    auto& asking = asked.party->asking;
    auto person = asked.parties.FindPerson(newMember);
    const bool isInVillage =
        person && (person->character.location.empty() || person->character.location.starts_with("Lobby"));
    const bool stillWaits =
        asking.Contains(newMember) && !asked.parties.With(newMember) && call.server.FindGuest(newMember) && isInVillage;
    if (!stillWaits) std::erase(asking, newMember);
    if (!stillWaits || asked.party->IsFull()) {
        Json lists = Json::Object();
        asked.parties.AnswerWithWaitingList(*asked.party, lists);
        lists["watingList"] = true;
        return Refuse(call, "PARTY_JOIN_OK_FAIL",
                      stillWaits ? "Party is already full" : "This request no longer exists.", lists);
    }
    asked.parties.Enter(*asked.party, newMember);
    Json answer = asked.parties.Answer(*asked.party);
    asked.parties.AnswerWithWaitingList(*asked.party, answer);
    asked.parties.SendToMembers(*asked.party, "PARTY_JOIN_OK", answer);
}

// --- Members

EVENT("PARTY_KICK_MEMBER") {
    PartyRequest asked(call);
    std::string target = call.data["target"].AsText();
    if (!asked.leads || target == asked.name || !asked.party->members.Contains(target)) return;
    // Whoever fights along has paid for it, and gets his part: the party stays as it is.
    const bool fightsAlong = !asked.party->room.empty() && call.world.rooms.core.RoomOf(target) == asked.party->room;
    if (fightsAlong) return asked.parties.SendPartyState(asked.name);
    asked.parties.RefundEntryFee(target);
    std::erase(asked.party->members, target);
    Json noticeForHim, noticeForOthers = asked.parties.Answer(*asked.party);
    noticeForHim["target"] = true;
    noticeForOthers["target"] = false;
    asked.parties.SendToPlayer(target, "PARTY_KICK_MEMBER", noticeForHim);
    asked.parties.SendToMembers(*asked.party, "PARTY_KICK_MEMBER", noticeForOthers);
    asked.parties.SendMaxStage(*asked.party);
}

EVENT("PARTY_MANDATE") {
    PartyRequest asked(call);
    std::string target = call.data["target"].AsText();
    if (!asked.leads || !asked.party->members.Contains(target)) return;
    auto& members = asked.party->members;
    std::erase(members, target);
    members.insert(members.begin(), target);  // the first member is the leader
    Json answer = asked.parties.Answer(*asked.party);
    answer["newMaster"] = target;
    asked.parties.SendToMembers(*asked.party, "PARTY_MANDATE", answer);
    asked.parties.SendJoinRequestNotice(*asked.party);
}

EVENT("PARTY_LEAVE") {  // always answered, as the game waits for it before it goes on
    Json left;
    left["isMine"] = true;
    Parties::Of(call.server).Remove(call.from.name);
    call.from.Emit("PARTY_LEAVE", left);
}

EVENT("PARTY_DATA") { Parties::Of(call.server).SendPartyState(call.from.name); }

EVENT("PARTY_ALL_MEMBERS") {
    Json answer;
    answer["allUsers"] = Json::Array();
    for (auto& party : Parties::Of(call.server).all) {
        if (!party.HasOtherMembers()) continue;  // who is alone in his party can still be invited
        for (auto& name : party.members) answer["allUsers"].Add(name);
    }
    call.from.Emit("PARTY_ALL_MEMBERS", answer);
}

EVENT("PARTY_CHAT") {
    PartyRequest asked(call);
    std::string words = engine::ToCleanSingleLine(call.data["msg"].AsText());
    if (!asked.party || words.empty()) return;
    std::string now = engine::DateTime::Now().ToString();
    if (!EventServer::TryUseChatAllowance(call.from)) {  // too many lines: the player is told so, in the chat's format
        call.acknowledgement = "System-Please wait a moment before your next message.-" + now;
        return;
    }
    Json line;
    line["timest"] = now;
    line["sender"] = asked.name;
    line["chat"] = words;
    line["reciever"] = "1@";  // as games expect it in a party's chat
    asked.parties.SendToMembers(*asked.party, "PARTY_CHAT", line);
}

}  // namespace sandbox
