#include "game/items/companions/CompanionFigure.h"

#include "engine/data/Format.h"
#include "game/battle/rules/Pool.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/tables/Companions.h"
#include "game/core/text/Localization.h"

Ref<SkeletonAnimation> CompanionFigure::Show(Node& spawner, const std::string& petName, const char* templateSuffix) {
    std::string copyName = petName + templateSuffix + "(Clone)";
    bool isShown = spawner.ChildCount() && spawner.Child(0)->name == copyName;
    if (isShown) return spawner.Child(0)->GetInChildren<SkeletonAnimation>(true);
    while (spawner.ChildCount()) spawner.Child(0)->DestroyNow();
    if (petName.empty()) return {};
    Ref<Node> copy = CopyTemplate(petName + templateSuffix);
    if (!copy) return {};
    copy->SetParent(&spawner, false);
    auto figure = copy->GetInChildren<SkeletonAnimation>(true);
    if (figure->skeleton.empty()) {  // then it looks as in the village
        figure->skeleton = petName + "Lobby";
        figure->Initialize(true);
    }
    copy->SetActive(true);
    return figure;
}

Sprite CompanionFigure::ClassIcon(const std::string& petType) {
    static const Dict<std::string, std::string> icons = {
        {"Fighter", "fighter icon"},      {"Tanker", "tanker icon"}, {"Assassin", "assassin icon"},
        {"Archer", "archer icon"},        {"Mage", "mage icon"},     {"SupportBuff", "support icon"},
        {"SupportDeBuff", "support icon"}};
    std::string icon = icons.Get(petType, "");
    return icon.empty() ? Sprite() : Sprites::Find("iconbundle", icon);
}

std::string CompanionFigure::ClassName(const std::string& petType) {
    return Localization::Localize(petType.starts_with("Support") ? "Support" : petType);
}

std::string CompanionFigure::SkillText(const std::string& petName) {
    auto* info = GameDictionary::FindCompanion(petName);
    return info ? Localization::Localize(info->Skill_Desc) : "";
}

std::string CompanionFigure::StrengthenLevelText(const PetItem& pet) {
    int level = pet.petStrengthenLevel, highest = pet.petMaxStrengthenLevel;
    if (highest > 0 && level >= highest) return Localization::Localize("Max");
    return level ? "+" + std::to_string(level) : "";
}

void CompanionFigure::ShowStars(const List<Ref<Node>>& stars, int grade) {
    for (int i = 0; i < stars.Count(); i++) stars[i]->SetActive(i < grade);
}

static std::string LargeNumberText(double value) {
    constexpr bool isColored = true;
    return GameFormulas::DetailWindowDamageViewType(value, isColored);
}
static std::string Percent(double value) { return Format("{0}%", std::round(value * 100) / 100); }

static void AddLine(List<CompanionFigure::Line>& lines, const char* key, std::string value) {
    lines.Add({Localization::Localize(key), std::move(value)});
}

static void AddFinds(List<CompanionFigure::Line>& lines, const PetItem& pet) {
    const char* more = pet.petGrade == PetItem::PetGrade::FIVESTAR ? "10%" : "50%";
    AddLine(lines, "Bonus Exp Up", more);
    AddLine(lines, "Gold Drop Count UP", more);
}

List<CompanionFigure::Line> CompanionFigure::Numbers(const PetItem& pet) {
    List<Line> lines;
    bool fights = pet.petType != "SupportBuff", findsMore = pet.petName.find("Dina") != std::string::npos;
    if (fights) AddLine(lines, "Damage", LargeNumberText(pet.AttackMin()) + " ~ " + LargeNumberText(pet.AttackMax()));
    AddLine(lines, "HP", LargeNumberText(pet.MaxHP()));
    AddLine(lines, "Defense", LargeNumberText(pet.Defense()));
    if (fights) {
        AddLine(lines, "Critical rate", Percent(pet.CritRate()));
        AddLine(lines, "Critical damage", Percent(pet.CritDamage() + basicCritDamage));
    }
    if (findsMore)
        AddFinds(lines, pet);
    else if (fights) {
        AddLine(lines, "HitRate", Percent(pet.HitRate()));
        AddLine(lines, "SkillATK", Percent(pet.SkillDamage()));
    }
    AddLine(lines, "Dodge", Percent(pet.Dodge()));
    AddLine(lines, "DamageReflex", Percent(pet.ReturnDamage()));
    return lines;
}
