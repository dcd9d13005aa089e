#include "game/battle/player/PlayerController.h"

#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Mover.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerController_CameraManager.h"

FIELDS(PlayerController, PhotonControl, auraAnimation, titleCostumeAnimation, NormalAttackObj)

static List<PlayerController*> all;
const List<PlayerController*>& PlayerController::All() { return all; }
Ref<PlayerController> PlayerController::playerController() { return own; }

void PlayerController::OnCreated() { all.Add(this); }
void PlayerController::OnFirstFrame() {}
void PlayerController::OnFrame() {}
void PlayerController::OnFixed() {}
void PlayerController::OnDestroyed() { std::erase(all, this); }

bool PlayerController::OwnedHere() const { return !parentPhotonView || parentPhotonView->IsMine(); }
void PlayerController::ChangeFlipX(bool flipX) {}
void PlayerController::ChangeLookAtByFlipX(bool flipX) {}
void PlayerController::SkeletonChange(std::string_view animationName, bool looping, float timeScale, float mix) {}
void PlayerController::EndAnimation() {}
void PlayerController::ChangeArmor(int character) {}
