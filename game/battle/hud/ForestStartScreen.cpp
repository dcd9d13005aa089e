#include "game/battle/hud/ForestStartScreen.h"

#include "engine/ui/Graphics.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ForestStartScreen, ActiveScreen, background)
CALLS(ForestStartScreen, AnimationEnd)

void ForestStartScreen::AnimationEnd() { UIScreenManager::Instance()->ForceHide("ForestStartPanel"); }
