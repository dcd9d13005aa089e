#include "game/core/stage/MonsterRequests.h"

#include <regex>

#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Account.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Towers.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

namespace {
struct StageMonsters {
    List<MonsterKind> kinds;
    List<List<int>> countsByWave;  // how many come, by wave and kind
};
}  // namespace

// --- Several kinds of monsters, in waves

static TaskOf<JSONNode> PostMonsterRequest(const char* script, const char* root, FormFields form) {
    auto answer = std::make_shared<JSONNode>();  // shared, because the answer may come after this task has been stopped
    form.insert(form.begin(), {"uuid", userUniqueID});
    co_await WWWUtility::PostQueued(std::string("MonsterSpawn/SpawnMonsterPerStage/") + script, std::move(form),
                                    [=](const std::string& text) { *answer = WWWUtility::Open(text, root); });
    if (!*answer) Fail("no monsters came for the stage");
    co_return *answer;
}

static StageMonsters ReadMonstersAndWaves(const JSONNode& answer) {
    return {MonsterKind::ReadStageMonsters(answer), MonsterKind::Waves(answer["Wave_Info"])};
}

// The first stage, in which the tutorial shows how to fight.
static StageMonsters TutorialStageMonsters() {
    return {{{.name = "Willow",
              .level = 1,
              .health = 35,
              .attackMin = 2,
              .attackMax = 2,
              .defence = 1,
              .criticalRate = 1,
              .speed = .03f,
              .walkTimescale = .5f,
              .attackTimescale = .9f,
              .places = {{15, 35}, {15, 35, 55}}}},
            {{2}, {3}}};
}

static TaskOf<StageMonsters> RequestChaosGateMonsters(int stage) {
    auto answer = std::make_shared<JSONNode>();
    co_await ServerFunction::ChaosGate().ChaosMonster(stage, [=](const JSONNode& monsters) { *answer = monsters; });
    if (!*answer) Fail("no monsters came for the chaos gate");
    co_return ReadMonstersAndWaves(*answer);
}

// --- The temple

static void ReadBossSkills(const JSONNode& skills) {
    enum { Blow = 1, OtherBlow, Stun, Kill };
    for (int i = 0; i < skills.Count(); i++) {
        float &damage = BossSkillDamagePerPlayerHp.at(std::size_t(i)), value = skills[i]["executeValue"].AsFloat();
        switch (skills[i]["executeType"].AsInt()) {
            case Blow:
            case OtherBlow:
                damage = value > 1 ? value / 100 : value;  // in percent, or the share itself
                break;
            case Stun:
                damage = .5f;
                BossStunSkillDuration.at(std::size_t(i)) = value;
                break;
            case Kill:
                damage = 1;
                break;
        }
    }
}

using TemplePlaces = List<List<List<int>>>;  // [kind][area]: where the monsters stand
static const TemplePlaces& PlacesInTemple(int dungeon) {
    constexpr int firstDungeons = 3;
    static const TemplePlaces inFirst{{{5, 15}, {6}, {}},  {{1, 21}, {16}, {}}, {{7, 17}, {12}, {}}, {{}, {3}, {5, 15}},
                                      {{}, {23}, {1, 21}}, {{}, {13}, {7, 17}}, {{14}, {14}, {14}}},
        inLater{
            {{5, 15}, {5, 15}, {5, 15}}, {{1, 21}, {1, 21}, {1, 21}}, {{7, 17}, {7, 17}, {7, 17}}, {{14}, {14}, {14}}};
    return dungeon <= firstDungeons ? inFirst : inLater;
}

// Gives each kind its places. Each area is a wave.
static void PlaceInAreas(StageMonsters& monsters, const TemplePlaces& places) {
    if (places.Count() != monsters.kinds.Count()) Fail("the temple has no place for so many kinds of monsters");
    monsters.countsByWave.assign(places[0].size(), {});
    for (int kind = 0; kind < places.Count(); kind++) {
        monsters.kinds[kind].places = places[kind];
        monsters.kinds[kind].isInLastWave = 0;
        for (int area = 0; area < monsters.countsByWave.Count(); area++)
            monsters.countsByWave[area].Add(places[kind][area].Count());
    }
}

static TaskOf<StageMonsters> RequestTempleMonsters() {
    const int dungeon = curCooperativeDungeonData.id, members = PartyLink::memberCount ? PartyLink::memberCount() : 1;
    const JSONNode answer =
        co_await PostMonsterRequest("cooperativeMissionSpawn", "cooperativeMissionSpawn",
                                    {{"idx", std::to_string(dungeon)}, {"partyCount", std::to_string(members)}});
    StageMonsters monsters{MonsterKind::ReadStageMonsters(answer), {}};
    static const std::regex number("_(?![A-Za-z])|[0-9]");  // "Malika_29" becomes "Malika", "satyrs_priest" stays
    for (auto& kind : monsters.kinds) kind.name = std::regex_replace(kind.name, number, "");
    PlaceInAreas(monsters, PlacesInTemple(dungeon));
    ReadBossSkills(answer["Skill_List"]);
    co_return monsters;
}

// --- Single monsters

static StageMonsters ReadSingleMonster(const JSONNode& monster) {
    StageMonsters monsters{{MonsterKind::Alone(monster)}, MonsterKind::Waves(monster["wave_info"])};
    monsters.kinds[0].isInLastWave = 0;
    monsters.kinds[0].places.assign(monsters.countsByWave.size(), {0});
    monsters.kinds[0].places[0] = {15};
    return monsters;
}

