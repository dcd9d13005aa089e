#include "game/battle/older/LocalSpawners.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Camera.h"
#include "game/battle/rules/Mode.h"
#include "game/core/figure/Outfit.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/loading/timerLoadingScreen.h"

using namespace GameInformation;

FIELDS(PlayerSpawner, Component)
FIELDS(PlayerSpawner_Tutorial, Component, player)

void PlayerSpawner::OnCreated() {
    std::string scene = SceneName == "Mine" || SceneName == "Lobby" ? SceneName : "Forest";
    Ref<Node> pattern = Templates::Find((CharacterPlayer == 0 ? "PlayerMale" : "PlayerFemale") + scene);
    if (!pattern) return LogError("The character for " + scene + " could not be made.");
    Ref<Node> character = pattern->Copy(node->Parent());
    Vec3 at = node->Position();
    bool& justChosen = timerLoadingScreen::FromCharSelToLobby;
    float x = justChosen && TutorialDone() ? at.x : Mode::Now().hasMonsterAreas ? -75 : 25.5f;
    character->SetPosition({x, at.y, at.z});
    if (scene == "Forest") justChosen = false;
    character->SetLocalScale({.9f, .86f, 1});
    if (auto figure = character->GetInChildren<SkeletonAnimation>(true)) Outfit::Own().Wear(figure);
    if (auto camera = Camera::Main()) {
        Vec3 eye = camera->node->Position();
        camera->node->SetPosition({character->Position().x, eye.y, eye.z});
    }
}

void PlayerSpawner_Tutorial::OnCreated() {
    if (!player) return;
    playerClone = player->Copy();
    playerClone->SetPosition(node->Position());
    playerClone->SetLocalRotation({0, 180, 0});
    playerClone->SetActive(true);
    if (auto figure = playerClone->Get<SkeletonAnimation>()) figure->SetAnimationName("[Normal] Idle1");
}
