#include "game/battle/hud/SkillChecker.h"

#include "engine/ui/Graphics.h"
#include "game/battle/rules/Mode.h"
#include "game/core/text/Localization.h"
#include "game/ui/TopNotification.h"

FIELDS(SkillChecker, Component, normal)
CALLS(SkillChecker, OnClick)

void SkillChecker::OnClick() {
    if (!Mode::Now().showsCooldownMessage) return;
    if (!normal) normal = node->Parent()->Find("Picture")->Get<Image>();
    if (normal->sprite)
        TopNotificationManager::ShowText(Localization::Localize(normal->sprite->name) + " " +
                                         Localization::Localize("is on cooldown."));
}
