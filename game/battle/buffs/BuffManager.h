// What strengthens or weakens the character for a while, or until it is taken away. The game's data say which buffs
// there are; the server keeps the time of those that were bought.
#pragma once
#include "game/core/Game.h"

enum class BuffType {
    ATTACK_MUL = 101,
    ATTACK_MULTI = 103,
    DEFENSE_MUL = 201,
    DEFENSE_MULTI = 203,
    DEFENSE_MULTI2 = 206,
    GOLDUP = 301,
    KEYUP = 401,
    EXPUP = 501,
    FREEZING = 601,
    DOTDAMAGE = 602,
    FORESTSPEEDX3 = 701,
    MINESPEEDX2 = 702,
    COMPANIONATTACKUP = 801,
    COMPANIONDEFENSEUP = 901,
    CRITICAL_UP = 1001,
    CRITICAL_DMG_UP = 1101,
    HIT_RATE_UP = 1201,
    EVASION_UP = 1301,
    HP_UP = 1401
};
enum class BuffDurationType { NONE, COUNTDOWN };
enum class BuffDurationRenewalType { NONE, NEW, ADD };

struct BuffData {  // one effect; its reader knows the unit, mostly percent
    BuffType type;
    float value;
};
struct Buff {
    int BuffId = 0, BuffDataId = 0;  // what it comes from, and which effects it has: only one of these at a time
    double Duration = 0;             // seconds left
    BuffDurationType DurationType = BuffDurationType::NONE;
    BuffDurationRenewalType RenewalType = BuffDurationRenewalType::NONE;  // when it comes again
    std::string Description, IconSpriteName;
    bool IsServerCheck = false, Persistence = false, IsBuff = false;  // no buff: it harms
    List<BuffData> effects;

    bool TimedByServer() const { return IsServerCheck && DurationType == BuffDurationType::COUNTDOWN; }
};

class BuffManager {
public:
    static BuffManager& Instance();

    void SetData(const JSONNode& data);  // the kinds there are: "BuffInfo" and "BuffDataInfo"
    void Init(const JSONNode& data);     // those the character has as it enters play; once, until `Clear`
    void Clear(bool updateBuffTime);
    void End();  // the same, without a word to the server

    void AddBuff(Buff buff, bool updateCombatPower);
    void AddBuff(int buffId, bool updateCombatPower) { AddBuff(GetBuff(buffId), updateCombatPower); }
    void AddBuff(int buffDataId, double duration, bool updateCombatPower);  // the first kind with these effects
    void AddValueInBuff(int buffDataId, double duration, float value, bool updateCombatPower);
    void AddBuffToBuffId(int buffId, double duration, bool updateCombatPower);
    void AddValueInBuffToBuffId(int buffId, double duration, float value, bool updateCombatPower);
    void RemoveBuff(int buffId, bool updateCombatPower, bool sendStats) {
        RemoveBuff(GetBuff(buffId), updateCombatPower, sendStats);
    }
    void RemoveBuff(const Buff& buff, bool callPower, bool callStat);  // the one with the same effects

    void RemoveNotPersistenceBuff();       // all that do not outlast everything; icons and power stay as they are
    void RemoveBufforDibuff(bool isBuff);  // of these, the good or the bad ones

    bool HasBuff(int buffId) const;
    Buff GetBuff(int buffId) const;                 // a new one of the kind
    float GetValueOfBuffType(BuffType type) const;  // all together; arenas leave out what was bought
    const List<Buff>& Buffs() const { return buffs; }

    void AddBuffDescription(int buffId, std::string description) { descriptions.Set(buffId, std::move(description)); }
    std::string GetBuffDescription(int buffId) const { return descriptions.Get(buffId); }

    static Task UpdateBuffTime();  // tells the server that time goes by
    static inline std::vector<std::function<void()>>
        onCombatPowerChanged;                                         // the combat power is to be worked out again
    static void CallPower();                                          // something has changed it
    static inline std::vector<std::function<void()>> onBuffsChanged;  // icons show the buffs and their times

private:
    int FindBuffId(int buffDataId) const;  // 0: none
    void SetEffectValues(int buffDataId, float value);
    void StartCountDown();
    Task CountDown();

    Dict<int, Buff> kinds;                      // by buff, without their effects
    Dict<int, List<BuffData>> effectsByDataId;  // the effects
    Dict<int, std::string> descriptions;        // what the server says instead of the kind's own
    List<Buff> buffs;
    bool isInit = false;
    TaskHandle clock;
};
