// Small behaviours for panels and scene objects.
#include "engine/core/ClassInfo.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "engine/world/Shape.h"
#include "game/core/Game.h"
#include "game/core/sound/SoundManager.h"

class DimBackground : public Component {  // a tap on it closes the dialogue in front of it
public:
    Ref<Node> background, dialogue, label, back;
    Ref<Shape> colback;
    void OnClick();
};
FIELDS(DimBackground, Component, background, dialogue, label, back, colback)
CALLS(DimBackground, OnClick)

void DimBackground::OnClick() {
    if (node != background) return;
    for (auto& part : {background, dialogue, label}) part->SetActive(false);
    colback->SetEnabled(true);
}

class Warning_Ok : public Component {  // the OK button of the world map's warning
public:
    Ref<Node> OkButton, anchorWarning, OkAudio;
    Ref<ScrollView> worldMapScrollView;
    void OnClick();
};
FIELDS(Warning_Ok, Component, OkButton, anchorWarning, OkAudio, worldMapScrollView)
CALLS(Warning_Ok, OnClick)

void Warning_Ok::OnClick() {
    if (node != OkButton) return;
    worldMapScrollView->horizontal = true;
    anchorWarning->SetActive(false);
    OkAudio->Get<AudioSource>()->Play();
}

class SystemMessage : public Component {  // a chat line of fixed size
public:
    void OnFirstFrame() override { node->SetSize({680, 30}); }
};
FIELDS(SystemMessage, Component)

class StatusScreen : public Component {  // follows another node sideways
public:
    Ref<Node> m_followTrans;
    void OnFixedStep() override;
};
FIELDS(StatusScreen, Component, m_followTrans)

void StatusScreen::OnFixedStep() { node->SetPosition({m_followTrans->Position().x, node->Position().y, 0}); }

// Calls its listeners when a drag on the same node's ScrollView begins or ends.
class BasicScrollEventReceiver : public Component {
public:
    bool isPressed = false;
    std::vector<std::function<void()>> beginEventList, endEventList;
    void SetIsPressed(bool value) { isPressed = value; }
    void OnCreated() override;
};
FIELDS(BasicScrollEventReceiver, Component)

void BasicScrollEventReceiver::OnCreated() {
    auto scroll = node->Get<ScrollView>();
    if (!scroll) return;
    auto tell = [this](bool pressed, auto list) {
        return [this, pressed, list] {
            isPressed = pressed;
            for (auto& action : std::vector(this->*list)) action();
        };
    };
    scroll->onDragBegin.Add(tell(true, &BasicScrollEventReceiver::beginEventList));
    scroll->onDragEnd.Add(tell(false, &BasicScrollEventReceiver::endEventList));
}

class Back : public Component {  // the back button of a small window over the village
public:
    Ref<Node> back;
    void OnClick();
};
FIELDS(Back, Component, back)
CALLS(Back, OnClick)

void Back::OnClick() {
    if (node != back) return;
    SoundManager::PlaySFX("ButtonTap");
}
