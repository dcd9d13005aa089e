// The stage that is played.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/runtime/StateResets.h"

namespace GameInformation {

// the stage number chosen on the world map (or by a party, a portal, an occupation entry)
inline int StageAvailable = 0;
inline int maxStageAvailable = 0;  // the highest stage the character has unlocked
// The same number, as it is loaded with the character. The village copies it to maxStageAvailable.
inline int ChangeStageAvail = 0;
inline bool fromCollection = false;       // the world map was opened from the collection's "go" button
inline std::string CurMap;                // "Battle" in a stage, "Lobby" in the village, "" on the world map
inline std::string map;                   // the stage's background set
inline std::string mapName;               // the stage's display name
inline std::string englishMapName;        // the stage's name key (untranslated)
inline bool OnReplayButtonClick = false;  // the stage is being played again from the drop screen
inline bool InBattleArea = false;         // a stage or dungeon is being played
inline bool isAutoRepeat = false;         // repeated play of the same stage is switched on
inline bool IsCharging = false;           // a repeated play run ("Advance Forward!") is in progress
inline int ChargingEnd = 0;               // why repeated play stopped; the village then tells the player; 0: no reason
inline bool chaosAutoPlayOn = false;      // auto play chosen for the chaos gate run

inline List<int> ClearTime;   // for each stage, the seconds of its last clear; compared with targetTime for the stars
inline List<int> MaxCombo;    // for each stage, the best combo
inline List<int> targetTime;  // for each stage, the seconds within which a clear earns more stars
inline List<double> RequiredExp;           // the experience needed to finish each level, indexed by level
inline List<double> ExperienceAdditional;  // for each stage, the experience that its clear panel shows
inline List<std::string> StageStarCtr;     // the best grade of each stage, as "3stars"
// all stars that the character has earned in stages so far; the world map shows this number
inline int StageStarAcount = 0;

inline int templeStageIndex = 0;  // the room of the cooperative dungeon the party has reached (spawn points set it)
inline bool cooperativeDungeonTimeout = false;  // the dungeon's time ran out
inline bool hasCooperativePackage = false;      // the cooperative package buff is owned (set by the buff view)
inline bool toCooperativeLobby = false;         // the village is entered as the temple's hall, where its parties meet
inline int equipmentDungeonId = 0;              // the chosen equipment dungeon

// the distance between the player and each position for companions, from the tables that are loaded at start-up
inline List<float> PetDistanceToPlayer;
inline List<float> PetMovementDistance;       // how far a companion in each position moves ahead
inline List<float> PetMinusMovementDistance;  // how far a companion in each position stays behind

inline bool IsTutorial = false;   // the guide dialogue is running
inline int DoIntro = 0;           // 1 once the character has seen the intro
inline bool isDoneIntro = false;  // the tutorial's loading scene has loaded the character
inline int cntSklGenStart = 0;    // how many times the title has begun since the game started
inline int MailCounter = 0;       // unread mail count

// Of each temple dungeon: entries left today, entries a day.
inline Dict<int, int> templeEnterRemainCount, maxEnterCount;
inline bool isFromGameSettings = false;

// In a party this is the party's highest stage.
int MaxStageAvailable();
void SetMaxStageAvailable(int stage);
inline int MaxStageAvailableMyValue() { return maxStageAvailable; }
// Fills targetTime with one time for each entry of the list. Only the list's length counts, not its values.
void SetTargetTime(const List<int>& times);
bool isAutoPlay();  // stored on the phone, for each of the two characters
void SetisAutoPlay(bool on);

inline const bool progressResetRegistered = ResetOnCharacterChange(
    maxStageAvailable, ChangeStageAvail, StageStarCtr, StageStarAcount, templeEnterRemainCount, maxEnterCount);
inline const bool recordsResetRegistered = ResetOnCharacterChange([] {
    // The lists keep an entry for each stage.
    for (auto* list : {&ClearTime, &MaxCombo}) std::fill(list->begin(), list->end(), 0);
});
inline const bool lobbyResetRegistered = ResetWhenCharacterLeaves(toCooperativeLobby, DoIntro);

}  // namespace GameInformation
