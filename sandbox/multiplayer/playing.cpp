// What a party does together: its leader acts, the others' games follow.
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

static Party* PartyLedBy(EventCall& call) {
    Party* party = Parties::Of(call.server).With(call.from.name);
    return party && party->Leader() == call.from.name ? party : nullptr;
}

// Returns the party whose mission's end this player may report: the one that he leads, or, while its leader is
// elsewhere, the one that he plays with.
static Party* PartyPlayedBy(EventCall& call) {
    Party* party = Parties::Of(call.server).With(call.from.name);
    if (!party || party->room.empty()) return PartyLedBy(call);
    auto& rooms = call.world.rooms.core;
    bool isThere = rooms.RoomOf(call.from.name) == party->room, isLed = rooms.RoomOf(party->Leader()) == party->room;
    return isThere && !isLed ? party : PartyLedBy(call);
}

// --- Stages

EVENT("PARTY_CHANGE_MAXSTAGE") {
    Parties& parties = Parties::Of(call.server);
    if (Party* party = parties.With(call.from.name)) parties.SendMaxStage(*party);
}

EVENT("PARTY_GO_WORLDMAP") {
    Party* party = PartyLedBy(call);
    if (!party) return;
    Json answer;
    bool may = party->dungeonType != Party::cooperative;
    answer["stage"] = may ? std::clamp(call.data["stage"].AsInt(), -1, stages - 1) : -2;
    if (!may) return call.from.Emit("PARTY_GO_WORLDMAP", answer);
    Parties& parties = Parties::Of(call.server);
    parties.CancelFight(*party);
    party->isOnWorldMap = true;
    parties.CallOtherMembers(*party, call.from.name, "PARTY_GO_WORLDMAP", answer);
}

// The leader's game is on its way into a room. Calls the other members there; `describe` adds what each game must know
// about its own player.
template <class ShowDescription>
static void Start(EventCall& call, const char* event, bool daily, ShowDescription describe) {
    Party* party = PartyLedBy(call);
    int stage = call.data["stage"].AsInt();
    if (!party || stage < 0 || stage > (daily ? days : stages - 1)) return;
    Parties& parties = Parties::Of(call.server);
    parties.BeginFight(*party, call.data["roomName"].AsText());
    if (daily)
        party->day = stage;
    else
        party->stage = stage;
    for (auto& name : party->members) {
        auto who = parties.Who(name);
        if (name == call.from.name || !who) continue;
        Json start;
        start["roomName"] = party->room;
        start["stage"] = stage;
        describe(start, who->character);
        parties.Call(*party, name, event, start);
    }
}

EVENT("PARTY_STAGE_START") {
    bool daily = call.data["roomName"].AsText().find("_DailyDungeon_") != std::string::npos;
    Start(call, "PARTY_STAGE_START", daily,
          [](Json& start, const Character& character) { start["stamina"] = character.stamina; });
}

EVENT("PARTY_DAYDUNGEON_START") {
    constexpr int ticket = 731;
    Start(call, "PARTY_DAYDUNGEON_START", true, [&](Json& start, const Character& character) {
        start["difficulty"] = call.data["difficulty"].AsInt();
        start["restart"] = call.data["restart"].AsBool();
        start["ticket"] = Belongings::Of(call.world.store, character).OwnedCount(ticket);
        int entries = Counters::Of(call.world.store, character)["today/daily"];  // with the one that is just paid
        start["free"] = std::max(0, freeDungeonEntriesPerDay - entries);
        start["tookTicket"] = entries > freeDungeonEntriesPerDay;
    });
}

EVENT("PARTY_STAGE_START_FAIL") {
    Json answer;
    answer["message"] = call.data["msg"].AsText();
    if (Party* party = PartyLedBy(call))
        Parties::Of(call.server).SendToMembers(*party, "PARTY_STAGE_START_FAIL", answer);
}

