#include "game/battle/player/PlayerController_CameraManager.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Party.h"

FIELDS(PlayerController_CameraManager, Component)

constexpr float firstX = 4.95f, low = -1;

float PlayerController_Camera::Lead(const PlayerController& who) { return who.player->flipX ? ahead : -ahead; }

// --- On an ordinary stage

void PlayerController_Camera::Take(float x) {
    auto camera = Camera::Main();
    if (!camera) return;
    holder = camera->node->Parent();
    if (!holder) {
        holder = Node::Create("CameraParent");
        camera->node->SetParent(holder);
    }
    camera->node->SetLocalPosition(Mode::Now().eye);
    holder->SetPosition({x, low, 0});
}

void PlayerController_Camera::EaseTo(float x, float y) {
    if (!holder) return;
    constexpr float rate = 2;
    Vec3 at = holder->Position();
    float part = Clamp01(rate * Time::delta);
    holder->SetPosition({at.x + (x - at.x) * part, at.y + (y - at.y) * part, at.z});
}

void PlayerController_Camera::Init(PlayerController& who) {
    Vec3 at = who.parent->Position();
    float x = firstX + 1.5f * float(GameInformation::MyPartyIndex);  // members of a party stand side by side
    who.parent->SetPosition({x, at.y, at.z});
    Take(x);
}
void PlayerController_Camera::Run(PlayerController& who) { EaseTo(who.parent->Position().x + Lead(who)); }

// --- In fields between two walls

void BoundedCamera::Run(PlayerController& who) {
    constexpr float aheadWhenWon = 6;
    float x = who.parent->Position().x;
    if (isClear) return EaseTo(x + aheadWhenWon);
    float goal = x + Lead(who);
    if (x - ahead < left)
        goal = left;
    else if (x + ahead > right)
        goal = right;
    EaseTo(goal);
    bool isOutside = x < left || x > right;
    if (isOutside && who.player->IsPlaying("[Battle] Running")) EaseTo(goal);  // there it follows twice as fast
}

// --- In raid and tower. Near a wall the camera looks past the character, so that stick and buttons do not cover the
// fight.

constexpr float bottom = -18;

void TwoAxesCamera::Init(PlayerController& who) {
    Vec3 at = who.parent->Position();
    Take(at.x);
    // in a raid between players some start far below
    if (holder) holder->SetPosition({at.x, std::max(at.y, bottom), 0});
}
void TwoAxesCamera::Run(PlayerController& who) {
    constexpr float nearWall = 25, farthest = 30;
    Vec3 at = who.parent->Position();
    float x = at.x;
    if (at.x < -nearWall)
        x = -farthest;
    else if (at.x > nearWall)
        x = farthest;
    else if (at.y >= bottom)
        x += Lead(who);
    EaseTo(x, std::max(at.y, bottom));
}

void PlayerController_CameraManager::Init(PlayerController& who) {
    auto camera = Mode::Now().camera;
    m_pCamera = camera ? camera() : std::make_unique<PlayerController_Camera>();
    m_pCamera->Init(who);
}
void PlayerController_CameraManager::Run(PlayerController& who) { m_pCamera->Run(who); }
