#include "sandbox/multiplayer/Parties.h"

#include <array>
#include <chrono>

#include "engine/data/Digest.h"
#include "engine/data/Format.h"
#include "sandbox/battle/stage/PaidStage.h"
#include "sandbox/battle/stage/PartyStart.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Belongings.h"

namespace sandbox {

struct KeptParties {
    std::vector<Party> all;
};
RECORD(Party::Card, kind, count, bag, name, owner)
PART_RECORD(Party, number, type, dungeonType, size, name, password, server, members, asking, room, stage, day, mission,
            maxStage, cards)
RECORD(KeptParties, all)

double Parties::Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

static bool IsFight(const std::string& room) {
    return std::ranges::any_of(std::array{"_stage_", "_DailyDungeon_", "_Temple_"},
                               [&](auto* kind) { return room.find(kind) != room.npos; });
}

static std::string MapRoomOf(const Party& party) { return "PartyRoom:" + std::to_string(party.number); }

Parties::Parties(EventServer& server) : server(server) {
    auto& rooms = server.world.rooms.core;
    rooms.leadsParty = [this](auto& room, auto& player) { return MayChooseMaster(room, player); };
    rooms.mayEnter = [this](auto& room, auto& player) { return MayEnter(room, player); };
    RestoreAfterCrash();
}

// A party's leader may choose the master of the room where the party plays.
bool Parties::MayChooseMaster(const std::string& room, const std::string& player) {
    Party* party = PartyOf(player);
    if (!party || party->Leader() != player) return false;
    // The leader's game tells the fight's room. It could also name the village, and remove everybody there.
    const bool isOwnFight = party->room == room && IsFight(room);
    return isOwnFight || room == MapRoomOf(*party);
}

// Otherwise a stranger could kill everybody in a party's fight, or end it. Whose fight it is can't be told from the
// room's name, as games translate the name of a party that began with an invitation. It belongs to those who are there.
bool Parties::MayEnter(const std::string& room, const std::string& player) {
    Party* own = PartyOf(player);
    if (room.starts_with("PartyRoom:")) return own && room == MapRoomOf(*own);
    if (!IsFight(room)) {
        const bool isRaidTeam = room.find('+') != room.npos;  // at Spirit Reaver: its room lists the players' names
        return !isRaidTeam || engine::Split(room, '+').Contains(player);
    }
    const auto playersThere = server.world.rooms.core.PlayersIn(room);
    const bool isOwnPartyThere =
        std::ranges::any_of(playersThere, [&](auto& name) { return own && PartyOf(name) == own; });
    const bool isAnyPartyThere = std::ranges::any_of(playersThere, [&](auto& name) { return PartyOf(name); });
    return isOwnPartyThere || !isAnyPartyThere;
}

void Parties::RestoreAfterCrash() {
    all = server.world.store.Get<KeptParties>("").value_or(KeptParties()).all;
    for (auto& party : all) {
        lastNumber = std::max(lastNumber, party.number);
        if (!party.cards.empty()) party.cardChoiceEndTime = Now() + cardChoiceSeconds;
        // A time in the future, so that members have twice as long as usual to reconnect.
        for (auto& member : party.members) disconnectedSince[member] = Now() + disconnectGraceSeconds;
    }
}
Parties::~Parties() {  // after a regular end, the servers start without parties
    engine::Guard("parties", [&] { server.world.store.Remove<KeptParties>(""); });
}

void Parties::SaveState() {
    constexpr double pauseBetweenTries = 1;  // if storing fails, as on a full disk; parties go on meanwhile
    const std::string state = engine::ToJson(KeptParties{all});
    if (Now() < nextSaveTime || savedState == state) return;
    nextSaveTime = Now() + pauseBetweenTries;
    engine::Guard("parties", [&] {
        server.world.store.Put("", KeptParties{all});
        savedState = state;
        nextSaveTime = 0;
    });
}

// --- Members, and requests to join

Party* Parties::PartyOf(const std::string& player) {
    for (auto& party : all)
        if (party.members.Contains(player)) return &party;
    return nullptr;
}
Party* Parties::FindByNumber(int number) {
    for (auto& party : all)
        if (party.number == number) return &party;
    return nullptr;
}

Party& Parties::FoundParty(Party party, const std::string& leader) {
    lastNumber++;
    party.number = lastNumber;
    Party& made = all.emplace_back(std::move(party));
    Enter(made, leader);
    return made;
}

void Parties::Enter(Party& party, const std::string& player) {
    for (auto& other : all) RemoveJoinRequest(other, player);
    std::erase_if(invitations, [&](auto& one) { return one.to == player; });
    party.members.push_back(player);
}

void Parties::RemoveJoinRequest(Party& party, const std::string& player) {
    const bool hadAsked = std::erase(party.asking, player) > 0;
    if (!hadAsked) return;
    Json othersWhoAsk = Json::Object();
    AnswerWithWaitingList(party, othersWhoAsk);
    SendToPlayer(party.Leader(), "PARTY_GET_JOIN_WAITING_LIST", othersWhoAsk);
}

void Parties::Remove(const std::string& player) {
    Party* party = PartyOf(player);
    if (!party) return;
    RefundEntryFee(player);
    if (auto* card = party->DealCard(player)) SendCardOwner(*party, *card);  // he has won the mission, too
    const bool isLastToChoose = !party->cards.empty() && !party->HasOtherMembers();
    if (isLastToChoose) engine::Guard("parties", [&] { EndCardChoice(*party); });
    const bool wasLeader = party->Leader() == player;
    std::erase(party->members, player);
    if (party->members.empty()) {
        const auto disappointed = std::exchange(party->asking, {});
        for (auto& name : disappointed) SendToPlayer(name, "PARTY_JOIN_CANCEL", JoinRequestsToJson(name));
        return void(std::erase_if(all, [](auto& one) { return one.members.empty(); }));
    }
    Json notice = Answer(*party);
    notice["isMine"] = false;
    SendToMembers(*party, "PARTY_LEAVE", notice);
    SendMaxStage(*party);
    if (wasLeader) SendJoinRequestNotice(*party);
}

std::optional<Parties::Person> Parties::FindPerson(const std::string& player) const {
    Store& store = server.world.store;
    auto owner = store.Get<NameOwner>(player);
    auto character = owner ? store.Get<Character>(owner->character) : std::nullopt;
    if (!character) return {};
    auto account = store.Get<Account>(owner->character.substr(0, owner->character.find('/')));
    RegenerateStamina(*character);
    return Person{owner->character, *character, account ? account->number : 0};
}

// --- What games are told

int Parties::HighestCommonStage(const Party& party) const {
    std::optional<int> lowest;
    for (auto& name : party.members) {
        auto member = FindPerson(name);
        if (member && (!lowest || member->character.stage < *lowest)) lowest = member->character.stage;
    }
    return lowest.value_or(0);
}

// Writes a list for each thing that is told about the members. All lists have the members in the same order.
static void WriteMembers(const Parties& parties, const Party& party, Json& json) {
    constexpr int maxNewcomerLevel = 10;
    for (const char* list : {"partyMembers", "partyLevel", "partyIDs", "partyGenders", "newbie"})
        json[list] = Json::Array();
    for (auto& name : party.members) {
        const auto member = parties.FindPerson(name).value_or(Parties::Person());
        json["partyMembers"].Add(name);
        json["partyLevel"].Add(member.character.level);
        json["partyIDs"].Add(member.account);
        json["partyGenders"].Add(member.character.place);
        json["newbie"].Add(member.character.level <= maxNewcomerLevel);
    }
}

Json Parties::PartyToJson(const Party& party) const {
    Json json;
    json["partyId"] = party.number;
    json["partyName"] = party.Name();
    json["partyType"] = party.type;
    json["partyDungeonType"] = party.dungeonType;
    json["partyMaxMemberCount"] = party.size;
    json["master"] = party.Leader();
    WriteMembers(*this, party, json);
    json["maxStage"] = HighestCommonStage(party);
    return json;
}
Json Parties::Answer(const Party& party) const {
    Json answer;
    answer["party"] = PartyToJson(party);
    return answer;
}

Json Parties::JoinRequestsToJson(const std::string& player) const {
    Json answer;
    answer["partyJoinList"] = Json::Array();
    for (auto& party : all)
        if (party.asking.Contains(player)) answer["partyJoinList"].Add(party.number);
    return answer;
}

Json Parties::Cards(const Party& party) {
    Json answer;
    answer["retCode"] = 1;
    int id = 0;
    for (auto& card : party.cards) {
        id++;
        Json item;
        item["inventoryType"] = card.bag;
        item["count"] = card.count;
        item["id"] = id;
        item["equipmentName"].Add(card.name);
        answer["itemList"].Add(std::move(item));
    }
    return answer;
}

void Parties::AnswerWithWaitingList(const Party& party, Json& answer) const {
    answer["waitingList"] = Json::Array();
    answer["waittingListLevel"] = Json::Array();
    for (auto& name : party.asking) {
        answer["waitingList"].Add(name);
        answer["waittingListLevel"].Add(std::to_string(FindPerson(name).value_or(Person()).character.level));
    }
}

void Parties::SendJoinRequestNotice(const Party& party) {
    if (party.asking.empty()) return;
    Json notice;
    notice["partyJoinList"] = Json::Array();
    SendToPlayer(party.Leader(), "PARTY_JOIN", notice);
}

void Parties::SendToMembers(const Party& party, std::string_view event, const Json& data,
                            const std::string& exceptPlayer) {
    for (auto& name : party.members)
        if (name != exceptPlayer) SendToPlayer(name, event, data);
}
void Parties::SendToPlayer(const std::string& player, std::string_view event, const Json& data) {
    if (auto* guest = server.FindGuest(player)) guest->Emit(event, data);
}

void Parties::Call(Party& party, const std::string& player, const std::string& event, const Json& data) {
    Party::Call& call = party.calls[player] = {event, data};
    call.data["call"] = engine::RandomHex(8);  // by which the game knows whether it has already followed this call
    SendToPlayer(player, event, call.data);
}
void Parties::CallOtherMembers(Party& party, const std::string& caller, const std::string& event, const Json& data) {
    for (auto& name : party.members)
        if (name != caller) Call(party, name, event, data);
}

// Whether he has paid for a stage, and has neither won it nor got the fee back.
static bool HasStageToWin(Store& store, const Character& member) {
    const std::string key = std::to_string(member.number);
    return store.Get<PartyFee>(key) || store.Get<PaidStage>(key);
}
void Parties::RepeatCall(const std::string& player) {
    Party* party = PartyOf(player);
    if (!party || !party->calls.contains(player)) return;
    auto isThere = [&](const std::string& name) { return server.world.rooms.core.RoomOf(name) == party->room; };
    const bool isCalledToFight = !party->room.empty();
    const bool isFightOver = isCalledToFight && std::ranges::none_of(party->members, isThere);
    const bool decidesHimself = !isCalledToFight && party->Leader() == player;  // he is the leader by now
    const auto person = FindPerson(player);
    const bool hasWon = party->stage >= 0 && person && !HasStageToWin(server.world.store, person->character);
    if (isFightOver || hasWon || decidesHimself) return RefundEntryFee(player);
    auto& [event, data] = party->calls[player];
    SendToPlayer(player, event, data);
}

// --- Beginning and cancelling fights

void Parties::BeginFight(Party& party, const std::string& room) {
    party.ResetStageState();
    party.room = room;
}
void Parties::CancelFight(Party& party) {
    for (auto& name : party.members) RefundEntryFee(name);
    party.ResetStageState();
}
void Parties::RefundEntryFee(const std::string& player) {
    auto person = FindPerson(player);
    if (!person) return;
    Store& store = server.world.store;
    engine::Guard("parties", [&] { store.Together([&] { PartyFee::Return(store, person->character); }); });
}

void Parties::SendPartyState(const std::string& player) {
    Party* party = PartyOf(player);
    Json state;
    state["party"] = party ? PartyToJson(*party) : Json();
    state["cooperativeMissionInfo"] = Json();
    if (party)
        for (auto& card : party->cards) {
            Json taken;
            taken["name"] = card.owner;
            state["cooperativeMissionInfo"]["rewardList"].Add(taken);
        }
    SendToPlayer(player, "PARTY_DATA", state);
}

void Parties::SendMaxStage(Party& party) {
    const int highestCommon = HighestCommonStage(party);
    if (party.maxStage == highestCommon) return;
    party.maxStage = highestCommon;
    Json answer;
    answer["maxStage"] = highestCommon;
    SendToMembers(party, "PARTY_CHANGE_MAXSTAGE", answer);
}

// --- Lost connections: members keep their places for a while

// A leader whose game was restarted is in the village, while the others fight. From there he would call them out of a
// fight that they have paid for, so a member in the fight becomes the leader.
void Parties::TransferLeadership(Party& party) {
    // The leader's game gets a second to report that he went home while he had no connection.
    constexpr double patience = 1;
    EventGuest* leader = server.FindGuest(party.Leader());
    if (party.room.empty() || !leader || Now() - leader->named < patience) return;
    auto& rooms = server.world.rooms.core;
    const std::string leadersRoom = rooms.RoomOf(leader->name);
    const bool isElsewhere = !leadersRoom.empty() && leadersRoom != party.room;
    auto next = std::ranges::find_if(
        party.members, [&](auto& name) { return server.FindGuest(name) && rooms.RoomOf(name) == party.room; });
    if (!isElsewhere || next == party.members.end()) return;
    std::rotate(party.members.begin(), next, next + 1);  // the first member is the leader
    for (auto& name : party.members) SendPartyState(name);
    SendJoinRequestNotice(party);
}

// Whether a member may have chosen a card while his line was interrupted.
bool Parties::IsCardOnItsWay(const Party& party) const {
    return std::ranges::any_of(
        party.members, [&](auto& name) { return !party.HasCard(name) && server.world.rooms.core.IsCatchingUp(name); });
}

void Parties::RemoveDisconnected() {
    const double now = Now();
    std::vector<std::string> gone;
    for (auto& [player, since] : disconnectedSince)
        if (now - since > disconnectGraceSeconds) gone.push_back(player);
    for (auto& player : gone) disconnectedSince.erase(player);
    for (auto& player : gone) {
        for (auto& party : all) RemoveJoinRequest(party, player);
        Remove(player);
    }
}

void Parties::Poll() {
    const double now = Now();
    std::erase_if(invitations, [&](auto& invitation) { return invitation.until < now; });
    RemoveDisconnected();
    for (auto& party : all) {
        const bool isChoiceOver = party.cardChoiceEndTime && party.cardChoiceEndTime < now && !IsCardOnItsWay(party);
        if (isChoiceOver) engine::Guard("parties", [&] { EndCardChoice(party); });
    }
    for (auto& party : all) TransferLeadership(party);
    SaveState();
}

// Tells a player who has connected what his party has done meanwhile.
static void UpdateGuest(EventServer& server, EventGuest& guest) {
    Parties& parties = Parties::Of(server);
    const bool isBackInTime = parties.disconnectedSince.erase(guest.name) > 0;
    Party* party = parties.PartyOf(guest.name);
    if (party && !party->cards.empty()) guest.Emit("PARTY_COOPERATIVEMISSION_COMPLATE", Parties::Cards(*party));
    parties.SendPartyState(guest.name);
    if (!isBackInTime || !party) return;
    guest.Emit("PARTY_CALL_CHANGE_MAXSTAGE");
    parties.RepeatCall(guest.name);
    if (party->Leader() == guest.name) parties.SendJoinRequestNotice(*party);
}

static void NoteLostConnection(EventServer& server, const EventGuest& guest) {
    const bool hasOtherConnection = server.FindGuest(guest.name);
    if (guest.name.empty() || hasOtherConnection) return;
    Parties::Of(server).disconnectedSince[guest.name] = Parties::Now();
}

static std::vector<std::string> PartyMembersOf(ScriptCall& call, const Character& player) {
    Party* party = Parties::Of(call.world.events).PartyOf(player.name);
    return party ? party->members : std::vector<std::string>();
}

// A mission's time begins when its leader has loaded the stage, plus the seconds that all members have to get ready.
static void OnMemberLoadingFight(ScriptCall& call, const Character& player) {
    constexpr double toGetReady = 10;
    Party* party = Parties::Of(call.world.events).PartyOf(player.name);
    if (!party) return PartyFee::Return(call.store, player);
    PartyFee::CountAsOwnPayment(call.store, player);
    const bool beginsMission = party->Leader() == player.name && party->mission >= 0 && !party->missionStartTime;
    if (beginsMission) party->missionStartTime = Parties::Now() + toGetReady;
}

static const bool watcherRegistered = [] {
    auto poll = [](EventServer& server) { Parties::Of(server).Poll(); };
    EventServer::Watchers().push_back({UpdateGuest, NoteLostConnection, poll});
    PartyStart::members = PartyMembersOf;
    PartyStart::onMemberLoadingFight = OnMemberLoadingFight;
    return true;
}();

}  // namespace sandbox
