#include "game/battle/hud/SkillChecker.h"

#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Mode.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/ui/TopNotification.h"

using namespace GameInformation;

FIELDS(SkillChecker, Component, normal)
CALLS(SkillChecker, OnClick)
FIELDS(SkillColliderTrigger, Component)

void SkillChecker::OnClick() {
    if (!Mode::Now().tellsCooldowns) return;
    if (!normal) normal = node->Parent()->Find("Picture")->Get<Image>();
    if (normal->sprite)
        TopNotificationManager::Tell(Localization::Localize(normal->sprite->name) + " " +
                                     Localization::Localize("is on cooldown."));
}

void SkillColliderTrigger::OnTriggerEnter(Shape& other) {
    if (other.node->Tag() == "skill") FindAllEnemySeenInCamera();
}
void SkillColliderTrigger::FindAllEnemySeenInCamera() {
    if (SceneName != "Forest" && SceneName != "CooperativeForest") return;
    for (auto& monster : BattleField::Of(Stander::Monster))
        monster.body->Get<EnemyControlEvent>()->isSkillWillDamage = true;
}
