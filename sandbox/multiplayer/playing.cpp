// What a party does together: its leader acts, the others' games follow.
#include <array>

#include "engine/core/Math.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/modes/Entry.h"
#include "sandbox/modes/Temple.h"
#include "sandbox/multiplayer/Parties.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

constexpr int stages = Progress::stages, days = 6, missions = 12;
constexpr int noStage = -1, noMapForTemple = -2;  // instead of a stage, for "PARTY_GO_WORLDMAP"

static Party* PartyLedBy(EventCall& call) {
    Party* party = Parties::Of(call.server).PartyOf(call.from.name);
    return party && party->Leader() == call.from.name ? party : nullptr;
}

// Returns the party whose mission's end this player may report: the one that he leads, or, while its leader is
// elsewhere, the one that he plays with.
static Party* PartyPlayedBy(EventCall& call) {
    Party* party = Parties::Of(call.server).PartyOf(call.from.name);
    if (!party || party->room.empty()) return PartyLedBy(call);
    auto& rooms = call.world.rooms.core;
    const bool isThere = rooms.RoomOf(call.from.name) == party->room;
    const bool isLeaderThere = rooms.RoomOf(party->Leader()) == party->room;
    return isThere && !isLeaderThere ? party : PartyLedBy(call);
}

// --- Stages

EVENT("PARTY_CHANGE_MAXSTAGE") {
    Parties& parties = Parties::Of(call.server);
    if (Party* party = parties.PartyOf(call.from.name)) parties.SendMaxStage(*party);
}

EVENT("PARTY_GO_WORLDMAP") {
    Party* party = PartyLedBy(call);
    if (!party) return;
    Json order;
    const bool isForTemple = party->dungeonType == Party::cooperative;
    order["stage"] = isForTemple ? noMapForTemple : std::clamp(call.data["stage"].AsInt(), noStage, stages - 1);
    if (isForTemple) return call.from.Emit("PARTY_GO_WORLDMAP", order);
    Parties& parties = Parties::Of(call.server);
    parties.CancelFight(*party);
    party->isOnWorldMap = true;
    parties.CallOtherMembers(*party, call.from.name, "PARTY_GO_WORLDMAP", order);
}

// The leader's game is on its way into a room. Calls the other members there; `describe` adds what each game must know
// about its own player.
template <class Describe>
static void CallIntoFight(EventCall& call, const char* event, bool isDailyDungeon, Describe describe) {
    Party* party = PartyLedBy(call);
    const int stage = call.data["stage"].AsInt(), lastStage = isDailyDungeon ? days : stages - 1;
    if (!party || stage < 0 || stage > lastStage) return;
    Parties& parties = Parties::Of(call.server);
    parties.BeginFight(*party, call.data["roomName"].AsText());
    if (isDailyDungeon)
        party->day = stage;
    else
        party->stage = stage;
    for (auto& name : party->members) {
        auto member = parties.FindPerson(name);
        if (name == call.from.name || !member) continue;
        Json start;
        start["roomName"] = party->room;
        start["stage"] = stage;
        describe(start, member->character);
        parties.Call(*party, name, event, start);
    }
}

EVENT("PARTY_STAGE_START") {
    const bool isDailyDungeon = call.data["roomName"].AsText().find("_DailyDungeon_") != std::string::npos;
    CallIntoFight(call, "PARTY_STAGE_START", isDailyDungeon,
                  [](Json& start, const Character& character) { start["stamina"] = character.stamina; });
}

EVENT("PARTY_DAYDUNGEON_START") {
    constexpr int ticket = 731;
    constexpr bool isDailyDungeon = true;
    CallIntoFight(call, "PARTY_DAYDUNGEON_START", isDailyDungeon, [&](Json& start, const Character& character) {
        start["difficulty"] = call.data["difficulty"].AsInt();
        start["restart"] = call.data["restart"].AsBool();
        start["ticket"] = Belongings::Of(call.world.store, character).OwnedCount(ticket);
        const int usedEntries = Counters::Of(call.world.store, character)["today/daily"];  // with the one just paid
        start["free"] = std::max(0, freeDungeonEntriesPerDay - usedEntries);
        start["tookTicket"] = usedEntries > freeDungeonEntriesPerDay;
    });
}

