#include "game/core/stage/MonsterRequests.h"

#include <regex>

#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "game/core/records/PartyState.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Towers.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/net/Ask.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

namespace MonsterRequests {

struct Key {
    const char *inStage, *alone = inStage;
};
constexpr Key keys[SlotCount] = {{"Monster_Name"},
                                 {"Monster_Level"},
                                 {"Monster_AttackMIN", "Attack_Min"},
                                 {"Monster_AttackMAX", "Attack_Max"},
                                 {"Monster_HP", "HP"},
                                 {"Monster_DEF", "DEF"},
                                 {"Monster_CritRate", "CRIT_Rate"},
                                 {"Monster_CritDamage", "CRIT_DMG"},
                                 {"Monster_MovementSpeed"},
                                 {"Delay1"},
                                 {"Delay2"},
                                 {"Wave_Info", "wave_info"},
                                 {"MS_TimeScale"},
                                 {"ASPD_TimeScale"},
                                 {"Postion"},
                                 {"Event_Points", "Points"},
                                 {"Bonus_Exp"},
                                 {"Gold"},
                                 {"Dia"},
                                 {"Last_Wave"},
                                 {"Attack1"},
                                 {"Attack2"},
                                 {"Attack3"},
                                 {"Attack4"},
                                 {"Monster_Skill"},
                                 {"Attack_Frequency1"},
                                 {"Attack_Frequency2"},
                                 {"Attack_Frequency3"},
                                 {"Attack_Frequency4"},
                                 {"Skill_Frequency"}};

using Record = List<std::string>;

static std::string WithoutBrackets(std::string text) {
    std::erase_if(text, [](char c) { return c == '[' || c == ']'; });
    return text;
}
static std::string WithPlus(std::string text) {
    std::replace(text.begin(), text.end(), ',', '+');
    return text;
}

// Several kinds of monsters in waves.
static Record ReadStage(const JSONNode& answer) {
    Record record;
    for (auto& key : keys) record.Add(WithoutBrackets(answer[key.inStage].ToString()));
    for (SpawnSlot slot : {EventPoints, ExperienceBonus}) record[slot] = WithPlus(record[slot]);
    return record;
}

// One strong monster that comes alone.
static Record ReadLone(const JSONNode& monster) {
    Record record;
    for (auto& key : keys) record.Add(monster[key.alone].ToString());
    record[Positions] = "15 / 0 / 0 / 0 / 0 / 0";
    record[LastWave] = "0";
    return record;
}

static Task Request(const char* script, FormFields fields, EchoFunction echo) {
    fields.insert(fields.begin(), {"uuid", userUniqueID});
    return WWWUtility::PostInTurn(script, std::move(fields), std::move(echo));
}

Task MonsterSpawn(int stage, Action action) {
    return Request("MonsterSpawn/SpawnMonsterPerStage/renew_midSpawn_Monster", {{"stage", std::to_string(stage + 1)}},
                   [action](const std::string& text) {
                       JSONNode answer = WWWUtility::Open(text, "monsterlist"),
                                positions = answer[keys[Positions].inStage];
                       Record record = ReadStage(answer);
                       record[Positions].clear();
                       for (int kind = 0; kind < positions.Count(); kind++)
                           record[Positions] += (kind ? "+" : "") + WithoutBrackets(positions[kind].ToString());
                       action(record);
                   });
}

// Where each monster has one place, their list needs no commas of its own.
static EchoFunction OnePlaceEach(const char* root, Action action) {
    return [root, action](const std::string& text) {
        Record record = ReadStage(WWWUtility::Open(text, root));
        record[Positions] = WithPlus(record[Positions]);
        action(record);
    };
}
Task ChaosMonster(int stage, Action action) {
    return Request("MonsterSpawn/SpawnMonsterPerStage/renew_midSpawn_ChaosGate_Monster",
                   {{"stage", std::to_string(stage + 1)}}, OnePlaceEach("chaosgate_monster", action));
}
Task DailyDungeonMonster(int day, int grade, int difficulty, Action action) {
    return Request(
        "MonsterSpawn/SpawnMonsterPerStage/renew_DayDungen_Spawn_Monster",
        {{"dayID", std::to_string(day)}, {"grade", std::to_string(grade)}, {"battle_Type", std::to_string(difficulty)}},
        OnePlaceEach("DayDungen_Monster", action));
}

// --- The party's dungeons

static void ReadBossSkills(const JSONNode& skills) {
    for (int i = 0; i < skills.Count(); i++) {
        float &damage = BossSkillDamagePerPlayerHp.at(std::size_t(i)), value = skills[i]["executeValue"].AsFloat();
        switch (skills[i]["executeType"].AsInt()) {
            case 1:
            case 2:
                damage = value / 100;
                break;
            case 3:
                damage = .5f, BossStunSkillDuration.at(std::size_t(i)) = value;
                break;
            case 4:
                damage = 1;
                break;
        }
    }
}

Task TempleMonster(Action action) {
    int members = PartyLink::memberCount ? PartyLink::memberCount() : 1;
    return Request(
        "MonsterSpawn/SpawnMonsterPerStage/cooperativeMissionSpawn",
        {{"idx", std::to_string(curCooperativeDungeonData.id)}, {"partyCount", std::to_string(members)}},
        [action, isFirst = curCooperativeDungeonData.id < 4](const std::string& text) {
            JSONNode answer = WWWUtility::Open(text, "cooperativeMissionSpawn");
            Record record = ReadStage(answer);
            static const std::regex number("_(?![A-Za-z])|[0-9]");  // "Malika_29" is Malika, satyrs_priest itself
            record[Names] = std::regex_replace(record[Names], number, "");
            record[Waves] = isFirst ? "2,2,2,0,0,0,1+1,1,1,1,1,1,1+0,0,0,2,2,2,1" : "2,2,2,1+2,2,2,1+2,2,2,1";
            record[Positions] = isFirst ? "5,15/6/0+1,21/16/0+7,17/12/0+0/3/5,15+0/23/1,21+0/13/7,17+14/14/14"
                                        : "5,15/5,15/5,15+1,21/1,21/1,21+7,17/7,17/7,17+14/14/14";
            record[LastWave] = isFirst ? "0,0,0,0,0,0,0" : "0,0,0,0";
            record[Gold] = std::to_string(PlayerGold()), record[Dia] = std::to_string(PlayerGem());
            ReadBossSkills(answer["Skill_List"]);
            action(record);
        });
}

// --- Those who come alone

Task EquipmentDungeonMonster(Action action) {
    return Request("MonsterSpawn/SpawnMonsterPerStage/equipmentDungeonMonsters", {}, [action](const std::string& text) {
        JSONNode answer;
        JSON::Parse(text, "equipmentDungeonMonsters", answer);
        for (int i = 0; i < answer["list"].Count(); i++) {
            JSONNode dungeon = answer["list"][i];
            if (dungeon["idx"].AsInt() == equipmentDungeonId) action(ReadLone(dungeon["monsterList"][0]));
        }
    });
}

Task DespairTowerMonster(Action action) {
    constexpr int tooFewTickets = -74;  // it takes the entry, too
    Answer floor =
        co_await Ask({.script = "DespairTower/useItemAndMonsterInfo",
                      .root = "useItemAndMonsterInfo",
                      .form = {{"stage", std::to_string(DespairTowerCurStage)}},
                      .words = {{tooFewTickets, Format(Localization::Localize("{0} doesn't have enough tickets."), 1)}},
                      .codeless = true});
    if (!floor) Fail("the tower stays closed");
    DespairTowerFreeCount = 0;
    action(ReadLone(floor.data["monsterList"][0]));
}

// The player who holds the stage, as a monster.
static Record ReadHolder() {
    std::string data = CurrentOccStageUserInfo;
    std::erase(data, '\\');  // it may come as a text within a text
    JSONNode holder = JSONNode::Parse(data)["BasicInfo"];
    Record record = ReadLone(holder);
    record[Waves] = "1+0+0+0+0+0", record[Speed] = "0.3";
    record.Add(holder["isMale"].ToString());
    CurrentOccPlayerisMale = holder["isMale"].AsBool();
    return record;
}

Task OccupationMonster(int monsterId, Action action) {  // it takes the price, too
    Answer defender = co_await Ask({.script = "Guild/occupationUseItemAndMonsterInfo",
                                    .root = "occupationUseItemAndMonsterInfo",
                                    .form = {{"monsterId", std::to_string(monsterId)}},
                                    .failures = {0}});
    bool known = !CurrentOccHasNoPlayer || defender.data["monsterList"].Count();
    if (defender.code < 0 || defender.data.IsMissing() || !known) {
        EventClient::Game().Emit("GUILD_OCCUPATION_SET_EMPTY_STAGE");
        Fail("the stage cannot be entered");
    }
    action(CurrentOccHasNoPlayer ? ReadLone(defender.data["monsterList"][0]) : ReadHolder());
}

}  // namespace MonsterRequests
