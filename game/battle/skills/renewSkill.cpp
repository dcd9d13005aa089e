// Skills on the server: how far each is learnt, what its level does, learning more and forgetting all.
#include "engine/data/Format.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/assets/StartupDataHandlers.h"
#include "game/battle/skills/Skill.h"
#include "game/battle/skills/SkillNames.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/net/Ask.h"
#include "game/net/InfoAndStats.h"
#include "game/net/WWWUtility.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

using Status = SkillsItem::SkillStatus;

struct SkillKey {
    const char* key;
    int skill;
};
constexpr SkillKey battleSkillKeys[] = {{"Bash", 1},
                                        {"Sword_Impact", 2},
                                        {"Sprint", 4},
                                        {"Charge", 6},
                                        {"Raging_Force", 7},
                                        {"transcendent_power", 8},
                                        {"Sword_Cannon", 9},
                                        {"Shock_Wave", 10},
                                        {"HP_Recovery", 11},
                                        {"Energy_Burst", 12},
                                        {"Vitality_Boost", 13},
                                        {"Berserk", 14},
                                        {"Unlimited_Blades", 15},
                                        {"Fatal_Slash", 16},
                                        {"transcendent_body", 17},
                                        {"Madness", 18}};
constexpr const char* productionSkillKeys[][3] = {  // the answer's group, and its keys for id and level
    {"Portion_Rebate", "Portion_Rebate_ID", "Portion_Rebate"},
    {"Potion_manufacturing", "Potion_Manufacturing_ID", "Potion_Manufacturing"},
    {"Function_Potion", "Function_Potion_ID", "Function_Potion"},
    {"Discount", "Discount_ID", "Discount"},
    {"Enhancement_Mastery", "Enhancement_Mastery_ID", "Enhancement_Mastery"},
    {"Fusion_Mastery", "Fusion_Mastery_ID", "Fusion_Mastery"},
    {"Mine", "Mine_ID", "Mine"},
    {"Get_Gold", "Get_Gold_ID", "Get_Gold"}};
constexpr int active = 1, craft = 3, sprint = 4, mining = 107;

static SkillsDataHandler& Skills() { return SkillsDataHandler::Instance(); }

// --- The values of a skill's level

static void ReadActiveSkill(SkillsItem& skill, const JSONNode& now, const JSONNode* next) {
    skill.currentSkillDamageMultiplier = now["Skill_Damage_Multiplier"].AsFloat();
    skill.currentSkillLastHitDamageMultiplier = now["Skill_Damage_Multiplier_LastHit"].AsFloat();
    skill.currentSkillCooldown = now["Skill_Cooldown"].AsFloat();
    skill.currentSkillMPCost = now["Skill_MP_Cost"].AsInt();
    skill.activeSkillEffect_Chance = now["Skill_Effect_Chance"].AsFloat();
    if (!next) return;
    skill.nextSkillDamageMultiplier = (*next)["Skill_Damage_Multiplier"].AsFloat();
    skill.nextSkillLastHitDamageMultiplier = (*next)["Skill_Damage_Multiplier_LastHit"].AsFloat();
    skill.nextSkillCooldown = (*next)["Skill_Cooldown"].AsFloat();
    skill.nextSkillMPCost = (*next)["Skill_MP_Cost"].AsInt();
    skill.nextactiveSkillEffect_Chance = (*next)["Skill_Effect_Chance"].AsFloat();
}

static void ReadPassiveSkill(SkillsItem& skill, int level, const JSONNode& now, const JSONNode* next) {
    constexpr float percent = 100;
    float value = now["Skill_Passive_Effect_Value"].AsFloat();
    skill.Strengthen(level ? value / percent : 0);
    skill.firstSkillEffectRate = value;  // if it is not learnt: what the first level will give
    skill.passiveSkillEffect_TimeInterval = now["Skill_Effect_Time_Interval"].AsInt();
    if (!next) return;
    skill.secondSkillEffectRate = (*next)["Skill_Passive_Effect_Value"].AsFloat();
    skill.nextpassiveSkillEffect_TimeInterval = (*next)["Skill_Effect_Time_Interval"].AsInt();
}

static void ReadProductionSkill(SkillsItem& skill, int level, const JSONNode& now) {
    float next = float(now["Skill_NextLevel_Effect"].AsInt());
    skill.skillRequiredSP = now["Skill_SP"].AsInt();
    skill.skillStatus = level ? Status::PASSIVE : Status::LOCKED;
    if (level || skill.skillID == mining) {
        skill.currentProductionSkillValue = level ? float(now["Skill_Effect"].AsInt()) : 0;
        skill.nextProductionSkillValue = next;
    } else {
        skill.currentProductionSkillValue = next;  // what the first level will give
        skill.nextProductionSkillValue = 0;
    }
    if (skill.skillID == mining) skill.nowProductionSkillCount = float(now["Skill_mine_num"].AsInt());
}

