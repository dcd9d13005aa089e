#include "game/battle/skills/SkillDetails.h"

#include <cmath>

#include "engine/data/Format.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/skills/SkillsSlot.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"

FIELDS(SkillValueRow, Component, label, now, next)
FIELDS(SkillDetails, Component, skillIconSprite, skillNameLabel, skillActivePassiveLabel, skillDescriptionLabel,
       currentSkillLevelLabel, nextSkillLevelLabel, NoticeText, LearnLevelLabel, damage, cooldown, mana, lastHit,
       effect, confirmButton, equipButton, unequipButton)

using Status = SkillsItem::SkillStatus;
constexpr int mining = 107;

// The skill "Sprint" acts all the time, like a passive one, though its type is that of an active skill.
static bool IsActive(const SkillsItem& skill) { return skill.skillType == 1 && skill.skillName != "Sprint"; }
static std::string Say(const char* key) { return Localization::Localize(key); }

void SkillValueRow::Show(std::string_view name, const std::string& nowValue, const std::string& nextValue) {
    node->SetActive(!nowValue.empty() || !nextValue.empty());
    label->text = Localization::Localize(name);
    now->text = nowValue;
    next->text = nextValue;
}

void SkillDetails::Show(const SkillsItem& skill) {
    const bool isLearnt = skill.skillLevel > 0;
    const bool hasNextLevel = isLearnt && skill.skillLevel < skill.skillMaxLevel;
    skillIconSprite->sprite = SkillsSlot::IconOf(skill);
    skillNameLabel->text = Localization::Localize(skill.skillName);
    skillDescriptionLabel->text = Localization::Localize(skill.skillDescription);
    ShowWhetherActive(skill);
    ShowLevels(skill, hasNextLevel);
    ClearValues();
    if (skill.skillID == mining)
        ShowMiningSkill(skill, hasNextLevel);
    else if (skill.isProductionSkill)
        ShowProductionSkill(skill, hasNextLevel);
    else
        ShowBattleSkill(skill, hasNextLevel);
    ShowButtons(skill, hasNextLevel);
}

void SkillDetails::ShowWhetherActive(const SkillsItem& skill) {
    constexpr Color warm = Color::Hex(0xFF6B5E), cool = Color::Hex(0x74B8FF);  // readable on a dark background
    const bool isActive = IsActive(skill);
    skillActivePassiveLabel->text = Say(isActive ? "Active" : "Passive");
    skillActivePassiveLabel->color = isActive ? warm : cool;
}

void SkillDetails::ShowLevels(const SkillsItem& skill, bool hasNext) {
    const bool isLearnt = skill.skillLevel > 0;
    const std::string current = Localization::Level(skill.skillLevel) + " " + Say("(Current)");
    const std::string next = Localization::Level(skill.skillLevel + 1) + " " + Say("(Next)");
    currentSkillLevelLabel->text = isLearnt ? current : Localization::Level(1);
    nextSkillLevelLabel->text = hasNext ? next : "";
}

void SkillDetails::ClearValues() {
    NoticeText->text = "";
    for (auto row : {damage, cooldown, mana, lastHit, effect}) row->Show("", "", "");
}

static std::string PercentText(float value) { return ToText(value) + "%"; }
static std::string ShareText(float share) { return PercentText(share * 100); }
static std::string SecondsText(float seconds) { return Format(Say("{0}s"), ToText(seconds)); }
static std::string PointsText(float points) { return ToText(int(points)); }

// Such as "120% X 3", for three hits.
static std::string HitsText(float share, const SkillsItem& skill) {
    const std::string percent = ToText(int(std::nearbyint(share * 100))) + "%";
    const bool addsToDamage = skill.skillAttackMethod == 1;
    return addsToDamage ? percent : percent + " X " + ToText(skill.skillAttackCount);
}

