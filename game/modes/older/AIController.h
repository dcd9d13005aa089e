// Buttons for a fighter whom the game moves: on its figure, whoever wants to lead it presses them. Nobody does so yet.
#pragma once
#include "game/core/Game.h"

class AIController : public Component {
public:
    bool isUseSkill = false;  // until what it has begun is over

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

class AnimationConfigAi : public Component {};  // marks an object of theirs
