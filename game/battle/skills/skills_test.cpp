#include <gtest/gtest.h>

#include "game/battle/skills/Skill.h"
#include "game/battle/skills/SkillNames.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/state/Stats.h"

TEST(Skills, TheNextCharacterGetsBlankSlotsButKeepsWhatSkillsThereAre) {
    SkillsDataHandler skills;
    skills.InitializeAllSkillsSlotList();
    skills.InitializeAllSkillsSlotList();
    skills.Clear();
    EXPECT_EQ(skills.AllSkillsSlotList.Count(), 16);
    skills.AllSkillsSlotList[3].skillItemData->skillName = "Charge";
    skills.EquippedSkillsSlotList[2].skillItemData->skillLevel = 9;
    skills.Clear();
    EXPECT_TRUE(skills.Find("Charge"));
    EXPECT_EQ(skills.ProductionSkillsSlotList.Count(), 8);
    EXPECT_EQ(skills.EquippedSkillsSlotList.Count(), 8);
    EXPECT_EQ(skills.EquippedSkillsSlotList[2].skillItemData->skillLevel, 0);
    EXPECT_EQ(skills.EquippedSkillsSlotList[2].skillItemData->skillEquipSlotIndex, 2);
}

TEST(Skills, ConditionsAreToldAndTested) {
    auto& skills = SkillsDataHandler::Instance();
    skills = {};
    skills.InitializeAllSkillsSlotList();
    skills.AllSkillsSlotList[0].skillItemData->skillID = 10;
    EXPECT_EQ(SkillNames::GetCondition(16), "Achieve Tornado Slash Level 5");
    EXPECT_EQ(SkillNames::Get_Short_Condition(4), "");
    EXPECT_FALSE(SkillNames::IsConditionMet(16));
    skills.AllSkillsSlotList[0].skillItemData->skillLevel = 5;
    EXPECT_TRUE(SkillNames::IsConditionMet(16));
    GameInformation::PlayerLevel = 7;
    EXPECT_FALSE(SkillNames::IsConditionMet(104));
    EXPECT_TRUE(SkillNames::IsConditionMet(101));
    skills = {};
}

TEST(SkillAnswers, SkillsKeepAStateThatIsUnknown) {
    JSONNode answer = JSONNode::Parse(R"({"skillBaseData":{"Mine":{"Mine_Product_Count":"PASSIVE","Mine_Level":"3",
        "Mine_SP":2},"Discount":{"Discount_Status":"UNLOCKED","Discount_Level":1}}})");
    SkillsItem mine, discount;
    Skill_Instance::SetSkill(answer, mine, "Mine");
    Skill_Instance::SetSkill(answer, discount, "Discount");
    EXPECT_EQ(mine.skillStatus, SkillsItem::SkillStatus::PASSIVE);
    EXPECT_EQ(mine.skillLevel, 3);
    EXPECT_EQ(mine.skillRequiredSP, 2);
    EXPECT_EQ(discount.skillStatus, SkillsItem::SkillStatus::LOCKED);
    EXPECT_EQ(discount.skillLevel, 1);
}
