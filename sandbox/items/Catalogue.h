// Everything that there is to own in the local world, by the number of its kind.
#pragma once
#include <string>
#include <vector>

namespace sandbox {

struct PieceSet {  // a sword and a suit
    const char* name;
    int stars, level;
    double sword, armor, gold;  // of all four pieces; of a clear at that level: 0 for the raids' sets
};
struct PieceKind {  // weapons and armour
    int id, place;  // 1 weapon, 2 shirt, 3 trousers, 4 gloves, 5 boots
    std::string name;
    int grade, level;
    double strength;
    bool raid;
    bool canBeFound = true;  // in stages and draws, and as what smiths make of others
    int Price() const;       // for which it is sold: a quarter of what a clear gives at its level
};
struct AccessoryKind {
    int id, type;  // 1 ring, 2 necklace, 3 companion's ring, 4 companion's amulet
    const char* name;
    int grade;  // from 0
    int mainOption;
    int Price() const { return 500 * (grade + 1); }
    int Level() const { return 5 * grade + 1; }  // of who may wear it
};
struct PotionKind {
    int id;
    const char *name, *effect;
    double rate;
    int price;
    const char* description;
};
struct MaterialKind {
    static constexpr int single = 21;  // the type of those that don't lie in stacks
    int id, type;
    const char *name, *description;
    int price;
};
struct GemKind {
    static constexpr double first = .02, each = .002;  // what it adds, and with each level
    static constexpr int whole = 5;                    // level of one that was made before it is set in
    int kind, bonus, fits;                             // 3 in both, 4 in armour, 5 in weapons
    const char* gain;                                  // what it adds to
};
struct CostumeKind {
    int id;
    const char *name, *place;
    int bonus, amount;
    int grade = 1;  // in stars; only those with the same go together
    static constexpr int highest = 6;
    int Price() const { return 1000; }
};
struct CompanionKind {
    int id;
    const char *name, *type, *skill;
    int grade;
    double range;
    const char* gift;  // what its skill gives...
    double amount;     // ...and how much of it
    int buff = 0;      // for the whole team, while it is along
    int Price() const { return 100 * grade * grade; }
};
struct SkillKind {
    int id;
    const char* name;
    double multiplier, cooldown;
    int mana;
    double passive;  // a share for each level; 0 for active ones
    int most = 20;   // levels
    double MultiplierAt(int level) const { return multiplier * (1 + .05 * (level - 1)); }
    int ManaAt(int level) const { return mana + level; }
};

enum Craft { PotionRebate = 101, Brewing, Blessing, Saving, Improving, Fusing, Mining, Trading };
struct CraftKind {
    Craft id;
    const char* name;
    int percent;  // that each level gives
};

struct OptionKind {  // of the lines on weapons and armour
    int kind, type;  // 1 for weapons, 2 for armour, 3 for both
    const char* name;
    double each;  // a share for each level
};

struct Catalogue {
    static const std::vector<PieceSet>& Sets();
    static const std::vector<PieceKind>& Pieces();
    static const PieceKind& BestPieceFor(int place, double level);  // the best that is found up to there
    static double StrengthAt(const PieceKind& kind, double level);  // of one that was made for this level
    static const std::vector<AccessoryKind>& Accessories();
    static const std::vector<PotionKind>& Potions();
    static const std::vector<MaterialKind>& Materials();
    static const std::vector<GemKind>& Gems();
    static const std::vector<CostumeKind>& Costumes();
    static const std::vector<CompanionKind>& Companions();
    static const std::vector<SkillKind>& Skills();
    static const std::vector<CraftKind>& Crafts();
    static const std::vector<OptionKind>& Options();
    static const char* OptionName(int kind, int type);
    static double OptionGainPerLevel(int kind, int type);  // of a level

    template <class Kind>
    static const Kind* Find(const std::vector<Kind>& kinds, int id) {
        for (auto& kind : kinds)
            if (kind.id == id) return &kind;
        return nullptr;
    }
};

}  // namespace sandbox
