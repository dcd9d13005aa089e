// What a character of the local world owns, wears, has learnt and takes along.
#pragma once
#include <array>
#include <bit>

#include "sandbox/flow/Players.h"
#include "sandbox/items/Owned.h"

namespace sandbox {

enum BagBit {  // as requests name them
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
    int id = 0, level = 1, slot = 0;  // battle slot, from 1
};

struct Belongings {
    std::vector<OwnedPiece> pieces;
    std::vector<OwnedAccessory> accessories;
    std::vector<Owned> potions, materials;
    std::vector<OwnedCostume> costumes;
    std::vector<OwnedCompanion> companions;
    std::vector<Learnt> skills;
    std::vector<int> collected;                             // given to the collection: ids of its entries
    std::array<int, 7> places{48, 48, 48, 48, 48, 48, 45};  // of the bags, in the order of their bits
    static constexpr int keyItemId = 999'999'999,
                         unsellableKeys = 500;  // the id of stamina in the bag; nobody sells these
    int legendaryPromotions = 0;                // promoted to Legendary this month; kept with the counters
    static constexpr int maxLegendaryPromotions = 2;
    static std::string LegendaryPromotionsKey();

    static Belongings Of(Store& store, const Character& character);
    void Save(Store& store, const Character& character) const;

    static Belongings First(Store& store);  // a new character's
    static Belongings Much(Store& store);   // some of everything, for trying things out

    int& Places(BagBit bag) { return places[std::size_t(std::countr_zero(unsigned(bag)))]; }
    int Places(BagBit bag) const { return places[std::size_t(std::countr_zero(unsigned(bag)))]; }
    int Filled(BagBit bag) const;    // of those places
    int OwnedCount(int kind) const;  // materials and potions, over all stacks
    int LevelOf(int skill) const;
    int CraftBonusPercent(int craft) const;  // that its level gives
    double RunSpeed() const;
    // What it gives at such an upgrade level, by the numbers of costumes' bonuses.
    static std::vector<Line> BonusLines(const OwnedCostume& costume, int upgrade);
    static int MaxUpgrades(const OwnedPiece& piece);
    static double UpgradeMultiplier(const OwnedPiece& piece);  // what the next one multiplies its strength by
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
        thing.id = int(store.NextNumber("thing")), thing.kind = kind, thing.place = place, thing.count = count;
        Fill(thing);
        return thing;
    }
    static void Fill(Owned&) {}  // with what the catalogue says of its kind, where nothing stands yet
    static void Fill(OwnedPiece& piece);
    static void Fill(OwnedAccessory& accessory);
    static void Fill(OwnedCompanion& companion);

    // To the others of its kind, or as the first of them.
    static void Add(Store& store, std::vector<Owned>& bag, int kind, int count);
    static bool Take(std::vector<Owned>& bag, int kind, int count);  // from as many stacks as it takes; all or nothing

    void Dress(Character& character) const;                                // how it looks and what it can do
    void EntryDataToJson(Json& answer, const Character& character) const;  // the sections of the character's data
    Json Bags(int bags, const Character& character) const;                 // by the bits of the request
    void BagsToJson(Json& answer, int bags, const Character& character) const;
    Json Options(int bags = PieceBags) const;  // the option lines of these pieces
    void CompanionsToJson(Json& answer) const;
    Json Team() const;                         // the companions along, for whoever asks about a character
    Json TeamGainsToJson() const;              // what was raised, and their runes
    void EquipmentToJson(Json& answer) const;  // as others see it

private:
    void AddGains(Character& character) const;
};

Json ImprintsToJson(const OwnedAccessory& accessory);

}  // namespace sandbox
