// The territory: ten stages. The winner of a stage holds it for his guild until the day's end, and the next player
// there fights a likeness of him.
#include <map>
#include <set>

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/core/Monsters.h"
#include "sandbox/events/EventServer.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Guilds.h"
#include "sandbox/social/Mails.h"

namespace sandbox {

struct HeldStage {  // stored by the stage's number
    int stage = 0, holder = 0, guild = 0, level = 1;
    std::string holderName, guildName, look;  // look: JSON from `CheckedLook`
};
RECORD(HeldStage, stage, holder, guild, level, holderName, guildName, look)

struct TerritoryEntry {  // stored by the character's number
    std::string period;
    int count = 0;  // how many entries he has paid for
    int stage = 0;  // he may fight on this stage, but has not paid yet
};
RECORD(TerritoryEntry, period, count, stage)

// the player who may fight on a stage now; stored by stage, so that he can go on when the servers restart
struct TerritoryAttempt {
    int stage = 0;
    std::string who;
    std::int64_t until = 0;                   // when somebody else may try
    engine::DateTime disconnectedSince = {};  // his game has had no connection since then
};
PART_RECORD(TerritoryAttempt, stage, who, until)

struct TerritoryPeriod {
    std::string now;
};
RECORD(TerritoryPeriod, now)

constexpr int stages = 10, pointsPerStage = 10, priceStep = 5, badRequest = -10;
constexpr double breakSeconds = 10 * 60;
constexpr int maxFightSeconds = 120;  // counted from entering the stage, before the fight begins

namespace {

using engine::DateTime;
using engine::JSONNode;

// The date that a fight counts for. The last ten minutes of a day, when the territory is closed, belong to the next
// one.
std::string CurrentPeriod(double aheadSeconds = 0) {
    return DateTime::Now().AddSeconds(breakSeconds + aheadSeconds).ToString("yyyy-MM-dd");
}
// Whether the territory is open now, and stays open for so many seconds.
bool IsOpen(double seconds = 0) { return CurrentPeriod(seconds) == DateTime::Now().ToString("yyyy-MM-dd"); }
// Whether a fight may begin: its price would be lost if the territory closed before its end.
bool MayBeginFight() { return IsOpen(maxFightSeconds); }

std::optional<HeldStage> FindHeldStage(Store& store, int stage) { return store.Get<HeldStage>(std::to_string(stage)); }

// In a new period, sends diamonds to all who held stages, and empties the stages.
void EndPeriodIfOver(Store& store) {
    constexpr int diamondsPerStage = 10, maxPaidStages = 3;
    if (store.Get<TerritoryPeriod>("").value_or(TerritoryPeriod()).now == CurrentPeriod()) return;
    store.Together([&] {
        std::map<std::pair<std::string, int>, int> held;
        for (auto& stage : store.All<HeldStage>()) held[{stage.holderName, stage.holder}]++;
        for (auto& [who, count] : held)
            if (auto holder =
                    Players::FindByNameAndNumber(store, who.first, who.second))  // null: another has his name now
                Mails::Send(store, *holder,
                            {.title = "Territory",
                             .text = "Your reward for the stages you held at day's end.",
                             .parcel = {{{Gems, diamondsPerStage * std::min(count, maxPaidStages)}}}});
        for (int stage = 1; stage <= stages; stage++) store.Remove<HeldStage>(std::to_string(stage));
        store.Put("", TerritoryPeriod{CurrentPeriod()});
    });
}

TerritoryEntry EntryOf(Store& store, const Character& who) {
    auto entry = store.Get<TerritoryEntry>(std::to_string(who.number)).value_or(TerritoryEntry());
    return entry.period == CurrentPeriod() ? entry : TerritoryEntry{CurrentPeriod()};
}

Monster Defender(int stage) { return {.name = BossMonster(stage), .level = 11. * stage, .size = 10}; }

template <class Kind>
int FindKindId(const std::string& name, const std::vector<Kind>& kinds) {  // returns 0 if there is no such kind
    auto known = std::ranges::find_if(kinds, [&name](const Kind& kind) { return kind.name == name; });
    return known != kinds.end() ? known->id : 0;
}
template <class Kind>
std::string KnownNameOrEmpty(const std::string& name, const std::vector<Kind>& kinds) {
    return std::ranges::count(kinds, name, &Kind::name) ? name : "empty";
}
void CopyCostumes(const JSONNode& told, Json& look) {
    for (const char* key : {"WEAPONCOS", "BACKCOS", "HEADCOS", "AURAEFFECTCOS", "TITLECOSCOS", "SHIRTCOS", "PANTSCOS"})
        look[key] = KnownNameOrEmpty(told[key].AsText(), Catalogue::Costumes());
    // The game calls the ids of these two costumes their levels.
    look["SHIRTLEVEL"] = FindKindId(told["SHIRTCOS"].AsText(), Catalogue::Costumes());
    look["PANTSLEVEL"] = FindKindId(told["PANTSCOS"].AsText(), Catalogue::Costumes());
}

// Copies only known names and small numbers from the look that a game sends for its player. The server itself decides
// how strong the likeness is.
std::string CheckedLook(const JSONNode& told, int level) {
    constexpr std::size_t maxBytes = 4096;
    constexpr int maxStyles = 50;
    Json look;
    look["BasicInfo"] =
        SingleMonsterToJson({.name = "OccupationPlayer", .level = double(level), .size = Defender(1).size});
    look["BasicInfo"]["isMale"] = told["BasicInfo"]["isMale"].AsBool();
    const bool isTooLong = told.ToString_NoReplce().size() > maxBytes;
    if (isTooLong) return look.Text();
    for (const char* key : {"WEAPON", "GAUNTLET", "PANTS", "SHIRT", "SHOES"})
        look["EquipItems"][key] = KnownNameOrEmpty(told["EquipItems"][key].AsText(), Catalogue::Pieces());
    CopyCostumes(told["CostumeItems"], look["CostumeItems"]);
    for (const char* key : {"Hair_Style", "Face_Style"})
        look["HairAndFace"][key] = std::clamp(told["HairAndFace"][key].AsInt(), 0, maxStyles);
    return look.Text();
}

// --- Who may fight on which stage

struct Territory {
    explicit Territory(EventServer& server) : server(server), store(server.world.store) {
        for (auto& attempt : store.All<TerritoryAttempt>()) attempts[attempt.stage] = attempt;
    }
    EventServer& server;
    Store& store;
    std::map<int, TerritoryAttempt> attempts;  // by stage
    std::set<int> mapViewers;                  // connections of the games that show the map
    std::map<int, std::string> emblems;        // each guild's emblem, as the maps show it
    std::int64_t lastCheckTime = 0;

