#include "game/battle/skills/SkillsDataHandler.h"

#include "game/core/state/Display.h"
#include "game/core/state/Stats.h"

using SlotState = SkillsSlotData::SlotState;

SkillsDataHandler& SkillsDataHandler::Instance() {
    static SkillsDataHandler instance;
    return instance;
}

static void AddBlankSkills(List<SkillsSlotData>& list, int count) {
    for (int i = list.Count(); i < count; i++) list.Add({SlotState::FULL, i, Shared<SkillsItem>::New()});
}
void SkillsDataHandler::InitializeProductionSkillsSlotList() {
    AddBlankSkills(ProductionSkillsSlotList, productionSkillCount);
}
void SkillsDataHandler::InitializeAllSkillsSlotList() { AddBlankSkills(AllSkillsSlotList, battleSkillCount); }

void SkillsDataHandler::InitializeEquippedSkillsSlotList() {
    for (int slot = EquippedSkillsSlotList.Count(); slot < equippedSlotCount; slot++)
        EquippedSkillsSlotList.Add(SkillsSlotData::Empty(slot));
}

SkillsSlotData SkillsSlotData::Empty(int slot) {
    auto noSkill = Shared<SkillsItem>::New();
    noSkill->skillStatus = SkillsItem::SkillStatus::EMPTY;
    noSkill->skillEquipSlotIndex = slot;
    return {.skillItemData = noSkill};
}

void SkillsDataHandler::Clear() {
    ProductionSkillsSlotList.clear();
    EquippedSkillsSlotList.clear();
    InitializeEquippedSkillsSlotList();
    InitializeProductionSkillsSlotList();
    isFirstLoadSkillsInventory = false;
}

template <class Test>
static Shared<SkillsItem> FindSkillInLists(std::initializer_list<const List<SkillsSlotData>*> lists, Test is) {
    for (auto* list : lists)
        for (auto& slot : *list)
            if (is(*slot.skillItemData)) return slot.skillItemData;
    return {};
}
Shared<SkillsItem> SkillsDataHandler::Find(int skillID) const {
    return FindSkillInLists({&AllSkillsSlotList, &ProductionSkillsSlotList},
                            [&](auto& skill) { return skill.skillID == skillID; });
}
Shared<SkillsItem> SkillsDataHandler::Find(std::string_view skillName) const {
    return FindSkillInLists({&AllSkillsSlotList, &ProductionSkillsSlotList},
                            [&](auto& skill) { return skill.skillName == skillName; });
}

std::string SkillsDataHandler::MiningToolName() const {
    constexpr int toolSkill = 107;
    auto skill = Find(toolSkill);
    const char* tool = GameInformation::Character_Location == "Jungle" ? "scythe" : "pickaxe";
    return std::string("swordsman_Atlas_") + tool + std::to_string(skill ? std::max(1, skill->skillLevel) : 1);
}

void SkillsItem::Forget() {
    SkillsItem blank;
    blank.skillID = skillID;
    blank.skillName = skillName;
    blank.skillDescription = skillDescription;
    blank.skillType = skillType;
    blank.skillPlayerRequiredLevel = skillPlayerRequiredLevel;
    blank.skillMaxLevel = skillMaxLevel;
    blank.skillAttackMethod = skillAttackMethod;
    blank.skillAttackCount = skillAttackCount;
    *this = blank;
}

void SkillsItem::Strengthen(float share) {
    struct Passive {
        int skill;
        SkillEffectType effect;
        float* bonus;
    };
    static const Passive passives[] = {{8, SkillEffectType::ATK_Up, &GameInformation::SkillAdditionalAttack},
                                       {11, SkillEffectType::HP_REGEN, &GameInformation::SkillAdditionalHPRegen},
                                       {13, SkillEffectType::MAX_HP, &GameInformation::SkillAdditionalHP},
                                       {14, SkillEffectType::DMG_BOOST, nullptr},
                                       {17, SkillEffectType::Defense_Up, &GameInformation::SkillAdditionalDefense}};
    constexpr float percent = 100;
    passiveEffectRate = share;
    firstSkillEffectRate = share * percent;
    for (auto& passive : passives)
        if (passive.skill == skillID) {
            firstSkillEffectType = passive.effect;
            if (passive.bonus) *passive.bonus = share;
        }
}

const char* StatusName(SkillsItem::SkillStatus status) {
    constexpr const char* names[] = {"EMPTY", "LOCKED", "AVAILABLE", "UNLOCKED", "PASSIVE", "UNEQUIPPED", "EQUIPPED"};
    return names[int(status)];
}
