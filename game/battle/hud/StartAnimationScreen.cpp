#include "game/battle/hud/StartAnimationScreen.h"

#include "engine/ui/Graphics.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/ui/CustomColor.h"
#include "game/ui/UIScreenManager.h"

FIELDS(StartAnimationScreen, ActiveScreen, start)

void StartAnimationScreen::Show() {
    ActiveScreen::Show();
    auto stage = GeneratorParent::forestGenerator;
    StartTask(stage && stage->entranceComplete ? Warning_Animation() : StartAnimation_Normal());
}

Task StartAnimationScreen::CountDown() {
    for (int left = 3; left > 0; left--) {
        start->text = std::to_string(left);
        co_await Seconds(1);
    }
}
void StartAnimationScreen::Close() { UIScreenManager::Instance()->ForceHide(ScreenName()); }

Task StartAnimationScreen::StartAnimation_Normal() {
    co_await CountDown();
    if (auto stage = GeneratorParent::forestGenerator) stage->EntranceComplete();
    Close();
}
Task StartAnimationScreen::Warning_Animation() {
    start->color = CustomColor::red;
    start->text = Localization::Localize("Warning!");
    co_await Seconds(2);
    Close();
}