EVENT("PARTY_STAGE_START_FAIL") {
    Json answer;
    answer["message"] = call.data["msg"].AsText();
    if (Party* party = PartyLedBy(call))
        Parties::Of(call.server).SendToMembers(*party, "PARTY_STAGE_START_FAIL", answer, call.from.name);
}

// The numbers of the leader's orders that send all members home.
static bool IsReturnOrder(int action) {
    constexpr int toVillage = 5, homeFromStage = 9, homeFromDailyDungeon = 10;
    return action == toVillage || action == homeFromStage || action == homeFromDailyDungeon;
}

EVENT("PARTY_WROLDMAP_CONTROL") {
    Party* party = PartyLedBy(call);
    int action = call.data["action"].AsInt();
    if (!party) return;
    Json order;
    order["action"] = action;
    order["value"] = call.data["value"].AsInt();
    Parties& parties = Parties::Of(call.server);
    if (!IsReturnOrder(action)) return parties.SendToMembers(*party, "PARTY_WROLDMAP_CONTROL", order, call.from.name);
    parties.CancelFight(*party);
    parties.CallOtherMembers(*party, call.from.name, "PARTY_WROLDMAP_CONTROL", order);
}

// Returns whether the party is still in the fight that the event names.
static bool IsInFight(const Party& party, const engine::JSONNode& fight) {
    if (fight.HasKey("dayDungeonStage")) return party.day == fight["dayDungeonStage"].AsInt();
    if (fight.HasKey("stage")) return party.stage == fight["stage"].AsInt();
    return party.mission >= 0;
}

EVENT("PARTY_COMEBACK") {
    Party* party = Parties::Of(call.server).PartyOf(call.from.name);
    Json answer;
    answer["retCode"] = party && IsInFight(*party, call.data) ? 1 : 0;
    call.from.Emit("PARTY_COMEBACK", answer);
}

static bool HasFullBag(const Belongings& things) {
    return std::ranges::any_of(std::array{WeaponBag, ArmorBag, MaterialBag, PotionBag, CompanionBag},
                               [&](BagBit bag) { return things.Filled(bag) >= things.Places(bag); });
}

EVENT("PARTY_INVENTORYCHECK") {
    Party* party = PartyLedBy(call);
    if (!party) return;
    Parties& parties = Parties::Of(call.server);
    Json answer;
    answer["data"] = Json::Array();
    bool isAnyFull = false;
    for (auto& name : party->members) {
        auto member = parties.FindPerson(name);
        if (!member || !HasFullBag(Belongings::Of(call.world.store, member->character))) continue;
        isAnyFull = true;
        Json entry;
        entry["name"] = name;
        answer["data"].Add(entry);
    }
    answer["retCode"] = isAnyFull ? 0 : 1;
    parties.SendToMembers(*party, "PARTY_INVENTORYCHECK", answer);
}

EVENT("CRAZY_DISCONNECT") {}  // games send it, but nothing follows from it

// --- Missions: a choice of cards at the end, one for each member

enum MissionAction { OpenMission, BeginMission, EndMission };  // the numbers that games send

static bool MayOrder(EventCall& call, int action) {
    const bool opensOrClosesPanel = action == OpenMission && call.data["value"].AsInt() <= 1;
    if (opensOrClosesPanel) return true;  // every member may do this
    return action == EndMission ? PartyPlayedBy(call) : PartyLedBy(call);
}

