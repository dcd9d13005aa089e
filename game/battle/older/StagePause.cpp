#include "game/battle/older/StagePause.h"

#include "engine/draw/Screen.h"
#include "engine/ui/Controls.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/core/state/Scenes.h"

FIELDS(Forest_Pause, Component, pause, pauseWindow, anchorBattle, anchorDpad)
CALLS(Forest_Pause, OnClick)
FIELDS(Forest_Resume, Component, resumeButton, pauseWindow, pauseButton, anchorBattle, anchorDpad)
CALLS(Forest_Resume, OnClick)
FIELDS(Forest_BackToLobby, Component, BackButton, forestNotice)
CALLS(Forest_BackToLobby, OnClick)
FIELDS(Forest_Notice, Component, yesButton, NoButton, forestNotice)
CALLS(Forest_Notice, OnClick)
FIELDS(Forest_SwitchSkill, Component, cooldownSkills)
CALLS(Forest_SwitchSkill, OnClickSwitchSkill)
FIELDS(Forest_DimBackgroundSkills, Component)
FIELDS(SizeFitter, Component, panel, aspect)

static void Hold(bool on, Ref<Node> window, Ref<Node> stick) {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage) return;
    stage->SetPaused(on);
    if (stage->chatBtn) stage->chatBtn->node->SetActive(!on && GameInformation::monsterNeedTokill > 0);
    if (window) window->SetActive(on);
    if (stick) stick->SetActive(!on);
}
void Forest_Pause::OnClick() {
    if (node == pause) Hold(true, pauseWindow, anchorDpad);
}
void Forest_Resume::OnClick() {
    if (node == resumeButton) Hold(false, pauseWindow, anchorDpad);
}
void Forest_BackToLobby::OnClick() {
    if (node == BackButton) forestNotice->SetActive(true);
}
void Forest_Notice::OnClick() {
    if (node == yesButton) LeaveStage::ReturnToVillage();
    if (node == NoButton) forestNotice->SetActive(false);
}

void Forest_SwitchSkill::OnClickSwitchSkill() {
    for (auto& cover : cooldownSkills)
        if (cover) cover->SetActive(false);
    isFirstSet = !isFirstSet;
}

void Forest_DimBackgroundSkills::OnFrame() {
    auto stage = GeneratorParent::forestGenerator;
    auto buttons = stage && stage->panelController ? stage->panelController->Get<ControllerScreen>() : nullptr;
    if (!buttons || !buttons->isUseSkill) return;
    Vec3 at = node->Position();
    node->SetPosition({at.x, at.y, 14});
}

void SizeFitter::OnFirstFrame() {
    if (!panel || !Screen::IsOpen()) return;
    Vec2 size = Screen::SizeInPixels();
    Vec3 scale = panel->LocalScale();
    panel->SetLocalScale({scale.x, float(double(size.y) / double(size.x) * double(aspect)), scale.z});
}
