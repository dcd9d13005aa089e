#include "game/battle/hud/ForestStartScreen.h"

#include "engine/ui/Graphics.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ForestStartScreen, ActiveScreen, background)
CALLS(ForestStartScreen, AnimationEnd)
FIELDS(AnimationEventHandler, Component)
CALLS(AnimationEventHandler, ForceHideForestStart)

void ForestStartScreen::AnimationEnd() { UIScreenManager::Instance()->ForceHide("ForestStartPanel"); }
void AnimationEventHandler::ForceHideForestStart() { UIScreenManager::Instance()->ForceHide("ForestStartPanel"); }
