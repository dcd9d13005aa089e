// Small behaviours that panels and scene objects carry.
#pragma once
#include "engine/core/ClassInfo.h"
#include "engine/ui/Control.h"
#include "game/core/Game.h"
#include "game/ui/ActiveScreen.h"

class AutoFade : public Component {  // a picture that breathes while the growth menu is open
public:
    float minAlpha = .5f, maxAlpha = 1, delta = .5f;
    Ref<Image> image;
    static inline std::function<bool()> growupOpen;  // of the hub's HUD

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    float alpha = .5f, deltaPrime = 0;
};

class DimBackground : public Component {  // touched, it ends the dialogue before it
public:
    Ref<Node> background, dialogue, label, back;
    Ref<Shape> colback;
    void OnClick();
};

class Back : public Component {  // of a small window over the village
public:
    Ref<Node> back;
    void OnClick();
};

class Warning_Ok : public Component {  // on the world map's warning
public:
    Ref<Node> OkButton, anchorWarning, OkAudio;
    Ref<ScrollView> worldMapScrollView;
    void OnClick();
};

class SystemMessage : public Component {  // a chat line of its own size
public:
    void OnFirstFrame() override { node->SetSize({680, 30}); }
};

class UseableBlockerScreen : public ActiveScreen {};

class StatusScreen : public Component {  // follows somebody sideways
public:
    Ref<Node> m_followTrans;
    void OnFixed() override;
};

// Tells of drags on the scroll view beside it.
class BasicScrollEventReceiver : public Component {
public:
    bool isPressed = false;
    std::vector<std::function<void()>> beginEventList, endEventList;
    void SetIsPressed(bool value) { isPressed = value; }
    void OnCreated() override;
};

struct BarImage {  // two bars that grow towards each other
    Ref<Image> LeftBar, RightBar;
    void SetFillAmount(float amount);
};
