// Writes each change of scene to the log. The game never starts this: a developer who looks for a fault calls SetObj().
#pragma once
#include "engine/core/ClassInfo.h"
#include "game/core/Game.h"

class Resolutioner : public Component {
public:
    static void SetObj();
    void OnFrame() override;

private:
    std::string gameSceneName_previous;
};
