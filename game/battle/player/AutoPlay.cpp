// The player's character fights by itself.
#include "game/battle/player/PlayerController.h"

Ref<Node> PlayerController::AutoPlayClosestEnemy(bool includePlayer) { return {}; }
Ref<Node> PlayerController::FindClosestEnemy() { return {}; }
void PlayerController::PlayerFaceToEnemy() {}
void PlayerController::ActivePKTargetList(bool add) {}
