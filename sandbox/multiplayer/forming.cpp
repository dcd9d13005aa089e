// How parties form and change: founding, invitations, requests to join, expelling and leaving.
#include "engine/data/Digest.h"
#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/multiplayer/Parties.h"

namespace sandbox {

struct PartySender {  // the player who has sent an event, and his party
    Parties& parties;
    const std::string& name;
    Party* party;
    bool leads;

    explicit PartySender(EventCall& call)
        : parties(Parties::Of(call.server)),
          name(call.from.name),
          party(parties.PartyOf(name)),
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
    PartySender sender(call);
    const bool isInTempleHall = call.data["dungeonType"].AsInt() == Party::cooperative;
    Json answer = sender.parties.JoinRequestsToJson(sender.name);
    answer["partyList"] = Json::Array();
    for (auto& party : sender.parties.all) {
        const bool isForTemple = party.dungeonType == Party::cooperative;
        const bool isReachable =
            isInTempleHall || party.server == call.from.notes["server"];  // all servers share the hall
        if (isForTemple == isInTempleHall && isReachable) answer["partyList"].Add(sender.parties.PartyToJson(party));
    }
    call.from.Emit("PARTY_GET_LIST", answer);
}

static Party RequestedParty(EventCall& call) {
    Party party;
    party.name = engine::ToCleanSingleLine(call.data["partyName"].AsText());
    party.password = PasswordDigest(party, call.data["pass"].AsText());
    party.type = call.data["type"].AsInt() == Party::hidden ? Party::hidden : 0;
    party.dungeonType = std::clamp(call.data["dungeonType"].AsInt(), 0, int(Party::cooperative));
    party.size = call.data["maxMember"].AsInt();
    party.server = call.from.notes["server"];
    return party;
}

// Returns why the player can't found this party; null: he can.
static const char* ReasonNotToFound(const PartySender& sender, const Party& party) {
    constexpr int minSize = 2, maxSize = 5;
    if (sender.name.empty() || sender.party) return "You're already in a party.";
    const bool hasForbiddenSign = party.name.find_first_of("@/\"<") != party.name.npos;
    if (hasForbiddenSign) return "Party names can't contain symbols like / or <.";
    if (!IsValidName(party.name)) return "Party names are 2 to 12 letters long.";
    if (IsNameTaken(sender.parties, party.name)) return "That name is taken. Try another.";
    if (party.size < minSize || party.size > maxSize) return "Parties can have 2 to 5 members.";
    if (party.type == Party::hidden && party.password.empty()) return "A private party needs a password.";
    return nullptr;
}

EVENT("PARTY_CREATE") {
    PartySender sender(call);
    const Party party = RequestedParty(call);
    const bool hasTappedTwice = sender.leads && sender.party->name == party.name;
    if (hasTappedTwice) return call.from.Emit("PARTY_CREATE", sender.parties.Answer(*sender.party));
    if (const char* reason = ReasonNotToFound(sender, party)) return Refuse(call, "PARTY_CREATE_FAIL", reason);
    call.from.Emit("PARTY_CREATE", sender.parties.Answer(sender.parties.FoundParty(party, sender.name)));
}

// --- Invitations

static bool IsInVillage(const EventGuest& guest) {
    auto scene = guest.notes.find("scene");  // unknown until his game tells it
    return scene == guest.notes.end() || scene->second.empty() || scene->second == "Lobby";
}

// Returns why the player can't invite this one, with {0} for his name; null: he can.
static const char* ReasonNotToInvite(EventCall& call, const PartySender& sender, const std::string& target) {
    const EventGuest* guest = call.server.FindGuest(target);
    if (!guest || target == sender.name) return "{0} isn't online.";
    const bool mustNotBeInterrupted = IsPlayingNewcomerGuide(call.world.store, target);
    if (!IsInVillage(*guest) || mustNotBeInterrupted) return "{0} isn't in the village.";
    const Party* targetsParty = sender.parties.PartyOf(target);
    if (targetsParty && targetsParty->HasOtherMembers()) return "{0} is already in a party.";
    const bool mayInvite = !sender.party || (sender.leads && !sender.party->IsFull());
    return mayInvite ? nullptr : "You can't invite {0}.";
}

EVENT("PARTY_INVITE") {
    constexpr double secondsValid = 60;
    constexpr int noParty = -1;
    PartySender sender(call);
    const std::string target = call.data["targetName"].AsText();
    const char* reason = ReasonNotToInvite(call, sender, target);
    if (reason) return Refuse(call, "PARTY_INVITE_FAIL", reason + ("@" + target));  // the game puts the name into it
    auto& invitations = sender.parties.invitations;
    std::erase_if(invitations, [&sender, &target](auto& one) { return one.from == sender.name && one.to == target; });
    invitations.push_back({.from = sender.name,
                           .to = target,
                           .party = sender.party ? sender.party->number : noParty,
                           .until = Parties::Now() + secondsValid});
    Json invitation;
    invitation["user_name"] = sender.name;
    if (sender.party) {
        invitation["partyName"] = sender.party->Name();
        invitation["partyId"] = sender.party->number;
    }
    sender.parties.SendToPlayer(target, "PARTY_INVITE", invitation);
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

// Returns why the player can't accept this inviter's invitation; null: he can.
static const char* ReasonNotToAccept(EventCall& call, const PartySender& sender, const std::string& inviter) {
    constexpr const char *expired = "This invitation has expired.", *partyNotFound = "Party not found.";
    const auto& invitations = sender.parties.invitations;
    auto invitation = std::ranges::find_if(
        invitations, [&sender, &inviter](auto& one) { return one.from == inviter && one.to == sender.name; });
    if (invitation == invitations.end()) return expired;
    if (sender.party && sender.party->HasOtherMembers()) return "You're already in a party.";
    const Party* invitersParty = sender.parties.PartyOf(inviter);
    if (!IsForSameParty(*invitation, invitersParty))
        return sender.parties.FindByNumber(invitation->party) ? expired : partyNotFound;
    if (invitersParty && invitersParty->IsFull()) return "Party is already full";
    const bool isInviterOnline = call.server.FindGuest(inviter);
    return invitersParty || isInviterOnline ? nullptr : partyNotFound;
}

EVENT("PARTY_INVITE_OK") {
    PartySender sender(call);
    const std::string inviter = call.data["inviter"].AsText();
    const bool areTogether = sender.party && sender.party->members.Contains(inviter);
    if (areTogether)  // they had invited each other, and both have accepted
        return call.from.Emit("PARTY_INVITE_OK", sender.parties.Answer(*sender.party));
    const char* reason = ReasonNotToAccept(call, sender, inviter);
    if (reason) return Refuse(call, "PARTY_INVITE_OK_FAIL", reason);
    if (sender.party) sender.parties.Remove(sender.name);  // from a party of his own, without others
    Party* party = sender.parties.PartyOf(inviter);
    if (!party) party = &FoundByInvitation(call, sender.parties, inviter);
    sender.parties.Enter(*party, sender.name);
    sender.parties.SendToMembers(*party, "PARTY_INVITE_OK", sender.parties.Answer(*party));
    CallToMap(call, sender.parties, *party, sender.name);
}

// --- Requests to join

EVENT("PARTY_JOIN") {
    PartySender sender(call);
    Party* party = sender.parties.FindByNumber(call.data["partyId"].AsInt());
    enum ListOfParties { IsValid, IsOutdated };  // the game loads an outdated one again
    auto fail = [&](const char* why, ListOfParties list) {
        Json answer;
        answer["reset"] = list == IsOutdated;
        Refuse(call, "PARTY_JOIN_FAIL", why, answer);
    };
    if (sender.party || sender.name.empty()) return fail("You're already in a party.", IsValid);
    if (!party) return fail("Party not found.", IsOutdated);
    if (party->IsFull()) return fail("Party is already full", IsOutdated);
    if (party->type == Party::hidden && party->password != PasswordDigest(*party, call.data["pass"].AsText()))
        return fail("Wrong password.", IsValid);
    if (!party->asking.Contains(sender.name)) party->asking.Add(sender.name);
    call.from.Emit("PARTY_JOIN", sender.parties.JoinRequestsToJson(sender.name));
    sender.parties.SendJoinRequestNotice(*party);
}

EVENT("PARTY_JOIN_CANCEL") {
    PartySender sender(call);
    Party* party = sender.parties.FindByNumber(call.data["partyId"].AsInt());
    if (party) sender.parties.RemoveJoinRequest(*party, sender.name);
    call.from.Emit("PARTY_JOIN_CANCEL", sender.parties.JoinRequestsToJson(sender.name));
}

static void SendWaitingList(EventCall& call, const char* event) {
    PartySender sender(call);
    if (!sender.leads) return;
    Json answer = Json::Object();
    sender.parties.AnswerWithWaitingList(*sender.party, answer);
    call.from.Emit(event, answer);
}
EVENT("PARTY_GET_JOIN_WAITING_LIST") { SendWaitingList(call, "PARTY_GET_JOIN_WAITING_LIST"); }

EVENT("PARTY_JOIN_REJECT") {
    PartySender sender(call);
    if (!sender.leads) return;
    std::string rejected = call.data["userName"].AsText();
    if (!std::erase(sender.party->asking, rejected)) return;
    Json answer = sender.parties.JoinRequestsToJson(rejected);
    answer["rejectedBy"] = sender.name;
    sender.parties.SendToPlayer(rejected, "PARTY_JOIN_CANCEL", answer);
    SendWaitingList(call, "PARTY_JOIN_REJECT");
}

// Whether this player still wants to join the sender's party, and can come.
static bool IsWaitingToJoin(EventCall& call, const PartySender& sender, const std::string& player) {
    const auto person = sender.parties.FindPerson(player);
    if (!person || !call.server.FindGuest(player)) return false;
    const std::string& location = person->character.location;
    const bool isInVillage = location.empty() || location.starts_with("Lobby");
    return isInVillage && sender.party->asking.Contains(player) && !sender.parties.PartyOf(player);
}

static void RefuseNewMember(EventCall& call, const PartySender& sender, const char* reason) {
    Json lists = Json::Object();
    sender.parties.AnswerWithWaitingList(*sender.party, lists);
    lists["watingList"] = true;
    Refuse(call, "PARTY_JOIN_OK_FAIL", reason, lists);
}

EVENT("PARTY_JOIN_OK") {
    PartySender sender(call);
    if (!sender.leads) return;
    const std::string newMember = call.data["userName"].AsText();
    const bool hasTappedTwice = sender.party->members.Contains(newMember);
    if (hasTappedTwice) return;
    if (!IsWaitingToJoin(call, sender, newMember)) {
        std::erase(sender.party->asking, newMember);
        return RefuseNewMember(call, sender, "This request no longer exists.");
    }
    if (sender.party->IsFull()) return RefuseNewMember(call, sender, "Party is already full");
    sender.parties.Enter(*sender.party, newMember);
    Json answer = sender.parties.Answer(*sender.party);
    sender.parties.AnswerWithWaitingList(*sender.party, answer);
    sender.parties.SendToMembers(*sender.party, "PARTY_JOIN_OK", answer);
}

// --- Members

EVENT("PARTY_KICK_MEMBER") {
    PartySender sender(call);
    std::string target = call.data["target"].AsText();
    if (!sender.leads || target == sender.name || !sender.party->members.Contains(target)) return;
    // Whoever fights along has paid for it, and gets his part: the party stays as it is.
    const bool fightsAlong = !sender.party->room.empty() && call.world.rooms.core.RoomOf(target) == sender.party->room;
    if (fightsAlong) return sender.parties.SendPartyState(sender.name);
    sender.parties.RefundEntryFee(target);
    std::erase(sender.party->members, target);
    Json noticeForHim, noticeForOthers = sender.parties.Answer(*sender.party);
    noticeForHim["target"] = true;
    noticeForOthers["target"] = false;
    sender.parties.SendToPlayer(target, "PARTY_KICK_MEMBER", noticeForHim);
    sender.parties.SendToMembers(*sender.party, "PARTY_KICK_MEMBER", noticeForOthers);
    sender.parties.SendMaxStage(*sender.party);
}

EVENT("PARTY_MANDATE") {
    PartySender sender(call);
    std::string target = call.data["target"].AsText();
    if (!sender.leads || !sender.party->members.Contains(target)) return;
    auto& members = sender.party->members;
    std::erase(members, target);
    members.insert(members.begin(), target);  // the first member is the leader
    Json answer = sender.parties.Answer(*sender.party);
    answer["newMaster"] = target;
    sender.parties.SendToMembers(*sender.party, "PARTY_MANDATE", answer);
    sender.parties.SendJoinRequestNotice(*sender.party);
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
    PartySender sender(call);
    std::string words = engine::ToCleanSingleLine(call.data["msg"].AsText());
    if (!sender.party || words.empty()) return;
    if (!EventServer::TryUseChatAllowance(call.from)) {
        call.acknowledgement = "Please wait a moment before your next message.";
        return;
    }
    Json line;
    line["timest"] = engine::DateTime::Now().ToString();
    line["sender"] = sender.name;
    line["chat"] = words;
    line["reciever"] = "1@";  // as games expect it in a party's chat
    sender.parties.SendToMembers(*sender.party, "PARTY_CHAT", line);
}

}  // namespace sandbox
