// The camera that follows the player's character. A mode can have its own kind, see `Mode::camera`.
#pragma once
#include <memory>

#include "game/core/Game.h"

class PlayerController;

class PlayerController_Camera {  // for ordinary stages: it looks ahead of the character
public:
    virtual ~PlayerController_Camera() = default;
    virtual void Init(PlayerController& who);
    virtual void Run(PlayerController& who);
    virtual void Reset(PlayerController& who) {}  // called after a revival
    bool isClear = false;                         // the dungeon is won: the camera moves ahead

    template <class Camera, float... numbers>
    static std::unique_ptr<PlayerController_Camera> New() {
        return std::make_unique<Camera>(numbers...);
    }

protected:
    static constexpr float ahead = 5;
    // how far the camera looks ahead, to the side that the character faces
    static float Lead(const PlayerController& who);
    void Take(float x);
    void EaseTo(float x, float y);  // moves the camera a part of the way to this place; call it in each frame
    void EaseTo(float x) { EaseTo(x, holder->Position().y); }
    Ref<Node> holder;  // carries the camera
};

class BoundedCamera : public PlayerController_Camera {  // stays between `left` and `right`
public:
    BoundedCamera(float left, float right) : left(left), right(right) {}
    void Run(PlayerController& who) override;

private:
    float left, right;
};

class TwoAxesCamera : public PlayerController_Camera {  // for raid and tower: follows up and down, too
public:
    void Init(PlayerController& who) override;
    void Run(PlayerController& who) override;
};

class PlayerController_CameraManager : public Component {
public:
    std::unique_ptr<PlayerController_Camera> m_pCamera;
    void Init(PlayerController& who);
    void Run(PlayerController& who);
};
