// Play time, and values that are reset as the game starts or a character is loaded.
#pragma once
#include "game/core/Game.h"

namespace GameInformation {

inline float lobbyEnterTime = 0;  // when the village was entered, in seconds of Time::RealSecondsSinceStart
void UpdateCharacter_Playtime(bool fromLobby);
void MarkPlayTimeReported(double until);    // the server knows all play time until then
inline std::function<void()> SavePlayTime;  // stores Player_PlayTime on the phone
void ResetStatBonus();

// Called as the title begins: gives the lists that have an entry for each stage their size, and sets other first
// values.
void InitializeGameState();
constexpr int MAX_STAGENUM = 3525;

inline int Player_PlayTime = 0;  // seconds, as reported to the server

}  // namespace GameInformation
