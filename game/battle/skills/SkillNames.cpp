#include "game/battle/skills/SkillNames.h"

#include "engine/data/Format.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"

struct Condition {
    int skill;
    const char *text, *shortText;
    int number;                  // the level that the text names
    int requiredSkillId, level;  // what is checked; `requiredSkillId` 0: the character's level
};
constexpr const char *character = "Achieve character level {0}", *needCharacterLevelText = "Need character level {0}";
// For skills 17, 101 and 106 the text names another level than the one that is checked.
constexpr Condition conditions[] = {
    {1, character, needCharacterLevelText, 1, 0, 1},
    {2, character, needCharacterLevelText, 1, 0, 1},
    {6, "Achieve Bash level {0}", "Need Bash level {0}", 1, 1, 1},
    {7, "Achieve Sword Impact Level {0}", "Need Sword Impact Level {0}", 1, 2, 1},
    {8, character, needCharacterLevelText, 1, 0, 1},
    {9, "Achieving Raging Force Level {0}", "Need Raging Force Level {0}", 2, 7, 2},
    {10, "Achieved Madness Level {0}", "Need Madness Level {0}", 3, 18, 3},
    {11, "Achieve a tough training level {0}", "Need a tough training level {0}", 1, 8, 1},
    {12, "Achieve Sword Cannon Level {0}", "Need Sword Cannon Level {0}", 3, 9, 3},
    {13, "Achievement of health recovery level {0}", "Need health recovery level {0}", 2, 11, 2},
    {15, "Achieve Blade Lane Level {0}", "Need Blade Lane Level {0}", 5, 12, 5},
    {16, "Achieve Tornado Slash Level {0}", "Need Tornado Slash Level {0}", 5, 10, 5},
    {17, "Ability boost level achieved {0}", "Need Ability boost level achieved {0}", 3, 0, 1},
    {18, "Achieved hit level {0}", "Need hit level {0}", 2, 6, 2},
    {101, character, needCharacterLevelText, 5, 0, 1},
    {102, "Achieve regular customer {0} level", "Need regular customer {0} level", 4, 101, 4},
    {103, "Achieve Alchemy Level {0}", "Need Alchemy Level {0}", 5, 102, 5},
    {104, character, needCharacterLevelText, 8, 0, 8},
    {105, "Achieve Saving Spirit Level {0}", "Need Saving Spirit Level {0}", 4, 104, 4},
    {106, "Achievement {0} achievement level", "Need {0} achievement level", 5, 105, 4},
    {107, character, needCharacterLevelText, 10, 0, 10},
    {108, character, needCharacterLevelText, 20, 0, 20}};

static const Condition* ConditionOf(int skill) {
    for (auto& condition : conditions)
        if (condition.skill == skill) return &condition;
    return nullptr;
}

std::string SkillNames::GetCondition(int skill_id) {
    auto* condition = ConditionOf(skill_id);
    return condition ? Format(Localization::Localize(condition->text), condition->number) : "";
}
std::string SkillNames::Get_Short_Condition(int skill_id) {
    auto* condition = ConditionOf(skill_id);
    return condition ? Format(Localization::Localize(condition->shortText), condition->number) : "";
}

bool SkillNames::IsConditionMet(int skill_id) {
    auto* condition = ConditionOf(skill_id);
    if (!condition) return false;
    if (!condition->requiredSkillId) return GameInformation::PlayerLevel >= condition->level;
    auto needed = SkillsDataHandler::Instance().Find(condition->requiredSkillId);
    return needed && needed->skillLevel >= condition->level;
}
