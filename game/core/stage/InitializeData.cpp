#include "game/core/stage/InitializeData.h"

#include <numeric>

#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/stage/MonsterRequests.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/net/ServerFunction.h"

using namespace GameInformation;
using namespace MonsterRequests;

InitializeData& InitializeData::Instance() {
    static InitializeData instance;
    return instance;
}

// The first stage, in which the guide shows how to fight.
static const List<std::string> guidedStage = {"Willow", "1",           "2",    "2",    "35",
                                              "1",      "1",           "1.25", "0.03", "0",
                                              "0",      "2+3+0+0+0+0", "0.5",  "0.9",  "15,35/15,35,55/0/0/0/0",
                                              "0",      "0",           "0",    "0",    "0",
                                              "1",      "1",           "1",    "1",    "1",
                                              "0",      "0",           "0",    "0",    "0"};

// Nothing to ask where the monsters of the last stage come again.
static Task Ask(int stage, Action keep) {
    auto& daily = DailyDungeonData::Instance();
    switch (forestType) {
        case ForestType::FOREST:
            return MonsterSpawn(stage, keep);
        case ForestType::CHAOSGATE:
            return ChaosMonster(stage, keep);
        case ForestType::DAILYDUNGEON:
            return DailyDungeonMonster(daily.selectDay, daily.grade, daily.difficulty, keep);
        case ForestType::TEMPLE:
            return TempleMonster(keep);
        case ForestType::EQUIPMENT:
            return EquipmentDungeonMonster(keep);
        case ForestType::DESPAIRTOWER:
            return DespairTowerMonster(keep);
        case ForestType::OCCUPATION:
            return OccupationMonster(stage, keep);
        default:
            return {};
    }
}

Task InitializeData::LoadSpawnMonsterDetails(int stage) {
    BossSkillDamagePerPlayerHp = BossStunSkillDuration = {};
    bool isRaid = forestType == ForestType::BOSSRAID || forestType == ForestType::BATTLETOWER;
    if (isRaid) co_return;  // its room has the boss
    if (forestType == ForestType::FOREST && !TutorialDone()) {
        m_arrMonsterSpawnInfo = guidedStage;
    } else if (Task request =
                   Ask(stage, [this](auto& record) { m_arrMonsterSpawnInfo.assign(record.begin(), record.end()); })) {
        m_arrMonsterSpawnInfo.clear();
        co_await std::move(request);
    }
    if (m_arrMonsterSpawnInfo.empty()) Fail("no monsters came for the stage");

    InitMonsterInfoList();
    InitMonsterInfo();
    Waves waves = ReadWaves();
    InitTotalPoint(waves);
    InitMonsterPos(waves.Count());
    InitSpawnWave(waves);
}

static List<int> WholeNumbers(const std::string& texts, char between) {
    List<int> numbers;
    for (auto& text : Split(texts, between)) numbers.Add(ParseInt(text));
    return numbers;
}

void InitializeData::InitMonsterInfo() const {
    auto& record = m_arrMonsterSpawnInfo;
    MonsterName = MonsterNameSpawn = Split(record[Names], ',');
    const std::pair<SpawnSlot, List<float>*> decimals[] = {{Speed, &Monster_MovementSpeed},
                                                           {MoveTimescale, &Monster_MovementSpeedTimescale},
                                                           {AttackTimescale, &Monster_AttackSpeedTimescale},
                                                           {StartDelay, &Monster_StartDelay},
                                                           {MoveDelay, &Monster_MoveDelay},
                                                           {Attack1, &Monster_Attack1Coe},
                                                           {Attack2, &Monster_Attack2Coe},
                                                           {Attack3, &Monster_Attack3Coe},
                                                           {Attack4, &Monster_Attack4Coe},
                                                           {Skill1, &Monster_Skill1Coe},
                                                           {Frequency1, &Monster_Attack1Freq},
                                                           {Frequency2, &Monster_Attack2Freq},
                                                           {Frequency3, &Monster_Attack3Freq},
                                                           {Frequency4, &Monster_Attack4Freq},
                                                           {SkillFrequency, &Monster_Skill1Freq}};
    for (auto& [slot, list] : decimals)
        for (auto& text : Split(record[slot], ',')) list->Add(float(ParseDouble(text)));

    MonsterEventPoints = WholeNumbers(record[EventPoints], '+');
    MonsterExperienceBonus = WholeNumbers(record[ExperienceBonus], '+');
    MonsterOfficialLastWave = WholeNumbers(record[LastWave], ',');

    const std::pair<SpawnSlot, List<double>*> strengths[] = {{AttackMin, &Monster_AttackMin},
                                                             {AttackMax, &Monster_AttackMax},
                                                             {HitPoints, &Monster_HP},
                                                             {Defense, &Monster_DEF}};
    for (auto& [slot, list] : strengths) Util::SetListInt_doubleArrayFromStringArr(Split(record[slot], ','), *list);
    const std::pair<SpawnSlot, List<int>*> wholes[] = {
        {CritRate, &Monster_CritRate}, {CritDamage, &Monster_CritDamage}, {Levels, &Monster_Level}};
    for (auto& [slot, list] : wholes) Util::SetListInt_IntArrayFromStringArr(Split(record[slot], ','), *list);
}

