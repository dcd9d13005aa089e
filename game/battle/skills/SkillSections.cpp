// Reads the skills. The game's data say which skills there are; the server's answers say which of them the character
// has learnt and equipped.
#include "engine/data/Format.h"
#include "game/assets/StartupDataHandlers.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/records/AnswerFields.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Stats.h"
#include "game/net/CharacterData.h"

using Status = SkillsItem::SkillStatus;
using Effect = SkillsItem::SkillEffectType;

// --- The game's data

using ReadSkillText = void (*)(SkillsItem&, const std::string&);
constexpr ReadSkillText skillTextReaders[] = {  // in the order of the text
    [](SkillsItem& skill, const std::string& text) { skill.skillName = text; },
    [](SkillsItem& skill, const std::string& text) { skill.skillPlayerRequiredLevel = ParseInt(text); },
    [](SkillsItem& skill, const std::string& text) { skill.skillDescription = text; },
    [](SkillsItem& skill, const std::string& text) { skill.skillMaxLevel = ParseInt(text); },
    [](SkillsItem& skill, const std::string& text) { skill.skillID = ParseInt(text); },
    [](SkillsItem& skill, const std::string& text) { skill.skillType = ParseInt(text); },
    [](SkillsItem& skill, const std::string& text) { skill.skillAttackMethod = ParseInt(text); },
    [](SkillsItem& skill, const std::string& text) { skill.skillAttackCount = ParseInt(text); }};

// The text has the names of all skills, then the levels that they require, and so on.
static void ReadBattleSkills(const std::string& staticGame) {
    constexpr int partWithSkills = 2;
    auto& skills = SkillsDataHandler::Instance();
    skills.InitializeAllSkillsSlotList();
    auto groups = Split(Split(staticGame, '+')[partWithSkills], '/');
    for (std::size_t group = 0; group < std::size(skillTextReaders); group++) {
        auto texts = Split(groups[int(group)], ',');
        for (int i = 0; i < std::min(texts.Count(), skills.AllSkillsSlotList.Count()); i++)
            skillTextReaders[group](*skills.AllSkillsSlotList[i].skillItemData, texts[i]);
    }
}

static void ReadProductionSkills(const std::string& json) {
    auto& skills = SkillsDataHandler::Instance();
    skills.InitializeProductionSkillsSlotList();
    JSONNode all = JSONNode::Parse(json);
    for (int i = 0; i < std::min(all.Count(), skills.ProductionSkillsSlotList.Count()); i++) {
        SkillsItem& skill = *skills.ProductionSkillsSlotList[i].skillItemData;
        skill.skillName = all.Key(i);
        skill.skillPlayerRequiredLevel = all[i][0].AsInt();
        skill.skillDescription = all[i][1].AsText();
        skill.skillMaxLevel = all[i][2].AsInt();
        skill.skillID = all[i][3].AsInt();
        skill.skillType = all[i][4].AsInt();
        skill.isProductionSkill = true;
        skill.skillStatus = Status::LOCKED;
    }
}

static const bool skillSectionsRegistered = [] {
    static std::string productionSkills;
    StartupDataHandlers::onStaticGameDataLoaded.push_back(ReadBattleSkills);
    StartupDataHandlers::onProductionSkillsLoaded = [](const std::string& json) {
        productionSkills = json;
        ReadProductionSkills(json);
    };
    ResetOnCharacterChange([] {
        auto& skills = SkillsDataHandler::Instance();
        skills.Clear();
        if (!productionSkills.empty()) ReadProductionSkills(productionSkills);
        for (auto& slot : skills.AllSkillsSlotList) slot.skillItemData->Forget();
    });
    return true;
}();

// --- The character's skills

static List<int> FindFilledSlots(const JSONNode& slots) {
    List<int> filled;
    for (int slot = 0; slot < slots.Count(); slot++) {
        const bool isFilled = slots[Format("Skill_Slot{0}", slot + 1)].AsInt() >= 1;
        if (isFilled) filled.Add(slot);
    }
    return filled;
}

List<SkillsDataHandler::Chosen> SkillsDataHandler::ReadChosen(const JSONNode& character) {
    const JSONNode skills = character["Equipped_Battle_Skills"];
    const List<int> filled = FindFilledSlots(character["Equipped_Skill_Status"]);
    const bool listsEmptySlots = skills.Count() > filled.Count();  // usually only the filled ones, in the slots' order
    List<Chosen> chosen;
    for (int i = 0; i < filled.Count(); i++) chosen.Add({filled[i], skills[listsEmptySlots ? filled[i] : i]});
    return chosen;
}

// Reads what the skill does at its present level.
static void ReadPresentLevel(SkillsItem& skill, const JSONNode& answer) {
    static constexpr AnswerField<SkillsItem> fields[] = {
        {"skill_level", &SkillsItem::skillLevel},
        {"skill_multiplier", &SkillsItem::currentSkillDamageMultiplier},
        {"skill_lasthitmulti", &SkillsItem::currentSkillLastHitDamageMultiplier},
        {"skill_cooldown", &SkillsItem::currentSkillCooldown},
        {"skill_mpCost", &SkillsItem::currentSkillMPCost},
        {"skill_effectRate", &SkillsItem::firstSkillEffectRate}};
    ReadFields(skill, answer, fields);
}

static void EquipSkill(int slot, const JSONNode& answer) {
    auto& skills = SkillsDataHandler::Instance();
    const std::string name = answer["skill_name"].AsText();
    auto skill = skills.Find(name);
    if (!skill) Fail("there is no skill " + name);
    ReadPresentLevel(*skill, answer);
    skill->skillStatus = Status::EQUIPPED;
    skill->skillEquipSlotIndex = slot;
    // the slot shares the skill's record, so a new level counts in fights, too
    skills.EquippedSkillsSlotList[slot] = {SkillsSlotData::SlotState::FULL, slot, skill};
}

CHARACTER_SECTION(Equipped_Battle_Skills) {
    if (section.IsMissing()) return;  // the slots keep their skills
    for (auto& [slot, answer] : SkillsDataHandler::ReadChosen(all)) EquipSkill(slot, answer);
}

CHARACTER_SECTION(Passive_Battle_Skills) {
    for (int i = 0; i < section.Count(); i++) {
        auto skill = SkillsDataHandler::Instance().Find(section[i]["skill_id"].AsInt());
        skill->passiveSkillEffect_TimeInterval = section[i]["skill_EffectTimeInterval"].AsInt();
        skill->Strengthen(section[i]["skill_passiveEffectValue"].AsFloat());
    }
}

CHARACTER_SECTION(Make_Skills) {
    for (const char* name : {"Portion_Rebate", "Potion_Manufacturing", "Function_Potion", "Discount",
                             "Enhancement_Mastery", "Fusion_Mastery", "Mine", "Get_Gold"}) {
        if (!section.HasKey(name)) continue;
        auto parts = Split(section[name].AsText(), ',');  // the text is "id,level"
        auto skill = SkillsDataHandler::Instance().Find(ParseInt(parts[0]));
        skill->skillLevel = ParseInt(parts[1]);
        skill->skillStatus = Status::PASSIVE;
    }
}