static void ReadSkillLevel(int type, int id, int level, const std::string& answer) {
    constexpr int unlimited = 999;
    JSONNode stats = WWWUtility::Open(answer, "SkillsStats");
    auto skill = Skills().Find(id);
    if (!skill || skill->skillLevel != level) return;  // the skill has reached another level meanwhile
    JSONNode levels = stats["list"], now = levels[0];
    if (type == craft) return ReadProductionSkill(*skill, level, now);
    int maxLevel = stats["Max_Level"].AsInt();
    skill->skillMaxLevel = maxLevel ? maxLevel : unlimited;
    bool hasNext = level > 0 && level < skill->skillMaxLevel && levels.Count() > 1;
    JSONNode next = hasNext ? levels[1] : JSONNode();
    skill->skillRequiredSP = (hasNext ? next : now)["Skill_SP_Cost"].AsInt();
    if (type == active)
        ReadActiveSkill(*skill, now, hasNext ? &next : nullptr);
    else
        ReadPassiveSkill(*skill, level, now, hasNext ? &next : nullptr);
    skill->isTouched = true;
}

// --- Learning

struct LevelUp {
    const char *script, *root;
};
constexpr LevelUp battleLevelUpRequest{
    "SavePlayerData_V2/SavePlayer_V2.1/Player_Skills/LevelUp_Skills/renew_SavePlayer_Skills_Level",
    "savePlayerSkillsLevel"};
constexpr LevelUp productionLevelUpRequest{
    "SavePlayerData_V2/SavePlayer_V2.1/Player_Skills/LevelUp_Skills/renew_SavePlayer_MakeSkills_Level",
    "MakeSkillsLevel"};

// The skill "Sprint" raises the speed. The server tells it only here.
static void ReloadSpeed() {
    CoroutineHandler::Instance()->RunCoroutine(RequestCharacterInfoAndStats([](const JSONNode& answer) {
        const float speed = answer["Character_Info_Data"][0]["Movement_Speed"].AsFloat();
        if (speed > 0) GameInformation::PlayerMovementSpeed = speed;
    }));
}

static void ApplyLevelUp(SkillsItem& skill) {
    Skills().playerAvailableSP -= skill.skillRequiredSP;
    skill.skillTotalSP += skill.skillRequiredSP;
    // the next level may have another price
    skill.skillRequiredSP = 0;
    skill.isTouched = false;
    skill.skillLevel++;
    if (skill.skillLevel == 1) skill.skillStatus = skill.skillType == active ? Status::UNEQUIPPED : Status::PASSIVE;
    if (skill.skillID == sprint) ReloadSpeed();
}

struct renewSkill : Skill_Instance {
    Task Load_Init_Player_Skills_Info(std::function<void(int)> action) override {
        return WWWUtility::Post("LoadPlayerData_SP/Player_Skills/renew_Skill_BaseData",
                                {{"uuid", GameInformation::userUniqueID}},
                                [action](const std::string& answer) { ReadBattleSkills(answer, action); });
    }
    static void ReadBattleSkills(const std::string& answer, const std::function<void(int)>& action) {
        WWWUtility::Open(answer, "skillBaseData");
        JSONNode all = JSONNode::Parse(answer);
        for (int i = 0; i < int(std::size(battleSkillKeys)); i++) {
            auto skill = Skills().Find(battleSkillKeys[i].skill);
            if (!skill) continue;
            SetSkill(all, *skill, battleSkillKeys[i].key);
            if (action) action(i);
        }
        Skills().isFirstLoadSkillsInventory = true;
        UIScreenManager::Redraw();
    }

    Task Skill_Data(int skill_Type, int skill_ID, int skill_Level) override {
        // One request after another, because the player may tap several skills while the connection is slow.
        co_await WWWUtility::PostQueued(
            "LoadPlayerData_SP/Player_Skills/renew_Skills_Stats",
            {{"uuid", GameInformation::userUniqueID},
             {"id", ToText(skill_ID)},
             {"level", ToText(skill_Level)},
             {"type", ToText(skill_Type)}},
            [=](const std::string& answer) { ReadSkillLevel(skill_Type, skill_ID, skill_Level, answer); });
        UIScreenManager::Redraw();
    }

    Task YesLevelUpSkill(std::string skillName, int skillCurrentLevel, std::string skillStatus,
                         int skillPoints) override {
        return Learn(battleLevelUpRequest, skillName, skillCurrentLevel, skillStatus, skillPoints);
    }
    Task YesProductionLevelUpSkill(std::string skillName, int skillCurrentLevel, std::string skillStatus,
                                   int skillPoints) override {
        return Learn(productionLevelUpRequest, skillName, skillCurrentLevel, skillStatus, skillPoints);
    }
    Task Learn(LevelUp how, std::string name, int level, std::string status, int points) {
        auto skill = Skills().Find(name);
        if (!skill) co_return;
        std::map<int, std::string> words;
        if (auto needed = SkillNames::GetCondition(skill->skillID); !needed.empty())
            words[Request::anyOtherErrorCode] = needed;
        Connecting covers;  // until the next level's price is known, too
        co_await Ask({.script = how.script,
                      .root = how.root,
                      .form = {{"skillname", name},
                               {"curskillLevel", ToText(level + 1)},
                               {"skillstatus", status},
                               {"player_skill_ponts", ToText(points - skill->skillRequiredSP)}},
                      .words = words,
                      .take = [skill](const JSONNode&) { ApplyLevelUp(*skill); }});
        co_await Skill_Data(skill->skillType, skill->skillID, skill->skillLevel);
    }

