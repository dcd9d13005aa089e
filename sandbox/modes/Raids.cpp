#include "sandbox/modes/Raids.h"

#include <algorithm>
#include <map>

#include "engine/core/Base.h"
#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Parcel.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

using engine::FindProp;
using engine::Props;

RECORD(RaidPlace, name, guild, deal, box)
RECORD(RaidRoom, state, until, health, came, places)

static std::string AsDate(std::int64_t seconds) { return ToLocalTime({seconds * 1000}).ToString(); }

// --- The boss's state, in his room and in the store

Raids::Raids(EventServer& server) : server(server) {
    auto& rooms = server.world.rooms.core;
    rooms.onStandingRoomBegun = [this](const std::string& room, Props& props) { Begin(room, props); };
    // On a full disk the fight goes on, and the state is stored later.
    rooms.onStandingRoomChanged = [this](const std::string& room) {
        if (!unsavedRooms.contains(room) && !engine::Guard("raids", [&] { SaveRoomState(room); }))
            unsavedRooms.insert(room);
    };
}

template <class T>
static T PropOf(const Props& props, const char* name) {
    auto* value = FindProp(props, name);
    return value ? engine::ConvertExactly<T>(*value) : T();
}
static std::string BossOf(RoomServerCore& rooms, const std::string& room) {
    auto* options = rooms.Look(room);
    return options ? PropOf<std::string>(options->props, "Boss") : "";
}

static int RankType(RoomServerCore& rooms, const std::string& room) {  // 0: there is no ranking
    auto* options = rooms.Look(room);
    return options ? engine::GetPropAs<int>(options->props, "RankType") : 0;
}
static bool IsTower(RoomServerCore& rooms, const std::string& room) {
    return PropOf<std::string>(rooms.Look(room)->props, "Type") == "BattleTower";
}

// Returns whether the boss is away. He comes back after his rest, and only when all players who saw the end have left.
// The tower's boss takes no rest: players could not see it before they enter, and would find an empty field.
bool Raids::IsBossResting(const std::string& room, const RaidRoom& raid) const {
    auto& rooms = server.world.rooms.core;
    const bool isOver = raid.IsOver(), hasRested = ServerTime() >= raid.until || IsTower(rooms, room);
    return isOver && (!hasRested || !rooms.PlayersIn(room).empty());
}
RaidRoom Raids::ReadSavedRoom(const std::string& room) {
    RaidRoom raid = server.world.store.Get<RaidRoom>(room).value_or(RaidRoom());
    raid.until = CorrectFutureTime(raid.until, raid.IsOver() ? bossRestSeconds : lasts);
    return raid;
}
RaidRoom Raids::CurrentRoom(const std::string& room) {
    RaidRoom raid = ReadSavedRoom(room);
    const bool hasBossComeBack = raid.IsOver() && !IsBossResting(room, raid);
    return hasBossComeBack ? RaidRoom() : raid;
}

void Raids::Begin(const std::string& room, Props& props) {
    if (PropOf<std::string>(props, "Boss").empty()) return;
    RaidRoom raid = CurrentRoom(room);
    if (!raid.until) raid.until = ServerTime() + lasts;
    engine::Guard("raids", [&] { server.world.store.Put(room, raid); });
    MergeProps(props, {{"EndTime", AsDate(raid.until)}});
    const bool isOver = raid.IsOver(), isBossUnhurt = raid.health < 0;
    if (isOver) return MergeProps(props, {{"BossHP", 0.}});
    if (isBossUnhurt) return;
    std::vector<double> damages;
    std::vector<std::string> names, guilds;
    for (auto& place : raid.places) {
        damages.push_back(place.deal);
        names.push_back(place.name);
        guilds.push_back(place.guild);
    }
    MergeProps(props, {{"BossHP", raid.health}, {"Damages", damages}, {"Names", names}, {"Guilds", guilds}});
}

void Raids::SaveRoomState(const std::string& room) {
    const Props& props = server.world.rooms.core.Look(room)->props;
    RaidRoom raid = CurrentRoom(room);
    if (!FindProp(props, "BossHP") || raid.IsOver()) return;
    raid.health = PropOf<double>(props, "BossHP");
    auto damages = PropOf<std::vector<double>>(props, "Damages");
    auto names = PropOf<std::vector<std::string>>(props, "Names"),
         guilds = PropOf<std::vector<std::string>>(props, "Guilds");
    raid.places.clear();
    for (std::size_t i = 0; i < std::min({damages.size(), names.size(), guilds.size()}); i++)
        if (damages[i] > 0) raid.places.push_back({names[i], guilds[i], damages[i], ""});
    // Other players may have struck before their games knew of the boss's death, also while their lines were
    // interrupted: their hits still count.
    constexpr int secondsForLateHits = 3;
    if (raid.health < 1) raid.until = std::min(raid.until, ServerTime() + secondsForLateHits);
    server.world.store.Put(room, raid);
}

