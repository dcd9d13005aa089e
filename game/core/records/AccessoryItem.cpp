#include "game/core/records/AccessoryItem.h"

#include "engine/data/Format.h"
#include "game/core/text/Localization.h"

using Options = AccessoryItem::ItemOptions;

// --- The server's numbers for kinds of options

using enum AccessoryItem::ItemOptions;
constexpr Options mainOptions[] = {ATK, DEF, HP, MP};
constexpr Options characterOptions[] = {None,   HitRate,   Critical,        CriticalATK, SkillATK,     Stun, Freezing,
                                        Poison, GoldBonus, ExperienceBonus, Dodge,       DamageReflex, ATK};
constexpr Options characterImprints[] = {None,  HitRate,      Critical,     CriticalATK, SkillATK,
                                         Stun,  Freezing,     Poison,       GoldBonus,   ExperienceBonus,
                                         Dodge, DamageReflex, DamageToBoss, ATK};
constexpr Options companionOptions[] = {None, HitRate, Critical, CriticalATK, SkillATK, DEF, Dodge, DamageReflex};

template <std::size_t N>
static Options OptionAt(const Options (&table)[N], int id) {
    return id < 0 || id >= int(N) ? None : table[id];
}

Options AccessoryItem::AccessoryOption::SetMainOption(int id) {
    if (id < 0 || id >= int(std::size(mainOptions))) Log("SetMainOption NoOption");
    return OptionAt(mainOptions, id);
}
Options AccessoryItem::AccessoryOption::CharSubOption(int id) { return OptionAt(characterOptions, id); }
Options AccessoryItem::AccessoryOption::CharUnlimitedSubOption(int id) { return OptionAt(characterImprints, id); }
Options AccessoryItem::AccessoryOption::CompanionSubOption(int id) { return OptionAt(companionOptions, id); }

AccessoryItem::AccessoryOption::AccessoryOption(int option_id, double option_amount, int type, Place place,
                                                int _limitedLevel, bool _isOpen)
    : OptionKinds(ATK), Value(option_amount), limitedLevel(_limitedLevel), isOpen(_isOpen) {
    bool isForCharacter = type == 1 || type == 2, isForCompanion = type == 3 || type == 4;
    if (place == Main)
        OptionKinds = SetMainOption(option_id);
    else if (isForCharacter)
        OptionKinds = place == Unlimited ? CharUnlimitedSubOption(option_id) : CharSubOption(option_id);
    else if (isForCompanion)
        OptionKinds = CompanionSubOption(option_id);
}

// --- Grades

struct GradeRow {
    int highestLevel;
    const char* frame;
};
constexpr GradeRow grades[] = {{0, ""},           {5, "NORMAL"},   {10, "RARE"},    {15, "UNIQUE"},
                               {20, "LEGENDARY"}, {20, "ACCMYTH"}, {20, "ACCMYTH"}, {20, "EPIC2"}};
static const GradeRow* GradeRowOf(AccessoryItem::AccessoryGrade grade) {
    return int(grade) < 1 || int(grade) >= int(std::size(grades)) ? nullptr : &grades[int(grade)];
}

void AccessoryItem::SetGrade(AccessoryGrade grade) {
    Grade = grade;
    if (auto* row = GradeRowOf(grade)) itemMaxUpgradeLevel = row->highestLevel;
}
std::string AccessoryItem::GetBackgroundString(AccessoryGrade grade) {
    auto* row = GradeRowOf(grade);
    return row ? row->frame : "";
}

// --- Texts

struct OptionNames {
    const char *main, *character, *companion;  // "": there is no such option
};
constexpr OptionNames names[] = {
    {"None", "", ""},
    {"Attack power", "ATK", ""},
    {"Defense", "", "Defense"},
    {"HP", "", ""},
    {"MP", "", ""},
    {"Critical Probability", "Critical Probability", "Critical Probability"},
    {"Critical Damage", "Critical Damage", "Critical Damage"},
    {"Skill damage", "Skill damage", "Skill damage"},
    {"Accuracy", "Accuracy", "Accuracy"},
    {"Stun probability", "Stun probability", ""},
    {"Probability of freezing", "Probability of freezing", ""},
    {"Addiction probability", "Addiction probability", ""},
    {"Gold Bonus", "Gold Bonus", ""},
    {"Experience bonus", "Experience bonus", ""},
    {"Evasion rate", "Evasion rate", "Evasion rate"},
    {"Damage reflection", "Damage reflection", "Damage reflection"},
    {"", "Damage to boss", ""},
};
static const OptionNames& OptionNamesOf(Options kind) {
    static constexpr OptionNames nothing{"", "", ""};
    return int(kind) < 0 || int(kind) >= int(std::size(names)) ? nothing : names[int(kind)];
}

std::string AccessoryItem::MainOptionContents(ItemOptions kind, double value) const {
    return Format("{0} + {1}%", Localization::Localize(OptionNamesOf(kind).main), ToLong(value));
}
std::string AccessoryItem::MainOptionContent() const {
    return Localization::Localize(OptionNamesOf(MainOption.OptionKinds).main);
}

std::string AccessoryItem::SubOptionContents(ItemOptions kind, double value, bool noFormat) const {
    const OptionNames& row = OptionNamesOf(kind);
    std::string name = Localization::Localize(IsForCompanion() ? row.companion : row.character);
    if (noFormat) return name;
    const char* pattern = !IsForCompanion() ? "{0}  <color=#15BAA8FF>{1}%</color> "
                          : kind == DEF     ? "{0} <color=#15BAA8FF>{1}</color> "
                                            : "{0} <color=#15BAA8FF>{1}%</color> ";
    return Format(pattern, name, ToInt(value)) + Localization::Localize("UP.");
}
std::string AccessoryItem::UnlimitedOptionContents(ItemOptions kind) const {
    constexpr double anyValue = 0;
    constexpr bool noFormat = true;
    std::string name = SubOptionContents(kind, anyValue, noFormat);
    return name.empty() ? Localization::Localize(OptionNamesOf(kind).main) : name;
}
