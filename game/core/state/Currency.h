// What the player owns, stamina, volumes.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"

namespace GameInformation {

inline std::int64_t playerGold = 0;  // the character's gold
inline int playerGem = 0;            // the character's diamonds ("Char_GEM", then every answer that changes diamonds)
inline int PlayerStardust = 0;       // the player's stardust
inline bool CostumStoreLoading = false;  // set when the costume store shows

inline int PlayerStamina = 0;          // current stamina ("Char_CurSta")
inline int PlayerMaxStamina = 0;       // stamina cap of natural refill ("Char_MaxSta")
inline int PlayerRequiredStamina = 0;  // stamina cost of the chosen stage or dungeon
inline float CurrentStaminaTimer = 0;  // seconds counted towards the next stamina point ("Char_TimeSta")
inline float MaxStaminaTimer = 0;      // seconds per stamina point ("Char_CooldownSta")
inline bool AmINewbie = false;         // the character counts as a newcomer

inline std::array<float, 3> PurchaseGoldPrice;  // 25, 40, 80
inline std::array<int, 3> PurchaseGoldTotal;    // 250000, 500000, 1000000
inline std::array<float, 3> PurchaseGemPrice;   // 35, 90, 200
inline std::array<int, 3> PurchaseGemTotal;     // 35, 80, 180

inline float BackgroundMusic = 0;      // music volume 0 to 1
inline float SoundEffects = 0;         // effects volume 0 to 1
inline int EquipPotHp = 0;             // item id of the potion in the health potion slot, 0 for none
inline int EquipPotMp = 0;             // item id of the potion in the mana potion slot, 0 for none
inline float AutoHPPotionValue = 0;    // health fraction below which the health potion is used automatically
inline float AutoMPPotionValue = 0;    // mana fraction below which the mana potion is used automatically
inline bool AutoHPPotionIsOn = false;  // automatic health potion on
inline bool AutoMPPotionIsOn = false;  // automatic mana potion on
inline bool Partyinvite = false;       //  party-invite setting
inline bool Bossinvite = false;        //  boss-raid-invite setting

inline bool isCharSelect = false;  // a return to the character select is in progress
inline bool isExitSelect = false;  // the player chose to quit the game

inline std::int64_t PlayerGold() { return playerGold; }
void SetPlayerGold(std::int64_t gold);  // the largest number of all leaves it as it is
inline int PlayerGem() { return playerGem; }
void SetPlayerGem(int gem);
inline std::function<void()> GoldRenewal;  // shows the new amounts where they stand

}  // namespace GameInformation
