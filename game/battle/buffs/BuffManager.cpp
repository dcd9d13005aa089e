#include "game/battle/buffs/BuffManager.h"

#include "engine/core/Scenes.h"
#include "engine/core/Time.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/records/AnswerFields.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Speed.h"
#include "game/core/tables/GameDictionary.h"
#include "game/net/CharacterData.h"
#include "game/net/WWWUtility.h"

BuffManager& BuffManager::Instance() {
    static auto& instance = *new BuffManager;
    return instance;
}

static void NotifyAll(const std::vector<std::function<void()>>& listeners) {
    for (auto& listener : listeners) Guard("buffs", listener);
}

void BuffManager::CallPower() { NotifyAll(onCombatPowerChanged); }

// --- The kinds of buffs, from the game's data

static void RemoveLineBreaks(std::string& text) {  // in the data they are four letters, not two control characters
    constexpr std::string_view lineBreak = "\\r\\n";
    std::size_t at = text.find(lineBreak);
    while (at != std::string::npos) {
        text.erase(at, lineBreak.size());
        at = text.find(lineBreak);
    }
}

static Buff ReadBuffKind(const JSONNode& info) {
    static constexpr AnswerField<Buff> fields[] = {
        {"id", &Buff::BuffId},     {"buffDataId", &Buff::BuffDataId},       {"iconSpriteName", &Buff::IconSpriteName},
        {"isBuff", &Buff::IsBuff}, {"isServerCheck", &Buff::IsServerCheck}, {"persistence", &Buff::Persistence}};
    constexpr int firstWithOneLine = 601, lastWithOneLine = 604;  // their descriptions are shown so
    Buff kind;
    ReadFields(kind, info, fields);
    kind.Duration = info["duration"].AsInt();
    kind.DurationType = BuffDurationType(info["durationType"].AsInt());
    kind.RenewalType = BuffDurationRenewalType(info["renewalType"].AsInt());
    kind.Description = info["buffDescription"].ToString();
    const bool hasOneLine = kind.BuffId >= firstWithOneLine && kind.BuffId <= lastWithOneLine;
    if (hasOneLine) RemoveLineBreaks(kind.Description);
    return kind;
}

void BuffManager::SetData(const JSONNode& data) {
    kinds.Clear();
    effectsByDataId.Clear();
    JSONNode infos = data["BuffInfo"], effects = data["BuffDataInfo"];
    for (int i = 0; i < infos.Count(); i++) {
        const Buff kind = ReadBuffKind(infos[i]);
        kinds.Add(kind.BuffId, kind);
    }
    for (int i = 0; i < effects.Count(); i++) {
        const JSONNode effect = effects[i];
        const int id = effect["buffDataId"].AsInt();
        if (!effectsByDataId.Contains(id)) effectsByDataId.Add(id, {});
        effectsByDataId[id].Add({BuffType(effect["buffType"].AsInt()), effect["buffValue"].AsFloat()});
    }
}

Buff BuffManager::GetBuff(int buffId) const {
    Buff buff = kinds.Get(buffId);
    buff.effects = effectsByDataId.Get(buff.BuffDataId);
    return buff;
}

int BuffManager::FindBuffId(int buffDataId) const {
    for (auto& [id, kind] : kinds)
        if (kind.BuffDataId == buffDataId) return id;
    return 0;
}

void BuffManager::SetEffectValues(int buffDataId, float value) {
    for (auto& effect : effectsByDataId[buffDataId]) effect.value = value;
}

// --- Adding and removing buffs

void BuffManager::Init(const JSONNode& data) {
    if (isInit) return;
    List<JSONNode> known;
    for (int i = 0; i < data.Count(); i++) {
        int dataId = data[i]["buffDataId"].AsInt();
        if (!FindBuffId(dataId) || !effectsByDataId.Contains(dataId)) {
            Log("the character has a buff that the game's data don't know: " + std::to_string(dataId));
            continue;
        }
        for (auto& effect : effectsByDataId[dataId])
            if (int(effect.type) == data[i]["buffType"].AsInt()) effect.value = data[i]["buffValue"].AsFloat();
        AddBuffDescription(data[i]["buffId"].AsInt(), data[i]["buffDescription"].ToString());
        known.Add(data[i]);
    }
    constexpr bool updateCombatPower = false;  // once for all of them, below
    for (auto& buff : known) AddBuff(buff["buffDataId"].AsInt(), buff["remainSecond"].AsFloat(), updateCombatPower);
    isInit = true;
    CallPower();  // updates the combat power
}

void BuffManager::AddBuff(Buff buff, bool updateCombatPower) {
    if (!buff.BuffId) return;  // the server does not know it
    auto active = std::find_if(buffs.begin(), buffs.end(),
                               [&](const Buff& other) { return other.BuffDataId == buff.BuffDataId; });
    if (active == buffs.end())
        buffs.Add(std::move(buff));
    else if (buff.IsServerCheck || buff.RenewalType == BuffDurationRenewalType::NEW)
        active->Duration = buff.Duration;
    else if (buff.RenewalType == BuffDurationRenewalType::ADD)
        active->Duration += buff.Duration;
    StartCountDown();
    NotifyAll(onBuffsChanged);
    if (updateCombatPower) CallPower();
}
void BuffManager::AddBuff(int buffDataId, double duration, bool updateCombatPower) {
    AddBuffToBuffId(FindBuffId(buffDataId), duration, updateCombatPower);
}
void BuffManager::AddBuffToBuffId(int buffId, double duration, bool updateCombatPower) {
    if (!buffId || !kinds.Contains(buffId)) return;
    Buff buff = GetBuff(buffId);
    buff.Duration = duration;
    AddBuff(std::move(buff), updateCombatPower);
}
void BuffManager::AddValueInBuff(int buffDataId, double duration, float value, bool updateCombatPower) {
    AddValueInBuffToBuffId(FindBuffId(buffDataId), duration, value, updateCombatPower);
}
void BuffManager::AddValueInBuffToBuffId(int buffId, double duration, float value, bool updateCombatPower) {
    if (!buffId || !kinds.Contains(buffId)) return;
    SetEffectValues(kinds[buffId].BuffDataId, value);
    AddBuffToBuffId(buffId, duration, updateCombatPower);
}

