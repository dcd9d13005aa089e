#include "game/battle/skills/SkillsSlot.h"

#include "engine/data/Format.h"
#include "game/battle/skills/SkillNames.h"
#include "game/core/text/Localization.h"

FIELDS(SkillsSlot, Component, skillIconSprite, skillLevelLabel, skillRequiredLevelLabel, target)

constexpr Color white{1, 1, 1, 1}, grey{.5f, .5f, .5f, 1}, unseen{0, 0, 0, 0};

Sprite SkillsSlot::IconOf(const SkillsItem& skill) { return Sprites::Find("skillsbundle", skill.skillName); }

void SkillsSlot::Draw(const SkillsSlotData& slot) {
    slotdata = slot;
    const SkillsItem& skill = *slot.skillItemData;
    bool empty = skill.skillName.empty(), met = SkillNames::IsConditionMet(skill.skillID);
    skillIconSprite->sprite = empty ? Sprite() : IconOf(skill);
    skillIconSprite->color = empty ? unseen : skill.skillLevel ? white : grey;
    std::string level = Format("{0} {1}", Localization::Localize("Lvl."), skill.skillLevel);
    if (skill.skillType == 1 && skill.skillMaxLevel) level += "/" + ToText(skill.skillMaxLevel);
    skillLevelLabel->text = skill.skillLevel ? level : "";
    if (skillRequiredLevelLabel)
        skillRequiredLevelLabel->text = empty || met ? "" : SkillNames::Get_Short_Condition(skill.skillID);
}
