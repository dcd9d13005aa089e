#include "game/flow/select/CustomizingScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/Character_Generator.h"

FIELDS(CustomizingScreen, Component, hairHeaderText, m_HairLabel, faceHeaderText, m_FaceLabel)
CALLS(CustomizingScreen, OnHiarChange, OnFaceChange)

static CharacterLook& Shown() { return CharacterLook::Of(GameInformation::CharacterPlayer); }

void CustomizingScreen::OnDestroyed() {
    if (instance == this) instance = {};
}

void CustomizingScreen::Initalized() {
    hairHeaderText->text = Localization::Localize("tCharSelect_hair");
    faceHeaderText->text = Localization::Localize("tCharSelect_face");
    m_HairLabel->text = Format(Localization::Localize("Basic Hair {0}"), Shown().hair + 1);
    m_FaceLabel->text = Format(Localization::Localize("Basic Face {0}"), Shown().face + 1);
}

void CustomizingScreen::Show() {
    for (int place : {0, 1})
        if (CharacterLook& look = CharacterLook::Of(place); look.name.empty()) look.hair = look.face = 0;
    Initalized();
}

void CustomizingScreen::ViewSet() {
    Initalized();
    node->SetActive(Shown().name.empty());
}

void CustomizingScreen::OnHiarChange(int direction) { Step(Shown().hair, direction); }
void CustomizingScreen::OnFaceChange(int direction) { Step(Shown().face, direction); }

void CustomizingScreen::Step(int& number, int direction) {
    constexpr int choices = 3, toLeft = 0;
    number = (number + (direction == toLeft ? choices - 1 : 1)) % choices;
    SoundManager::PlaySFX("ButtonTap");
    Initalized();
    Character_Generator::CharGen->Dress(GameInformation::CharacterPlayer);
}
