// The player's money and stamina, volumes, potions that are used automatically.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"

namespace GameInformation {

inline std::int64_t playerGold = 0;
inline int playerGem = 0;  // the character's diamonds
inline int PlayerStardust = 0;
// The costume shop is opening: the loading panel must be drawn above its figures.
inline bool CostumStoreLoading = false;

// Stamina. The names in quotes are the server's keys.
inline int PlayerStamina = 0;          // current stamina ("Char_CurSta")
inline int PlayerMaxStamina = 0;       // up to this, stamina grows with time ("Char_MaxSta")
inline int PlayerRequiredStamina = 0;  // stamina cost of the chosen stage or dungeon
inline float CurrentStaminaTimer = 0;  // seconds counted towards the next stamina point ("Char_TimeSta")
inline float MaxStaminaTimer = 0;      // seconds per stamina point ("Char_CooldownSta")
inline bool AmINewbie = false;         // the server counts the player as new to the game

inline std::array<float, 3> PurchaseGoldPrice;  // diamonds that each pack of gold costs
inline std::array<int, 3> PurchaseGoldTotal;    // gold in each pack
inline std::array<float, 3> PurchaseGemPrice;   // money that each pack of diamonds costs
inline std::array<int, 3> PurchaseGemTotal;     // diamonds in each pack

inline float BackgroundMusic = 0;    // music volume 0 to 1
inline float SoundEffects = 0;       // effects volume 0 to 1
inline int EquipPotHp = 0;           // item id of the potion in the health potion slot, 0 for none
inline int EquipPotMp = 0;           // item id of the potion in the mana potion slot, 0 for none
inline float AutoHPPotionValue = 0;  // health fraction below which the health potion is used automatically
inline float AutoMPPotionValue = 0;  // mana fraction below which the mana potion is used automatically
inline bool AutoHPPotionIsOn = false;
inline bool AutoMPPotionIsOn = false;
inline bool Partyinvite = false;  // a stored party-invite setting; no code reads it
inline bool Bossinvite = false;   // a stored raid-invite setting; no code reads it

inline bool isCharSelect = false;  // a return to the character select is in progress
inline bool isExitSelect = false;  // the player chose to quit the game

inline std::int64_t PlayerGold() { return playerGold; }
void SetPlayerGold(std::int64_t gold);  // the largest possible number leaves the gold as it is
inline int PlayerGem() { return playerGem; }
void SetPlayerGem(int gem);
inline std::function<void()> GoldRenewal;  // redraws the gold and diamonds that the village shows

}  // namespace GameInformation
