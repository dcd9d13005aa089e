#include "sandbox/items/Belongings.h"

#include <algorithm>
#include <climits>
#include <cmath>

#include "engine/core/ClassInfo.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/items/AccessoryOptions.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"

namespace sandbox {

RECORD(Gem, id, kind, level)
RECORD(Line, number, kind, type, level, value)
RECORD(Owned, id, kind, count, place)
RECORD(OwnedPiece, id, kind, count, place, grade, upgrade, experience, strength, gems, lines)
RECORD(OwnedAccessory, id, kind, count, place, holder, upgrade, experience, mainOption, strength, lines, imprints,
       imprintGrade, tries, imprintTries)
RECORD(OwnedCostume, id, kind, count, place, upgrade, lines, linesBefore)
RECORD(OwnedCompanion, id, kind, count, place, level, upgrade, experience, position, raised, runes)
RECORD(Learnt, id, level, slot)
PART_RECORD(Belongings, pieces, accessories, potions, materials, costumes, companions, skills, collected, places)

namespace early {  // old saves, where a socket has only the kind of its gem
struct OwnedPiece {
    std::vector<int> gems;
};
struct Belongings {
    std::vector<OwnedPiece> pieces;
};
RECORD(OwnedPiece, gems)
RECORD(Belongings, pieces)
}  // namespace early

static std::string KeyOf(const Character& character) { return std::to_string(character.number); }

// In old saves, gems have no numbers, and things lack what follows from their kinds.
static void UpdateOldSave(Store& store, const Character& character, Belongings& all) {
    auto early = store.Get<early::Belongings>(KeyOf(character));  // the same record, read with the kinds of gems
    for (std::size_t i = 0; i < all.pieces.size(); i++)
        for (std::size_t socket = 0; socket < all.pieces[i].gems.size(); socket++) {
            int kind = early->pieces[i].gems[socket];
            if (kind) all.pieces[i].gems[socket] = {int(store.NextNumber("thing")), kind};
        }
    for (auto& piece : all.pieces) Belongings::Fill(piece);
    for (auto& accessory : all.accessories) Belongings::Fill(accessory);
    for (auto& companion : all.companions) Belongings::Fill(companion);
    all.Save(store, character);
}

Belongings Belongings::Of(Store& store, const Character& character) {
    Belongings all = store.Get<Belongings>(KeyOf(character)).value_or(Belongings());
    bool isOldSave = std::ranges::count(all.pieces, 0., &OwnedPiece::strength);
    if (isOldSave) UpdateOldSave(store, character, all);
    constexpr int robe = 932, onceItsNumber = 935;  // the robe had this number once, which is now the event coin's
    for (auto& costume : all.costumes)
        if (costume.kind == onceItsNumber) costume.kind = robe;
    all.legendaryPromotionsThisMonth = Counters::Of(store, character)[LegendaryPromotionsCounterKey()];
    return all;
}
std::string Belongings::LegendaryPromotionsCounterKey() { return "legendary/" + Today().substr(0, 7); }
void Belongings::Save(Store& store, const Character& character) const { store.Put(KeyOf(character), *this); }

// --- Values that a thing gets from its kind

void Belongings::Fill(OwnedPiece& piece) {
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
    if (piece.strength || !kind) return;
    piece.grade = kind->grade;
    piece.strength = kind->strength;
    int upgrades = piece.upgrade;
    for (piece.upgrade = 0; piece.upgrade < upgrades; piece.upgrade++) piece.strength *= UpgradeMultiplier(piece);
}
void Belongings::Fill(OwnedAccessory& accessory) {
    auto* kind = Catalogue::Find(Catalogue::Accessories(), accessory.kind);
    if (accessory.strength || !kind) return;
    constexpr int highestWithoutImprints = 3, maxOptions = 3, imprintCount = 3;
    accessory.strength = 3 + 2 * kind->grade + accessory.upgrade;
    auto options = AccessoryOption::OptionsOf(*kind), imprints = AccessoryOption::ImprintsOf(*kind, 1);
    for (int number = 1; number <= std::min(kind->grade + 1, maxOptions); number++) {
        int type = (kind->id + 2 * number) % 7 + 1;  // each kind has other options, and none of them twice
        double value = AccessoryOption::ValueWhenNew(options, type, number);
        accessory.lines.push_back({.number = number, .type = type, .value = value});
    }
    if (kind->grade <= highestWithoutImprints) return;
    for (int number = 1; number <= imprintCount; number++) {
        double value = AccessoryOption::ValueWhenNew(imprints, number, number);
        accessory.imprints.push_back({.number = number, .type = number, .level = 5 * number, .value = value});
    }
}
void Belongings::Fill(OwnedCompanion& companion) {
    constexpr std::size_t stats = 4;
    companion.raised.resize(stats);
    if (!companion.position) companion.position = std::max(companion.place, 1);
}

constexpr int minTierItemLevel = 75;

static const PieceKind& KindOf(const OwnedPiece& piece) {
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
    return kind ? *kind : Catalogue::Pieces()[0];
}

int Belongings::SkillLevel(int skill) const {
    auto learnt = std::ranges::find(skills, skill, &Learnt::id);
    return learnt == skills.end() ? 0 : learnt->level;
}

int Belongings::CraftBonusPercent(int craft) const {
    return Catalogue::Find(Catalogue::Crafts(), craft)->percent * SkillLevel(craft);
}

double Belongings::RunSpeed() const {
    constexpr int sprint = 4;
    return .8 * (1 + .01 * SkillLevel(sprint));
}

int Belongings::MaxUpgrades(const OwnedPiece& piece) {
    constexpr int ofRaidPieces = 10, ofReforgedPieces = 7, ofOthers = 5;
    const PieceKind& kind = KindOf(piece);
    if (kind.raid) return ofRaidPieces;
    return kind.level >= minTierItemLevel ? ofReforgedPieces : std::min(piece.grade, ofOthers);
}
double Belongings::UpgradeMultiplier(const OwnedPiece& piece) {
    constexpr double ofWeapons = 1.2, ofArmor[] = {1.1, 1.06, 1.06, 1.07, 1.07, 1.08};  // as the smith's panel shows
    constexpr double ofTierItems[] = {1.03, 1.03, 1.04, 1.04, 1.04, 1.05, 1.05};
    constexpr double raidGain = .12;  // of the strength without upgrades
    const PieceKind& kind = KindOf(piece);
    auto at = [&](auto& gains) { return gains[std::clamp(piece.upgrade, 0, int(std::size(gains)) - 1)]; };
    if (kind.raid) return (1 + raidGain * (piece.upgrade + 1)) / (1 + raidGain * piece.upgrade);
    if (kind.level >= minTierItemLevel) return at(ofTierItems);
    return kind.IsWeapon() ? ofWeapons : at(ofArmor);
}

int Belongings::Filled(BagBit bag) const {
    auto weapons = std::count_if(pieces.begin(), pieces.end(), [](auto& piece) { return KindOf(piece).IsWeapon(); });
    switch (bag) {
        case WeaponBag:
            return int(weapons);
        case ArmorBag:
            return int(pieces.size()) - int(weapons);
        case AccessoryBag:  // accessories that companions wear do not count
            return int(std::ranges::count(accessories, 0, &OwnedAccessory::holder));
        case PotionBag:
            return int(potions.size());
        case MaterialBag:
            return int(materials.size());
        case CostumeBag:
            return int(costumes.size());
        default:
            return int(companions.size());
    }
}
int Belongings::OwnedCount(int kind) const {
    int count = 0;
    for (auto* bag : {&materials, &potions})
        for (auto& stack : *bag)
            if (stack.kind == kind) count += stack.count;
    return count;
}

struct CompanionClass {
    std::string_view name;
    double attack, health;                       // shares of what a player of its level has
    double attackGain, healthGain, defenseGain;  // added with each upgrade
};
static const CompanionClass& ClassOf(const CompanionKind& kind) {
    static constexpr CompanionClass classes[] = {
        {"Fighter", .25, 1, .08, .04, .04}, {"Tanker", .12, 2, .05, .08, .08},    {"Archer", .25, .6, .11, .02, .01},
        {"Mage", .25, .6, .12, .03, .03},   {"Assassin", .3, .7, .11, .03, .015}, {"Support", .1, .9, .03, .05, .03}};
    std::string_view type = kind.type;  // like "SupportBuff"
    return *std::ranges::find_if(classes, [type](auto& one) { return type.starts_with(one.name); });
}

CompanionPower Belongings::PowerOf(const OwnedCompanion& companion) {
    auto* kind = Catalogue::Find(Catalogue::Companions(), companion.kind);
    if (!kind) return {};
    const CompanionClass& its = ClassOf(*kind);
    // A star is worth more than an upgrade, so that a companion is stronger after evolving, although that costs it an
    // upgrade.
    constexpr double attackPerStar = 1.15, bodyPerStar = 1.1, criticalGain = .01;
    constexpr int starsOfShares = 3;  // with three stars, a companion has just the shares of its class
    double level = companion.level, stars = kind->grade - starsOfShares, body = std::pow(bodyPerStar, stars);
    double playerAttack = 4 + level + LevelCurve::TypicalPlayerSwordStrength(level);
    double playerDefense = LevelCurve::Defense(LevelCurve::TypicalPlayerArmorStrength(level));
    double attack = 1.1 * its.attack * playerAttack * std::pow(attackPerStar, stars);
    auto upgraded = [&companion](double value, double gain) { return value * std::pow(1 + gain, companion.upgrade); };
    return {.attackMin = upgraded(attack, its.attackGain),
            .attackMax = upgraded(1.3 * attack, its.attackGain),
            .hp = upgraded(its.health * LevelCurve::Health(level) * body, its.healthGain),
            .defense = upgraded(.7 * playerDefense * body, its.defenseGain),
            .critical = upgraded(5 * std::pow(1 + criticalGain, stars), criticalGain)};
}

int Belongings::MainOption(const OwnedAccessory& accessory) {
    auto* kind = Catalogue::Find(Catalogue::Accessories(), accessory.kind);
    return accessory.mainOption < 0 && kind ? kind->mainOption : accessory.mainOption;
}

template <class Kind>
static int PriceOf(const std::vector<Kind>& kinds, const Owned& thing) {
    auto* kind = Catalogue::Find(kinds, thing.kind);
    return kind ? kind->Price() : 0;
}
int Belongings::SellPrice(const OwnedPiece& piece) { return PriceOf(Catalogue::Pieces(), piece); }
int Belongings::SellPrice(const OwnedAccessory& accessory) { return PriceOf(Catalogue::Accessories(), accessory); }
int Belongings::SellPrice(const OwnedCostume& costume) { return PriceOf(Catalogue::Costumes(), costume); }
int Belongings::SellPrice(const OwnedCompanion& companion) { return PriceOf(Catalogue::Companions(), companion); }
int Belongings::SellPrice(const Owned& thing) {
    if (auto* potion = Catalogue::Find(Catalogue::Potions(), thing.kind)) return potion->price;
    auto* material = Catalogue::Find(Catalogue::Materials(), thing.kind);
    return material ? material->price : 0;
}

// --- Stacks

constexpr int maxStackSize = 999;

bool Belongings::Take(std::vector<Owned>& bag, int kind, int count) {
    int there = 0;
    for (auto& stack : bag)
        if (stack.kind == kind) there += stack.count;
    if (there < count) return false;
    for (auto& stack : bag) {
        if (stack.kind != kind) continue;
        int taken = std::min(stack.count, count);
        stack.count -= taken;
        count -= taken;
    }
    std::erase_if(bag, [&](const Owned& stack) { return stack.kind == kind && stack.count == 0; });
    return true;
}

static int MaxStackSizeOf(int kind) {
    auto* material = Catalogue::Find(Catalogue::Materials(), kind);
    if (!material) return INT_MAX;  // potions have one stack for each kind, because requests name them by their kind
    return material->type == MaterialKind::NotStackable ? 1 : maxStackSize;
}

void Belongings::Add(Store& store, std::vector<Owned>& bag, int kind, int count) {
    int most = MaxStackSizeOf(kind);
    for (auto& stack : bag) {
        if (stack.kind != kind || stack.count >= most || count <= 0) continue;
        int added = std::min(most - stack.count, count);
        stack.count += added;
        count -= added;
    }
    for (; count > 0; count -= most) bag.push_back(New<Owned>(store, kind, 0, std::min(count, most)));
}

// --- A new character's things, a test player's things, and what a character wears

Belongings Belongings::First(Store& store) {
    Belongings all;
    for (int place = 1; place <= 5; place++) all.pieces.push_back(New<OwnedPiece>(store, place, place));
    all.potions = {New<Owned>(store, 253, 1, 5), New<Owned>(store, 257, 2, 5)};
    all.materials = {New<Owned>(store, 641, 0, 5)};
    all.companions = {New<OwnedCompanion>(store, 401, 1)};
    all.skills = {{1, 1, 1}, {2, 1, 2}};
    return all;
}

static void Upgrade(OwnedPiece& piece, int upgrades) {
    upgrades = std::min(upgrades, Belongings::MaxUpgrades(piece));
    for (; piece.upgrade < upgrades; piece.upgrade++) piece.strength *= Belongings::UpgradeMultiplier(piece);
}

static OwnedPiece PieceForTrying(Store& store, const PieceKind& kind) {
    constexpr int wornSet = 101, demonSet = 131, dragonSet = 91;  // the first of the five pieces of each set
    constexpr int sapphire = 512, fullExperience = 700;
    auto isOf = [&kind](int set) { return kind.id >= set && kind.id < set + 5; };
    bool isWorn = isOf(wornSet);
    OwnedPiece piece = Belongings::New<OwnedPiece>(store, kind.id, isWorn ? kind.place : 0);
    if (isWorn)
        Upgrade(piece, 7);
    else if (!isOf(demonSet))  // that set can inherit upgrades, so it has none
        Upgrade(piece, kind.id % 4 + kind.grade / 2);
    if (kind.grade > 2) piece.gems = {{int(store.NextNumber("thing")), sapphire, isWorn ? 12 : 0}, {}};
    if (isWorn || isOf(dragonSet)) piece.experience = fullExperience;
    if (kind.level < minTierItemLevel) return piece;
    Line first = kind.IsWeapon() ? Line{1, 1, 8, 3, -.03} : Line{1, 2, 8, 3, .03};
    piece.lines = {first, {2, 3, 52, 2, .04}};
    return piece;
}
// Returns pieces of each set, worn and not, with stars, gems and options.
static std::vector<OwnedPiece> ManyPieces(Store& store) {
    constexpr int ironSword = 41, ironShirt = 42;
    std::vector<OwnedPiece> all;
    for (auto& kind : Catalogue::Pieces()) all.push_back(PieceForTrying(store, kind));
    // Pieces that the smith can use up.
    for (int copy = 0; copy < 3; copy++)
        for (int kind : {ironSword, ironShirt}) Upgrade(all.emplace_back(Belongings::New<OwnedPiece>(store, kind)), 5);
    for (int kind : {11, 12, 11, 12, 21, 22, 21, 22, 31, 32}) all.push_back(Belongings::New<OwnedPiece>(store, kind));
    return all;
}

static std::vector<OwnedAccessory> ManyAccessories(Store& store) {
    constexpr int fullyUpgraded = 211, heirloom = 213, carved = 204;  // others inherit from the heirloom
    std::vector<OwnedAccessory> all;
    for (auto& kind : Catalogue::Accessories()) {
        auto& one = all.emplace_back(Belongings::New<OwnedAccessory>(store, kind.id));
        if (kind.id == fullyUpgraded) one.upgrade = 5;
        if (kind.id == heirloom || kind.id == carved) one.upgrade = 10;  // so that the carved one's imprints work
        one.strength += one.upgrade;
    }
    return all;
}

static std::vector<Owned> ManyMaterials(Store& store) {
    constexpr int honey = 775;
    std::vector<Owned> all;
    for (auto& kind : Catalogue::Materials()) {
        int count = 240;
        if (kind.id == honey) count = 3;  // so few that a panel offers to buy more
        if (kind.type == MaterialKind::NotStackable) count = 1;
        all.push_back(Belongings::New<Owned>(store, kind.id, 0, count));
    }
    return all;
}

static std::vector<OwnedCompanion> ManyCompanions(Store& store) {
    std::vector<OwnedCompanion> all;
    for (auto& kind : Catalogue::Companions()) {
        auto& companion = all.emplace_back(Belongings::New<OwnedCompanion>(store, kind.id));
        companion.level = 20 + kind.id % 10 * 10;
        companion.upgrade = kind.id % 6;
    }
    // To try evolution and strengthening with.
    constexpr std::pair<int, int> copies[] = {{404, 5}, {404, 5}, {412, 5}, {412, 5}, {403, 0}, {401, 0}, {402, 0}};
    for (auto [kind, upgrade] : copies)
        all.emplace_back(Belongings::New<OwnedCompanion>(store, kind)).upgrade = upgrade;
    return all;
}

template <class Thing>
static Thing& FindKind(std::vector<Thing>& bag, int kind) {
    return *std::ranges::find(bag, kind, &Thing::kind);
}
template <class Thing>
static void Wear(std::vector<Thing>& bag, std::initializer_list<std::pair<int, int>> kindsAndPlaces) {
    for (auto [kind, place] : kindsAndPlaces) FindKind(bag, kind).place = place;
}
// Puts four strong companions into the team. The first one wears accessories.
static void FormTeam(Belongings& own) {
    constexpr int paladin = 427;
    Wear(own.companions, {{paladin, 1}, {428, 2}, {430, 3}, {429, 4}});
    for (auto& companion : own.companions) {
        if (!companion.place) continue;
        companion.level = 112;
        companion.upgrade = 4;
        companion.position = companion.place;
    }
    for (auto& accessory : own.accessories)
        if (accessory.place && Catalogue::Find(Catalogue::Accessories(), accessory.kind)->IsForCompanions())
            accessory.holder = FindKind(own.companions, paladin).id;
}

Belongings Belongings::Much(Store& store) {
    Belongings all;
    all.pieces = ManyPieces(store);
    all.accessories = ManyAccessories(store);
    for (auto& kind : Catalogue::Potions()) all.potions.push_back(New<Owned>(store, kind.id, 0, 60));
    all.materials = ManyMaterials(store);
    for (auto& kind : Catalogue::Costumes()) all.costumes.push_back(New<OwnedCostume>(store, kind.id));
    all.companions = ManyCompanions(store);
    Wear(all.accessories, {{216, 1}, {206, 2}, {203, 3}, {233, 1}, {225, 2}});
    Wear(all.potions, {{255, 1}, {259, 2}});
    Wear(all.costumes, {{1103, 1}, {1104, 1}, {1124, 1}, {1133, 1}, {1151, 1}});
    FormTeam(all);
    all.skills = {{1, 20, 1}, {2, 20, 2}, {6, 18, 3}, {9, 16, 4}, {15, 12}, {16, 14}, {4, 10},  {7, 10},  {10, 8},
                  {12, 5},    {18, 3},    {8, 20},    {11, 20},   {13, 20}, {14, 20}, {17, 20}, {101, 3}, {107, 1}};
    all.places = {64, 128, 48, 48, 176, 48, 90};
    return all;
}

void Belongings::Dress(Character& character) const {
    character.worn.clear();
    for (auto& piece : pieces)
        if (auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind); kind && piece.place)
            character.worn.push_back(
                {.type = kind->place, .id = kind->id, .name = kind->name, .strength = piece.strength});
    // The numbers by which the panel for choosing a character knows where a costume is worn.
    constexpr std::pair<std::string_view, int> places[] = {
        {"WEAPON", 1}, {"SHIRT", 2}, {"PANTS", 3}, {"HEAD", 80}, {"BACK", 111}};
    for (auto& costume : costumes)
        if (auto* kind = Catalogue::Find(Catalogue::Costumes(), costume.kind); kind && costume.place)
            for (auto [name, place] : places)
                if (name == kind->place)
                    character.worn.push_back({.type = place, .id = kind->id, .name = kind->name, .costume = true});
    AddStatGains(character);
}

}  // namespace sandbox
