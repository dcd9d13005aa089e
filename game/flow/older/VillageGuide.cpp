// The guide in the village: where it stands, what it says to a newcomer, and its window with a list.
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/Game.h"
#include "game/core/state/Stage.h"

class GuideSpawner : public Component {
public:
    Ref<Node> guide;
    void OnFirstFrame() override { guide->Copy(node->Parent())->SetPosition(node->Position()); }
};
FIELDS(GuideSpawner, Component, guide)

class Guide_Dialogue : public Component {
public:
    Ref<SkeletonAnimation> arrow;
    Ref<Node> guideDialog, tutorial, controller;

    void OnCreated() override {
        if (GameInformation::cntSklGenStart == 0) GameInformation::IsTutorial = true;
    }
    void OnClick() {
        if (node != guideDialog || !GameInformation::IsTutorial) return;
        controller->SetActive(false);
        arrow->SetAnimationName("empty");
        tutorial->SetActive(true);
    }
};
FIELDS(Guide_Dialogue, Component, arrow, guideDialog, tutorial, controller)
CALLS(Guide_Dialogue, OnClick)

class GuideWindow : public Component {  // opens at the top of its list, and keeps its place in the drawing order
public:
    int m_nSinblingIndex = 5;
    void OnEnabled() override {
        if (Ref<Node> list = node->FindInTree("Content")) list->SetAnchoredPosition({});
    }
    void OnFrame() override {
        if (node->SiblingIndex() != m_nSinblingIndex) node->SetSiblingIndex(m_nSinblingIndex);
    }
};
FIELDS(GuideWindow, Component, m_nSinblingIndex)

class GuideWindowButton : public Component {
public:
    Ref<Node> m_pGameObject;
    void OnClick() { m_pGameObject->SetActive(false); }
};
FIELDS(GuideWindowButton, Component, m_pGameObject)
CALLS(GuideWindowButton, OnClick)