static TaskOf<StageMonsters> RequestEquipmentDungeonMonsters() {
    Answer dungeons = co_await Ask({.script = "MonsterSpawn/SpawnMonsterPerStage/equipmentDungeonMonsters",
                                    .root = "equipmentDungeonMonsters",
                                    .quiet = true,
                                    .isResultCodeOptional = true});
    const JSONNode list = dungeons.data["list"];
    for (int i = 0; i < list.Count(); i++)
        if (list[i]["idx"].AsInt() == equipmentDungeonId) co_return ReadSingleMonster(list[i]["monsterList"][0]);
    Fail("nobody guards this armoury");
}

static TaskOf<StageMonsters> RequestDespairTowerMonsters() {
    // The request also uses up a ticket or a free entry, so it fails if the player has none.
    constexpr int tooFewTickets = -74;
    Answer floor =
        co_await Ask({.script = "DespairTower/useItemAndMonsterInfo",
                      .root = "useItemAndMonsterInfo",
                      .form = {{"stage", std::to_string(DespairTowerCurStage)}},
                      .quiet = true,
                      .words = {{tooFewTickets, Format(Localization::Localize("More tickets needed: {0}."), 1)}},
                      .isResultCodeOptional = true});
    if (!floor) Fail("the tower stays closed");
    DespairTowerFreeCount = 0;
    co_return ReadSingleMonster(floor.data["monsterList"][0]);
}

// The player who holds the stage, as a monster.
static StageMonsters StageHolderAsMonster() {
    std::string data = CurrentOccStageUserInfo;
    std::erase(data, '\\');  // it may be a JSON text within a JSON text
    const JSONNode holder = JSONNode::Parse(data)["BasicInfo"];
    CurrentOccPlayerisMale = holder["isMale"].AsBool();
    MonsterKind kind = MonsterKind::Alone(holder);
    kind.speed = .3f;
    kind.isInLastWave = 0;
    kind.places = {{15}};
    return {{kind}, {{1}}};
}

static TaskOf<StageMonsters> RequestOccupationMonsters(int monsterId) {  // the request also takes the entry's price
    constexpr int attemptIsOver = -10;
    Answer defender = co_await Ask({.script = "Guild/occupationUseItemAndMonsterInfo",
                                    .root = "occupationUseItemAndMonsterInfo",
                                    .form = {{"monsterId", std::to_string(monsterId)}},
                                    .quiet = true,
                                    .words = {{attemptIsOver, "Time Out"}},
                                    .failedAttemptCodes = {0}});
    bool hasDefender = !CurrentOccHasNoPlayer || defender.data["monsterList"].Count();
    if (defender.code < 0 || defender.data.IsMissing() || !hasDefender) {
        EventClient::Game().Emit("GUILD_OCCUPATION_SET_EMPTY_STAGE");
        Fail("the stage cannot be entered");
    }
    co_return CurrentOccHasNoPlayer ? ReadSingleMonster(defender.data["monsterList"][0]) : StageHolderAsMonster();
}

// --- For every way to fight

static TaskOf<StageMonsters> RequestOrdinaryStageMonsters(int stage) {
    const std::string number = std::to_string(stage + 1);
    co_return ReadMonstersAndWaves(
        co_await PostMonsterRequest("renew_midSpawn_Monster", "monsterlist", {{"stage", number}}));
}

static TaskOf<StageMonsters> RequestDailyDungeonMonsters() {
    auto& dungeon = DailyDungeonData::Instance();
    co_return ReadMonstersAndWaves(co_await PostMonsterRequest("renew_DayDungen_Spawn_Monster", "DayDungen_Monster",
                                                               {{"dayID", std::to_string(dungeon.selectDay)},
                                                                {"grade", std::to_string(dungeon.grade)},
                                                                {"battle_Type", std::to_string(dungeon.difficulty)}}));
}

static TaskOf<StageMonsters> RequestMonsters(int stage) {
    switch (forestType) {
        case ForestType::FOREST:
            if (!TutorialDone()) co_return TutorialStageMonsters();
            co_return co_await RequestOrdinaryStageMonsters(stage);
        case ForestType::CHAOSGATE:
            co_return co_await RequestChaosGateMonsters(stage);
        case ForestType::DAILYDUNGEON:
            co_return co_await RequestDailyDungeonMonsters();
        case ForestType::TEMPLE:
            co_return co_await RequestTempleMonsters();
        case ForestType::EQUIPMENT:
            co_return co_await RequestEquipmentDungeonMonsters();
        case ForestType::DESPAIRTOWER:
            co_return co_await RequestDespairTowerMonsters();
        case ForestType::OCCUPATION:
            co_return co_await RequestOccupationMonsters(stage);
        default:
            Fail("no monsters are known there");
    }
}

Task LoadSpawnMonsterDetails(int stage) {
    BossSkillDamagePerPlayerHp = BossStunSkillDuration = {};
    bool isRaid = forestType == ForestType::BOSSRAID || forestType == ForestType::BATTLETOWER;
    if (isRaid) co_return;  // a raid's boss comes from the raid's room
    StageMonsters monsters = co_await RequestMonsters(stage);
    for (auto& wave : monsters.countsByWave)
        if (wave.Count() != monsters.kinds.Count()) Fail("a wave does not say how many of each kind come");
    for (auto& kind : monsters.kinds)
        if (kind.places.Count() < monsters.countsByWave.Count()) Fail(kind.name + " has no place in some wave");
    monsterKinds = std::move(monsters.kinds);
    monsterCountsByWave = std::move(monsters.countsByWave);
    monsterNeedTokill = CountMonstersFromWave(0);

    bool isPlayedByParties = forestType == ForestType::FOREST || forestType == ForestType::TEMPLE;
    if (!isPlayedByParties || !RoomClient::Game().IsMaster()) co_return;
    RoomClient::Game().SetRoomProps({{"NeedToKill", monsterNeedTokill}});
    Log("TemplePops maked : " + std::to_string(monsterNeedTokill));
}