static const char* NameOf(SkillsItem::SkillEffectType effect) {
    constexpr const char* names[] = {"",         "KNOCKBACK", "KNOCKDOWN", "STUN",      "ATK Up",
                                     "HP REGEN", "MAX HP",    "DMG BOOST", "Defense Up"};
    return names[int(effect)];
}

void SkillDetails::ShowBattleSkill(const SkillsItem& skill, bool hasNext) {
    // Values that the skill does not have get no row: a passive skill costs no mana.
    auto show = [hasNext](Ref<SkillValueRow> row, const char* name, float now, float next, auto write) {
        if (now != 0 || next != 0) row->Show(name, write(now), hasNext ? write(next) : "");
    };
    show(damage, "ATK", skill.currentSkillDamageMultiplier, skill.nextSkillDamageMultiplier,
         [&skill](float share) { return HitsText(share, skill); });
    show(cooldown, "Cooldown", skill.currentSkillCooldown, skill.nextSkillCooldown, SecondsText);
    show(mana, "MP cost", float(skill.currentSkillMPCost), float(skill.nextSkillMPCost), PointsText);
    show(lastHit, "Last hit", skill.currentSkillLastHitDamageMultiplier, skill.nextSkillLastHitDamageMultiplier,
         ShareText);
    if (skill.firstSkillEffectType != SkillsItem::SkillEffectType::EMPTY)
        show(effect, NameOf(skill.firstSkillEffectType), skill.firstSkillEffectRate, skill.secondSkillEffectRate,
             PercentText);
}

void SkillDetails::ShowProductionSkill(const SkillsItem& skill, bool hasNext) {
    constexpr const char* names[] = {
        "Rate", "Success Rate", "Success Rate", "Rate", "Success Rate", "Success Rate", "", "Additional Gold Earnings"};
    auto percent = [](float value) { return value != 0 ? ToText(value) + "%" : ""; };
    damage->Show(names[skill.skillID - SkillsItem::firstProductionSkillId], percent(skill.currentProductionSkillValue),
                 hasNext ? percent(skill.nextProductionSkillValue) : "");
}

// Mining has no price: its level rises with what the character digs and collects.
void SkillDetails::ShowMiningSkill(const SkillsItem& skill, bool hasNext) {
    constexpr const char* tools[] = {"Rusty pickaxe, rusty sickle", "Ordinary pickaxe, Ordinary sickle",
                                     "Steel pickaxe, steel sickle", "Golden pickaxe, Golden sickle",
                                     "Legendary pickaxe, legendary sickle"};
    auto tool = [](int level) { return level >= 1 && level <= 5 ? Say(tools[level - 1]) : ""; };
    if (!skill.skillLevel) {
        NoticeText->text = Say("Automatic acquisition when level 10 is achieved");
        return;
    }
    damage->Show("Tools", tool(skill.skillLevel), hasNext ? tool(skill.skillLevel + 1) : "");
    NoticeText->text = hasNext ? Format("{0}\n{1} / {2}", Say("When you dig and collect, the proficiency increases."),
                                        int(skill.nowProductionSkillCount), int(skill.nextProductionSkillValue))
                               : Say("You have reached the mining and picking mastery level.");
}

void SkillDetails::ShowButtons(const SkillsItem& skill, bool hasNext) {
    bool canRaise = skill.skillID != mining && (hasNext || !skill.skillLevel);
    confirmButton->node->SetActive(canRaise);
    bool isPriced = skill.skillRequiredSP > 0;  // the price may still be loading
    confirmButton->interactable = isPriced && SkillsDataHandler::Instance().playerAvailableSP != 0;
    std::string learn = Say(skill.skillLevel ? "Level Up" : "Learn Skill");
    LearnLevelLabel->text = isPriced ? Format("{0} (SP {1})", learn, skill.skillRequiredSP) : learn;
    bool canCarry = IsActive(skill) && !skill.isAcquired;
    equipButton->node->SetActive(canCarry && skill.skillStatus == Status::UNEQUIPPED);
    unequipButton->node->SetActive(canCarry && skill.skillStatus == Status::EQUIPPED);
}
