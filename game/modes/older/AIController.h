// Buttons that control an arena fighter in place of the game. Added to the fighter's figure; so far only tests do that.
#pragma once
#include "game/core/Game.h"

class AIController : public Component {
public:
    bool isUseSkill = false;  // true while the skill that was used last still runs

    void OnAttackClick();
    void OnSkillSlot1Click() { Press(0); }
    void OnSkillSlot2Click() { Press(1); }
    void OnSkillSlot3Click() { Press(2); }
    void OnSkillSlot4Click() { Press(3); }
    void DoSkill(const std::string& skillName, int index = 0);

private:
    void Press(int slot);
    Task SkillTimer(float seconds);
};

class AnimationConfigAi : public Component {};  // an empty marker for arena fighters; nothing uses it
