// What gems, accessories, costumes, options, companions and skills add to their owner's stats. Each kind of thing has
// its own numbers for the stats.
#include <map>
#include <set>

#include "sandbox/battle/Buffs.h"
#include "sandbox/core/Tables.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/companions/CollectionGains.h"

namespace sandbox {

constexpr Gain none = Gain::Size;
constexpr Gain gemGains[] = {none,
                             Gain::Attack,
                             Gain::HitRate,
                             Gain::CriticalRate,
                             Gain::CriticalDamage,
                             Gain::SkillDamage,
                             Gain::Stun,
                             Gain::Freeze,
                             Gain::Poison,
                             Gain::Armor,
                             Gain::Dodge,
                             Gain::Mp,
                             Gain::MpRegeneration,
                             Gain::Gold,
                             Gain::Experience,
                             Gain::Hp,
                             Gain::HpRegeneration,
                             Gain::Reflect};
constexpr Gain mainOptionGains[] = {Gain::Attack, Gain::Armor, Gain::Hp, Gain::Mp};
constexpr Gain accessoryOptionGains[] = {
    none,         Gain::HitRate, Gain::CriticalRate, Gain::CriticalDamage, Gain::SkillDamage, Gain::Stun,  Gain::Freeze,
    Gain::Poison, Gain::Gold,    Gain::Experience,   Gain::Dodge,          Gain::Reflect,     Gain::Attack};
constexpr Gain imprintGains[] = {
    none,        Gain::HitRate, Gain::CriticalRate, Gain::CriticalDamage, Gain::SkillDamage,
    Gain::Stun,  Gain::Freeze,  Gain::Poison,       Gain::Gold,           Gain::Experience,
    Gain::Dodge, Gain::Reflect, Gain::BossDamage,   Gain::Attack};

constexpr std::pair<int, Gain> buffGains[] = {
    {101, Gain::Attack}, {201, Gain::Armor}, {1001, Gain::CriticalRate}, {1301, Gain::Dodge}, {1401, Gain::Hp}};

// companions that bring gold and experience
constexpr std::pair<int, double> luckyCompanions[] = {{439, .1}, {440, .5}};

// Passive skills, and the stat that each raises.
constexpr std::pair<int, Gain> passiveSkillGains[] = {
    {8, Gain::Attack}, {11, Gain::HpRegeneration}, {13, Gain::Hp}, {14, Gain::SkillDamage}, {17, Gain::Armor}};

// Returns the stat that a costume's bonus raises; `none` for numbers that are not in `CostumeKind::Bonus`.
static Gain CostumeGain(int bonus) {
    constexpr std::pair<CostumeKind::Bonus, Gain> gains[] = {{CostumeKind::Attack, Gain::Attack},
                                                             {CostumeKind::Health, Gain::Hp},
                                                             {CostumeKind::Mana, Gain::Mp},
                                                             {CostumeKind::CriticalDamage, Gain::CriticalDamage},
                                                             {CostumeKind::Gold, Gain::Gold},
                                                             {CostumeKind::Experience, Gain::Experience},
                                                             {CostumeKind::FinalAttack, Gain::FinalAttack},
                                                             {CostumeKind::Defense, Gain::Armor}};
    for (auto [number, gain] : gains)
        if (number == bonus) return gain;
    return none;
}
static Gain PieceOptionGain(const Line& line) {  // none if the game itself applies the option
    static const std::map<std::pair<int, int>, Gain> gains{{{1, 1}, Gain::Attack},
                                                           {{1, 2}, Gain::CriticalRate},
                                                           {{1, 5}, Gain::CriticalDamage},
                                                           {{1, 7}, Gain::SkillDamage},
                                                           {{2, 3}, Gain::Hp},
                                                           {{2, 4}, Gain::Mp},
                                                           {{2, 10}, Gain::Dodge},
                                                           {{2, 11}, Gain::HpRegeneration},
                                                           {{2, 22}, Gain::Armor},
                                                           {{3, 52}, Gain::StageExperience}};
    auto gain = gains.find({line.kind, line.type});
    return gain == gains.end() ? none : gain->second;
}

// Returns the bonuses of costumes that are made by a recipe, by the costume's kind.
static std::map<int, std::vector<Line>> BonusesByRecipe() {
    enum RecipeColumn { Outputs = 4 };
    enum OutputColumn { Kind, Options = 3 };
    enum OptionColumn { Type, Value };
    std::map<int, std::vector<Line>> bonuses;
    auto recipes = ReadTopicTables("recipes")["combineInfo"];  // the first row names the columns
    for (int i = 1; i < recipes.Count(); i++) {
        auto result = recipes[i][Outputs][0], options = result[Options];
        std::vector<Line> lines;
        for (int k = 0; k < options.Count(); k++)
            lines.push_back({.number = k + 1, .type = options[k][Type].AsInt(), .value = options[k][Value].AsDouble()});
        bonuses[result[Kind].AsInt()] = std::move(lines);
    }
    return bonuses;
}

// Returns the bonuses that a scroll gave the costume. If there are none, returns those of the recipe that makes this
// kind of costume; without a recipe, those of the kind.
std::vector<Line> Belongings::BonusLines(const OwnedCostume& costume, int upgrade) {
    static const auto recipes = BonusesByRecipe();
    std::vector<Line> lines = costume.lines;
    if (auto recipe = recipes.find(costume.kind); lines.empty() && recipe != recipes.end()) lines = recipe->second;
    if (auto* kind = Catalogue::Find(Catalogue::Costumes(), costume.kind); lines.empty() && kind)
        lines = {{.number = 1, .type = kind->bonus, .value = kind->amount / 100.}};
    std::vector<Line> sums;  // the game reads one value for each type
    for (auto& line : lines) {
        auto sum = std::ranges::find(sums, line.type, &Line::type);
        if (sum == sums.end()) sum = sums.insert(sum, {.number = line.number, .type = line.type});
        sum->value += line.value * (1 + upgrade);
    }
    return sums;
}

template <std::size_t size>
static Gain GainAt(const Gain (&table)[size], int type) {
    return type >= 0 && type < int(size) ? table[type] : none;
}
static void AddPieceGains(const std::vector<OwnedPiece>& pieces, auto&& add) {
    constexpr int beforeFirstGem = 510;
    for (auto& piece : pieces) {
        if (!piece.place) continue;
        for (auto& gem : piece.gems)
            if (gem.kind) add(GainAt(gemGains, gem.kind - beforeFirstGem), GemKind::first + GemKind::each * gem.level);
        for (auto& line : piece.lines) add(PieceOptionGain(line), line.value);
    }
}
static void AddAccessoryGains(const std::vector<OwnedAccessory>& accessories, auto&& add) {
    for (auto& one : accessories) {
        auto* kind = Catalogue::Find(Catalogue::Accessories(), one.kind);
        if (!one.place || one.holder || !kind) continue;  // a companion's accessory adds nothing to the character
        add(GainAt(mainOptionGains, Belongings::MainOption(one)), one.strength / 100);
        for (auto& line : one.lines) add(GainAt(accessoryOptionGains, line.type), line.value / 100);
        for (auto& line : one.imprints)
            if (one.upgrade >= line.level) add(GainAt(imprintGains, line.type), line.value / 100);
    }
}
static void AddBuffGains(const std::set<int>& buffs, auto&& add) {
    for (int buff : buffs)
        for (auto [type, gain] : buffGains) add(gain, Buffs::Effect(buff, type) / 100);
}

static void AddCostumeGains(const std::vector<OwnedCostume>& costumes, auto&& add) {
    for (auto& costume : costumes) {
        if (!costume.place) continue;
        for (auto& line : Belongings::BonusLines(costume, costume.upgrade)) add(CostumeGain(line.type), line.value);
    }
}
static void AddTeamGains(const std::vector<OwnedCompanion>& companions, auto&& add) {
    std::set<int> buffs;  // a set, as two companions with the same buff help no more than one
    for (auto& companion : companions) {
        auto* kind = Catalogue::Find(Catalogue::Companions(), companion.kind);
        if (!kind || !companion.place) continue;
        buffs.insert(kind->buff);
        for (auto [lucky, share] : luckyCompanions)
            if (lucky == companion.kind) {
                add(Gain::Gold, share);
                add(Gain::Experience, share);
            }
    }
    AddBuffGains(buffs, add);
}

void Belongings::AddStatGains(Character& character) const {
    character.gains.assign(std::size_t(Gain::Size), 0);
    auto add = [&character](Gain gain, double share) {
        if (gain != none) character.gains[std::size_t(gain)] += share;
    };
    AddPieceGains(pieces, add);
    AddAccessoryGains(accessories, add);
    AddCostumeGains(costumes, add);
    AddTeamGains(companions, add);
    AddBuffGains({character.guildBuffs.begin(), character.guildBuffs.end()}, add);
    for (auto [gain, share] : CollectionGains(*this)) add(gain, share);
    for (auto [skill, gain] : passiveSkillGains)
        add(gain, Catalogue::Find(Catalogue::Skills(), skill)->passive * SkillLevel(skill));
}

}  // namespace sandbox
