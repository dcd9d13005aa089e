// What screens and battle share: fixed numbers of the game, small waits, what sets single monsters apart, and records
// for the others in a room. Lives as long as the game.
#pragma once
#include "engine/core/Value.h"
#include "engine/data/Json.h"
#include "game/core/runtime/Singleton.h"
#include "game/core/state/PlayTime.h"

struct EnemyStat;
struct PetStat;

class GameManager : public Singleton<GameManager> {
public:
    static constexpr int MAX_LEVEL = 500;
    static constexpr int MAX_STAGENUM = GameInformation::MAX_STAGENUM, MAX_STAGE = 15;  // in all, and of a map
    static constexpr int MAX_MAP = MAX_STAGENUM / MAX_STAGE;
    static inline const List<std::string> BossRaidList = {"Demon", "Golem"};

    static std::string ReturnMoneyCode();  // the sign of the currency that is paid with where the game is sold
    static bool IsTutorial();
    static bool IsLevelUp();
    static Vec3 GetPlayerPosition();  // of the own character in a fight
    static int GetPlayerLevel();      // as the tables of experience know it: the last level has no next one

    // Calls again and again after so many seconds, as long as the condition holds.
    static Task waitThenCallback(
        float time, std::function<void()> callback, std::function<bool()> Breakcallback = [] { return true; });

    // After a press others are ignored for a moment: while `g_fClickCoolTime` is not 0.
    static constexpr float CLICK_COOLTIME = .1f;
    static inline float g_fClickCoolTime = 0;
    void ClickCoolTime();

    // Anything but exactly such a record is refused, with a line in the log.
    static Value ObjectToByte(PetStat obj);
    static Value ObjectToByte(EnemyStat obj);
    static bool ByteToObject(const Value& buffer, PetStat& obj);
    static bool ByteToObject(const Value& buffer, EnemyStat& obj);

    // --- What sets single monsters apart, by the names of monster and attack; 0 or false for all others
    float GetAddDistance(std::string_view Monster) const { return mDic_distanceChangeMonster.Get(Monster); }  // reach
    float GetAddY(std::string_view Monster) const { return mDic_AddYMonster.Get(Monster); }
    bool GetExplosionMonster(std::string_view Monster, const std::string& attackName) const;
    bool GetDiagonalMonster(std::string_view Monster, const std::string& attackName) const;
    const JSONNode& GetMonsterDetail() const { return MonsterJSONList; }

    void OnCreated() override;  // the tables are there before the first monster asks

private:
    using Attacks = Dict<std::string, List<std::string>>;

    JSONNode MonsterJSONList;
    Dict<std::string, float> mDic_distanceChangeMonster, mDic_AddYMonster;
    Attacks mDic_ExplosionMonster, mDic_DiagonalMonster;
};
