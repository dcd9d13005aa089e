#include "game/core/stage/GameManager.h"

#include "engine/data/Files.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/net/rooms/RoomWire.h"
#include "game/core/records/BuildData.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/records/RoomRecords.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"

using namespace GameInformation;

FIELDS(GameManager, SingletonParent)

std::string GameManager::ReturnMoneyCode() {
    if (!IAPInformation::currency.empty()) return IAPInformation::currency;
    switch (buildType()) {
        case BuildData::LocateType::Korea:
            return "￦";
        case BuildData::LocateType::Thailand:
            return "฿";
        case BuildData::LocateType::Vietnam:
        case BuildData::LocateType::Vietnam2:
            return "₫";
        case BuildData::LocateType::Taiwan:
            return "NT$";
    }
    return "$";
}

bool GameManager::IsTutorial() { return !TutorialDone(); }
bool GameManager::IsLevelUp() { return PlayerLevel != MAX_LEVEL; }
int GameManager::GetPlayerLevel() { return PlayerLevel == MAX_LEVEL ? MAX_LEVEL - 1 : PlayerLevel; }

Task GameManager::waitThenCallback(float time, std::function<void()> callback, std::function<bool()> goesOn) {
    while (goesOn()) {
        co_await Seconds(time);
        callback();
    }
}

static Task RunClickCooldown() {
    struct Pause {  // its destructor also runs if the task is stopped
        Pause() { GameManager::g_fClickCoolTime = GameManager::CLICK_COOLTIME; }
        ~Pause() { GameManager::g_fClickCoolTime = 0; }
    } pause;
    co_await RealSeconds(GameManager::CLICK_COOLTIME);
}
void GameManager::ClickCoolTime() {
    if (g_fClickCoolTime == 0) StartTask(RunClickCooldown());
}

// --- Records that players' games in a room send to each other

template <class Record>
static Value Pack(Record record) {
    return std::apply([](auto&... fields) { return PackRecord(fields...); }, record.Fields());
}
template <class Record>
static bool Unpack(const Value& buffer, Record& record) {
    return Guard("a record of another player",
                 [&] { std::apply([&](auto&... fields) { UnpackRecord(buffer, fields...); }, record.Fields()); });
}
Value GameManager::ObjectToByte(PetStat obj) { return Pack(obj); }
Value GameManager::ObjectToByte(EnemyStat obj) { return Pack(obj); }
bool GameManager::ByteToObject(const Value& buffer, PetStat& obj) { return Unpack(buffer, obj); }
bool GameManager::ByteToObject(const Value& buffer, EnemyStat& obj) { return Unpack(buffer, obj); }

// --- How single monsters differ from the rest

static void Read(float& value, const JSONNode& node) { value = node.AsFloat(); }
static void Read(List<std::string>& attacks, const JSONNode& node) {
    for (int i = 0; i < node.Count(); i++) attacks.Add(node[i].AsText());
}
template <class T>
static void ReadMonsterSection(Dict<std::string, T>& monsters, const JSONNode& section, const char* kind) {
    for (int i = 0; i < section["Monster"].Count(); i++)
        Read(monsters.Add(section["Monster"][i].AsText(), {}), section[kind][i]);
}

void GameManager::OnCreated() {
    node->KeepAcrossScenes();
    auto text = Files::ReadResource("MonsterDetail");
    if (!text) Fail("the table of monster details is missing");
    MonsterJSONList = JSONNode::Parse(*text);
    ReadMonsterSection(mDic_distanceChangeMonster, MonsterJSONList["DistanceChangeMonster"], "Value");
    ReadMonsterSection(mDic_AddYMonster, MonsterJSONList["AddYMonster"], "Value");
    ReadMonsterSection(mDic_ExplosionMonster, MonsterJSONList["ExplosionMonster"], "Animation");
    ReadMonsterSection(mDic_DiagonalMonster, MonsterJSONList["DiagonalMonster"], "Animation");
}

bool GameManager::GetExplosionMonster(std::string_view monster, const std::string& attack) const {
    auto* attacks = mDic_ExplosionMonster.Find(monster);
    return attacks && attacks->Contains(attack);
}
bool GameManager::GetDiagonalMonster(std::string_view monster, const std::string& attack) const {
    auto* attacks = mDic_DiagonalMonster.Find(monster);
    return attacks && attacks->Contains(attack);
}