// --- Ranking and boxes at the end

constexpr int guildRanking = 2;  // the room's "RankType" if guilds are ranked, too

static std::vector<RaidPlace> RankGuilds(const std::vector<RaidPlace>& players) {
    std::vector<RaidPlace> guilds;
    for (auto& player : players) {
        if (player.guild.empty()) continue;
        auto known = std::ranges::find(guilds, player.guild, &RaidPlace::name);
        if (known == guilds.end()) known = guilds.insert(known, {player.guild, "", 0, ""});
        known->deal += player.deal;
    }
    std::ranges::stable_sort(guilds, std::greater(), &RaidPlace::deal);
    return guilds;
}

static Parcel ContentsOfBox(const engine::JSONNode& things) {
    enum Column { Name, Count };
    Parcel parcel;
    for (int i = 0; i < things.Count(); i++) {
        std::string name = things[i][Name].AsText();
        std::int64_t count = things[i][Count].AsLong();
        auto& materials = Catalogue::Materials();
        auto kind = std::ranges::find_if(materials, [&](auto& one) { return name == one.name; });
        if (name == "Gold")
            parcel.amounts.push_back({Gold, count});
        else if (kind != materials.end())
            parcel.amounts.push_back({kind->id, count});
    }
    return parcel;
}

// Returns the boxes that this boss leaves after this result. Each has the last rank that gets it, its name, and its
// contents.
static engine::JSONNode BoxesOf(const std::string& boss, bool won) {
    enum Column { Name, Results };
    enum ResultColumn { IsWon, Boxes };
    static const engine::JSONNode bosses = ReadTopicTables("dungeons")["bossRaidRewardList"];
    for (int i = 1; i < bosses.Count(); i++) {  // the first row names the columns
        if (bosses[i][Name].AsText() != boss) continue;
        engine::JSONNode results = bosses[i][Results];
        for (int k = 0; k < results.Count(); k++)
            if ((results[k][IsWon].AsInt() == 1) == won) return results[k][Boxes];
    }
    return {};
}

// Returns the box for this rank, from 1 on: its name and its contents. Both are empty if there is none.
static std::pair<std::string, Parcel> BoxFor(const std::string& boss, bool won, int rank) {
    enum Column { LastRank, Name, Contents };
    engine::JSONNode boxes = BoxesOf(boss, won);
    if (!boxes) return {};
    for (int i = 0; i < boxes.Count(); i++)
        if (rank <= boxes[i][LastRank].AsInt()) return {boxes[i][Name].AsText(), ContentsOfBox(boxes[i][Contents])};
    return {};
}

// Each boss gives a player one box a day. Counts it, and returns false if he has already had it.
static bool TakeBoxOfToday(Store& store, const Character& player, const std::string& boss) {
    Counters counters = Counters::Of(store, player);
    int& boxes = counters["today/raid/" + boss];
    if (boxes > 0) return false;
    boxes++;
    counters.Save(store, player);
    return true;
}

// Returns false, and changes nothing, if a bag is full. `key`: the player's key in the store.
static bool PutIntoBag(Store& store, const std::string& key, Character player, const Parcel& parcel) {
    Belongings own = Belongings::Of(store, player);
    if (parcel.Open(store, player, own) != Parcel::success) return false;
    store.Put(key, player);
    own.Save(store, player);
    return true;
}

// Puts the box's contents into the player's bag. If the bag is full, or if he has left the raid, they come by letter.
// Returns false if he gets none.
static bool GiveBox(Store& store, const std::string& name, const std::string& boss, const Parcel& parcel, bool isHere) {
    auto owner = store.Get<NameOwner>(name);
    auto player = owner ? store.Get<Character>(owner->character) : std::nullopt;
    if (!player || parcel.IsEmpty()) return false;
    if (!TakeBoxOfToday(store, *player, boss)) return false;
    if (isHere && PutIntoBag(store, owner->character, *player, parcel)) return true;
    const char* reason = isHere ? "This didn't fit in your bag." : "Your share of the spoils.";
    Mails::Send(store, *player, {.title = boss, .text = reason, .parcel = parcel});
    return true;
}

// Whether the player has entered through the gate, and has done enough damage for a box. Where there is no gate,
// nobody is noted as he enters.
static bool HasEarnedBox(const RaidRoom& raid, const RaidPlace& player, bool hasGate) {
    // The game shows it as 1 %. Without this limit, a newcomer could win a fortune by one blow.
    constexpr double minShareOfDamage = .005;
    double allDamage = 0;
    for (auto& place : raid.places) allDamage += place.deal;
    const bool hasEntered = !hasGate || std::ranges::find(raid.came, player.name) != raid.came.end();
    return hasEntered && player.deal >= allDamage * minShareOfDamage;
}

