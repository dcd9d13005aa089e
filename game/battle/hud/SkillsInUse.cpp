// Casting skills.
#include "game/battle/hud/ControllerScreen.h"

std::string ControllerScreen::SkillOf(int button) const { return ""; }
void ControllerScreen::Press(int button) {}
void ControllerScreen::DoSkill(const std::string& skillName, int index) {}
void ControllerScreen::instantiateSkillEffect(const std::string& skillName, bool isgrounded, Ref<Node> player) {}
