// Buffs: what strengthens or weakens the character, for a while or until it is removed. The game's data say which buffs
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

struct BuffData {  // one effect of a buff; the unit depends on the type, mostly percent
    BuffType type;
    float value;
};
struct Buff {
    // BuffId: the kind of buff. BuffDataId: its effects; the character has only one buff for each BuffDataId.
    int BuffId = 0, BuffDataId = 0;
    double Duration = 0;  // seconds left
    BuffDurationType DurationType = BuffDurationType::NONE;
    // what happens to `Duration` when the same buff is given again
    BuffDurationRenewalType RenewalType = BuffDurationRenewalType::NONE;
    std::string Description, IconSpriteName;
    // `IsServerCheck`: the server keeps the buff's time. `Persistence`: `RemoveNotPersistenceBuff` does not remove the
    // buff. `IsBuff`: false if it harms the character.
    bool IsServerCheck = false, Persistence = false, IsBuff = false;
    List<BuffData> effects;

    bool IsTimedByServer() const { return IsServerCheck && DurationType == BuffDurationType::COUNTDOWN; }
};

class BuffManager {
public:
    static BuffManager& Instance();

    void SetData(const JSONNode& data);  // reads the kinds of buffs: "BuffInfo" and "BuffDataInfo"
    // Reads the buffs of the character who enters play. Another call does nothing until `Clear` or `End` was called.
    void Init(const JSONNode& data);
    void Clear(bool updateBuffTime);
    void End();  // removes all buffs like `Clear`, but sends nothing to the server

    void AddBuff(Buff buff, bool updateCombatPower);
    void AddBuff(int buffId, bool updateCombatPower) { AddBuff(GetBuff(buffId), updateCombatPower); }
    // Gives the character the first kind of buff whose effects are those of `buffDataId`.
    void AddBuff(int buffDataId, double duration, bool updateCombatPower);
    void AddValueInBuff(int buffDataId, double duration, float value, bool updateCombatPower);
    void AddBuffToBuffId(int buffId, double duration, bool updateCombatPower);
    void AddValueInBuffToBuffId(int buffId, double duration, float value, bool updateCombatPower);
    void RemoveBuff(int buffId, bool updateCombatPower, bool sendStats) {
        RemoveBuff(GetBuff(buffId), updateCombatPower, sendStats);
    }
    void RemoveBuff(const Buff& buff, bool callPower, bool callStat);  // removes the buff with the same `BuffDataId`

    void RemoveNotPersistenceBuff();  // removes buffs without `Persistence`, but updates neither icons nor combat power
    // Removes the helpful buffs (true) or the harmful ones (false), but none with `Persistence`. Updates neither icons
    // nor combat power.
    void RemoveBufforDibuff(bool isBuff);

    bool HasBuff(int buffId) const;
    // Makes a buff of this kind, but does not give it to the character. It is empty if the server does not know the
    // kind.
    Buff GetBuff(int buffId) const;
    // Returns the sum of this effect over all buffs of the character. In arenas, buffs whose time the server keeps do
    // not count.
    float GetValueOfBuffType(BuffType type) const;
    const List<Buff>& Buffs() const { return buffs; }

    void AddBuffDescription(int buffId, std::string description) { descriptions.Set(buffId, std::move(description)); }
    std::string GetBuffDescription(int buffId) const { return descriptions.Get(buffId); }

    static Task UpdateBuffTime();  // asks the server to update the remaining times of all buffs
    // called when the combat power must be calculated again
    static inline std::vector<std::function<void()>> onCombatPowerChanged;
    static void CallPower();                                          // calls `onCombatPowerChanged`
    static inline std::vector<std::function<void()>> onBuffsChanged;  // called when buffs or their times change

private:
    int FindBuffId(int buffDataId) const;  // returns 0 if no kind of buff has these effects
    void SetEffectValues(int buffDataId, float value);
    void StartCountDown();
    Task CountDown();

    Dict<int, Buff> kinds;  // the kinds of buffs, by `BuffId`; their `effects` are empty
    Dict<int, List<BuffData>> effectsByDataId;
    Dict<int, std::string> descriptions;  // texts from the server, by `BuffId`; they replace the kind's own text
    List<Buff> buffs;
    bool isInit = false;
    TaskHandle clock;
};
