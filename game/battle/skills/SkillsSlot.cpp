#include "game/battle/skills/SkillsSlot.h"

#include "engine/data/Format.h"
#include "game/battle/skills/SkillNames.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/text/Localization.h"

FIELDS(SkillsSlot, Component, skillIconSprite, skillNameLabel, skillLevelLabel, skillRequiredLevelLabel, target)

using Status = SkillsItem::SkillStatus;
constexpr Color white{1, 1, 1, 1}, grey{.5f, .5f, .5f, 1}, unseen{0, 0, 0, 0};
constexpr int mining = 107;

Sprite SkillsSlot::IconOf(const SkillsItem& skill) {
    constexpr int pictures[] = {7, 3, 4, 6, 0, 1, 5, 2};  // the number of each production skill's picture
    int craft = skill.skillID - SkillsItem::firstProductionSkillId;
    bool isCraft = craft >= 0 && craft < int(std::size(pictures));
    std::string name = isCraft ? "ProductionSKillsIcon_" + ToText(pictures[craft]) : skill.skillName;
    return Sprites::Find("skillsbundle", name);
}

static bool IsEquipped(const SkillsItem& skill) {
    auto& slots = SkillsDataHandler::Instance().EquippedSkillsSlotList;
    return std::any_of(slots.begin(), slots.end(),
                       [&](auto& slot) { return slot.skillItemData->skillName == skill.skillName; });
}

// Mining is learnt as soon as its condition is met. An active skill that was just learnt gets its new status here.
static void UpdateStatus(SkillsItem& skill, bool met) {
    if (skill.skillID == mining && met && !skill.skillLevel) skill.skillLevel = 1;
    if (skill.skillType == 1 && skill.skillLevel && skill.skillStatus == Status::AVAILABLE)
        skill.skillStatus = IsEquipped(skill) ? Status::EQUIPPED : Status::UNEQUIPPED;
}

void SkillsSlot::Draw(const SkillsSlotData& slot) {
    slotdata = slot;
    SkillsItem& skill = *slot.skillItemData;
    bool isMet = SkillNames::IsConditionMet(skill.skillID);
    UpdateStatus(skill, isMet);
    if (skill.skillName.empty()) return DrawEmpty();
    // Grey: not learnt yet. A battle skill that cannot be learnt yet keeps its colours and shows its condition.
    bool isGrey = !skill.skillLevel && (isMet || skill.isProductionSkill);
    skillIconSprite->sprite = IconOf(skill);
    skillIconSprite->color = isGrey ? grey : white;
    skillNameLabel->text = Localization::Localize(skill.skillName);
    constexpr int passive = 2;
    std::string level = Localization::Level(skill.skillLevel);
    if (skill.skillType != passive && skill.skillMaxLevel) level += "/" + ToText(skill.skillMaxLevel);
    std::string condition = isMet ? "" : SkillNames::Get_Short_Condition(skill.skillID);
    skillLevelLabel->text = condition.empty() ? level : "";  // it shows level 0 if it can be learnt now
    if (auto space = condition.rfind(' '); space != condition.npos)
        condition.replace(space, 1, "\u00A0");  // so that the number at its end does not stand on a line of its own
    if (skillRequiredLevelLabel) skillRequiredLevelLabel->text = condition;
}

void SkillsSlot::DrawEmpty() {
    skillIconSprite->sprite = Sprite();
    skillIconSprite->color = unseen;
    skillNameLabel->text = skillLevelLabel->text = "";
    if (skillRequiredLevelLabel) skillRequiredLevelLabel->text = "";
}
