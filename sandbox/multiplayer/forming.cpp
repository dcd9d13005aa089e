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
    auto letters = std::count_if(name.begin(), name.end(), [](unsigned char byte) { return (byte & 0xC0) != 0x80; });
    return letters >= minLetters && letters <= maxLetters && name.find_first_not_of(' ') != name.npos;
}

static bool IsNameTaken(const Parties& parties, const std::string& name) {
    return std::ranges::any_of(parties.all, [&](auto& party) { return party.name == name; });
}

// Returns a digest of the password. Parties are stored on disk, where nobody should be able to read passwords, because
// people use one password for many things.
static std::string Locked(const Party& party, const std::string& password) {
    return password.empty() ? "" : engine::Sha256(party.name + "/" + password);
}

EVENT("PARTY_GET_LIST") {
    PartyRequest asked(call);
    bool cooperative = call.data["dungeonType"].AsInt() == Party::cooperative;
    Json answer = asked.parties.JoinRequestsToJson(asked.name);
    answer["partyList"] = Json::Array();
    for (auto& party : asked.parties.all)
        if ((party.dungeonType == Party::cooperative) == cooperative &&
            (cooperative || party.server == call.from.notes["server"]))  // all game servers share the temple's hall
            answer["partyList"].Add(asked.parties.PartyToJson(party));
    call.from.Emit("PARTY_GET_LIST", answer);
}

EVENT("PARTY_CREATE") {
    PartyRequest asked(call);
    Party made;
    made.name = engine::ToCleanSingleLine(call.data["partyName"].AsText());
    made.password = Locked(made, call.data["pass"].AsText());
    made.type = call.data["type"].AsInt() == Party::hidden ? Party::hidden : 0;
    made.dungeonType = std::clamp(call.data["dungeonType"].AsInt(), 0, int(Party::cooperative));
    made.size = call.data["maxMember"].AsInt();
    made.server = call.from.notes["server"];
    auto fail = [&](const char* why) { Refuse(call, "PARTY_CREATE_FAIL", why); };
    if (asked.leads && asked.party->name == made.name)  // the player has tapped twice
        return call.from.Emit("PARTY_CREATE", asked.parties.With(*asked.party));
    if (asked.name.empty() || asked.party) return fail("You're already in a party.");
    if (made.name.find_first_of("@/\"<") != made.name.npos)
        return fail("Party names can't contain symbols like / or <.");
    if (!IsValidName(made.name)) return fail("Party names are 2 to 12 letters long.");
    if (IsNameTaken(asked.parties, made.name)) return fail("That name is taken. Try another.");
    if (made.size < 2 || made.size > 5) return fail("Parties can have 2 to 5 members.");
    if (made.type == Party::hidden && made.password.empty()) return fail("A private party needs a password.");
    call.from.Emit("PARTY_CREATE", asked.parties.With(asked.parties.Found(made, asked.name)));
}

// --- Invitations

EVENT("PARTY_INVITE") {
    PartyRequest asked(call);
    std::string target = call.data["targetName"].AsText();
    auto fail = [&](const char* why) { Refuse(call, "PARTY_INVITE_FAIL", why + ("@" + target)); };
    EventGuest* guest = call.server.FindGuest(target);
    if (!guest || target == asked.name) return fail("{0} isn't online.");
    std::string scene = guest->notes.contains("scene") ? guest->notes["scene"] : "Lobby";
    if ((scene != "Lobby" && !scene.empty()) || IsPlayingNewcomerGuide(call.world.store, target))
        return fail("{0} isn't in the village.");
    if (Party* his = asked.parties.With(target); his && his->HasOtherMembers())
        return fail("{0} is already in a party.");
    if (asked.party && (!asked.leads || asked.party->IsFull())) return fail("You can't invite {0}.");
    constexpr double lasts = 60;
    std::erase_if(asked.parties.invitations, [&](auto& one) { return one.from == asked.name && one.to == target; });
    asked.parties.invitations.push_back(
        {asked.name, target, asked.party ? asked.party->number : -1, Parties::Now() + lasts});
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
    bool isForTemple = room.starts_with("All:Cooperation");
    if (room.empty()) isForTemple = call.data["dungeonType"].AsInt() == Party::cooperative;
    made.dungeonType = isForTemple ? Party::cooperative : 0;
    return parties.Found(made, inviter);
}

