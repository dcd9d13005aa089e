// Older tables of monsters, weapons and stages. Today the server's answer for each stage contains its monsters.
#pragma once
#include "game/core/Game.h"

struct MonsterData {
    using Traits = Dict<std::string, std::string>;  // by the monster's name

    List<std::string> MonsterNameList;
    Traits MonsterNameDic, MonsterAttackTraitDic, MonsterSpeedTraitDic, MonsterHpTraitDic;
    Dict<std::string, int> MonsterLevelDic;
    int EnemyLevelOnStage = 0;

    static MonsterData& Instance();
};

// Fetches the monster tables when its object appears: five addresses, each with one line of texts that commas separate.
class MonsterDataHandler : public Component {
public:
    std::string MONSTER_NAME_URL_STRING, MONSTER_LEVEL_URL_STRING, MONSTER_ATTACK_TRAIT_URL_STRING,
        MONSTER_SPEED_TRAIT_URL_STRING, MONSTER_HP_TRAIT_URL_STRING;

    void OnCreated() override { StartTask(CollectMonsterData()); }

private:
    Task CollectMonsterData();
};

struct WeaponData {
    List<std::string> WeaponNameList;
    List<int> WeaponNumberList, WeaponLevelList, WeaponBaseMinDamageList, WeaponBaseMaxDamageList, WeaponBuyPriceList,
        WeaponRequiredLevelList;
    int WeaponCurrentLevelMinAttack = 0, WeaponCurrentLevelMaxAttack = 0;
    int WeaponNextLevelMinAttack = 0, WeaponNextLevelMaxAttack = 0;

    static WeaponData& Instance();
};

class WeaponDataHandler : public Component {
public:
    List<std::string> WeaponNameList;
    List<int> WeaponNumberList, WeaponLevelList;

    void InitializeItemLevelList(const List<int>& itemLevel) { WeaponLevelList = itemLevel; }
};

struct StageExpData {
    List<int> StageExpList;

    static StageExpData& Instance();
};
