// Stands in a scene that is only a step on the way, and goes on to the scene that the game state names.
#pragma once
#include "game/core/Game.h"

class LoadScene : public Component {
public:
    Ref<Node> cameraMain;
    void OnFirstFrame() override;

private:
    Task LoadNextScene(std::string scene);
    void LoadTitleScreen();
};
