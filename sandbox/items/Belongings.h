// What a character of the local world owns, wears, has learnt and takes along.
#pragma once
#include <array>
#include <bit>

#include "sandbox/flow/Players.h"
#include "sandbox/items/Owned.h"

namespace sandbox {

enum BagBit {  // bits by which requests name bags
    WeaponBag = 1,
    ArmorBag = 2,
    AccessoryBag = 4,
    PotionBag = 8,
    MaterialBag = 16,
    CostumeBag = 32,
    CompanionBag = 64,
    PieceBags = WeaponBag | ArmorBag
};

struct CompanionPower {
    double attackMin, attackMax, hp, defense;
    double critical = 5;  // percent
};

struct Learnt {
    int id = 0, level = 1, slot = 0;  // slot: in battle, from 1; 0: none
};

struct Belongings {
    std::vector<OwnedPiece> pieces;
    std::vector<OwnedAccessory> accessories;
    std::vector<Owned> potions, materials;
    std::vector<OwnedCostume> costumes;
    std::vector<OwnedCompanion> companions;
    std::vector<Learnt> skills;
    std::vector<int> collected;  // kinds of the things given to the collection
    // how many things each bag can hold, in the order of `BagBit`
    std::array<int, 7> places{48, 48, 48, 48, 48, 48, 45};
    // Stamina lies in the bag and on the market as a thing with this id.
    static constexpr int keyItemId = 999'999'999;
    // A character can sell only the stamina that it has above this number.
    static constexpr int unsellableKeyCount = 500;
    int legendaryPromotionsThisMonth = 0;  // accessories made Legendary this month; stored with the counters
    static constexpr int maxLegendaryPromotionsPerMonth = 2;
    static std::string LegendaryPromotionsCounterKey();

    static Belongings Of(Store& store, const Character& character);
    void Save(Store& store, const Character& character) const;

    static Belongings First(Store& store);  // what a new character gets
    static Belongings Much(Store& store);   // some of everything, for trying things out

    int& Places(BagBit bag) { return places[std::size_t(std::countr_zero(unsigned(bag)))]; }
    int Places(BagBit bag) const { return places[std::size_t(std::countr_zero(unsigned(bag)))]; }
    int Filled(BagBit bag) const;    // how many things lie in the bag
    int OwnedCount(int kind) const;  // counts materials and potions, over all stacks
    int SkillLevel(int skill) const;
    int CraftBonusPercent(int craft) const;  // what the character's level in this craft gives
    double RunSpeed() const;
    // The bonuses that the costume gives at this upgrade level, one line for each type.
    static std::vector<Line> BonusLines(const OwnedCostume& costume, int upgrade);
    static int MaxUpgrades(const OwnedPiece& piece);
    static double UpgradeMultiplier(const OwnedPiece& piece);  // by which the next upgrade multiplies its strength
    static CompanionPower PowerOf(const OwnedCompanion& companion);
    static constexpr int maxCompanionUpgrades = 5;
    static int MainOption(const OwnedAccessory& accessory);
    static int SellPrice(const Owned& potionOrMaterial);
    static int SellPrice(const OwnedPiece& piece);
    static int SellPrice(const OwnedAccessory& accessory);
    static int SellPrice(const OwnedCostume& costume);
    static int SellPrice(const OwnedCompanion& companion);

    template <class T>
    static T New(Store& store, int kind, int place = 0, int count = 1) {
        T thing;
        thing.id = int(store.NextNumber("thing"));
        thing.kind = kind;
        thing.place = place;
        thing.count = count;
        Fill(thing);
        return thing;
    }
    // Sets what follows from the thing's kind, such as its strength and options, unless it is set already.
    static void Fill(Owned&) {}
    static void Fill(OwnedPiece& piece);
    static void Fill(OwnedAccessory& accessory);
    static void Fill(OwnedCompanion& companion);

    // Puts things on the stack of their kind, or begins a new stack.
    static void Add(Store& store, std::vector<Owned>& bag, int kind, int count);
    static bool Take(std::vector<Owned>& bag, int kind, int count);  // false, and nothing is taken, if there are fewer

    // Writes into the character what it wears, and what its things add to its stats.
    void Dress(Character& character) const;
    // Writes the sections about things into the answer with which a character enters play.
    void EntryDataToJson(Json& answer, const Character& character) const;
    Json Bags(int bags, const Character& character) const;  // the contents of the bags with these bits
    void BagsToJson(Json& answer, int bags, const Character& character) const;
    Json Options(int bags = PieceBags) const;  // the options of the pieces in these bags
    void CompanionsToJson(Json& answer) const;
    Json Team() const;                         // the companions in the team; games ask for them about any character
    Json TeamStatGainsToJson() const;          // what raised stats and runes give each companion in the team
    void EquipmentToJson(Json& answer) const;  // what it wears, for other players

private:
    void AddStatGains(Character& character) const;
};

int ImprintGradeOf(const OwnedAccessory& accessory);  // from 1 on; 0: it has no imprints
Json ImprintsToJson(const OwnedAccessory& accessory);

}  // namespace sandbox
