// Play time, and what a new load of the character resets.
#pragma once
#include "game/core/Game.h"

namespace GameInformation {

inline float lobbyStartTime = 0;  // when the hub was entered
void UpdateCharacter_Playtime(bool fromLobby);
void MarkPlayTimeReported(double until);    // the server has been told of it: nothing counts twice
inline std::function<void()> SavePlayTime;  // keeps it on the phone
void ResetStatBonus();

// The containers that the first scene creates. Each run replaces them with new ones.
void InitializeGameState();
constexpr int MAX_STAGENUM = 3525;

inline int Player_PlayTime = 0;  // seconds, as reported to the server

}  // namespace GameInformation
