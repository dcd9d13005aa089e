#include "sandbox/items/Belongings.h"

#include <algorithm>

#include "engine/core/ClassInfo.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Curve.h"

namespace sandbox {

RECORD(Gem, id, kind, level)
RECORD(Line, number, kind, type, level, value)
RECORD(Owned, id, kind, count, place)
RECORD(OwnedPiece, id, kind, count, place, grade, upgrade, experience, strength, gems, lines)
RECORD(OwnedAccessory, id, kind, count, place, holder, upgrade, experience, strength, lines, imprints, imprintGrade,
       tries, imprintTries)
RECORD(OwnedCostume, id, kind, count, place, upgrade, lines, linesBefore)
RECORD(OwnedCompanion, id, kind, count, place, level, upgrade, experience, position, raised, runes)
RECORD(Learnt, id, level, slot)
RECORD(Belongings, pieces, accessories, potions, materials, costumes, companions, skills, places)

namespace early {  // saves whose sockets held only kinds of gems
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

Belongings Belongings::Of(Store& store, const Character& character) {
    Belongings all = store.Get<Belongings>(KeyOf(character)).value_or(Belongings());
    if (std::any_of(all.pieces.begin(), all.pieces.end(), [](auto& piece) { return !piece.strength; })) {
        auto before = store.Get<early::Belongings>(KeyOf(character));
        for (std::size_t i = 0; i < all.pieces.size(); i++)
            for (std::size_t socket = 0; socket < all.pieces[i].gems.size(); socket++)
                if (int kind = before->pieces[i].gems[socket])
                    all.pieces[i].gems[socket] = {int(store.NextNumber("thing")), kind};
        auto fill = [](auto& bag) {
            for (auto& thing : bag) Fill(thing);
        };
        fill(all.pieces), fill(all.accessories), fill(all.companions);
        all.Save(store, character);
    }
    return all;
}
void Belongings::Save(Store& store, const Character& character) const { store.Put(KeyOf(character), *this); }

// --- What the catalogue says of a thing, where nothing stands yet

void Belongings::Fill(OwnedPiece& piece) {
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
    if (piece.strength || !kind) return;
    piece.grade = kind->grade, piece.strength = kind->strength;
    for (int upgrades = std::exchange(piece.upgrade, 0); piece.upgrade < upgrades; piece.upgrade++)
        piece.strength *= UpgradeGain(piece);
}
void Belongings::Fill(OwnedAccessory& accessory) {
    auto* kind = Catalogue::Find(Catalogue::Accessories(), accessory.kind);
    if (accessory.strength || !kind) return;
    constexpr int highestWithoutImprints = 3, mostOptions = 3;
    accessory.strength = 3 + 2 * kind->grade + accessory.upgrade;
    for (int k = 1; k <= std::min(kind->grade + 1, mostOptions); k++)
        accessory.lines.push_back({.number = k, .type = (kind->id + 2 * k) % 7 + 1, .value = 1. + kind->grade + k});
    for (int k = 1; k <= 3 && kind->grade > highestWithoutImprints; k++)
        accessory.imprints.push_back({.number = k, .type = k, .level = 5 * k, .value = 2. * k});
}
void Belongings::Fill(OwnedCompanion& companion) {
    constexpr std::size_t stats = 4;
    companion.raised.resize(stats);
    if (!companion.position) companion.position = std::max(companion.place, 1);
}

static const PieceKind& KindOf(const OwnedPiece& piece) {
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
    return kind ? *kind : Catalogue::Pieces()[0];
}

int Belongings::MostUpgrades(const OwnedPiece& piece) {
    constexpr int firstTier = 75, stars = 7, most = 5, ofRaidPieces = 10;
    const PieceKind& kind = KindOf(piece);
    return kind.raid ? ofRaidPieces : kind.level >= firstTier ? stars : std::min(piece.grade, most);
}
double Belongings::UpgradeGain(const OwnedPiece& piece) {
    constexpr double armor[] = {1.1, 1.06, 1.06, 1.07, 1.07, 1.08};  // as the smith's panel says
    if (KindOf(piece).place == 1) return 1.2;
    return armor[std::clamp(piece.upgrade, 0, int(std::size(armor)) - 1)];
}

int Belongings::Filled(BagBit bag) const {
    auto weapons = std::count_if(pieces.begin(), pieces.end(), [](auto& piece) { return KindOf(piece).place == 1; });
    switch (bag) {
        case WeaponBag:
            return int(weapons);
        case ArmorBag:
            return int(pieces.size()) - int(weapons);
        case AccessoryBag:
            return int(accessories.size());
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

constexpr int fullStack = 999;

bool Belongings::Take(std::vector<Owned>& bag, int kind, int count) {
    int there = 0;
    for (auto& stack : bag) there += stack.kind == kind ? stack.count : 0;
    if (there < count) return false;
    for (auto& stack : bag) {
        if (stack.kind != kind) continue;
        int taken = std::min(stack.count, count);
        stack.count -= taken, count -= taken;
    }
    std::erase_if(bag, [&](const Owned& stack) { return stack.kind == kind && stack.count == 0; });
    return true;
}

void Belongings::Add(Store& store, std::vector<Owned>& bag, int kind, int count) {
    auto* material = Catalogue::Find(Catalogue::Materials(), kind);
    int most = material && material->type == MaterialKind::single ? 1 : fullStack;
    for (auto& stack : bag)
        if (int room = most - stack.count; stack.kind == kind && room > 0 && count > 0) {
            stack.count += std::min(room, count);
            count -= std::min(room, count);
        }
    for (; count > 0; count -= most) bag.push_back(New<Owned>(store, kind, 0, std::min(count, most)));
}

// --- Whole characters

Belongings Belongings::First(Store& store) {
    Belongings all;
    for (int place = 1; place <= 5; place++) all.pieces.push_back(New<OwnedPiece>(store, place, place));
    all.potions = {New<Owned>(store, 253, 1, 20), New<Owned>(store, 257, 2, 20)};
    all.materials = {New<Owned>(store, 641, 0, 5)};
    all.companions = {New<OwnedCompanion>(store, 401, 1)};
    all.skills = {{1, 1, 1}, {2, 1, 2}};
    return all;
}

Belongings Belongings::Much(Store& store) {
    Belongings all = First(store);
    for (auto& kind : Catalogue::Pieces())
        if (kind.id > 10 && kind.id < 56) all.pieces.push_back(New<OwnedPiece>(store, kind.id));
    for (std::size_t i = 0; i < all.pieces.size(); i++) {
        constexpr int sapphire = 512;
        OwnedPiece& piece = all.pieces[i];
        piece.strength = 0, piece.upgrade = int(i) % 6, Fill(piece);
        piece.gems = {{int(store.NextNumber("thing")), sapphire}, {}};
    }
    for (auto& kind : Catalogue::Accessories()) all.accessories.push_back(New<OwnedAccessory>(store, kind.id));
    all.accessories[0].place = 2, all.accessories[4].place = 1;  // a ring and a necklace
    all.accessories[12].place = 1, all.accessories[12].holder = all.companions[0].id;
    constexpr std::size_t bag = 40;
    for (auto& kind : Catalogue::Materials())
        if (all.materials.size() < bag) all.materials.push_back(New<Owned>(store, kind.id, 0, 7 * kind.type));
    for (auto& kind : Catalogue::Costumes()) all.costumes.push_back(New<OwnedCostume>(store, kind.id));
    constexpr int team = 4;
    for (auto& kind : Catalogue::Companions())
        if (int count = int(all.companions.size()); kind.id != all.companions[0].kind)
            all.companions.push_back(New<OwnedCompanion>(store, kind.id, count < team ? count + 1 : 0));
    all.skills = {{1, 5, 1}, {2, 3, 2}, {6, 2, 4}, {8, 4}, {11, 2}, {101, 3}, {107, 1}};
    return all;
}

void Belongings::Dress(Character& character) const {
    character.worn.clear();
    for (auto& piece : pieces)
        if (auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind); kind && piece.place)
            character.worn.push_back({kind->place, kind->id, kind->name, false, piece.strength});
}

}  // namespace sandbox
