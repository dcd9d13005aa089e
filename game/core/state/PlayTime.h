// Play time, and values that are reset as the game starts or a character is loaded.
#pragma once
#include "game/core/Game.h"

namespace GameInformation {

inline float lobbyStartTime = 0;  // when the village was entered, in seconds of Time::RealNow
void UpdateCharacter_Playtime(bool fromLobby);
void MarkPlayTimeReported(double until);    // the server knows all play time until then
inline std::function<void()> SavePlayTime;  // stores Player_PlayTime on the phone
void ResetStatBonus();

// Gives the lists for all stages their size, and other values their start: called as the title begins.
void InitializeGameState();
constexpr int MAX_STAGENUM = 3525;

inline int Player_PlayTime = 0;  // seconds, as reported to the server

}  // namespace GameInformation