    Task ResetSkills(List<Value> obj) override {
        constexpr int nothingLearnt = -605;
        Connecting covers;  // until all skills are loaded again
        Answer answer =
            co_await Ask({.script = "SavePlayerData_V2/SavePlayer_V2.1/Player_Skills/renew_SavePlayer_ResetSkills",
                          .root = "resetSkills",
                          .form = {{"current_skill_points", ToText(Convert<int>(obj[0]))},
                                   {"str_perc", ToText(int(Convert<float>(obj[1])))},
                                   {"curstr", ToText(int(GameInformation::Strength))},
                                   {"playerLevel", ToText(GameInformation::PlayerLevel)}},
                          .words = {{nothingLearnt, "There are currently no skills acquired."},
                                    {Request::anyOtherErrorCode, "Skill initialization failed."}},
                          .take = Forgotten});
        if (!answer) co_return;
        co_await ProductionSkillData();
        co_await Load_Init_Player_Skills_Info({});
    }
    static void Forgotten(const JSONNode& answer) {
        using namespace GameInformation;
        for (auto& slot : Skills().AllSkillsSlotList) slot.skillItemData->Forget();
        Skills().Clear();
        Skills().playerAvailableSP = answer["Current_Skill_Points"].AsInt();
        SetPlayerGem(answer["dia"].AsInt());
        Skills().isFirstLoadSkillsInventory = false;
        ReloadSpeed();
        SkillAdditionalAttack = SkillAdditionalHPRegen = SkillAdditionalHP = SkillAdditionalDefense = 0;
        LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeHPSlider);
        LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeHUDLabels);
    }

    // Tells the server which skills are equipped for fights.
    Task UnEquip_Skill(List<Value>) override {
        FormFields form;
        for (auto& slot : Skills().AllSkillsSlotList) {
            std::string name = slot.skillItemData->skillName;
            std::erase(name, ' ');
            form.push_back({name, StatusName(slot.skillItemData->skillStatus)});
        }
        for (int i = 0; i < Skills().EquippedSkillsSlotList.Count(); i++) {
            auto& skill = *Skills().EquippedSkillsSlotList[i].skillItemData;
            form.push_back({Format("skillequippednameslot{0}", i + 1), skill.skillName});
            form.push_back({Format("skillequippedlevelslot{0}", i + 1), ToText(skill.skillLevel)});
        }
        co_await Ask({.script = "SavePlayerData_V2/SavePlayer_V2.1/Player_Skills/renew_SavePlayer_Skills_UnEquip",
                      .root = "Skills_Unequip",
                      .form = form,
                      .quiet = true});
    }

    Task ProductionSkill() override {
        return WWWUtility::Post("LoadPlayerData_SP/Player_Skills/renew_skills_MakeEquipped",
                                {{"uuid", GameInformation::userUniqueID}}, ReadProductionSkills);
    }
    static void ReadProductionSkills(const std::string& answer) {
        JSONNode crafts = WWWUtility::Open(answer, "skillMakeEquipped");
        for (auto& [group, id, level] : productionSkillKeys) {
            auto skill = Skills().Find(crafts[group][id].AsInt());
            if (!skill) continue;
            skill->skillLevel = crafts[group][level].AsInt();
            skill->skillStatus = skill->skillLevel ? Status::PASSIVE : Status::LOCKED;
        }
    }
};
static const bool here = ServerFunction::RegisterArea<Skill_Instance, renewSkill>();

void Skill_Instance::SetSkill(const JSONNode& JsonData, SkillsItem& skill, const std::string& SkillKey) {
    using Status = SkillsItem::SkillStatus;
    static const std::map<std::string, Status, std::less<>> states{{"LOCKED", Status::LOCKED},
                                                                   {"AVAILABLE", Status::AVAILABLE},
                                                                   {"PASSIVE", Status::PASSIVE},
                                                                   {"UNEQUIPPED", Status::UNEQUIPPED},
                                                                   {"EQUIPPED", Status::EQUIPPED}};
    JSONNode learnt = JsonData["skillBaseData"][SkillKey];
    auto state = states.find(learnt[SkillKey == "Mine" ? "Mine_Product_Count" : SkillKey + "_Status"].AsText());
    if (state != states.end()) skill.skillStatus = state->second;
    skill.skillLevel = learnt[SkillKey + "_Level"].AsInt();
    skill.skillRequiredSP = learnt[SkillKey + "_SP"].AsInt();
}

Task Skill_Instance::ProductionSkillData() {
    if (auto json = AssetBundleLoader::Text("jsonbundle", "ProductionSkillData"))
        StartupDataHandlers::onProductionSkillsLoaded(*json);
    co_await CoroutineHandler::Instance()->RunCoroutine(ProductionSkill());
}
