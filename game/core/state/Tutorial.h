// How much of the tutorial the player has done.
#pragma once
#include <array>

#include "game/core/Game.h"

namespace GameInformation {

inline constexpr int completedTutorialId = 2;
inline int Tutorial_ID = 0;            // how far the tutorial is: 1 once the first fight is won
inline bool g_bTutorialStart = false;  // the tutorial's village has been shown since the game started
inline bool TutorialDone() { return Tutorial_ID >= completedTutorialId; }
inline std::array<bool, 3> g_arrToScene{};  // which scene the tutorial loads next: village, world map, stage

// The player has done these once, so their panels need no explanation any more.
inline bool IsItemUpgradeDone = false;
inline bool IsItemAdvanceDone = false;
inline bool IsItemFusionDone = false;
inline bool IsItemAscensionDone = false;
inline bool IsItemReforgeDone = false;
inline bool IsItemTranscendenceDone = false;
inline bool IsItemAccFabricationDone = false;
inline bool IsItemAccUpgradeDone = false;
inline bool IsItemAccUltimateUpgradeDone = false;
inline bool IsItemAccGivingOptionsDone = false;
inline bool IsItemAccEvolutionDone = false;
inline bool IsCompanionEvolutionDone = false;
inline bool IsCompanionStrengthenDone = false;

// The whole lesson on this content is done.
inline bool IsCompleteArenaTutorialAll = false, IsCompleteChReinforceTutorialAll = false,
            IsZuvevFragmentTutorialAll = false, IsFollowerTutorialAll = false, IsCompleteReforgeTutorialAll = false;
inline bool Tutorialing = false;               // one of these lessons is running
inline bool IsZuvevFragmentTutorialA = false;  // the accessory smith has been met; next comes the blacksmith

}  // namespace GameInformation
