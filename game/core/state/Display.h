// Faces, bag sizes, where the character is, and what loads.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"

namespace GameInformation {

inline int MaleFace = 0, MaleHair = 0;      // face and hair style numbers of the account's male character
inline int FemaleFace = 0, FemaleHair = 0;  // the same for the female character

// The unlocked slots of each bag, with the server's keys.
inline int Weapon_UnlockInventory_Count = 0;       // "Char_Weapon_Inventory"
inline int Armor_UnlockInventory_Count = 0;        // "Char_Armor_Inventory"
inline int Consumables_UnlockInventory_Count = 0;  // "Char_Items_Inventory"
inline int Material_UnlockInventory_Count = 0;     // "Char_Material_Inventory"
inline int Companion_UnlockInventory_Count = 0;    // "Char_Pet_Inventory"
inline int Accessory_UnlockInventory_Count = 0;    // "Char_Accessory_Inventory"
inline int Costum_UnlockInventory_Count = 0;       // "Char_Costume_Inventory"

inline std::string Character_Location;  // "Lobby", "World Map", "Mine", "Jungle" or "BossRaid"
inline int WorldMapNumber = 1;          // the world map area (chapter) currently shown or played, counted from 1

inline int BattleLoading = 0;  // 1 while the next stage is loaded
inline int AssetLoading = 0;   // 1 while the title loads bundles; now always 0
inline int TapLoading = 0;

inline float SaveMaskFirstPosition = 0,
             SaveMaskSecondPosition =
                 0;  // the horizontal position of the first and second ticker line when the last notice screen closed
inline std::string SaveMaskFirstText, SaveMaskSecondText;  // the texts of the two lines at that moment

std::string MapFullName();  // the stage or dungeon that is played, as players read it
constexpr Color DisableText{200 / 255.f, 200 / 255.f, 200 / 255.f, 128 / 255.f};

}  // namespace GameInformation
