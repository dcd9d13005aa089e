// Writes each change of scene to the log. The game does not start it: call SetObj() to look for a fault.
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
