// Despair tower and occupied stages.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/runtime/StateResets.h"

namespace GameInformation {

inline int DespairTowerCurStage = 0;       // the stage to play next
inline int DespairTowerMaxStageIndx = 0;   // the highest stage of the tower
inline bool DespairTowerMaxStage = false;  // every stage of the tower is cleared
inline int DespairTowerFreeCount = 0;      // free entries left
inline std::string DespairTowerPopUpName;  // the name of the item offered by the ticket popup

inline bool isOPenOccPanel = false;
// the guild's diamonds available for entries ("totalDia" of the free-count answer)
inline int OccStageTotalDiamond = 0;
inline int OccUseDia = 0;    // diamonds for the day's first entry; the second costs twice as much, and so on ("useDia")
inline int OccEnterCnt = 0;  // entries made today ("enterCount")
inline int CurrentOccStageNum = 0;          // the number (from 1) of the occupation stage being played
inline int CurrentOccStagePoint = 0;        // that stage's points, shown on the clear screen
inline bool CurrentOccHasNoPlayer = false;  // the stage has no holder, so no holder character is shown
// the holder's character data text, from which the holder character is drawn
inline std::string CurrentOccStageUserInfo;
// the holder character is male (taken from that data when the stage starts)
inline bool CurrentOccPlayerisMale = false;

inline const bool towerResetRegistered =
    ResetOnCharacterChange(DespairTowerCurStage, DespairTowerMaxStageIndx, DespairTowerMaxStage, DespairTowerFreeCount);

}  // namespace GameInformation