void Raids::GiveBoxes(RaidRoom& raid, const std::string& room) {
    auto& rooms = server.world.rooms.core;
    const std::string boss = BossOf(rooms, room);
    const bool isRankedByGuild = RankType(rooms, room) == guildRanking, hasGate = !IsTower(rooms, room);
    const bool isWon = raid.IsWon();
    const auto guilds = RankGuilds(raid.places);
    const auto playersInside = rooms.PlayersIn(room);
    int ownRank = 0;
    for (auto& place : raid.places) {
        ownRank++;
        if (!HasEarnedBox(raid, place, hasGate)) continue;
        const auto guild = std::ranges::find(guilds, place.guild, &RaidPlace::name);
        const int rank = isRankedByGuild ? 1 + int(guild - guilds.begin()) : ownRank;
        auto [box, parcel] = BoxFor(boss, isWon, rank);
        const bool isHere = std::ranges::find(playersInside, place.name) != playersInside.end();
        if (GiveBox(server.world.store, place.name, boss, parcel, isHere)) place.box = box;
    }
}

// Tells the players in the room how the fight has ended. Those who have left hear it, too, if they get something.
static void SendEnd(EventServer& server, const std::string& room, const RaidRoom& raid) {
    std::map<std::string, bool> hasReward;  // by the player's name
    for (auto& name : server.world.rooms.core.PlayersIn(room)) hasReward[name] = false;
    for (auto& place : raid.places)
        if (!place.box.empty()) hasReward[place.name] = true;
    for (auto& [name, getsReward] : hasReward) {
        EventGuest* guest = server.FindGuest(name);
        if (!guest) continue;
        Json end;
        end["photonName"] = room;
        end["retCode"] = raid.state;
        end["hasReward"] = int(getsReward);
        guest->Emit("BOSSRAID_END", end);
    }
}

void Raids::End(const std::string& room, bool won) {
    RaidRoom raid = CurrentRoom(room);
    const bool hasBoss = !BossOf(server.world.rooms.core, room).empty();
    if (raid.IsOver() || !hasBoss) return;
    raid.state = won ? 1 : -1;
    raid.until = ServerTime() + bossRestSeconds;
    std::ranges::stable_sort(raid.places, std::greater(), &RaidPlace::deal);
    server.world.store.Together([&] {  // together, so that nobody is paid twice after a crash
        GiveBoxes(raid, room);
        server.world.store.Put(room, raid);
    });
    SendEnd(server, room, raid);
}

void Raids::Poll() {
    if (lastPollTime == ServerTime()) return;  // once a second is enough
    lastPollTime = ServerTime();
    auto roomsToSave = std::move(unsavedRooms);
    unsavedRooms.clear();
    for (auto& room : roomsToSave)
        server.world.rooms.core.onStandingRoomChanged(room);  // tries again to store its state
    for (auto& room : server.world.rooms.core.StandingRooms()) {
        RaidRoom raid = ReadSavedRoom(room);
        const bool isRunning = !raid.IsOver() && raid.until;
        if (isRunning && raid.until <= lastPollTime) End(room, raid.HasBossFallen());
    }
}

// --- Entering, the list of raids, and results

int Raids::Enter(const EventGuest& guest, const std::string& room) {
    constexpr int full = -2;
    constexpr int cleared = -3;
    constexpr int failed = -4;
    constexpr int unknown = -1;
    auto& rooms = server.world.rooms.core;
    auto* options = rooms.Look(room);
    if (!options || BossOf(rooms, room).empty()) return unknown;
    RaidRoom raid = CurrentRoom(room);
    if (raid.IsOver()) return raid.IsWon() ? cleared : failed;
    if (raid.HasBossFallen()) return cleared;  // late hits still count, but nobody else can strike him
    auto players = rooms.PlayersIn(room);
    const bool isInside = std::ranges::find(players, guest.name) != players.end();  // his game asks again
    if (!isInside && int(players.size()) >= options->limit) return full;
    if (std::ranges::find(raid.came, guest.name) == raid.came.end()) raid.came.push_back(guest.name);
    server.world.store.Put(room, raid);
    return 1;
}

static Json RaidToJson(RoomServerCore& rooms, const std::string& room, const RaidRoom& raid, int number) {
    const auto& options = *rooms.Look(room);
    Json json;
    json["maxMember"] = options.limit;
    json["memberCount"] = int(rooms.PlayersIn(room).size());
    json["isDied"] = raid.state;
    json["name"] = BossOf(rooms, room);
    json["roomNum"] = number;
    json["level"] = PropOf<int>(options.props, "Level");
    json["startDate"] = raid.IsOver() ? AsDate(raid.until) : "alive";
    return json;
}

