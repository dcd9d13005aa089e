#include "sandbox/items/ItemDetails.h"

#include <algorithm>

#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr double maxAttackFactor = 1.4;  // a weapon's strongest hit, compared with its weakest

static ItemDetails BasicDetails(const Owned& thing, BagBit bag) {
    return {.kind = thing.kind, .bag = bag, .count = thing.count, .name = Amount{thing.kind}.Name()};
}

static int ExperienceForNextUpgrade(const OwnedPiece& piece, const PieceKind& kind) {
    constexpr int minReforgeLevel = 75, reforgeExperience = 700;  // from this level on, pieces are reforged
    if (kind.level >= minReforgeLevel) return reforgeExperience;
    return 100 * (piece.upgrade + 1) * kind.grade;
}
static ItemDetails::GemSocket SocketWith(const Gem& gem) {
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

ItemDetails ItemDetails::Of(const OwnedPiece& piece) {
    constexpr int maxSockets = 6;
    auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
    if (!kind) return {};
    bool isWeapon = kind->IsWeapon();
    ItemDetails details = BasicDetails(piece, isWeapon ? WeaponBag : ArmorBag);
    details.stars = piece.grade;
    details.level = kind->level;
    details.isRaidPiece = kind->raid;
    details.upgrade = piece.upgrade;
    details.maxUpgrades = Belongings::MaxUpgrades(piece);
    details.experience = piece.experience;
    details.requiredExperience = ExperienceForNextUpgrade(piece, *kind);
    details.least = piece.strength;
    details.most = isWeapon ? piece.strength * maxAttackFactor : piece.strength;
    details.sockets = std::min(kind->grade, maxSockets);
    for (auto& gem : piece.gems) details.gems.push_back(SocketWith(gem));
    return details;
}

ItemDetails ItemDetails::Of(const OwnedAccessory& accessory) {
    auto* kind = Catalogue::Find(Catalogue::Accessories(), accessory.kind);
    if (!kind) return {};
    ItemDetails details = BasicDetails(accessory, AccessoryBag);
    details.stars = kind->grade + 1;
    details.level = kind->Level();
    details.upgrade = accessory.upgrade;
    details.least = details.most = accessory.strength;
    return details;
}

ItemDetails ItemDetails::Of(const OwnedCostume& costume) {
    ItemDetails details = BasicDetails(costume, CostumeBag);
    details.upgrade = costume.upgrade;
    details.text = "Made for the village fair.";
    return details;
}

ItemDetails ItemDetails::Of(const OwnedCompanion& companion) {
    auto* kind = Catalogue::Find(Catalogue::Companions(), companion.kind);
    if (!kind) return {};
    CompanionPower power = Belongings::PowerOf(companion);
    ItemDetails details = BasicDetails(companion, CompanionBag);
    details.stars = kind->grade;
    details.upgrade = companion.upgrade;
    details.maxUpgrades = Belongings::maxCompanionUpgrades;
    details.least = power.attackMin;
    details.most = power.attackMax;
    return details;
}

ItemDetails ItemDetails::Of(const Owned& thing) {
    if (auto* potion = Catalogue::Find(Catalogue::Potions(), thing.kind)) {
        ItemDetails details = BasicDetails(thing, PotionBag);
        details.text = potion->description;
        return details;
    }
    ItemDetails details = BasicDetails(thing, MaterialBag);
    if (auto* material = Catalogue::Find(Catalogue::Materials(), thing.kind)) details.text = material->description;
    return details;
}

template <class T>
static ItemDetails New(const Amount& amount) {
    T thing;
    thing.kind = amount.kind;
    thing.count = int(amount.count);
    Belongings::Fill(thing);
    return ItemDetails::Of(thing);
}
ItemDetails ItemDetails::Of(const Amount& amount) {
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

std::vector<ItemDetails> ItemDetails::Of(const Parcel& parcel, const Character& to) {
    std::vector<ItemDetails> all;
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
