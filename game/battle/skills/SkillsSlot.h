// A skill on the skills screen: its picture, how far it is learnt, and what must be reached first.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/skills/SkillsItem.h"

class SkillsSlot : public Component {
public:
    Ref<Image> skillIconSprite;
    Ref<Text> skillNameLabel, skillLevelLabel, skillRequiredLevelLabel;
    Ref<Node> target;  // marks the slot for the next skill
    SkillsSlotData slotdata;

    void Draw(const SkillsSlotData& slot);
    static Sprite IconOf(const SkillsItem& skill);

private:
    void DrawEmpty();
};
