#include "game/battle/player/UGUIjoystick.h"

#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(UGUIjoystick, Control, joystick, Stick)

constexpr float radius = 60;  // how far the knob can move from the middle

void UGUIjoystick::OnCreated() { instance = this; }
void UGUIjoystick::OnFirstFrame() {
    isArena = SceneName.find("Arena") != SceneName.npos;
    if (isArena) upAndDownBoundary = .25f;
    if (!Mode::Now().walks) Switch(false);
}

void UGUIjoystick::Switch(bool on) {
    on = on && Mode::Now().walks;
    if (!instance || instance->joystick->IsActiveIgnoringParents() == on) return;
    instance->joystick->SetActive(on);
    instance->Push({});  // else a key that is released meanwhile would keep the character running
    instance->appears = on;
}

// Whether the stick must be hidden in a fight: once the stage is won, and in auto play. `ForestGenerator` shows it
// again.
static bool MustHideInFight() {
    if (SceneName != "Forest" && SceneName != "CooperativeForest") return false;
    return isAutoPlay() || monsterNeedTokill < 1 || UIScreenManager::Instance()->IsVisible("StageClearPanel");
}

void UGUIjoystick::Push(Vec2 knob) {
    float length = knob.Length();
    if (length > radius) knob = knob * (radius / length);
    Stick->SetAnchoredPosition(knob);
    if (isArena)  // there, even the slightest push counts as a full one
        InputVector = length > 1e-5f ? knob * (1 / knob.Length()) : Vec2();
    else
        InputVector = knob * (1 / radius);
}
void UGUIjoystick::OnDrag(Pointer& pointer) {
    if (joystick->IsActiveIgnoringParents())
        Push(ToLocal(pointer.screen) - ToLocal(SceneView::MiddleOnScreen(*joystick)));
}

UGUIjoystick::EDirection UGUIjoystick::eDirection() const {
    using enum EDirection;
    constexpr EDirection all[3][3] = {{LeftDown, Left, LeftUp}, {Down, None, Up}, {RightDown, Right, RightUp}};
    int column = 1, row = 1;
    if (isLeft())
        column = 0;
    else if (isRight())
        column = 2;
    if (InputVector.y < -upAndDownBoundary)
        row = 0;
    else if (InputVector.y > upAndDownBoundary)
        row = 2;
    return all[column][row];
}

bool UGUIjoystick::Look(EDirection direction) const {
    auto [x, y] = InputVector;
    switch (direction) {
        case EDirection::None:
            return x * x + y * y < 1e-10f;
        case EDirection::Up:
            return y > upAndDownBoundary;
        case EDirection::Down:
            return y < -upAndDownBoundary;
        case EDirection::Left:
            return x < 0;
        case EDirection::Right:
            return x > 0;
        default:
            return false;
    }
}

// Returns whether the stick shows in the village or the mine: not while a panel is open over the HUD. Returns nothing
// in other scenes.
static std::optional<bool> JoystickVisibilityInHub() {
    if (SceneName != "Lobby" && SceneName != "Mine") return {};
    return !UIScreenManager::Instance()->HasPanelInFront() && !UGUIjoystick::Get()->m_bDisble;
}

void UGUIjoystick::OnFrame() {
    if (auto show = JoystickVisibilityInHub()) Switch(*show);
    if (MustHideInFight()) Switch(false);
    if (appears && joystick->IsActiveIgnoringParents()) {
        appears = false;
        Input::PressIfUnderFinger(node);  // a finger may be there already
    }

    auto held = [](const char* key) { return Input::Held(key) ? radius : 0; };
    Vec2 keys{held("Right") - held("Left"), held("Up") - held("Down")};
    bool pressed = keys != Vec2();
    if (joystick->IsActiveIgnoringParents() && (pressed || isPushedByKeys)) Push(keys);
    isPushedByKeys = pressed;
}