    bool HasPaid(const TerritoryAttempt& attempt) const {
        auto who = Players::FindByName(store, attempt.who);
        TerritoryEntry entry = who ? EntryOf(store, *who) : TerritoryEntry();
        const bool mustStillPay = entry.stage == attempt.stage;
        return entry.count && !mustStillPay;
    }

    std::string EmblemOf(int guild) const {
        auto found = guild ? store.Get<Guild>(std::to_string(guild)) : std::nullopt;
        return found ? found->emblem : "";
    }
    void SendToMapViewers(const char* event, const Json& data) {
        for (int link : mapViewers) {
            auto guest = server.guests.find(link);
            if (guest != server.guests.end()) guest->second.Emit(event, data);
        }
    }
    // Sends new guild emblems to the games that show the map.
    void SendEmblems() {
        if (mapViewers.empty()) return;
        for (int stage = 1; stage <= stages; stage++) {
            auto held = FindHeldStage(store, stage);
            if (!held) continue;
            const std::string emblem = EmblemOf(held->guild), shownEmblem = emblems[held->guild];
            emblems[held->guild] = emblem;
            if (shownEmblem.empty() || shownEmblem == emblem) continue;
            Json changed;
            changed["guildId"] = held->guild;
            changed["emblem"] = emblem;
            SendToMapViewers("GUILD_OCCUPATION_CHANGE_EMBLEM", changed);
        }
    }

