// What a stage will show and sound is made while its loading screen stands, so that no frame of the fight waits for it.
//   static const bool here = Ready::Add([](Ready& ready) { ready.Object("BashHit", 4), ready.Sound("Dying"); });
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

class Ready {  // the driver's
public:
    static bool Add(void (*wants)(Ready& ready));  // each room says what its things need

    void Object(const std::string& name, int copies = 1);  // into the pool, with all pictures and letters
    void Picture(Sprite sprite);
    void Sound(const std::string& name);
    void Panel(const std::string& name);
    Task Run(std::function<void(float part)> showProgress);  // 8 ms a frame

private:
    void Draw(Ref<Node> seen);
    std::deque<std::function<void()>> jobs;               // a running one can add others
    std::vector<std::shared_ptr<const void>> heldAssets;  // or they would be thrown away as unused
};
