#include "sandbox/items/Parcel.h"

#include <cmath>

#include "engine/core/ClassInfo.h"
#include "sandbox/flow/Money.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"

namespace sandbox {

RECORD(Amount, kind, count)
RECORD(Parcel, amounts, things)

constexpr BagBit allBags[] = {WeaponBag, ArmorBag, AccessoryBag, PotionBag, MaterialBag, CostumeBag, CompanionBag};

Amount Clears(double clears) { return {TenthClears, std::llround(clears * 10)}; }

static std::int64_t RoundToTwoDigits(double sum) {  // so that sums are easy to read and to compare
    double unit = 1;
    while (sum / unit >= 99.5) unit *= 10;
    return std::llround(std::round(sum / unit) * unit);
}

Amount Amount::For(const Character& owner) const {
    if (kind != TenthClears) return *this;
    constexpr double perfectBonus = 250;  // what a clear without a scratch brings besides
    double clears = double(count) / 10;
    return {Gold, RoundToTwoDigits(clears * (LevelCurve::Gold(owner.level) + perfectBonus))};
}

template <class Result, class Serve>
static Result VisitKind(int id, Serve serve) {
    if (auto* kind = Catalogue::Find(Catalogue::Pieces(), id)) return serve(*kind);
    if (auto* kind = Catalogue::Find(Catalogue::Accessories(), id)) return serve(*kind);
    if (auto* kind = Catalogue::Find(Catalogue::Potions(), id)) return serve(*kind);
    if (auto* kind = Catalogue::Find(Catalogue::Materials(), id)) return serve(*kind);
    if (auto* kind = Catalogue::Find(Catalogue::Costumes(), id)) return serve(*kind);
    if (auto* kind = Catalogue::Find(Catalogue::Companions(), id)) return serve(*kind);
    return {};
}

std::string Amount::Name() const {
    constexpr const char* money[] = {"", "Gold", "Diamond", "Key", "Exp", "Gold", "EventItem"};
    if (kind < 0) return kind >= EventItems ? money[-kind] : "";
    return VisitKind<std::string>(kind, [](auto& kind) { return kind.name; });
}

int Amount::ClientItemId() const {
    constexpr int gold = 309, diamonds = 731, eventItems = 744;
    if (kind == Gold || kind == TenthClears) return gold;
    if (kind == Gems) return diamonds;
    return kind == EventItems ? eventItems : kind;
}

static BagBit BagOf(const PieceKind& itemKind) { return itemKind.IsWeapon() ? WeaponBag : ArmorBag; }
static BagBit BagOf(const AccessoryKind&) { return AccessoryBag; }
static BagBit BagOf(const PotionKind&) { return PotionBag; }
static BagBit BagOf(const MaterialKind&) { return MaterialBag; }
static BagBit BagOf(const CostumeKind&) { return CostumeBag; }
static BagBit BagOf(const CompanionKind&) { return CompanionBag; }
BagBit Amount::Bag() const {
    return VisitKind<BagBit>(kind, [](auto& kind) { return BagOf(kind); });
}

int Parcel::BagFullErrorCode(BagBit bag) {  // the codes for which the game names the full bag
    constexpr int weapons = -38;
    constexpr int armor = -39;
    constexpr int companions = -40;
    constexpr int potions = -41;
    constexpr int materials = -42;
    constexpr int accessories = -43;
    constexpr int costumes = -44;
    constexpr std::pair<BagBit, int> codes[] = {{WeaponBag, weapons},   {ArmorBag, armor},
                                                {PotionBag, potions},   {MaterialBag, materials},
                                                {CostumeBag, costumes}, {AccessoryBag, accessories}};
    for (auto [one, code] : codes)
        if (one == bag) return code;
    return companions;
}

int Parcel::Bags() const {
    int bags = 0;
    for (auto& amount : amounts) bags |= amount.Bag();
    for (BagBit bag : allBags)
        if (things.Filled(bag)) bags |= bag;
    return bags;
}

// --- Taking things out of a bag

constexpr int badRequest = -10, worn = -194, tooFew = -160;

template <class T>
static int Move(std::vector<T>& from, std::vector<T>& to, int id) {
    auto thing = std::ranges::find(from, id, &T::id);
    if (thing == from.end()) return badRequest;
    if (thing->place) return worn;
    to.push_back(std::move(*thing));
    from.erase(thing);
    return Parcel::success;
}

static int MovePotions(std::vector<Owned>& from, std::vector<Owned>& to, int kind, int count) {
    auto stack = std::ranges::find(from, kind, &Owned::kind);
    if (stack == from.end()) return badRequest;
    if (stack->place) return worn;
    if (!Belongings::Take(from, kind, count)) return tooFew;
    to.push_back({.kind = kind, .count = count});
    return Parcel::success;
}

static int MoveMaterials(std::vector<Owned>& from, std::vector<Owned>& to, int id, int count) {
    auto stack = std::ranges::find(from, id, &Owned::id);
    if (stack == from.end()) return badRequest;
    if (stack->place) return worn;
    if (stack->count < count) return tooFew;
    to.push_back({.kind = stack->kind, .count = count});
    stack->count -= count;
    if (!stack->count) from.erase(stack);
    return Parcel::success;
}

int Parcel::Take(Belongings& from, int bag, int id, int count) {
    bool isStack = bag == PotionBag || bag == MaterialBag;
    if (count < 1 || (count > 1 && !isStack)) return badRequest;
    if (bag & PieceBags) return Move(from.pieces, things.pieces, id);
    if (bag == AccessoryBag) return Move(from.accessories, things.accessories, id);
    if (bag == CostumeBag) return Move(from.costumes, things.costumes, id);
    if (bag == CompanionBag) {
        for (auto& accessory : from.accessories)
            if (accessory.holder == id) return worn;  // the companion would take the accessory along
        return Move(from.companions, things.companions, id);
    }
    if (bag == PotionBag) return MovePotions(from.potions, things.potions, id, count);
    if (bag == MaterialBag) return MoveMaterials(from.materials, things.materials, id, count);
    return badRequest;
}

// --- Opening a parcel

template <class T>
static void Make(Store& store, std::vector<T>& bag, const Amount& amount, int level) {
    for (std::int64_t i = 0; i < amount.count; i++) {
        bag.push_back(Belongings::New<T>(store, amount.kind));
        if constexpr (std::is_same_v<T, OwnedCompanion>) bag.back().level = level;
    }
}

static void GiveMoney(const Amount& money, Character& to) {
    switch (money.kind) {
        case Gold:
            return AddMoney(to.gold, money.count);
        case Gems:
            return AddMoney(to.gems, money.count);
        case Stamina:
            RegenerateStamina(to);
            to.stamina += int(money.count);
            return;
        case Experience:
            AddExperience(to, money.count);
            return;
        case EventItems:
            to.eventItems += int(money.count);
            return;
        default:
            engine::Fail("nothing in the catalogue has the number " + std::to_string(money.kind));
    }
}
static void Give(Store& store, const Amount& amount, Character& to, Belongings& own) {
    switch (amount.Bag()) {
        case WeaponBag:
        case ArmorBag:
            return Make(store, own.pieces, amount, to.level);
        case AccessoryBag:
            return Make(store, own.accessories, amount, to.level);
        case CostumeBag:
            return Make(store, own.costumes, amount, to.level);
        case CompanionBag:
            return Make(store, own.companions, amount, to.level);
        case PotionBag:
            return Belongings::Add(store, own.potions, amount.kind, int(amount.count));
        case MaterialBag:
            return Belongings::Add(store, own.materials, amount.kind, int(amount.count));
        default:  // money lies in no bag
            GiveMoney(amount, to);
    }
}

static void AddThings(Store& store, Belongings& bags, const Belongings& more) {
    auto append = [](auto& bag, auto& things) { bag.insert(bag.end(), things.begin(), things.end()); };
    append(bags.pieces, more.pieces);
    append(bags.accessories, more.accessories);
    append(bags.costumes, more.costumes);
    append(bags.companions, more.companions);
    for (auto& stack : more.potions) Belongings::Add(store, bags.potions, stack.kind, stack.count);
    for (auto& stack : more.materials) Belongings::Add(store, bags.materials, stack.kind, stack.count);
}
// Returns whether so many new things have room in the bag. Potions and materials may join stacks, so they always fit.
static bool HaveRoom(const std::vector<Amount>& amounts, const Belongings& bags, BagBit bag) {
    if (bag == PotionBag || bag == MaterialBag) return true;
    std::int64_t coming = 0;
    for (auto& amount : amounts)
        if (amount.Bag() == bag) coming += amount.count;
    return !coming || bags.Filled(bag) + coming <= bags.Places(bag);
}

int Parcel::Open(Store& store, Character& owner, Belongings& own) const {
    // `owner` and `own` only change if everything has room
    Character richerOwner = owner;
    Belongings fullerBags = own;
    AddThings(store, fullerBags, things);
    for (BagBit bag : allBags)  // checked first, so that hundreds of things are not made in vain
        if (!HaveRoom(amounts, fullerBags, bag)) return BagFullErrorCode(bag);
    for (auto& amount : amounts) Give(store, amount.For(owner), richerOwner, fullerBags);
    for (BagBit bag : allBags) {
        // a bag that is too full already need not be emptied
        int allowed = std::max(fullerBags.Places(bag), own.Filled(bag));
        if (fullerBags.Filled(bag) > allowed) return BagFullErrorCode(bag);
    }
    owner = std::move(richerOwner);
    own = std::move(fullerBags);
    return success;
}

// Parcels that are filled one after the other, with at most `maxThings` in each.
struct ParcelRow {
    std::size_t maxThings;
    std::vector<Parcel> parcels;
    std::size_t inLastParcel = 0;

    Parcel& ForNextThing() {  // the last parcel, or a new one if that is full
        if (parcels.empty() || inLastParcel == maxThings) {
            parcels.emplace_back();
            inLastParcel = 0;
        }
        inLastParcel++;
        return parcels.back();
    }
};

std::vector<Parcel> Parcel::Split(std::size_t maxThings) const {
    ParcelRow row{.maxThings = maxThings, .parcels = {}};
    for (auto& amount : amounts) row.ForNextThing().amounts.push_back(amount);
    for (auto& piece : things.pieces) row.ForNextThing().things.pieces.push_back(piece);
    for (auto& accessory : things.accessories) row.ForNextThing().things.accessories.push_back(accessory);
    for (auto& costume : things.costumes) row.ForNextThing().things.costumes.push_back(costume);
    for (auto& companion : things.companions) row.ForNextThing().things.companions.push_back(companion);
    for (auto& potion : things.potions) row.ForNextThing().things.potions.push_back(potion);
    for (auto& material : things.materials) row.ForNextThing().things.materials.push_back(material);
    return row.parcels;
}

}  // namespace sandbox
