// Learning skills, and choosing those for fights.
#include "sandbox/battle/Skills.h"

#include <algorithm>

#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

// What a skill needs before it can be learnt: a level of another skill or, if `neededSkill` is 0, of the character
// itself.
struct SkillRequirement {
    int skill;
    const char* key;  // the skill's name in answers
    int neededSkill, neededLevel;
};
constexpr int maxCraftLevel = 10, maxMiningLevel = 5;  // mining has a tool for each of its levels
constexpr SkillRequirement skillRequirements[] = {{1, "Bash", 0, 1},
                                                  {2, "Sword_Impact", 0, 1},
                                                  {4, "Sprint", 0, 1},
                                                  {6, "Charge", 1, 1},
                                                  {7, "Raging_Force", 2, 1},
                                                  {8, "transcendent_power", 0, 1},
                                                  {9, "Sword_Cannon", 7, 2},
                                                  {10, "Shock_Wave", 18, 3},
                                                  {11, "HP_Recovery", 8, 1},
                                                  {12, "Energy_Burst", 9, 3},
                                                  {13, "Vitality_Boost", 11, 2},
                                                  {14, "Berserk", 0, 1},
                                                  {15, "Unlimited_Blades", 12, 5},
                                                  {16, "Fatal_Slash", 10, 5},
                                                  {17, "transcendent_body", 0, 1},
                                                  {18, "Madness", 6, 2},
                                                  {101, "Portion_Rebate", 0, 1},
                                                  {102, "Potion_Manufacturing", 101, 4},
                                                  {103, "Function_Potion", 102, 5},
                                                  {104, "Discount", 0, 8},
                                                  {105, "Enhancement_Mastery", 104, 4},
                                                  {106, "Fusion_Mastery", 105, 4},
                                                  {107, "Mine", 0, 10},
                                                  {108, "Get_Gold", 0, 20}};

enum SkillGroup { FightSkills, Crafts };
static SkillGroup GroupOf(const SkillRequirement& lesson) {
    return lesson.skill >= PotionRebate ? Crafts : FightSkills;
}
static std::string NameOf(const SkillRequirement& lesson) {
    auto* kind = Catalogue::Find(Catalogue::Skills(), lesson.skill);
    return kind ? kind->name : Catalogue::Find(Catalogue::Crafts(), lesson.skill)->name;
}
static const SkillRequirement* FindByName(std::string_view name) {
    auto found = std::ranges::find_if(skillRequirements, [&](auto& lesson) { return NameOf(lesson) == name; });
    return found == std::end(skillRequirements) ? nullptr : found;
}
static Learnt* Find(Belongings& own, int skill) {
    auto found = std::ranges::find(own.skills, skill, &Learnt::id);
    return found == own.skills.end() ? nullptr : &*found;
}
static int LevelOf(Deal& deal, int skill) {
    if (auto* learnt = Find(deal.own, skill)) return learnt->level;
    return skill == Mining && deal.character.level >= 10 ? 1 : 0;  // every character can mine from level 10 on
}
static int MaxLevelOf(int skill) {
    if (auto* kind = Catalogue::Find(Catalogue::Skills(), skill)) return kind->most;
    return skill == Mining ? maxMiningLevel : maxCraftLevel;
}
static bool CanLearn(Deal& deal, const SkillRequirement& lesson) {
    int reached = lesson.neededSkill ? LevelOf(deal, lesson.neededSkill) : deal.character.level;
    return reached >= lesson.neededLevel;
}
bool UnlocksSkill(int levelBefore, int level) {
    return std::ranges::any_of(skillRequirements, [&](auto& lesson) {
        return !lesson.neededSkill && lesson.neededLevel > levelBefore && lesson.neededLevel <= level;
    });
}
static int SkillPointsFor(int level) { return level <= 10 ? 1 : 2; }

// --- Lists of skills and their levels

static const char* StatusOf(Deal& deal, const SkillRequirement& lesson) {
    auto* learnt = Find(deal.own, lesson.skill);
    if (!learnt) return CanLearn(deal, lesson) ? "AVAILABLE" : "LOCKED";
    if (Catalogue::Find(Catalogue::Skills(), lesson.skill)->passive != 0) return "PASSIVE";
    return learnt->slot ? "EQUIPPED" : "UNEQUIPPED";
}

SCRIPT("LoadPlayerData_SP/Player_Skills/renew_Skill_BaseData", "skillBaseData") {
    Deal deal(call);
    for (auto& lesson : skillRequirements) {
        if (GroupOf(lesson) != FightSkills) continue;
        auto* learnt = Find(deal.own, lesson.skill);
        std::string key = lesson.key;
        Json& row = call.answer[key];
        row[key + "_Status"] = StatusOf(deal, lesson);
        row[key + "_Level"] = learnt ? learnt->level : 0;
        row[key + "_SP"] = SkillPointsFor(LevelOf(deal, lesson.skill) + 1);
    }
}

SCRIPT("LoadPlayerData_SP/Player_Skills/renew_skills_MakeEquipped", "skillMakeEquipped") {
    Deal deal(call);
    for (auto& lesson : skillRequirements) {
        if (GroupOf(lesson) != Crafts) continue;
        std::string key = lesson.key, group = key;
        if (group == "Potion_Manufacturing") group = "Potion_manufacturing";  // so the game writes this group
        call.answer[group][key + "_ID"] = lesson.skill;
        call.answer[group][key] = LevelOf(deal, lesson.skill);
    }
}