EVENT("PARTY_WROLDMAP_CONTROL") {
    Party* party = PartyLedBy(call);
    int action = call.data["action"].AsInt();
    if (!party) return;
    Json order;
    order["action"] = action;
    order["value"] = call.data["value"].AsInt();
    Parties& parties = Parties::Of(call.server);
    bool home = action == 5 || action == 9 || action == 10;
    if (!home) return parties.SendToMembers(*party, "PARTY_WROLDMAP_CONTROL", order, call.from.name);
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
    Party* party = Parties::Of(call.server).With(call.from.name);
    Json answer;
    answer["retCode"] = party && IsInFight(*party, call.data) ? 1 : 0;
    call.from.Emit("PARTY_COMEBACK", answer);
}

EVENT("PARTY_INVENTORYCHECK") {
    Party* party = PartyLedBy(call);
    if (!party) return;
    Parties& parties = Parties::Of(call.server);
    Json answer;
    answer["data"] = Json::Array();
    bool full = false;
    for (auto& name : party->members) {
        auto who = parties.Who(name);
        if (!who) continue;
        auto things = Belongings::Of(call.world.store, who->character);
        bool lacks = false;
        for (BagBit bag : {WeaponBag, ArmorBag, MaterialBag, PotionBag, CompanionBag})
            lacks |= things.Filled(bag) >= things.Places(bag);
        if (!lacks) continue;
        Json one;
        one["name"] = name;
        answer["data"].Add(one);
        full = true;
    }
    answer["retCode"] = full ? 0 : 1;
    parties.SendToMembers(*party, "PARTY_INVENTORYCHECK", answer);
}

EVENT("CRAZY_DISCONNECT") {}

// --- Missions: a choice of cards at the end, one for each member

enum MissionAction { OpenMission, BeginMission, EndMission };  // the numbers that games send

static bool MayOrder(EventCall& call, int action) {
    if (action == OpenMission && call.data["value"].AsInt() <= 1) return true;  // every member may do this
    return action == EndMission ? PartyPlayedBy(call) : PartyLedBy(call);
}

EVENT("PARTY_COOPERATIVEMISSION") {
    Parties& parties = Parties::Of(call.server);
    Party* party = parties.With(call.from.name);
    int action = call.data["action"].AsInt();
    if (!party || !MayOrder(call, action)) return;
    Json order;
    order["action"] = action;
    if (action == BeginMission) {
        int mission = call.data["idx"].AsInt();
        if (mission < 1 || mission > missions) return;
        std::string place = call.data["value"].AsText();
        parties.BeginFight(*party, place.substr(0, place.rfind('/')));
        party->mission = mission;
        party->missionStartTime = 0;
        order["value"] = place;
        return parties.CallOtherMembers(*party, call.from.name, "PARTY_COOPERATIVEMISSION", order);
    }
    order["value"] = call.data["value"].AsInt();
    if (action != EndMission) return parties.SendToMembers(*party, "PARTY_COOPERATIVEMISSION", order, call.from.name);
    parties.CancelFight(*party);
    parties.CallOtherMembers(*party, call.from.name, "PARTY_COOPERATIVEMISSION", order);
}

static int KindOf(const std::string& name) {
    int kind = 0;
    auto look = [&](const auto& kinds) {
        for (auto& one : kinds)
            if (one.name == name) kind = one.id;
    };
    look(Catalogue::Materials());
    look(Catalogue::Accessories());
    look(Catalogue::Companions());
    return kind;
}

