// The monsters of stages and dungeons. They are as strong as suits players who get that far.
#include "sandbox/core/Monsters.h"

#include <numeric>

#include "engine/core/Math.h"
#include "engine/data/Json.h"
#include "sandbox/battle/stage/PartyStart.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Players.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/LevelCurve.h"
#include "sandbox/modes/Daily.h"

namespace sandbox {

using engine::JSONNode;

// Malika rises once more, with full health and twice as strong. So she begins with half of what others have.
static double LifeCount(const Monster& monster) { return monster.name == "Malika" ? 2 : 1; }

// Returns the damage of a hit by a typical player of the monster's level. The monster's health and defence are counted
// in such hits.
static double TypicalHit(const Monster& monster) {
    return 4 + monster.level + 1.2 * LevelCurve::TypicalPlayerSwordStrength(monster.level);
}
// Returns the attack that takes a typical player a share of his health. `luck`: 1 for a usual hit, less for a weaker
// one.
static double Attack(const Monster& monster, double luck) {
    double healthShare = (monster.isBoss ? .06 : .1) * monster.harm;
    // with a higher limit, auto play would lose every second stage
    double maxFactor = std::min(1.3, 1 + std::pow(monster.level / 140, 2));
    double difficultyFactor = std::min(monster.difficultyFactor, maxFactor);
    double damage = healthShare * LevelCurve::Health(monster.level) * difficultyFactor * difficultyFactor * luck;
    return engine::Round((LevelCurve::Defense(LevelCurve::TypicalPlayerArmorStrength(monster.level)) + damage) /
                         LifeCount(monster));
}

struct Column {
    const char *stageKey, *singleKey;  // the value's key in answers about stages, and in those about a single monster
    double (*value)(const Monster&);
};
static constexpr Column columns[] = {
    {"Monster_Level", "Monster_Level", [](auto& m) { return std::floor(m.level); }},
    {"Monster_AttackMIN", "Attack_Min", [](auto& m) { return Attack(m, .8); }},
    {"Monster_AttackMAX", "Attack_Max", [](auto& m) { return Attack(m, 1.2); }},
    {"Monster_HP", "HP",
     [](auto& m) { return engine::Round(8 * TypicalHit(m) * m.size * m.difficultyFactor / LifeCount(m)); }},
    {"Monster_DEF", "DEF", [](auto& m) { return engine::Round(TypicalHit(m) / 10 * m.armor / LifeCount(m)); }},
    {"Monster_CritRate", "CRIT_Rate", [](auto& m) { return m.isBoss ? 10. : 3; }},
    {"Monster_CritDamage", "CRIT_DMG", [](auto&) { return 2.; }},
    {"Event_Points", "Points", [](auto& m) { return m.isBoss ? 5. : 1; }},
    {"Last_Wave", "Last_Wave", [](auto& m) { return double(m.isBoss); }}};
static constexpr std::pair<const char*, double> sameForAll[] = {{"Monster_MovementSpeed", .03},
                                                                {"MS_TimeScale", .5},
                                                                {"ASPD_TimeScale", .9},
                                                                // The game does not use these:
                                                                {"Delay1", 0},
                                                                {"Delay2", 0},
                                                                {"Attack1", 1},
                                                                {"Attack2", 1.1},
                                                                {"Attack3", 1.2},
                                                                {"Attack4", 1.3},
                                                                {"Monster_Skill", 1.5},
                                                                {"Attack_Frequency1", 0},
                                                                {"Attack_Frequency2", 0},
                                                                {"Attack_Frequency3", 0},
                                                                {"Attack_Frequency4", 0},
                                                                {"Skill_Frequency", 0}};

using Monsters = std::vector<Monster>;
using Waves = std::vector<std::vector<int>>;  // for each wave, how many monsters of each kind
constexpr std::size_t waveCount = 6;          // the game always reads this many waves, empty ones too

static std::string Join(const std::vector<std::string>& texts, char between) {
    std::string all;
    for (std::size_t i = 0; i < texts.size(); i++) {
        if (i) all += between;
        all += texts[i];
    }
    return all;
}

// Whether each monster of a wave gets a position, or all monsters of a kind get one together.
enum class PositionFor { EachMonster, EachKind };

// Returns the positions of a wave's monsters of one kind. The wave stands in a row that begins at `first`, in front of
// the player.
static std::string PositionsOf(const std::vector<int>& wave, std::size_t kind, PositionFor positionFor) {
    constexpr int first = 12, apart = 3;  // so close that one swing of the sword hits two monsters
    int before = std::accumulate(wave.begin(), wave.begin() + std::ptrdiff_t(kind), 0);
    int count = positionFor == PositionFor::EachKind ? 1 : wave[kind];
    std::vector<std::string> positions;
    for (int i = 0; i < count; i++) positions.push_back(std::to_string(first + apart * (before + i)));
    return positions.empty() ? "0" : Join(positions, ',');
}

// Adds the monster's values to the lists of all monsters' values.
static void AddMonster(Json& answer, const Monster& monster) {
    answer["Monster_Name"].Add(monster.name);
    for (auto& column : columns) answer[column.stageKey].Add(column.value(monster));
    for (auto [name, value] : sameForAll) answer[name].Add(value);
    answer["Bonus_Exp"].Add(monster.part);
}
static std::string PositionsInAllWaves(const Waves& waves, std::size_t kind, PositionFor positionFor) {
    std::vector<std::string> positions;
    for (auto& wave : waves) positions.push_back(PositionsOf(wave, kind, positionFor));
    return Join(positions, '/');
}
static std::string CountsToText(const Waves& waves) {  // like "2,1,0+1,1,1"
    std::vector<std::string> texts;
    for (auto& wave : waves) {
        std::vector<std::string> counts;
        for (int count : wave) counts.push_back(std::to_string(count));
        texts.push_back(Join(counts, ','));
    }
    return Join(texts, '+');
}
static int CountMonsters(const Waves& waves) {
    int total = 0;
    for (auto& wave : waves) total = std::accumulate(wave.begin(), wave.end(), total);
    return total;
}

// Writes the monsters as the game reads them for a stage.
static void AnswerWithStageMonsters(Json& answer, const Monsters& monsters, Waves waves, PositionFor positionFor) {
    waves.resize(waveCount, std::vector<int>(monsters.size()));
    answer["Gold"] = 0;
    answer["Dia"] = 0;
    answer["Etc"] = "2,4,6";
    for (std::size_t kind = 0; kind < monsters.size(); kind++) {
        AddMonster(answer, monsters[kind]);
        answer["Postion"].Add(PositionsInAllWaves(waves, kind, positionFor));
    }
    answer["Wave_Info"] = CountsToText(waves);
    answer["ToTal_Monster"] = CountMonsters(waves);
}

Json SingleMonsterToJson(const Monster& monster) {
    Json row;
    row["Monster_Name"] = monster.name;
    row["wave_info"] = "1+0+0+0+0+0";
    for (auto& column : columns) row[column.singleKey] = column.value(monster);
    for (auto [name, value] : sameForAll) row[name] = value;
    row["Bonus_Exp"] = monster.part;
    return row;
}

// --- Which monsters live where

// Returns the name with this number. Numbers beyond the last name begin again with the first. The table's first row
// names the columns.
static std::string NameInTable(const char* table, int number) {
    static const JSONNode places = ReadTopicTables("places");
    JSONNode rows = places[table];
    return rows[1 + number % (rows.Count() - 1)][0].AsText();
}
std::string CommonMonsterName(int number) { return NameInTable("MonsterName", number); }
std::string BossMonster(int number) { return NameInTable("BossMonster", number); }

struct MapMonsters {
    std::vector<std::string> common;
    std::string boss;
};
// Reads the map's row in places.json. `tools/pack` reads the same rows for the panel before a stage.
static MapMonsters MonstersOfMap(int map) {
    static const JSONNode maps = ReadTopicTables("places")["MapInfo"];
    JSONNode row = maps[1 + map], common = row[2];  // after name and description
    MapMonsters here{{}, row[3].AsText()};
    for (int i = 0; i < common.Count(); i++) here.common.push_back(common[i].AsText());
    if (here.common.size() != 3 || here.boss.empty())
        engine::Fail("sandbox/tables/places.json: " + row[0].AsText() + " needs three monsters and a boss");
    return here;
}

static double ShareOfRange(double from, double to, double level) {
    return std::clamp((level - from) / (to - from), 0., 1.);
}

// Most companions fall before the boss does. So from level 16 on, he hits a fifth less hard, and two fifths if his hits
// come fast or reach far, because those land twice as often. Between levels 35 and 110, players would be too strong for
// him, so there he has more health.
static Monster Boss(const std::string& name, double level, double difficultyFactor) {
    constexpr std::string_view hitOften[] = {"Reaper", "Tren", "Hell hound", "SnowLady"};
    double lessHarm = std::ranges::find(hitOften, name) == std::end(hitOften) ? .2 : .4;
    return {.name = name,
            .level = level,
            .size = 11 + 1.5 * (ShareOfRange(35, 55, level) - ShareOfRange(90, 110, level)),  // his health
            .isBoss = true,
            .difficultyFactor = difficultyFactor,
            .harm = 1 - lessHarm * ShareOfRange(8, 16, level)};
}

// Returns how much of the experience each of `count` monsters gets: about `part`, but so that the rest can be divided
// evenly among `others`.
static int PartWithEvenRest(std::int64_t experience, int count, int part, int others) {
    auto leavesEvenRest = [&] {
        std::int64_t rest = experience - std::int64_t(count) * part;
        return rest > 0 && rest % others == 0;
    };
    for (int step = 1; !leavesEvenRest(); step++) part += step % 2 ? step : -step;  // one more, one less, two more...
    return part;
}

// Divides the stage's experience: each monster gets about the same part, and all parts together are exactly the whole.
static void DivideExperience(std::int64_t experience, Monsters& monsters, const Waves& waves) {
    std::vector<int> counts(monsters.size());
    for (auto& wave : waves)
        for (std::size_t kind = 0; kind < counts.size(); kind++) counts[kind] += wave[kind];
    int monstersLeft = std::accumulate(counts.begin(), counts.end(), 0);
    for (std::size_t kind = 0; kind < counts.size(); kind++) {
        int part = int(experience / monstersLeft);
        bool onlyOneKindFollows = kind + 2 == counts.size();
        if (onlyOneKindFollows) part = PartWithEvenRest(experience, counts[kind], part, counts.back());
        monsters[kind].part = part;
        experience -= std::int64_t(counts[kind]) * part;
        monstersLeft -= counts[kind];
    }
}

static void TellPartyOfLoading(ScriptCall& call) {  // a game that asks for monsters is loading the fight
    if (PartyStart::onMemberLoadingFight)
        PartyStart::onMemberLoadingFight(call, Players::CharacterInPlay(call, Players::Of(call)));
}

static bool HasBoss(int stage) { return stage % Progress::stagesPerMap == Progress::stagesPerMap - 1; }
static double DifficultyOf(int stage) {
    constexpr double initialDifficulty = .5, stagesToFullDifficulty = 120, maxDifficulty = 1.35;
    return std::min(maxDifficulty, initialDifficulty + stage / stagesToFullDifficulty);
}
// Returns one monster of each kind that lives in the stage: the map's three common ones, and perhaps its boss.
static Monsters KindsIn(int stage) {
    constexpr double sizes[] = {1, 1, 1.5};
    MapMonsters here = MonstersOfMap(stage / Progress::stagesPerMap);
    double level = Progress::MonsterLevel(stage), difficulty = DifficultyOf(stage);
    Monsters kinds;
    for (double size : sizes)
        kinds.push_back(
            {.name = here.common[kinds.size()], .level = level, .size = size, .difficultyFactor = difficulty});
    if (HasBoss(stage)) kinds.push_back(Boss(here.boss, level, difficulty));
    return kinds;
}
static Waves WavesIn(int stage) {
    constexpr int fourthWaveFrom = 8;  // the ninth stage of each map
    if (HasBoss(stage)) return {{2, 1, 0, 0}, {1, 1, 1, 0}, {1, 0, 0, 1}};
    Waves waves = {{2, 1, 0}, {1, 1, 1}, {1, 1, 1}};
    if (stage % Progress::stagesPerMap >= fourthWaveFrom) waves.push_back({1, 1, 1});
    return waves;
}

SCRIPT("MonsterSpawn/SpawnMonsterPerStage/renew_midSpawn_Monster", "monsterlist") {
    TellPartyOfLoading(call);
    int stage = std::clamp(call.Number("stage") - 1, 0, Progress::stages - 1);
    Monsters monsters = KindsIn(stage);
    Waves waves = WavesIn(stage);
    DivideExperience(Progress::ExperienceOf(stage), monsters, waves);
    AnswerWithStageMonsters(call.answer, monsters, waves, PositionFor::EachMonster);
}

SCRIPT("MonsterSpawn/SpawnMonsterPerStage/renew_midSpawn_ChaosGate_Monster", "chaosgate_monster") {
    // The stage would be won once all these monsters have fallen. It must never be won, so the first wave has far too
    // many monsters. The game lets only the first ones of a wave appear.
    constexpr int never = 99999, kinds = 5;
    double level = Players::CharacterInPlay(call, Players::Of(call)).level;
    Monsters monsters;
    for (int i = 0; i < kinds; i++)
        monsters.push_back({.name = CommonMonsterName(7 * i), .level = level, .size = .3, .armor = .01, .harm = .15});
    Waves waves(waveCount, std::vector<int>(kinds, 1));
    waves[0].back() = never;
    AnswerWithStageMonsters(call.answer, monsters, waves, PositionFor::EachKind);
}

SCRIPT("MonsterSpawn/SpawnMonsterPerStage/renew_DayDungen_Spawn_Monster", "DayDungen_Monster") {
    TellPartyOfLoading(call);
    enum Column { Day, Grade, Difficulty, MonsterName = 4 };
    static const JSONNode dungeons = ReadTopicTables("dungeons")["DayDungen"]["DayDungen_Information"];
    int difficulty = call.Number("battle_Type");
    for (int i = 1; i < dungeons.Count(); i++) {
        JSONNode dungeon = dungeons[i];
        if (dungeon[Day].AsInt() != call.Number("dayID") || dungeon[Grade].AsInt() != call.Number("grade") ||
            dungeon[Difficulty].AsInt() != difficulty)
            continue;
        Monster monster{
            .name = dungeon[MonsterName].AsText(), .level = double(Daily::MonsterLevel(difficulty)), .size = 2};
        Waves oneInEach = {{1}, {1}, {1}};
        return AnswerWithStageMonsters(call.answer, {monster}, oneInEach, PositionFor::EachKind);
    }
    call.Refuse(-10);
}

// Returns a name without "_", which the game would take for the end of the name in a party's dungeon.
static std::string NameWithoutUnderscore(int number) {
    while (CommonMonsterName(number).find('_') != std::string::npos) number++;
    return CommonMonsterName(number);
}
static Monsters PartyDungeonMonsters(int dungeon, int players) {
    int commonKinds = dungeon < 4 ? 6 : 3;  // fixed numbers, because the game itself knows the waves
    double level = 20. + 8 * dungeon, size = 1 + .5 * players;
    Monsters monsters;
    for (int i = 0; i < commonKinds; i++)
        monsters.push_back({.name = NameWithoutUnderscore(5 * i + dungeon), .level = level, .size = size});
    monsters.push_back({.name = BossMonster(dungeon), .level = level, .size = 6 * size, .isBoss = true});
    return monsters;
}
static void AddBossSkill(Json& skills, int type, int value) {
    Json skill;
    skill["executeType"] = type;
    skill["executeValue"] = value;
    skills.Add(std::move(skill));
}

SCRIPT("MonsterSpawn/SpawnMonsterPerStage/cooperativeMissionSpawn", "cooperativeMissionSpawn") {
    TellPartyOfLoading(call);
    int dungeon = std::clamp(call.Number("idx"), 0, 99), players = std::clamp(call.Number("partyCount"), 1, 4);
    Monsters monsters = PartyDungeonMonsters(dungeon, players);
    Waves oneOfEach = {std::vector<int>(monsters.size(), 1)};
    AnswerWithStageMonsters(call.answer, monsters, oneOfEach, PositionFor::EachKind);
    constexpr int damagePercent = 1, stunSeconds = 3, death = 4;  // the types of skills
    Json& skills = call.answer["Skill_List"];
    AddBossSkill(skills, damagePercent, 30);
    AddBossSkill(skills, stunSeconds, 2);
    AddBossSkill(skills, death, 0);
}

SCRIPT("MonsterSpawn/SpawnMonsterPerStage/equipmentDungeonMonsters", "equipmentDungeonMonsters") {
    Players::RefuseUnlessSignedIn(call);
    constexpr double levels[] = {45, 60, 80, 110}, size = 12;
    static const JSONNode dungeons = ReadTopicTables("dungeons")["equipmentDungeonList"];
    for (int i = 1; i < dungeons.Count(); i++) {
        Json dungeon;
        dungeon["idx"] = dungeons[i][0].AsInt();
        double level = levels[std::min(i, int(std::size(levels))) - 1];
        dungeon["monsterList"].Add(SingleMonsterToJson({.name = BossMonster(i), .level = level, .size = size}));
        call.answer["list"].Add(std::move(dungeon));
    }
}

// From about level 10 on the first floor to level 110 on the sixtieth.
Monster TowerMonster(int floor) { return {.name = BossMonster(floor), .level = 8 + 1.7 * floor, .size = 9}; }

}  // namespace sandbox