Json Raids::List() {
    auto& rooms = server.world.rooms.core;
    Json all = Json::Object();
    all["retCode"] = 1;
    all["names"] = Json::Array();
    all["list"] = Json::Object();
    int lastNumber = 0;
    for (auto& room : rooms.StandingRooms()) {
        const bool isRaid = PropOf<std::string>(rooms.Look(room)->props, "Type") == "BossRaid";
        if (!isRaid) continue;
        lastNumber++;
        all["names"].Add(room);
        all["list"][room] = RaidToJson(rooms, room, CurrentRoom(room), lastNumber);
    }
    return all;
}

static Json PlaceToJson(const RaidPlace& place) {
    Json row;
    row["name"] = place.name;
    row["deal"] = std::to_string(std::llround(place.deal));
    row["Equipment_Name"] = place.box;
    row["itemCount"] = place.box.empty() ? 0 : 1;
    return row;
}

Json Raids::Result(const std::string& room) {
    auto raid = server.world.store.Get<RaidRoom>(room);
    Json result;
    const bool areBoxesGiven = raid && raid->IsOver();  // otherwise the game asks again
    result["retCode"] = areBoxesGiven ? 1 : 0;
    if (!areBoxesGiven) return result;
    result["dealGraph"]["guild"] = Json::Array();
    result["dealGraph"]["personal"] = Json::Array();
    double allDamage = 0;
    for (auto& player : raid->places) {
        result["dealGraph"]["personal"].Add(PlaceToJson(player));
        allDamage += player.deal;
    }
    if (RankType(server.world.rooms.core, room) == guildRanking)
        for (auto& guild : RankGuilds(raid->places)) result["dealGraph"]["guild"].Add(PlaceToJson(guild));
    result["totalDamage"] = std::to_string(std::llround(allDamage));
    return result;
}

// --- The players' equipment

void Raids::Dress(EventGuest& guest, Json look) {
    std::string room = server.world.rooms.core.RoomOf(guest.name);
    if (room.empty()) return;
    Leave(guest.id);  // forgets what he wore in his last room
    equipmentByRoom[room][guest.id] = std::move(look);
    Json all;
    all["List"] = Json::Array();
    for (auto& [id, one] : equipmentByRoom[room]) all["List"].Add(one);
    for (auto& [id, one] : equipmentByRoom[room])
        if (auto other = server.guests.find(id); other != server.guests.end())
            other->second.Emit("PlayerSetEquipment", all);
}

void Raids::Leave(int guest) {
    for (auto& [room, all] : equipmentByRoom) all.erase(guest);
    std::erase_if(equipmentByRoom, [](auto& one) { return one.second.empty(); });
}

// --- Events from the games

static const bool watcherRegistered = [] {
    EventServer::Watchers().push_back(
        {[](EventServer&, EventGuest&) {},
         [](EventServer& server, const EventGuest& guest) { Raids::Of(server).Leave(guest.id); },
         [](EventServer& server) { Raids::Of(server).Poll(); }});
    return true;
}();

EVENT("BOSSRAID_LIST") { call.from.Emit("BOSSRAID_LIST", Raids::Of(call.server).List()); }

EVENT("BOSSRAID_USERIN") {
    std::string room = call.data["photonName"].AsText();
    Json answer;
    answer["photonName"] = room;
    answer["retCode"] = Raids::Of(call.server).Enter(call.from, room);
    answer["rankingType"] = RankType(call.world.rooms.core, room);
    call.from.Emit("BOSSRAID_USERIN", answer);
}

EVENT("BOSSRAID_RESULT") {
    call.from.Emit("BOSSRAID_RESULT", Raids::Of(call.server).Result(call.data["photonName"].AsText()));
}

EVENT("BOSSRAID_PlayerSetEquipment") {
    constexpr int pieces = 15, longest = 1000;
    std::string equipment = call.data["equipment"].AsText();
    if (equipment.size() > longest || std::ranges::count(equipment, ',') != pieces - 1) return;
    Json look;
    look["equipment"] = equipment;
    look["gender"] = call.data["gender"].AsInt() ? 1 : 0;
    look["viewID"] = call.data["viewID"].AsInt();
    Raids::Of(call.server).Dress(call.from, std::move(look));
}

EVENT("BOSSRAID_USERKILL") {}  // a player was beaten; this has no effect

EVENT("BOSSRAID_USEROUT") { Raids::Of(call.server).Leave(call.from.id); }

}  // namespace sandbox
