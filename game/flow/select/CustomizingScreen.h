// Hair and face of a character that is about to be made. Seen while the place on show is empty.
#pragma once
#include <array>

#include "engine/core/Component.h"
#include "game/core/Game.h"

class CustomizingScreen : public Component {
public:
    Ref<Text> hairHeaderText, m_HairLabel, faceHeaderText, m_FaceLabel;
    std::array<int, 2> hair{}, face{};  // the choice for each place, 0 to 2

    static Ref<CustomizingScreen> Get() { return instance; }
    void Initalized();     // labels and the game state
    void Show();           // everything back to the first
    void ViewSet();        // seen or not, by the place on show
    void TakeFromState();  // what the server knows of existing characters
    void HideCustomScreen() { node->SetActive(false); }
    void OnHiarChange(int direction) { Step(hair, direction); }  // 0 left, 1 right
    void OnFaceChange(int direction) { Step(face, direction); }

    void OnCreated() override { instance = this; }
    void OnFirstFrame() override;
    void OnDestroyed() override;

private:
    void Step(std::array<int, 2>& choice, int direction);
    void Write();
    static inline Ref<CustomizingScreen> instance;
};
