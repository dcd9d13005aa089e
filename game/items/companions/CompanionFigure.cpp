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

List<CompanionFigure::Line> CompanionFigure::Numbers(const PetItem& pet) {
    constexpr bool isColored = true;
    auto big = [](double value) { return GameFormulas::DetailWindowDamageViewType(value, isColored); };
    auto percent = [](double value) { return Format("{0}%", std::round(value * 100) / 100); };
    List<Line> lines;
    auto add = [&](const char* key, std::string value) { lines.Add({Localization::Localize(key), std::move(value)}); };
    bool fights = pet.petType != "SupportBuff", findsMore = pet.petName.find("Dina") != std::string::npos;
    if (fights) add("Damage", big(pet.AttackMin()) + " ~ " + big(pet.AttackMax()));
    add("HP", big(pet.MaxHP()));
    add("Defense", big(pet.Defense()));
    if (fights) {
        add("Critical rate", percent(pet.CritRate()));
        add("Critical damage", percent(pet.CritDamage() + basicCritDamage));
    }
    if (findsMore) {
        const char* more = pet.petGrade == PetItem::PetGrade::FIVESTAR ? "10%" : "50%";
        add("Bonus Exp Up", more);
        add("Gold Drop Count UP", more);
    } else if (fights) {
        add("HitRate", percent(pet.HitRate()));
        add("SkillATK", percent(pet.SkillDamage()));
    }
    add("Dodge", percent(pet.Dodge()));
    add("DamageReflex", percent(pet.ReturnDamage()));
    return lines;
}
