// Hair and face of a character that is about to be made. Seen while the place on show is empty.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class CustomizingScreen : public Component {
public:
    Ref<Text> hairHeaderText, m_HairLabel, faceHeaderText, m_FaceLabel;

    static Ref<CustomizingScreen> Get() { return instance; }
    void Initalized();  // the labels
    void Show();        // everything back to the first
    void ViewSet();     // seen or not, by the place on show
    void HideCustomScreen() { node->SetActive(false); }
    void OnHiarChange(int direction);  // 0 left, 1 right
    void OnFaceChange(int direction);

    void OnCreated() override { instance = this; }
    void OnFirstFrame() override { ViewSet(); }
    void OnDestroyed() override;

private:
    void Step(int& number, int direction);
    static inline Ref<CustomizingScreen> instance;
};