// The leader's game is on its way into the mission's room. Calls the other members there.
static void CallIntoMission(EventCall& call, Party& party) {
    const int mission = call.data["idx"].AsInt();
    if (mission < 1 || mission > missions) return;
    const std::string roomAndMission = call.data["value"].AsText();  // like "Foxes_Temple_0/3"
    Parties& parties = Parties::Of(call.server);
    parties.BeginFight(party, roomAndMission.substr(0, roomAndMission.rfind('/')));
    party.mission = mission;
    party.missionStartTime = 0;
    Json order;
    order["action"] = int(BeginMission);
    order["value"] = roomAndMission;
    parties.CallOtherMembers(party, call.from.name, "PARTY_COOPERATIVEMISSION", order);
}

EVENT("PARTY_COOPERATIVEMISSION") {
    Parties& parties = Parties::Of(call.server);
    Party* party = parties.PartyOf(call.from.name);
    const int action = call.data["action"].AsInt();
    if (!party || !MayOrder(call, action)) return;
    if (action == BeginMission) return CallIntoMission(call, *party);
    Json order;
    order["action"] = action;
    order["value"] = call.data["value"].AsInt();
    if (action != EndMission) return parties.SendToMembers(*party, "PARTY_COOPERATIVEMISSION", order, call.from.name);
    parties.CancelFight(*party);
    parties.CallOtherMembers(*party, call.from.name, "PARTY_COOPERATIVEMISSION", order);
}

template <class Kind>
static int FindIdByName(const std::vector<Kind>& kinds, const std::string& name) {  // 0: there is none
    auto found = std::ranges::find_if(kinds, [&name](const Kind& kind) { return kind.name == name; });
    return found == kinds.end() ? 0 : found->id;
}
static int KindOfPrize(const std::string& name) {
    if (int companion = FindIdByName(Catalogue::Companions(), name)) return companion;
    if (int accessory = FindIdByName(Catalogue::Accessories(), name)) return accessory;
    return FindIdByName(Catalogue::Materials(), name);
}

static std::vector<Party::Card> DrawCards(int mission) {
    enum RewardColumn { Name, Count, Bag };
    static const engine::JSONNode missionTable = ReadTopicTables("dungeons")["cooperativeMission"];
    constexpr int cardCount = 5, rewardsColumn = 9;
    const engine::JSONNode rewards = missionTable[mission][rewardsColumn];
    const int first = engine::Random(0, rewards.Count() - 1);  // the other cards follow it in the table
    std::vector<Party::Card> cards;
    for (int i = 0; i < cardCount; i++) {
        const engine::JSONNode reward = rewards[(first + i) % rewards.Count()];
        const std::string name = reward[Name].AsText();
        cards.push_back(
            {.kind = KindOfPrize(name), .count = reward[Count].AsInt(), .bag = reward[Bag].AsInt(), .name = name});
    }
    return cards;
}

// Counts the win for each member who has paid for the entry.
static void CountMissionWin(Store& store, const Party& party) {
    bool isPaid = false;
    for (auto& name : party.members) {
        auto character = Players::FindByName(store, name);
        if (!character || !Entry::MarkFightWon(store, *character, "temple", party.mission)) continue;
        isPaid = true;
        Counters counters = Counters::Of(store, *character);
        counters["temples"]++;
        counters.Save(store, *character);
    }
    if (isPaid && party.missionStartTime)
        Temple::Won(store, party.mission, party.members, Parties::Now() - party.missionStartTime);
}

EVENT("PARTY_COOPERATIVEMISSION_COMPLATE") {
    Party* party = PartyPlayedBy(call);
    if (!party) return;
    if (party->mission < 0) {
        constexpr int unknownMission = -2;
        Json answer;
        answer["retCode"] = unknownMission;
        return call.from.Emit("PARTY_COOPERATIVEMISSION_COMPLATE", answer);
    }
    if (!party->cards.empty()) return;  // the end was reported before
    auto cards = DrawCards(party->mission);
    Store& store = call.world.store;
    store.Together([&] { CountMissionWin(store, *party); });  // if storing fails, the games repeat the event
    party->cards = std::move(cards);
    party->cardChoiceEndTime = Parties::Now() + Parties::cardChoiceSeconds;
    Parties::Of(call.server).SendToMembers(*party, "PARTY_COOPERATIVEMISSION_COMPLATE", Parties::Cards(*party));
}

