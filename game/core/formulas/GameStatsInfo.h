// The character's stats as the server works them out, and those of another player whose data are shown.
#pragma once
#include <map>

#include "engine/data/Json.h"
#include "game/core/Game.h"

struct GameStatsInfo {
    // Reads the stat object that the server's answers carry whenever an operation has changed the stats. Outside fights
    // health and mana become full; in a fight they are only limited to the new maximum.
    static void UpdateStatsInfo(const JSONNode& jsonData);
    static Task UpdateStatsInfoToPHP();  // asks the server for the stats

    // called after each change, for panels that show stats
    static inline std::vector<std::function<void()>> onStatsChanged;
};

struct OtherPlayerGameStatsInfo {
    static inline int otherPlayerLevel = 0, otherPlayerVitality = 0, otherPlayerIntelligence = 0,
                      otherPlayerDexterity = 0, otherPlayerStrength = 0;
    static inline double otherPlayerMaxHp = 0, otherPlayerHpRegenBonus = 0, otherPlayerArmorPoints = 0,
                         otherPlayerAttackMin = 0, otherPlayerAttackMax = 0, otherPlayerDefense = 0;
    static inline float otherPlayerHpBonus = 0, otherPlayerMaxMp = 0, otherPlayerMpBonus = 0, otherPlayerAgility = 0,
                        otherPlayerDodge = 0, otherPlayerCriticalDamage = 0, otherPlayerBaseCriticalRate = 0,
                        otherPlayerCriticalDamageBonus = 0, otherPlayerMpRegenBonus = 0, otherPlayerGoldDropBonus = 0,
                        otherPlayerExpBonus = 0, otherPlayerSkillDamageBonus = 0, otherPlayerReturnDamage = 0,
                        otherPlayerPoisonBonus = 0, otherPlayerFreezeBonus = 0, otherPlayerStunBonus = 0,
                        otherPlayerHitRate = 0, otherPlayerAddBossDamage = 0;
    static inline std::map<std::string, float> WeaponOption, ShirtOption, PantsOption, GauntletOption, ShoesOption;

    static void Read(const JSONNode& jsonData);  // reads a stat object like the one above
    static void DictionaryClear();
    static void AddGemstoneBonus(int bonusTypeID, float bonusValue);
};
