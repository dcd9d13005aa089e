// All kinds of things that a character of the local world can own. Each kind has a number.
#pragma once
#include <string>
#include <vector>

namespace sandbox {

struct PieceSet {  // a sword and four pieces of armour
    const char* name;
    int stars, level;
    // armor: of all four pieces together; gold: what clearing a stage of this level brings, 0 for raid sets
    double sword, armor, gold;
    bool IsForRaids() const { return !gold; }
};
struct PieceKind {  // weapons and armour
    int id, place;  // 1 weapon, 2 shirt, 3 trousers, 4 gloves, 5 boots
    std::string name;
    int grade, level;
    double strength;
    bool raid;
    bool canBeFound = true;  // whether stages, draws or fusion can bring it
    bool IsWeapon() const { return place == 1; }
    int Price() const;  // gold for selling it: a quarter of what clearing a stage of its level brings
};
struct AccessoryKind {
    int id, type;  // 1 ring, 2 necklace, 3 companion's ring, 4 companion's amulet
    const char* name;
    int grade;  // from 0
    int mainOption;
    bool IsForCompanions() const { return type > 2; }
    bool IsRing() const { return type % 2; }
    int Price() const { return 500 * (grade + 1); }
    int Level() const { return 5 * grade + 1; }  // the level that a character needs to wear it
};
struct PotionKind {
    int id;
    const char *name, *effect;
    double rate;
    int price;
    const char* description;
};
struct MaterialKind {
    enum Type {  // the bag is sorted by these numbers
        Gemstone = 2,
        Fragment = 3,
        GemTool = 5,
        Dust = 6,
        CraftingMaterial = 7,
        Herb = 8,
        Snack = 9,
        Scroll = 10,
        BossMaterial = 11,
        FlameCrystal = 12,
        MagicStone = 13,
        OptionStone = 14,
        Evolution = 15,
        Ticket = 16,
        LimitStone = 17,
        Shield = 18,
        ReforgeStone = 19,
        SmithTool = 20,
        NotStackable = 21,
        Fusion = 22,
        BetterFusion = 23,
        BestFusion = 24,
        CostumeStone = 25,
        EventItem = 27,
        Box = 44,
        FirstRune = 93  // each kind of rune has a type of its own
    };
    int id, type;
    const char *name, *description;
    int price;
};
struct GemKind {
    // `first`: the share that a gem adds to its stat at level 0; `each`: how much more it adds with each level.
    static constexpr double first = .02, each = .002;
    static constexpr int whole = 5;  // level of a gem that is set in as a whole gemstone, not made of fragments
    int kind, bonus, fits;           // fits: 3 into all pieces, 4 into armour, 5 into weapons
    const char* gain;                // the stat that it raises
};
struct CostumeKind {
    enum Bonus {  // the numbers by which the game knows what a costume adds
        Attack = 1,
        Health = 3,
        Mana = 4,
        CriticalDamage = 5,
        Gold = 6,
        Experience = 7,
        FinalAttack = 11,
        Defense = 22
    };
    int id;
    const char *name, *place;
    int bonus, amount;  // amount: in percent
    int grade = 1;      // in stars; auras, and followers, are combined with others of the same grade
    static constexpr int maxGrade = 6;
    static constexpr int maxUpgrades = 5;
    static constexpr double upgradeChance = .8;  // dark costumes have other chances
    int Price() const { return 1000; }
};
struct CompanionKind {
    int id;
    const char *name, *type, *skill;
    int grade;
    double range;
    const char* gift;  // the effect of its skill, by its key in answers
    double amount;     // how strong the effect is, mostly as a share
    int buff = 0;      // id of the buff that its owner has while it is in the team; 0: none
    int Price() const { return 100 * grade * grade; }
};
struct SkillKind {
    int id;
    const char* name;
    double multiplier, cooldown;
    int mana;
    double passive;  // what each level of a passive skill adds, as a share; 0: an active skill
    int most = 20;   // its highest level
    double MultiplierAt(int level) const { return multiplier * (1 + .05 * (level - 1)); }
    int ManaAt(int level) const { return mana + level; }
};

enum Craft { PotionRebate = 101, Brewing, Blessing, Saving, Improving, Fusing, Mining, Trading };
struct CraftKind {
    Craft id;
    const char* name;
    int percent;  // what each level of the craft gives
};

struct OptionKind {  // an option of weapons or armour
    int kind, type;  // kind: 1 weapons, 2 armour, 3 both; type: the stat's number
    const char* name;
    double each;  // what each level of the option adds, as a share
};

struct Catalogue {
    static const std::vector<PieceSet>& Sets();
    static const std::vector<PieceKind>& Pieces();
    static const PieceKind& BestPieceFor(int place, double level);  // the best that is found up to this level
    // the strength of a piece of this kind that was made for this level
    static double StrengthAt(const PieceKind& kind, double level);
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
    static double OptionGainPerLevel(int kind, int type);

    template <class Kind>
    static const Kind* Find(const std::vector<Kind>& kinds, int id) {
        for (auto& kind : kinds)
            if (kind.id == id) return &kind;
        return nullptr;
    }
};

}  // namespace sandbox
