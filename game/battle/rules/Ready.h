// Loads what a stage will show and play while its loading screen is open, so that no frame of the fight waits for it.
#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "engine/draw/Sprite.h"
#include "game/core/Game.h"

class Ready {  // `ForestGenerator::LoadingScreen` makes one
public:
    // Registers a function that says what one part of the game needs. It is called for each stage.
    static bool Add(void (*wants)(Ready& ready));

    // Puts copies into the pool, and loads their pictures and the letters of their texts.
    void Object(const std::string& name, int copies = 1);
    void Picture(Sprite sprite);
    void Sound(const std::string& name);
    void Panel(const std::string& name);
    // works for 8 ms in each frame, so that the bar keeps moving
    Task Run(std::function<void(float part)> showProgress);

private:
    void Draw(Ref<Node> seen);
    std::deque<std::function<void()>> preloadJobs;              // a job can add others
    std::vector<std::shared_ptr<const void>> assetsKeptLoaded;  // else they would be unloaded as unused
};
