#include "sandbox/items/Look.h"

#include <algorithm>

#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr double maxAttackFactor = 1.4;  // a weapon's strongest hit, compared with its weakest

static Look BasicLook(const Owned& thing, BagBit bag) {
    return {.kind = thing.kind, .bag = bag, .count = thing.count, .name = Amount{thing.kind}.Name()};
}

static int ExperienceForNextUpgrade(const OwnedPiece& piece, const PieceKind& kind) {
    constexpr int minReforgeLevel = 75, reforgeExperience = 700;  // from this level on, pieces are reforged
    if (kind.level >= minReforgeLevel) return reforgeExperience;
    return 100 * (piece.upgrade + 1) * kind.grade;
}
static Look::GemSocket SocketWith(const Gem& gem) {
    constexpr int kindBeforeFirstGem = 510;  // the kinds of gems follow in the order of their bonuses, which begin at 1
    auto* kind = Catalogue::Find(Catalogue::Materials(), gem.kind);
    if (!kind) return {.id = gem.id};  // an open socket without a gem
    return {.id = gem.id,
            .kind = gem.kind,
            .bonus = gem.kind - kindBeforeFirstGem,
            .level = gem.level,
            .gain = GemKind::first + GemKind::each * gem.level,
            .name = kind->name};
}

Look Look::Of(const OwnedPiece& piece) {
    constexpr int maxSockets = 6;
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
    if (!kind) return {};
    bool isWeapon = kind->IsWeapon();
    Look look = BasicLook(piece, isWeapon ? WeaponBag : ArmorBag);
    look.stars = piece.grade;
    look.level = kind->level;
    look.isRaidPiece = kind->raid;
    look.upgrade = piece.upgrade;
    look.maxUpgrades = Belongings::MaxUpgrades(piece);
    look.experience = piece.experience;
    look.requiredExperience = ExperienceForNextUpgrade(piece, *kind);
    look.least = piece.strength;
    look.most = isWeapon ? piece.strength * maxAttackFactor : piece.strength;
    look.sockets = std::min(kind->grade, maxSockets);
    for (auto& gem : piece.gems) look.gems.push_back(SocketWith(gem));
    return look;
}

Look Look::Of(const OwnedAccessory& accessory) {
    auto* kind = Catalogue::Find(Catalogue::Accessories(), accessory.kind);
    if (!kind) return {};
    Look look = BasicLook(accessory, AccessoryBag);
    look.stars = kind->grade + 1;
    look.level = kind->Level();
    look.upgrade = accessory.upgrade;
    look.least = look.most = accessory.strength;
    return look;
}

Look Look::Of(const OwnedCostume& costume) {
    Look look = BasicLook(costume, CostumeBag);
    look.upgrade = costume.upgrade;
    look.text = "Made for the village fair.";
    return look;
}

Look Look::Of(const OwnedCompanion& companion) {
    auto* kind = Catalogue::Find(Catalogue::Companions(), companion.kind);
    if (!kind) return {};
    CompanionPower power = Belongings::PowerOf(companion);
    Look look = BasicLook(companion, CompanionBag);
    look.stars = kind->grade;
    look.upgrade = companion.upgrade;
    look.maxUpgrades = Belongings::maxCompanionUpgrades;
    look.least = power.attackMin;
    look.most = power.attackMax;
    return look;
}

Look Look::Of(const Owned& thing) {
    if (auto* potion = Catalogue::Find(Catalogue::Potions(), thing.kind)) {
        Look look = BasicLook(thing, PotionBag);
        look.text = potion->description;
        return look;
    }
    Look look = BasicLook(thing, MaterialBag);
    if (auto* material = Catalogue::Find(Catalogue::Materials(), thing.kind)) look.text = material->description;
    return look;
}

template <class T>
static Look New(const Amount& amount) {
    T thing;
    thing.kind = amount.kind;
    thing.count = int(amount.count);
    Belongings::Fill(thing);
    return Look::Of(thing);
}
Look Look::Of(const Amount& amount) {
    if (amount.kind < 0) return {.kind = amount.kind, .count = amount.count, .name = amount.Name()};
    switch (amount.Bag()) {
        case WeaponBag:
        case ArmorBag:
            return New<OwnedPiece>(amount);
        case AccessoryBag:
            return New<OwnedAccessory>(amount);
        case CostumeBag:
            return New<OwnedCostume>(amount);
        case CompanionBag:
            return New<OwnedCompanion>(amount);
        default:
            return New<Owned>(amount);
    }
}

std::vector<Look> Look::Of(const Parcel& parcel, const Character& to) {
    std::vector<Look> all;
    for (auto& amount : parcel.amounts) all.push_back(Of(amount.For(to)));
    auto add = [&](auto& bag) {
        for (auto& thing : bag) all.push_back(Of(thing));
    };
    auto& things = parcel.things;
    add(things.pieces);
    add(things.accessories);
    add(things.costumes);
    add(things.companions);
    add(things.potions);
    add(things.materials);
    return all;
}

}  // namespace sandbox
