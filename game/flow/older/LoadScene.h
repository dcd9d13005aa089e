// For a scene that only leads to the next one: loads the scene named GameInformation::SceneName.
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
