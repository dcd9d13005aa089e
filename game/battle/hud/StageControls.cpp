#include "game/battle/hud/StageControls.h"

#include "engine/ui/Graphics.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PartyOrders.h"

using namespace GameInformation;

FIELDS(Forest_AutoPlay, Component, autoPlayOnButton, autoPlayOffButton)
CALLS(Forest_AutoPlay, AutoPlayOn, AutoPlayOff)
FIELDS(Forest_AutoRepeat, Component, repeatOff, repeatOn)
CALLS(Forest_AutoRepeat, OnRepeatOnButtonClick, OnRepeatOffButtonClick)
FIELDS(Forest_SetSpeed, Component, Buttons)
CALLS(Forest_SetSpeed, OnSetSpeedButtonClick)

// --- Auto play

void Forest_AutoPlay::OnFirstFrame() {  // auto play may still be on from the last fight
    autoPlayOnButton->SetActive(!isAutoPlay());
    autoPlayOffButton->SetActive(isAutoPlay());
}
void Forest_AutoPlay::Switch(bool on) {
    auto stage = GeneratorParent::forestGenerator;
    auto player = PlayerController::playerController();
    if (!stage || !player) return;
    SetisAutoPlay(on);
    autoPlayOnButton->SetActive(!on);
    autoPlayOffButton->SetActive(on);
    if (stage->Controllerjoystick) stage->Controllerjoystick->SetActive(!on);
    if (!on) UGUIjoystick::Enable();  // the joystick has hidden itself during auto play
}

// --- Auto repeat

// Checked in each frame, because in a party the leader can switch auto repeat on and off.
void Forest_AutoRepeat::OnFrame() {
    bool may = TutorialDone(), on = isAutoRepeat && PlayerStamina >= PlayerRequiredStamina;
    repeatOff->SetActive(may && on);
    repeatOn->SetActive(may && !on);
}
void Forest_AutoRepeat::Switch(bool on) {
    auto stage = GeneratorParent::forestGenerator;
    if (!PartyOrders::MayChooseDestination() || !stage || !stage->entranceComplete) return;
    if (on && PlayerStamina < PlayerRequiredStamina) return void(DynamicErrorScreen::Say("Insufficient Stamina."));
    isAutoRepeat = on;
}

// --- Speed

void Forest_SetSpeed::OnFirstFrame() {
    if (!Mode::Now().allowsSpeedChoice) return node->SetActive(false);
    if (PartyLink::partyState == PartyState::MEMBER) return;
    // Saves a speed only if none was ever chosen on this phone. A chosen speed is kept: it holds for all characters on
    // the phone, and others may be allowed a higher speed than this one.
    if (PlayerSaveData::playerSaveData.ForestSpeedType == SpeedType::NONE)
        SetForestSpeedMultiplier(ForestSpeedMultiplier());
}
// In a party the leader chooses the speed, and the leader can change.
void Forest_SetSpeed::OnFrame() {
    if (SpeedType now = ForestSpeedMultiplier(); now != shown) SetButtonUI(now);
}

static SpeedType SpeedOfButton(int index) {
    constexpr SpeedType speeds[] = {SpeedType::X3, SpeedType::X2, SpeedType::X1};
    return speeds[index];
}

void Forest_SetSpeed::OnSetSpeedButtonClick(int index) {
    SoundManager::PlayButtonTapSFX();
    if (!PartyOrders::MayChooseDestination()) return;
    const SpeedType chosen = SpeedOfButton(index);
    if (chosen == SpeedType::X2 && !Forest2xSpeedOn())
        return void(DynamicErrorScreen::Say("You can activate it by after level 20."));
    if (chosen == SpeedType::X3 && !Forest3xSpeedOn())
        return void(DynamicErrorScreen::Say("You can activate it by purchasing the 3x speed product."));
    SetForestSpeedMultiplier(chosen);
}

void Forest_SetSpeed::SetButtonUI(SpeedType type) {
    shown = type;
    if (type == SpeedType::NONE) return;
    for (int i = 0; i < 3; i++) {
        const bool on = SpeedOfButton(i) == type;
        auto& button = Buttons.at(std::size_t(i));
        button->sprite = Sprites::Find("renewuiresource", on ? "button_ON2" : "button_OFF2");
        auto label = button->node->Child(0)->Get<Text>();
        label->color = on ? Black : White;
        label->outlineWidth = on ? 0.f : 1.5f;
    }
}