EVENT("PARTY_INVITE_OK") {
    PartyRequest asked(call);
    auto& invitations = asked.parties.invitations;
    std::string inviter = call.data["inviter"].AsText();
    auto invited = std::find_if(invitations.begin(), invitations.end(),
                                [&](auto& one) { return one.from == inviter && one.to == asked.name; });
    auto fail = [&](const char* why) { Refuse(call, "PARTY_INVITE_OK_FAIL", why); };
    if (asked.party && asked.party->members.Contains(inviter))  // they had invited each other, and both have accepted
        return call.from.Emit("PARTY_INVITE_OK", asked.parties.With(*asked.party));
    if (invited == invitations.end()) return fail("This invitation has expired.");
    if (asked.party && asked.party->HasOtherMembers()) return fail("You're already in a party.");
    Party* party = asked.parties.With(inviter);
    bool isSameParty = party && party->number == invited->party;
    if (invited->party < 0) isSameParty = !party || party->Leader() == inviter;
    if (!isSameParty)
        return fail(asked.parties.FindByNumber(invited->party) ? "This invitation has expired." : "Party not found.");
    if (party && party->IsFull()) return fail("Party is already full");
    if (!party && !call.server.FindGuest(inviter)) return fail("Party not found.");
    if (asked.party) {
        asked.parties.Remove(asked.name);
        party = asked.parties.With(inviter);
    }
    if (!party) party = &FoundByInvitation(call, asked.parties, inviter);
    asked.parties.Enter(*party, asked.name);
    asked.parties.SendToMembers(*party, "PARTY_INVITE_OK", asked.parties.With(*party));
    std::string room = call.world.rooms.core.RoomOf(party->Leader());
    bool isBack = !room.empty() && !room.starts_with("PartyRoom:");  // the leader has left the map without the party
    if (!party->isOnWorldMap || isBack) return;
    Json follows;  // The others have gone to the map while he read the invitation.
    follows["stage"] = -1;
    asked.parties.Call(*party, asked.name, "PARTY_GO_WORLDMAP", follows);
}

// --- Requests to join

EVENT("PARTY_JOIN") {
    PartyRequest asked(call);
    Party* party = asked.parties.FindByNumber(call.data["partyId"].AsInt());
    auto fail = [&](const char* why, bool anew) {
        Json answer;
        answer["reset"] = anew;
        Refuse(call, "PARTY_JOIN_FAIL", why, answer);
    };
    if (asked.party || asked.name.empty()) return fail("You're already in a party.", false);
    if (!party) return fail("Party not found.", true);
    if (party->IsFull()) return fail("Party is already full", true);
    if (party->type == Party::hidden && party->password != Locked(*party, call.data["pass"].AsText()))
        return fail("Wrong password.", false);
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
    std::string joins = call.data["userName"].AsText();
    if (asked.party->members.Contains(joins)) return;  // the player has tapped twice
    auto& asking = asked.party->asking;
    auto who = asked.parties.Who(joins);
    bool inVillage = who && (who->character.location.empty() || who->character.location.starts_with("Lobby"));
    bool waits = asking.Contains(joins) && !asked.parties.With(joins) && call.server.FindGuest(joins) && inVillage;
    if (!waits || asked.party->IsFull()) {
        if (!waits) std::erase(asking, joins);
        Json lists = Json::Object();
        asked.parties.AnswerWithWaitingList(*asked.party, lists);
        lists["watingList"] = true;
        return Refuse(call, "PARTY_JOIN_OK_FAIL", waits ? "Party is already full" : "This request no longer exists.",
                      lists);
    }
    asked.parties.Enter(*asked.party, joins);
    Json answer = asked.parties.With(*asked.party);
    asked.parties.AnswerWithWaitingList(*asked.party, answer);
    asked.parties.SendToMembers(*asked.party, "PARTY_JOIN_OK", answer);
}

// --- Members

EVENT("PARTY_KICK_MEMBER") {
    PartyRequest asked(call);
    std::string target = call.data["target"].AsText();
    if (!asked.leads || target == asked.name || !asked.party->members.Contains(target)) return;
    // Whoever fights along has paid for it, and gets his part: the party stays as it is.
    if (!asked.party->room.empty() && call.world.rooms.core.RoomOf(target) == asked.party->room)
        return asked.parties.SendPartyState(asked.name);
    asked.parties.RefundEntryFee(target);
    std::erase(asked.party->members, target);
    Json expelled, rest = asked.parties.With(*asked.party);
    expelled["target"] = true;
    rest["target"] = false;
    asked.parties.SendToPlayer(target, "PARTY_KICK_MEMBER", expelled);
    asked.parties.SendToMembers(*asked.party, "PARTY_KICK_MEMBER", rest);
    asked.parties.SendMaxStage(*asked.party);
}

EVENT("PARTY_MANDATE") {
    PartyRequest asked(call);
    std::string target = call.data["target"].AsText();
    if (!asked.leads || !asked.party->members.Contains(target)) return;
    auto& members = asked.party->members;
    std::erase(members, target);
    members.insert(members.begin(), target);
    Json answer = asked.parties.With(*asked.party);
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
    for (auto& party : Parties::Of(call.server).all)
        for (auto& name : party.members)
            // players who are alone in their party are left out, because they can still be invited
            if (party.HasOtherMembers()) answer["allUsers"].Add(name);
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
    line["reciever"] = "1@";
    asked.parties.SendToMembers(*asked.party, "PARTY_CHAT", line);
}

}  // namespace sandbox
