// Compares what the game shows with what the server stores: purse, level, and each bag that the game has loaded. Each
// difference is reported.
#pragma once
#include <functional>
#include <map>

#include "engine/data/Format.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/items/Thing.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"

struct HeldThing {
    int count = 0, upgrade = 0;
};
// For each thing, how much of it there is. The key is the kind of a potion, or the id of another thing.
using HeldThings = std::map<int, HeldThing>;

inline HeldThings ShownThings(const InventoryDataHandler::Bag& bag) {
    HeldThings things;
    for (auto& thing : InventoryDataHandler::Instance().Things(bag.kind)) {
        if (!thing) continue;
        HeldThing& shown = things[thing.Id()];
        shown.count += thing.Count();
        if (bag.requestBit & sandbox::PieceBags) shown.upgrade = thing.Piece()->itemUpgradeLevel;
    }
    return things;
}

inline HeldThings StoredThings(const sandbox::Belongings& owned, int bag) {
    HeldThings things;
    auto keep = [&](auto& all) {
        for (auto& thing : all) things[thing.id].count = thing.count;
    };
    if (bag == sandbox::AccessoryBag) keep(owned.accessories);
    if (bag == sandbox::MaterialBag) keep(owned.materials);
    if (bag == sandbox::CostumeBag) keep(owned.costumes);
    if (bag == sandbox::CompanionBag) keep(owned.companions);
    if (bag == sandbox::PotionBag)
        for (auto& potion : owned.potions) things[potion.kind].count += potion.count;
    if (bag & sandbox::PieceBags)
        for (auto& piece : owned.pieces) {
            auto* kind = sandbox::Catalogue::Find(sandbox::Catalogue::Pieces(), piece.kind);
            constexpr int weaponPlace = 1;
            bool isWeapon = kind && kind->place == weaponPlace;
            if (kind && isWeapon == (bag == sandbox::WeaponBag)) things[piece.id] = {piece.count, piece.upgrade};
        }
    return things;
}

inline void CompareBelongings(sandbox::Store& store, const std::function<void(const std::string&)>& report) {
    using namespace GameInformation;
    auto player = sandbox::Players::FindByName(store, FinalUsername);
    if (!player) return;
    auto compare = [&](const std::string& what, const auto& shown, const auto& kept) {
        if (shown != kept) report(Format("{0}: {1} shown, {2} kept", what, shown, kept));
    };
    compare("gold", PlayerGold(), player->gold);
    compare("diamonds", PlayerGem(), player->gems);
    compare("level", PlayerLevel, player->level);

    auto owned = sandbox::Belongings::Of(store, *player);
    // The bag does not show accessories that companions wear.
    std::erase_if(owned.accessories, [](auto& one) { return one.holder > 0; });
    for (auto& bag : InventoryDataHandler::Bags()) {
        if (!bag.isFresh()) continue;
        HeldThings shown = ShownThings(bag), stored = StoredThings(owned, bag.requestBit);
        HeldThings all = shown;
        all.insert(stored.begin(), stored.end());
        for (auto& [thing, any] : all) {
            std::string name = Format("{0} of bag {1}", thing, bag.requestBit);
            compare(name, shown[thing].count, stored[thing].count);
            compare("upgrades of " + name, shown[thing].upgrade, stored[thing].upgrade);
        }
    }
}
