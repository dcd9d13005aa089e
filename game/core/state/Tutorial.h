// Which steps of the guide are done.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/runtime/Endings.h"

namespace GameInformation {

inline bool IsLobbyFirstTutorialDone = false;           // the first guided visit of the hub
inline bool IsForestTutorialDones = false;              // the first guided battle stage
inline bool IsForestTutorialRewardsDone = false;        // the reward step after the first battle
inline bool IsLobbySecondTutorialDone = false;          // the second hub visit after the first battle
inline bool IsUpgradeEquipmentTutorialDone = false;     // the guided equipment upgrade at the blacksmith
inline bool IsInventoryTutorialDone = false;            // the guided inventory visit
inline bool IsCompanionStrengthenTutorialDone = false;  // the guided companion strengthening
inline bool isCompanionEvolveTutorialDone = false;      // the guided companion evolution
inline bool IsCompanionEquipTutorialDone = false;       // the guided companion equipping
inline bool IsAccountTutorialDone = false;              // the account (tutorial reward) step
inline bool IsSkillTutorialDone = false;                // the guided skill equipping

inline bool tutorialing = false;             // the tutorial hub's hand-pointer guide has begun in this run
inline bool isPlaycontinueTutorial = false;  // and has come through once
inline int IsTutorialSkip = 0;               // how many times all tutorials have been skipped in this run
inline bool g_bTutorialStart = false;        // the first-play tutorial hub has started in this run
inline bool IsTutorialDisconnect = false;    // cleared when a character loads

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
inline bool Tutorialing = false;  // one of them leads the player right now
// Steps at the accessory smith's and the blacksmith's.
inline bool IsZuvevFragmentTutorialA = false, IsZuvevFragmentTutorialG = false, zuvevFragment = false;

bool TutorialDone();  // all ten steps

inline const bool guideEnds = EndsWithCharacter(tutorialing, isPlaycontinueTutorial);

}  // namespace GameInformation
