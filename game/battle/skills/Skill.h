// The server's requests for skills: learning, equipping, forgetting.
#pragma once
#include "game/net/ServerFunction.h"

struct SkillsItem;

struct Skill_Instance : ServerRequestArea {
    virtual Task YesProductionLevelUpSkill(std::string skillName, int skillCurrentLevel, std::string skillStatus,
                                           int skillPoints) = 0;
    virtual Task YesLevelUpSkill(std::string skillName, int skillCurrentLevel, std::string skillStatus,
                                 int skillPoints) = 0;
    virtual Task ResetSkills(List<Value> obj) = 0;
    virtual Task UnEquip_Skill(List<Value> obj) = 0;
    virtual Task Load_Init_Player_Skills_Info(std::function<void(int)> action) = 0;
    virtual Task Skill_Data(int skill_Type, int skill_ID, int skill_Level) = 0;
    virtual Task ProductionSkill() = 0;

    // Reads a skill's status and level from the answer's entry with this key.
    static void SetSkill(const JSONNode& JsonData, SkillsItem& skill, const std::string& SkillKey);
    Task ProductionSkillData();  // resets the production skills, then loads their levels
};
