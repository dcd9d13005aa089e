// The camera that follows the player; each way to fight has its own way of following.
#pragma once
#include <memory>

#include "game/core/Game.h"

class PlayerController;

class PlayerController_Camera {  // as on an ordinary stage: it runs ahead of the player
public:
    virtual ~PlayerController_Camera() = default;
    virtual void Init(PlayerController& who);
    virtual void Run(PlayerController& who);
    virtual void Reset(PlayerController& who) {}  // after a revival
    bool isClear = false;                         // a dungeon's last look

    static std::unique_ptr<PlayerController_Camera> GetPosType();

protected:
    void Take(Vec3 camera, float x);
    void Pull(float x, float y);  // some way there
    void Pull(float x) { Pull(x, holder->Position().y); }
    Ref<Node> holder;  // carries the camera
};

class PlayerController_CameraManager : public Component {
public:
    std::unique_ptr<PlayerController_Camera> m_pCamera;
    void Init(PlayerController& who);
    void Run(PlayerController& who);
};