void BuffManager::RemoveBuff(const Buff& buff, bool callPower, bool callStat) {
    std::erase_if(buffs, [id = buff.BuffDataId](const Buff& other) { return other.BuffDataId == id; });
    NotifyAll(onBuffsChanged);
    if (callPower) CallPower();
    if (callStat) CoroutineHandler::Instance()->RunCoroutine(GameStatsInfo::UpdateStatsInfoToPHP());
}

void BuffManager::RemoveNotPersistenceBuff() {
    std::erase_if(buffs, [](const Buff& buff) { return !buff.Persistence; });
}
void BuffManager::RemoveBufforDibuff(bool isBuff) {
    std::erase_if(buffs, [=](const Buff& buff) { return !buff.Persistence && buff.IsBuff == isBuff; });
}

void BuffManager::End() {
    clock.Stop();
    buffs.clear();
    isInit = false;
    NotifyAll(onBuffsChanged);
}

void BuffManager::Clear(bool updateBuffTime) {
    bool timed = clock.Running();
    End();
    if (timed || updateBuffTime) CoroutineHandler::Instance()->RunCoroutine(UpdateBuffTime());
}

// --- Effects

bool BuffManager::HasBuff(int buffId) const {
    return std::any_of(buffs.begin(), buffs.end(), [&](const Buff& buff) { return buff.BuffId == buffId; });
}

float BuffManager::GetValueOfBuffType(BuffType type) const {
    bool arena = Scenes::Active().find("Arena") != std::string::npos;
    float sum = 0;
    for (auto& buff : buffs)
        for (auto& effect : buff.effects)
            if (effect.type == type && !(arena && buff.IsServerCheck)) sum += effect.value;
    return sum;
}

// --- Remaining time: it is counted while there are buffs whose time the server keeps

static bool HasBuffTimedByServer(const List<Buff>& buffs) {
    return std::any_of(buffs.begin(), buffs.end(), [](const Buff& buff) { return buff.IsTimedByServer(); });
}

static void UpdateTimesOnServer() { CoroutineHandler::Instance()->RunCoroutine(BuffManager::UpdateBuffTime()); }

// Shortens the remaining time of all buffs that have one.
static void TakeTime(List<Buff>& buffs, double seconds) {
    // More than this has passed only if the phone has slept. Persistent buffs lose no more than this then.
    constexpr double longestAwake = 40;
    for (auto& buff : buffs) {
        if (buff.DurationType != BuffDurationType::COUNTDOWN) continue;
        buff.Duration -= buff.Persistence ? std::min(seconds, longestAwake) : seconds;
    }
}

static List<Buff> FindEnded(const List<Buff>& buffs) {
    List<Buff> ended;
    for (auto& buff : buffs)
        if (buff.DurationType == BuffDurationType::COUNTDOWN && buff.Duration <= 0) ended.Add(buff);
    return ended;
}

void BuffManager::StartCountDown() {
    if (!clock.Running() && HasBuffTimedByServer(buffs))
        clock = CoroutineHandler::Instance()->RunCoroutine(CountDown());
}

Task BuffManager::CountDown() {
    constexpr double secondsBetweenUpdates = 30;
    constexpr bool updateCombatPower = true, sendStats = true;
    double lastRound = Time::RealSecondsSinceStart();
    double lastUpdate = lastRound - secondsBetweenUpdates;  // so the first one is due at once
    while (HasBuffTimedByServer(buffs)) {
        if (lastRound - lastUpdate >= secondsBetweenUpdates) {
            UpdateTimesOnServer();
            lastUpdate = lastRound;
        }
        co_await RealSeconds(1);
        const double now = Time::RealSecondsSinceStart();
        TakeTime(buffs, now - lastRound);
        lastRound = now;
        for (auto& buff : FindEnded(buffs)) RemoveBuff(buff, updateCombatPower, sendStats);
        NotifyAll(onBuffsChanged);
    }
    UpdateTimesOnServer();
}

Task BuffManager::UpdateBuffTime() {
    co_await WWWUtility::Post("Buff/UpdateBuffRemainTime", {{"uuid", GameInformation::userUniqueID}});
}

// --- The buffs of the character in play

static const bool buffHandlersRegistered = [] {
    GameDictionary::onBuffData.push_back([](const JSONNode& data) { BuffManager::Instance().SetData(data); });
    ResetOnCharacterChange([] { BuffManager::Instance().End(); });
    GameInformation::BuffValue = [](std::string_view name) {
        BuffType type = name == "FORESTSPEEDX3" ? BuffType::FORESTSPEEDX3 : BuffType::MINESPEEDX2;
        return double(BuffManager::Instance().GetValueOfBuffType(type));
    };
    return true;
}();

CHARACTER_SECTION(Buff) { BuffManager::Instance().Init(section); }