static Json CraftEffectsToJson(Deal& deal, const CraftKind& craft, int level) {
    constexpr int oresForNextLevel[] = {0, 300, 500, 1000, 2000, 2000};
    Json row;
    row["Skill_Effect"] = level * craft.percent;
    row["Skill_SP"] = SkillPointsFor(level + 1);
    row["Skill_NextLevel_Effect"] = craft.id == Mining ? oresForNextLevel[level] : (level + 1) * craft.percent;
    row["Skill_mine_num"] = deal.counters["mined"];
    return row;
}
static Json SkillEffectsToJson(const SkillKind& kind, int level) {
    Json row;
    row["Skill_SP_Cost"] = SkillPointsFor(level);
    row["Skill_Damage_Multiplier"] = kind.MultiplierAt(level);
    row["Skill_Damage_Multiplier_LastHit"] = 0;
    row["Skill_Cooldown"] = kind.cooldown;
    row["Skill_MP_Cost"] = kind.mana ? kind.ManaAt(level) : 0;
    row["Skill_Effect_Chance"] = 0;
    row["Skill_Passive_Effect_Value"] = kind.passive * level * 100;
    row["Skill_Effect_Time_Interval"] = 0;
    return row;
}

// Answers with what a skill does at the requested level and at the next one.
SCRIPT("LoadPlayerData_SP/Player_Skills/renew_Skills_Stats", "SkillsStats") {
    Deal deal(call);
    int skill = call.Number("id"), level = call.Number("level"), maxLevel = MaxLevelOf(skill);
    if (level < 0 || level > maxLevel) call.Refuse(-10);
    call.answer["Max_Level"] = maxLevel;
    Json& list = call.answer["list"] = Json::Array();
    if (auto* craft = Catalogue::Find(Catalogue::Crafts(), skill)) {
        list.Add(CraftEffectsToJson(deal, *craft, level));
        return;
    }
    auto* kind = Catalogue::Find(Catalogue::Skills(), skill);
    if (!kind) call.Refuse(-10);
    int first = std::max(level, 1), last = std::min(first + 1, maxLevel);
    for (int shown = first; shown <= last; shown++) list.Add(SkillEffectsToJson(*kind, shown));
}

// --- Learning

static void LevelUp(ScriptCall& call, SkillGroup group) {
    constexpr int cannotLearn = -1, tooFewPoints = -2;
    Deal deal(call);
    auto* lesson = FindByName(call.Field("skillname"));
    // mining is not learnt with skill points: its level rises with what the character has dug up
    if (!lesson || GroupOf(*lesson) != group || lesson->skill == Mining) call.Refuse(-10);
    int level = LevelOf(deal, lesson->skill) + 1;
    if (call.Number("curskillLevel") != level || level > MaxLevelOf(lesson->skill) || !CanLearn(deal, *lesson))
        call.Refuse(cannotLearn);
    if (deal.character.skillPoints < SkillPointsFor(level)) call.Refuse(tooFewPoints);
    deal.character.skillPoints -= SkillPointsFor(level);
    if (auto* learnt = Find(deal.own, lesson->skill))
        learnt->level = level;
    else
        deal.own.skills.push_back({.id = lesson->skill, .level = level});
    deal.SaveAndAnswer();
}
SCRIPT("SavePlayerData_V2/SavePlayer_V2.1/Player_Skills/LevelUp_Skills/renew_SavePlayer_Skills_Level",
       "savePlayerSkillsLevel") {
    LevelUp(call, FightSkills);
}
SCRIPT("SavePlayerData_V2/SavePlayer_V2.1/Player_Skills/LevelUp_Skills/renew_SavePlayer_MakeSkills_Level",
       "MakeSkillsLevel") {
    LevelUp(call, Crafts);
}

// Forgets all skills, and gives back the points that they have cost.
SCRIPT("SavePlayerData_V2/SavePlayer_V2.1/Player_Skills/renew_SavePlayer_ResetSkills", "resetSkills") {
    constexpr int nothingLearnt = -605, price = 10;
    Deal deal(call);
    int points = 0;
    for (auto& skill : deal.own.skills) {
        if (skill.id == Mining) continue;
        for (int level = 1; level <= skill.level; level++) points += SkillPointsFor(level);
    }
    if (!points) call.Refuse(nothingLearnt);
    deal.PayDiamonds(price);
    std::erase_if(deal.own.skills, [](auto& skill) { return skill.id != Mining; });
    deal.character.skillPoints += points;
    deal.SaveAndAnswer();
    call.answer["Current_Skill_Points"] = deal.character.skillPoints;
    call.answer["dia"] = deal.character.gems;
}

// --- The eight skills for fights

SCRIPT("SavePlayerData_V2/SavePlayer_V2.1/Player_Skills/renew_SavePlayer_Skills_UnEquip", "Skills_Unequip") {
    constexpr int slots = 8;
    Deal deal(call);
    for (auto& skill : deal.own.skills) skill.slot = 0;  // the request names all that are chosen now
    for (int slot = 1; slot <= slots; slot++) {
        auto* lesson = FindByName(call.Field("skillequippednameslot" + std::to_string(slot)));
        auto* learnt = lesson ? Find(deal.own, lesson->skill) : nullptr;
        auto* kind = learnt ? Catalogue::Find(Catalogue::Skills(), learnt->id) : nullptr;
        if (kind && kind->passive == 0 && !learnt->slot) learnt->slot = slot;
    }
    deal.SaveAndAnswer();
}

}  // namespace sandbox