void Parties::SendCardOwner(const Party& party, const Party::Card& card) {
    Json answer;
    answer["retCode"] = 1;
    const auto number = &card - party.cards.data() + 1;  // from 1
    answer["item"]["id"] = std::to_string(number);
    answer["item"]["name"] = card.owner;
    SendToMembers(party, "PARTY_COOPERATIVEMISSION_CHOICE", answer);
}

EVENT("PARTY_COOPERATIVEMISSION_CHOICE") {
    Parties& parties = Parties::Of(call.server);
    Party* party = parties.PartyOf(call.from.name);
    if (!party || party->cards.empty()) return;
    const int id = call.data["id"].AsInt();  // counts from 1
    auto& cards = party->cards;
    Party::Card* card = id >= 1 && id <= int(cards.size()) ? &cards[std::size_t(id - 1)] : nullptr;
    if (!card || !card->owner.empty() || party->HasCard(call.from.name)) {
        constexpr int isRefused = -1;
        Json refusal;
        refusal["retCode"] = isRefused;
        return call.from.Emit("PARTY_COOPERATIVEMISSION_CHOICE", refusal);
    }
    card->owner = call.from.name;
    parties.SendCardOwner(*party, *card);
    if (std::ranges::all_of(party->members, [&](auto& name) { return party->HasCard(name); }))
        parties.EndCardChoice(*party);
}

// Members who have not chosen a card get one that is left.
void Parties::EndCardChoice(Party& party) {
    constexpr double pauseBetweenTries = 1;
    party.cardChoiceEndTime = Now() + pauseBetweenTries;  // in case storing fails
    for (auto& name : party.members) party.DealCard(name);
    server.world.store.Together([&] { GivePrizes(party); });
    const auto cards = party.cards;
    party.cardChoiceEndTime = 0;
    party.ResetStageState();
    Json owners;
    for (auto& card : cards) {
        Json owner;
        owner["name"] = card.owner;
        owners["item"].Add(owner);
    }
    SendToMembers(party, "PARTY_COOPERATIVEMISSION_ENDCHOICE", owners);
    for (auto& name : party.members) SendPurse(name);
}

// Only those who have paid for the entry get their card's prize.
void Parties::GivePrizes(const Party& party) {
    constexpr double minFightSeconds = 3;
    Store& store = server.world.store;
    for (auto& card : party.cards) {
        auto owner = card.owner.empty() ? std::nullopt : FindPerson(card.owner);
        if (!owner) continue;
        // 0 if he hasn't paid
        const double fightSeconds = Entry::End(store, owner->character, "temple", party.mission);
        if (fightSeconds < minFightSeconds) continue;
        Parcel prize{{{card.kind, card.count}}};
        auto things = Belongings::Of(store, owner->character);
        const bool hasFitted = prize.Open(store, owner->character, things) == Parcel::success;
        if (hasFitted)
            things.Save(store, owner->character);
        else
            Mails::Send(store, owner->character,
                        {.title = "Temple", .text = "This didn't fit in your bag.", .parcel = prize});
    }
}

void Parties::SendPurse(const std::string& player) {
    auto person = FindPerson(player);
    if (!person) return;
    Json result;
    result["info"]["gold"] = std::to_string(person->character.gold);
    result["info"]["dia"] = person->character.gems;
    result["info"]["stamina"] = person->character.stamina;
    SendToPlayer(player, "PARTY_COOPERATIVEMISSION_RESULT", result);
}

}  // namespace sandbox
