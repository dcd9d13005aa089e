#include "game/battle/hud/ControllerScreen.h"

#include "engine/ui/Controls.h"
#include "engine/world/ClipPlayer.h"

FIELDS(ControllerScreen, Component, skillAnim, skillCooldown, skillCooldownText, SkillCoolReset, dimSkillCanvas,
       m_pAutoRepeat, HPpotionList, MPpotionList, HPpotionContent, MPpotionContent, HPpotionBtn, MPpotionBtn,
       skillSlideAnim, potionImage1, potionCooldown1, potionImage2, potionCooldown2, potion1Value, potion2Value,
       autoRepeat)
CALLS(ControllerScreen, OnAttackClick, OnSkillSlot1Click, OnSkillSlot2Click, OnSkillSlot3Click, OnSkillSlot4Click,
      OnPotionSlot1Click, OnPotionSlot2Click, ShowHPPotion, ShowMPPotion, ResetHPPotion, ResetMPPotion)

void ControllerScreen::OnFirstFrame() {}
void ControllerScreen::OnFrame() {}
void ControllerScreen::OnAttackClick() {}
Task ControllerScreen::SpecialCombo(float time) { co_return; }
