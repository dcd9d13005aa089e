// Buttons of stages that have a pause window in their scene: pause, resume, back to the village, and the question
// before leaving.
#pragma once
#include <array>

#include "game/core/Game.h"

class Forest_Pause : public Component {
public:
    Ref<Node> pause, pauseWindow, anchorBattle, anchorDpad;
    void OnClick();
};
class Forest_Resume : public Component {
public:
    Ref<Node> resumeButton, pauseWindow, pauseButton, anchorBattle, anchorDpad;
    void OnClick();
};
class Forest_BackToLobby : public Component {
public:
    Ref<Node> BackButton, forestNotice;
    void OnClick();
};
class Forest_Notice : public Component {
public:
    Ref<Node> yesButton, NoButton, forestNotice;
    void OnClick();
};

class Forest_SwitchSkill : public Component {  // switches between two sets of skills
public:
    std::array<Ref<Node>, 4> cooldownSkills;
    bool isFirstSet = true;
    void OnClickSwitchSkill();
};
class Forest_DimBackgroundSkills : public Component {  // comes to the front while the player's skill goes on
public:
    void OnFrame() override;
};
class SizeFitter : public Component {  // fits a panel, made for 16:9, to the shape of the screen
public:
    static constexpr float BASE_WIDTH = 1920, BASE_HEIGHT = 1080;
    Ref<Node> panel;
    float aspect = BASE_WIDTH / BASE_HEIGHT;
    void OnFirstFrame() override;
};
