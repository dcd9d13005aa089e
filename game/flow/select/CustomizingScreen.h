// Hair and face of a new character. Shown while the selected place has no character.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class CustomizingScreen : public Component {
public:
    Ref<Text> hairHeaderText, m_HairLabel, faceHeaderText, m_FaceLabel;

    static Ref<CustomizingScreen> Get() { return instance; }
    void Initalized();  // updates the labels
    void Show();        // sets new characters back to the first hair and face
    void ViewSet();     // shows the panel if the selected place has no character, or hides it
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
