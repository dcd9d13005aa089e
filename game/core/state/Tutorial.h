// What the guide has shown.
#pragma once
#include <array>

#include "game/core/Game.h"

namespace GameInformation {

inline constexpr int completedTutorialId = 2;
inline int Tutorial_ID = 0;            // how far the guide is: 1 once the first fight is won
inline bool g_bTutorialStart = false;  // the guided village has begun in this run
inline bool TutorialDone() { return Tutorial_ID >= completedTutorialId; }
inline std::array<bool, 3> g_arrToScene{};  // where the first steps lead next: village, map, stage

inline bool IsItemUpgradeDone = false;             // equipment upgrade
inline bool IsItemAdvanceDone = false;             // equipment advance
inline bool IsItemFusionDone = false;              // item fusion
inline bool IsItemAscensionDone = false;           // item ascension
inline bool IsItemReforgeDone = false;             // reforge
inline bool IsItemTranscendenceDone = false;       // transcendence
inline bool IsItemAccFabricationDone = false;      // accessory fabrication
inline bool IsItemAccUpgradeDone = false;          // accessory upgrade
inline bool IsItemAccUltimateUpgradeDone = false;  // accessory ultimate upgrade
inline bool IsItemAccGivingOptionsDone = false;    // accessory option granting
inline bool IsItemAccEvolutionDone = false;        // accessory evolution
inline bool IsCompanionEvolutionDone = false;      // companion evolution
inline bool IsCompanionStrengthenDone = false;     // companion strengthening

// The guides of later contents, whole.
inline bool IsCompleteArenaTutorialAll = false, IsCompleteChReinforceTutorialAll = false,
            IsZuvevFragmentTutorialAll = false, IsFollowerTutorialAll = false, IsCompleteReforgeTutorialAll = false;
inline bool Tutorialing = false;               // one of them leads the player right now
inline bool IsZuvevFragmentTutorialA = false;  // the accessory smith has been met; next comes the blacksmith

}  // namespace GameInformation