InitializeData::Waves InitializeData::ReadWaves() const {
    Waves waves;
    for (auto& row : Split(m_arrMonsterSpawnInfo[MonsterRequests::Waves], '+')) {
        waves.Add(WholeNumbers(row, ','));
        if (waves.back().Count() != MonsterNameSpawn.Count()) Fail("a wave does not say how many of each kind come");
    }
    return waves;
}

void InitializeData::InitTotalPoint(const Waves& waves) const {
    MonsterTotal = 0;
    for (auto& wave : waves) MonsterTotal += std::accumulate(wave.begin(), wave.end(), 0);
}

void InitializeData::InitMonsterPos(int waves) const {
    List<std::string> kinds = Split(m_arrMonsterSpawnInfo[Positions], '+');
    MonsterOfficialSpawnPosition.assign(std::size_t(waves), {});
    for (int kind = 0; kind < MonsterNameSpawn.Count(); kind++) {
        List<std::string> places = Split(kinds[kind], '/');
        for (int wave = 0; wave < waves; wave++) MonsterOfficialSpawnPosition[wave].Add(places[wave]);
    }
}

void InitializeData::InitSpawnWave(const Waves& waves) {
    if (forestType == ForestType::NONE || forestType == ForestType::BOSSRAID || forestType == ForestType::BATTLETOWER)
        return;
    MonsterOfficialSpawnCount = waves;
    for (auto& wave : waves) monsterNeedTokill += std::accumulate(wave.begin(), wave.end(), 0);

    bool ofGroups = forestType == ForestType::CHAOSGATE;
    if (ofGroups) GroupForChaosGate(waves);
    // Elsewhere a wave without the first kind of monster does not count.
    TotalWave = int(std::count_if(waves.begin(), waves.end(), [&](const List<int>& wave) {
        return ofGroups ? std::any_of(wave.begin(), wave.end(), [](int count) { return count > 0; }) : wave[0] > 0;
    }));

    if (forestType != ForestType::FOREST && forestType != ForestType::TEMPLE) return;
    if (RoomClient::Game().IsMaster()) {
        RoomClient::Game().SetRoomProps({{"NeedToKill", monsterNeedTokill}});
        Log("TemplePops maked : " + std::to_string(monsterNeedTokill));
    }
}

// A group closes as soon as a wave has brought it to its size; the rest of that wave stays away.
void InitializeData::GroupForChaosGate(const Waves& waves) {
    constexpr int WAVE_MAX_MONSTER = 5;
    m_listListTest.clear();
    Group open;
    for (int wave = 0; wave < waves.Count(); wave++) {
        int sum = 0;
        for (int kind = 0; kind < waves[wave].Count(); kind++) {
            int& count = MonsterOfficialSpawnCount[wave][kind];
            if (sum >= WAVE_MAX_MONSTER) count = 0;
            if (count <= 0) continue;
            open.Add({kind, count});
            sum += count;
            if (sum >= WAVE_MAX_MONSTER) m_listListTest.Add(std::exchange(open, {}));
        }
    }
}
