// Skills on the server: learning, choosing, forgetting.
#pragma once
#include "game/net/ServerFunction.h"

struct SkillsItem;

struct Skill_Instance : ServerArea {
    virtual Task YesProductionLevelUpSkill(std::string skillName, int skillCurrentLevel, std::string skillStatus,
                                           int skillPoints) = 0;
    virtual Task YesLevelUpSkill(std::string skillName, int skillCurrentLevel, std::string skillStatus,
                                 int skillPoints) = 0;
    virtual Task ResetSkills(List<Value> obj) = 0;
    virtual Task UnEquip_Skill(List<Value> obj) = 0;
    virtual Task Load_Init_Player_Skills_Info(std::function<void(int)> action) = 0;
    virtual Task Skill_Data(int skill_Type, int skill_ID, int skill_Level) = 0;
    virtual Task ProductionSkill() = 0;

    // How far a skill is learnt, from the answer's entry of that key.
    static void SetSkill(const JSONNode& JsonData, SkillsItem& skill, const std::string& SkillKey);
    Task ProductionSkillData();  // as new again, then as far as they are learnt
};
