// The player's blows.
#include "game/battle/player/PlayerController.h"

void PlayerController::AttackPressGround() {}
void PlayerController::AttackPressAir() {}
void PlayerController::FindAllEnemySeenInCameraWhenAttack() {}
void PlayerController::FindAllEnemySeenInCameraForSkill() {}
bool PlayerController::FindClosestEnemyHitSlashEffect() { return false; }
