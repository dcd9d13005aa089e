// What a skill does, now and one level higher, and the buttons to learn and equip it.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/skills/SkillsItem.h"

class SkillValueRow : public Component {
public:
    Ref<Text> label, now, next;
    // hides the row if both values are empty
    void Show(std::string_view name, const std::string& nowValue, const std::string& nextValue);
};

class SkillDetails : public Component {
public:
    Ref<Image> skillIconSprite;
    Ref<Text> skillNameLabel, skillActivePassiveLabel, skillDescriptionLabel, currentSkillLevelLabel,
        nextSkillLevelLabel, NoticeText, LearnLevelLabel;
    Ref<SkillValueRow> damage, cooldown, mana, lastHit, effect;
    Ref<Button> confirmButton, equipButton, unequipButton;

    void Show(const SkillsItem& skill);

private:
    void ShowWhetherActive(const SkillsItem& skill);
    void ShowLevels(const SkillsItem& skill, bool hasNext);
    void ClearValues();
    void ShowBattleSkill(const SkillsItem& skill, bool hasNext);
    void ShowProductionSkill(const SkillsItem& skill, bool hasNext);
    void ShowMiningSkill(const SkillsItem& skill, bool hasNext);
    void ShowButtons(const SkillsItem& skill, bool hasNext);
};
