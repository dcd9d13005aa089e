#include "game/battle/player/PlayerController_CameraManager.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "game/battle/player/PlayerController.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"

using GameInformation::ForestType;

FIELDS(PlayerController_CameraManager, Component)

constexpr float firstX = 4.95f, ahead = 5, low = -1;

static float Lead(const PlayerController& who) { return who.player->flipX ? ahead : -ahead; }

// --- On an ordinary stage

void PlayerController_Camera::Take(Vec3 at, float x) {
    auto camera = Camera::Main();
    if (!camera) return;
    holder = camera->node->Parent();
    if (!holder) holder = Node::Create("CameraParent"), camera->node->SetParent(holder);
    camera->node->SetLocalPosition(at);
    holder->SetPosition({x, low, 0});
}

void PlayerController_Camera::Pull(float x, float y) {
    if (!holder) return;
    constexpr float rate = 2;
    Vec3 at = holder->Position();
    float part = Clamp01(rate * Time::delta);
    holder->SetPosition({at.x + (x - at.x) * part, at.y + (y - at.y) * part, at.z});
}

void PlayerController_Camera::Init(PlayerController& who) {
    Vec3 at = who.parent->Position();
    who.parent->SetPosition({firstX, at.y, at.z});
    Take({0, 3.5f, 0}, firstX);
}
void PlayerController_Camera::Run(PlayerController& who) { Pull(who.parent->Position().x + Lead(who)); }

namespace {

// --- In chaos gate and dungeons: no further than the strip reaches

class Strip : public PlayerController_Camera {
public:
    Strip(float left, float right) : left(left), right(right) {}
    void Run(PlayerController& who) override {
        float x = who.parent->Position().x;
        if (isClear) return Pull(x + 6);
        if (who.player->AnimationName() == "[Battle] Running" && (x < left || x > right)) Pull(x < left ? left : right);
        Pull(x - ahead < left ? left : x + ahead > right ? right : x + Lead(who));
    }

private:
    float left, right;
};

// --- In raid and tower: up and down too

class Wide : public PlayerController_Camera {
public:
    void Init(PlayerController& who) override { Take({0, 3.5f, -10}, who.parent->Position().x); }
    void Run(PlayerController& who) override {
        constexpr float side = 19, farthest = 24, bottom = -18;
        Vec3 at = who.parent->Position();
        float x = at.x < -side ? -farthest : at.x > side ? farthest : at.y < bottom ? at.x : at.x + Lead(who);
        Pull(x, std::max(at.y, bottom));
    }
};

// --- In the temple: room by room

class Rooms : public PlayerController_Camera {
public:
    void Init(PlayerController& who) override { Reset(who); }
    void Reset(PlayerController& who) override {
        Take({0, 4.2f, -10}, who.parent->Position().x);
        if (auto camera = Camera::Main()) camera->size = 10;
    }
    void Run(PlayerController& who) override {
        constexpr std::pair<float, float> rooms[] = {{-84.5f, -62.5f}, {-25, -4.5f}, {33, 55}};
        auto [left, right] = rooms[std::clamp(GameInformation::templeStageIndex, 0, 2)];
        Vec3 at = who.parent->Position();
        float y = std::clamp(at.y, -1.7f, -1.5f);
        float x = at.x < left + ahead ? left : at.x > right - ahead ? right : y != at.y ? at.x : at.x + Lead(who);
        Pull(x, y);
    }
};

}  // namespace

std::unique_ptr<PlayerController_Camera> PlayerController_Camera::GetPosType() {
    switch (GameInformation::forestType) {
        case ForestType::CHAOSGATE:
            return std::make_unique<Strip>(4.95f, 86.2f);
        case ForestType::DAILYDUNGEON:
        case ForestType::EQUIPMENT:
        case ForestType::DESPAIRTOWER:
        case ForestType::OCCUPATION:
            return std::make_unique<Strip>(18.f, 26.4f);
        case ForestType::BOSSRAID:
        case ForestType::BATTLETOWER:
            return std::make_unique<Wide>();
        case ForestType::TEMPLE:
            return std::make_unique<Rooms>();
        default:
            return std::make_unique<PlayerController_Camera>();
    }
}

void PlayerController_CameraManager::Init(PlayerController& who) {
    m_pCamera = PlayerController_Camera::GetPosType();
    m_pCamera->Init(who);
}
void PlayerController_CameraManager::Run(PlayerController& who) { m_pCamera->Run(who); }
