#include "game/flow/select/CustomizingScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/flow/select/CharacterLook.h"
#include "game/flow/select/Character_Generator.h"

using GameInformation::CharacterPlayer;

FIELDS(CustomizingScreen, Component, hairHeaderText, m_HairLabel, faceHeaderText, m_FaceLabel)
CALLS(CustomizingScreen, OnHiarChange, OnFaceChange)

void CustomizingScreen::OnFirstFrame() {
    TakeFromState();
    ViewSet();
    Initalized();
}
void CustomizingScreen::OnDestroyed() {
    if (instance == this) instance = {};
}

void CustomizingScreen::TakeFromState() {
    for (int place : {0, 1}) {
        CharacterLook& look = CharacterLook::Of(place);
        if (!look.name.empty()) hair[std::size_t(place)] = look.hair, face[std::size_t(place)] = look.face;
    }
}

void CustomizingScreen::Write() {
    std::size_t place = CharacterPlayer == 0 ? 0 : 1;
    CharacterLook::Of(CharacterPlayer).hair = hair[place], CharacterLook::Of(CharacterPlayer).face = face[place];
}

void CustomizingScreen::Initalized() {
    std::size_t place = CharacterPlayer == 0 ? 0 : 1;
    hairHeaderText->text = Localization::Localize("tCharSelect_hair");
    faceHeaderText->text = Localization::Localize("tCharSelect_face");
    m_HairLabel->text = Format(Localization::Localize("Basic Hair {0}"), hair[place] + 1);
    m_FaceLabel->text = Format(Localization::Localize("Basic Face {0}"), face[place] + 1);
    Write();
}

void CustomizingScreen::Show() {
    hair = face = {};
    Initalized();
}

void CustomizingScreen::ViewSet() {
    Write();
    node->SetActive(CharacterLook::Of(CharacterPlayer).name.empty());
}

void CustomizingScreen::Step(std::array<int, 2>& choice, int direction) {
    int& number = choice[CharacterPlayer == 0 ? 0 : 1];
    number = (number + (direction ? 1 : 2)) % 3;
    SoundManager::PlaySFX("ButtonTap");
    Initalized();
    Character_Generator::CharGen->Dress(CharacterPlayer);
}