    const char* StateOf(int stage, bool isHeld) const {
        auto attempt = attempts.find(stage);
        if (attempt != attempts.end()) return HasPaid(attempt->second) ? "PROGRESSING" : "ENTERING";
        return isHeld ? "COMPLEATE" : "EMPTY";
    }
    Json StageToJson(int stage) const {
        Json told;
        auto held = FindHeldStage(store, stage);
        told["stage"] = stage;
        told["point"] = pointsPerStage;
        told["state"] = StateOf(stage, held.has_value());
        HeldStage by = held.value_or(HeldStage());
        Json &user = told["userInfo"], &guild = told["guildInfo"], &monster = told["monsterInfo"];
        user["id"] = by.holder;
        user["serverId"] = by.holder ? 1 : 0;
        user["name"] = by.holderName;
        user["charData"] = held ? Json::Raw(by.look) : Json::Object();
        guild["id"] = by.guild;
        guild["name"] = by.guildName;
        guild["emblem"] = EmblemOf(by.guild);
        monster["id"] = stage;
        monster["name"] = Defender(stage).name;
        monster["level"] = int(Defender(stage).level);
        return told;
    }
    void SendStage(int stage) { SendToMapViewers("GUILD_OCCUPATION_SET_STAGE", StageToJson(stage)); }
    int StageWhereMayFight(std::string_view who) const {  // 0: nowhere
        for (auto& [stage, attempt] : attempts)
            if (attempt.who == who) return stage;
        return 0;
    }
    void RemoveAttempt(int stage) {
        if (!attempts.erase(stage)) return;
        store.Remove<TerritoryAttempt>(std::to_string(stage));
        SendStage(stage);
    }
};
Territory& TerritoryOf(EventCall& call) { return call.server.FeatureData<Territory>(); }

// Whether the player's game has had no connection for so long that somebody else may try.
bool HasLeft(TerritoryAttempt& attempt, bool isConnected) {
    constexpr double maxGapSeconds = 30;
    const DateTime now = DateTime::UtcNow();
    if (isConnected) {
        attempt.disconnectedSince = DateTime();
        return false;
    }
    const bool hasJustLeft = !attempt.disconnectedSince.milliseconds;
    if (hasJustLeft) attempt.disconnectedSince = now;
    return now > attempt.disconnectedSince.AddSeconds(maxGapSeconds);
}

void EndStaleAttempts(Territory& territory) {
    for (auto& [stage, attempt] : std::map(territory.attempts)) {  // a copy, as the loop removes attempts
        EventGuest* guest = territory.server.FindGuest(attempt.who);
        const bool isConnected = guest, hasLeft = HasLeft(territory.attempts[stage], isConnected);
        const bool isInTime = ServerTime() < CorrectFutureTime(attempt.until, maxFightSeconds);
        if (!hasLeft && isInTime && IsOpen()) continue;
        if (isConnected) guest->Emit("GUILD_OCCUPATION_TIMEOUT");
        territory.RemoveAttempt(stage);
    }
}

void UpdateTerritory(EventServer& server) {
    auto& territory = server.FeatureData<Territory>();
    const bool isNextSecond = territory.lastCheckTime != ServerTime();
    if (isNextSecond) {
        territory.lastCheckTime = ServerTime();
        // there is no period yet if nobody has ever opened the map
        if (territory.store.Get<TerritoryPeriod>("")) EndPeriodIfOver(territory.store);
        territory.SendEmblems();
    }
    EndStaleAttempts(territory);
}
const bool watcherRegistered = [] {
    EventServer::Watchers().push_back(
        {.named = [](EventServer&, EventGuest&) {},
         .gone = [](EventServer& server,
                    const EventGuest& guest) { server.FeatureData<Territory>().mapViewers.erase(guest.id); },
         .polled = UpdateTerritory});
    return true;
}();

}  // namespace

// --- The map

// Place and size of each stage's marker on the map.
constexpr const char* markers =
    R"(-330/-130/92/92\\\\-240/60/92/92\\\\-130/-90/92/92\\\\-90/130/92/92\\\\0/0/92/92\\\\70/-170/92/92\\\\)"
    R"(110/110/92/92\\\\190/-50/92/92\\\\270/130/92/92\\\\330/-120/92/92\\\\)";

// Tells until when fights may begin, or from when on they may begin again.
static void AddOpeningTime(Json& map, bool isOpen) {
    constexpr const char* format = "yyyy-MM-dd HH:mm:ss";
    // Today as long as fights may begin, afterwards tomorrow.
    const DateTime dateOfNextFight = DateTime::Parse(CurrentPeriod(maxFightSeconds));
    const DateTime lastStart = dateOfNextFight.AddDays(1).AddSeconds(-breakSeconds - maxFightSeconds);
    if (isOpen)
        map["endDate"] = lastStart.ToString(format);
    else
        map["nextStartDate"] = dateOfNextFight.ToString(format);
}

// The player has opened the map of the territory.
EVENT("GUILD_OCCUPATION_WORLDMAP_IN") {
    Territory& territory = TerritoryOf(call);
    EndPeriodIfOver(territory.store);
    territory.mapViewers.insert(call.from.id);
    const bool isOpen = MayBeginFight();
    Json map;
    map["possible"] = isOpen;
    map["ui_data"] = markers;
    map["state"] = isOpen ? "OPEN" : "BREAK_TIME";
    AddOpeningTime(map, isOpen);
    map["stagesInfo"] = Json::Array();
    for (int stage = 1; stage <= stages; stage++) map["stagesInfo"].Add(territory.StageToJson(stage));
    call.from.Emit("GUILD_OCCUPATION_WORLDMAP_IN", map);
}
EVENT("GUILD_OCCUPATION_WORLDMAP_OUT") { TerritoryOf(call).mapViewers.erase(call.from.id); }

// --- Entering a stage, paying, winning

static void BeginAttempt(Territory& territory, const Character& who, int stage) {
    const TerritoryAttempt attempt{stage, who.name, ServerTime() + maxFightSeconds};
    territory.attempts[stage] = attempt;
    territory.store.Put(std::to_string(stage), attempt);
    TerritoryEntry entry = EntryOf(territory.store, who);
    entry.stage = stage;
    territory.store.Put(std::to_string(who.number), entry);
    territory.SendStage(stage);
}

// Returns why the player can't fight on this stage; null: he can.
static const char* ReasonToRefuse(const Territory& territory, const Character& who, int stage) {
    const auto own = Guilds::Of(territory.store, who);
    if (!MayBeginFight()) return "Break Time";
    if (!own) return "No guilds are registered.";
    if (stage < 1 || stage > stages) return "There's no such stage.";
    const bool isOwnAttempt =
        stage == territory.StageWhereMayFight(who.name);  // his game may have ended during a fight there
    if (!isOwnAttempt && territory.attempts.contains(stage)) return "Someone's fighting there now.";
    const auto held = FindHeldStage(territory.store, stage);
    const Guild& ownGuild = own->first;
    return held && held->guild == ownGuild.id ? "Your guild holds this stage." : nullptr;
}

// The player wants to fight on a stage.
EVENT("GUILD_OCCUPATION_STAGE_IN") {
    Territory& territory = TerritoryOf(call);
    const int stage = call.data["stage"].AsInt();
    auto who = Players::FindByName(territory.store, call.from.name);
    if (!who) return;
    const char* refusal = ReasonToRefuse(territory, *who, stage);
    Json answer;
    answer["retCode"] = refusal ? 0 : 1;
    answer["message"] = refusal ? refusal : "";
    if (!refusal) {
        EndPeriodIfOver(territory.store);
        territory.RemoveAttempt(territory.StageWhereMayFight(who->name));
        BeginAttempt(territory, *who, stage);
    }
    call.from.Emit("GUILD_OCCUPATION_STAGE_IN", answer);
}

SCRIPT("Guild/occupationEnterCount", "guildOccupationFreeCount") {
    constexpr int totalDiamonds = 100;
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    call.answer["totalDia"] = totalDiamonds;
    call.answer["useDia"] = priceStep;
    call.answer["enterCount"] = EntryOf(call.store, character).count;
}

SCRIPT("Guild/occupationUseItemAndMonsterInfo", "occupationUseItemAndMonsterInfo") {
    Deal deal(call);
    TerritoryEntry entry = EntryOf(call.store, deal.character);
    int stage = call.Number("monsterId");
    // The attempt may be over: a phone can sleep for minutes between the map and the fight.
    auto attempt = call.store.Get<TerritoryAttempt>(std::to_string(stage));
    if (!attempt || attempt->who != deal.character.name || entry.stage != stage) call.Refuse(badRequest);
    constexpr int gold = 0;
    entry.count++;  // each entry of a day costs more
    deal.Pay(gold, priceStep * entry.count);
    entry.stage = 0;
    call.store.Put(std::to_string(deal.character.number), entry);
    deal.SaveAndAnswer();
    call.answer["dia"] = deal.character.gems;
    call.answer["monsterList"].Add(SingleMonsterToJson(Defender(stage)));
}

EVENT("GUILD_OCCUPATION_STAGE_IN_COMPLATE") {
    Territory& territory = TerritoryOf(call);
    int stage = territory.StageWhereMayFight(call.from.name);
    if (!stage) return call.from.Emit("GUILD_OCCUPATION_TIMEOUT");
    territory.SendStage(stage);
}

// The player reports that he has won. From now on he holds the stage for his guild.
EVENT("GUILD_OCCUPATION_STAGE_BATTLE_COMPLATE") {
    Territory& territory = TerritoryOf(call);
    const int stage = territory.StageWhereMayFight(call.from.name), reportedStage = call.data["stage"].AsInt();
    auto who = Players::FindByName(territory.store, call.from.name);
    auto own = who ? Guilds::Of(territory.store, *who) : std::nullopt;
    auto held = FindHeldStage(territory.store, reportedStage);
    // The game repeats its report if it has got no answer.
    const bool isRepeated = !stage && who && held && held->holder == who->number;
    if (isRepeated)
        return call.from.Emit("GUILD_OCCUPATION_STAGE_BATTLE_COMPLATE", territory.StageToJson(reportedStage));
    if (!stage || !own || !territory.HasPaid(territory.attempts[stage]) || !IsOpen())
        return call.from.Emit("GUILD_OCCUPATION_TIMEOUT");  // otherwise, the player would think he holds the stage
    auto& [guild, member] = *own;
    territory.store.Put(std::to_string(stage), HeldStage{stage, who->number, guild.id, who->level, who->name,
                                                         guild.name, CheckedLook(call.data["charData"], who->level)});
    territory.RemoveAttempt(stage);
    call.from.Emit("GUILD_OCCUPATION_STAGE_BATTLE_COMPLATE", territory.StageToJson(stage));
}

EVENT("GUILD_OCCUPATION_STAGE_OUT") {
    TerritoryOf(call).RemoveAttempt(TerritoryOf(call).StageWhereMayFight(call.from.name));
}
EVENT("GUILD_OCCUPATION_SET_EMPTY_STAGE") {
    TerritoryOf(call).RemoveAttempt(TerritoryOf(call).StageWhereMayFight(call.from.name));
}

}  // namespace sandbox
