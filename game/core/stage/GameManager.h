// What panels and fights share: limits of the game, the pause after a press, differences of single monsters, and
// records that players' games in a room send to each other. Lives as long as the game.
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
    // How many stages there are in all, and how many on each map.
    static constexpr int MAX_STAGENUM = GameInformation::MAX_STAGENUM, MAX_STAGE = 15;
    static constexpr int MAX_MAP = MAX_STAGENUM / MAX_STAGE;
    static inline const List<std::string> BossRaidList = {"Demon", "Golem"};

    static std::string ReturnMoneyCode();  // the sign of the currency in which products are sold
    static bool IsTutorial();
    static bool IsLevelUp();
    static Vec3 GetPlayerPosition();  // of the player's own character in a fight
    // The player's level, but 499 for the last one, 500, because the table of experience ends there.
    static int GetPlayerLevel();

    // Calls `callback` every `time` seconds for as long as `Breakcallback` returns true.
    static Task waitThenCallback(
        float time, std::function<void()> callback, std::function<bool()> Breakcallback = [] { return true; });

    // After a press, buttons ignore other presses while `g_fClickCoolTime` is not 0.
    static constexpr float CLICK_COOLTIME = .1f;
    static inline float g_fClickCoolTime = 0;
    void ClickCoolTime();

    // ByteToObject returns false and logs an error if the data are anything but such a record.
    static Value ObjectToByte(PetStat obj);
    static Value ObjectToByte(EnemyStat obj);
    static bool ByteToObject(const Value& buffer, PetStat& obj);
    static bool ByteToObject(const Value& buffer, EnemyStat& obj);

    // --- Differences of single monsters, by the names of monster and attack; 0 or false for all others
    // The distance that is added to the monster's reach.
    float GetAddDistance(std::string_view Monster) const { return mDic_distanceChangeMonster.Get(Monster); }
    float GetAddY(std::string_view Monster) const { return mDic_AddYMonster.Get(Monster); }
    bool GetExplosionMonster(std::string_view Monster, const std::string& attackName) const;
    bool GetDiagonalMonster(std::string_view Monster, const std::string& attackName) const;
    const JSONNode& GetMonsterDetail() const { return MonsterJSONList; }

    void OnCreated() override;  // loads the tables

private:
    using Attacks = Dict<std::string, List<std::string>>;

    JSONNode MonsterJSONList;
    Dict<std::string, float> mDic_distanceChangeMonster, mDic_AddYMonster;
    Attacks mDic_ExplosionMonster, mDic_DiagonalMonster;
};