static std::vector<Party::Card> DrawCards(int mission) {
    static const engine::JSONNode table = ReadTopicTables("dungeons")["cooperativeMission"];
    constexpr int cards = 5, rewardColumn = 9;
    const engine::JSONNode rewards = table[mission][rewardColumn];
    int first = engine::Random(0, rewards.Count() - 1);
    std::vector<Party::Card> drawn;
    for (int i = 0; i < cards; i++) {
        const engine::JSONNode reward = rewards[(first + i) % rewards.Count()];
        std::string name = reward[0].AsText();
        drawn.push_back({KindOf(name), reward[1].AsInt(), reward[2].AsInt(), name, ""});
    }
    return drawn;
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
        Json answer;
        answer["retCode"] = -2;
        return call.from.Emit("PARTY_COOPERATIVEMISSION_COMPLATE", answer);
    }
    if (!party->cards.empty()) return;  // the end was reported before
    auto drawn = DrawCards(party->mission);
    Store& store = call.world.store;
    store.Together([&] { CountMissionWin(store, *party); });  // if storing fails, the games repeat the event
    party->cards = std::move(drawn);
    party->cardChoiceEndTime = Parties::Now() + Parties::cardChoiceSeconds;
    Parties::Of(call.server).SendToMembers(*party, "PARTY_COOPERATIVEMISSION_COMPLATE", Parties::Cards(*party));
}

void Parties::SendCardOwner(const Party& party, const Party::Card& card) {
    Json answer;
    answer["retCode"] = 1;
    answer["item"]["id"] = std::to_string(&card - party.cards.data() + 1);
    answer["item"]["name"] = card.owner;
    SendToMembers(party, "PARTY_COOPERATIVEMISSION_CHOICE", answer);
}

EVENT("PARTY_COOPERATIVEMISSION_CHOICE") {
    Parties& parties = Parties::Of(call.server);
    Party* party = parties.With(call.from.name);
    if (!party || party->cards.empty()) return;
    int place = call.data["id"].AsInt();
    auto& cards = party->cards;
    if (place < 1 || place > int(cards.size()) || party->HasCard(call.from.name) ||
        !cards[std::size_t(place - 1)].owner.empty()) {
        Json refusal;
        refusal["retCode"] = -1;
        return call.from.Emit("PARTY_COOPERATIVEMISSION_CHOICE", refusal);
    }
    cards[std::size_t(place - 1)].owner = call.from.name;
    parties.SendCardOwner(*party, cards[std::size_t(place - 1)]);
    if (std::ranges::all_of(party->members, [&](auto& name) { return party->HasCard(name); }))
        parties.EndCardChoice(*party);
}

// Members who have not chosen a card get one that is left. Only those who have paid for the entry get its prize.
void Parties::EndCardChoice(Party& party) {
    constexpr double minFightSeconds = 3, pause = 1;
    party.cardChoiceEndTime = Now() + pause;  // time of the next try, if storing fails
    for (auto& name : party.members) party.DealCard(name);
    auto cards = party.cards;
    Store& store = server.world.store;
    store.Together([&] {
        for (auto& card : cards) {
            auto who = card.owner.empty() ? std::nullopt : Who(card.owner);
            if (!who || Entry::End(store, who->character, "temple", party.mission) < minFightSeconds) continue;
            Parcel found{{{card.kind, card.count}}};
            auto things = Belongings::Of(store, who->character);
            if (found.Open(store, who->character, things) == 1)
                things.Save(store, who->character);
            else
                Mails::Send(store, who->character,
                            {.title = "Temple", .text = "This didn't fit in your bag.", .parcel = found});
        }
    });
    party.cardChoiceEndTime = 0;
    party.ResetStageState();
    Json owners;
    for (auto& card : cards) {
        Json one;
        one["name"] = card.owner;
        owners["item"].Add(one);
    }
    SendToMembers(party, "PARTY_COOPERATIVEMISSION_ENDCHOICE", owners);
    for (auto& name : party.members) {
        auto who = Who(name);
        if (!who) continue;
        Json result;
        result["info"]["gold"] = std::to_string(who->character.gold);
        result["info"]["dia"] = who->character.gems;
        result["info"]["stamina"] = who->character.stamina;
        SendToPlayer(name, "PARTY_COOPERATIVEMISSION_RESULT", result);
    }
}

}  // namespace sandbox
