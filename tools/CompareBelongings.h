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

    struct Held {
        int count = 0, upgrade = 0;
    };
    // For each thing, what is shown and what is stored. The key is the kind of a potion, or the id of another thing.
    std::map<int, std::pair<Held, Held>> things;
    auto owned = sandbox::Belongings::Of(store, *player);
    // The bag does not show accessories that companions wear.
    std::erase_if(owned.accessories, [](auto& one) { return one.holder > 0; });
    auto keep = [&](auto& bag) {
        for (auto& thing : bag) things[thing.id].second.count = thing.count;
    };
    for (auto& bag : InventoryDataHandler::Bags()) {
        if (!bag.isFresh()) continue;
        things.clear();
        for (auto& thing : InventoryDataHandler::Instance().Things(bag.kind))
            if (thing) {
                auto& shown = things[thing.Id()].first;
                shown.count += thing.Count();
                if (bag.requestBit & sandbox::PieceBags) shown.upgrade = thing.Piece()->itemUpgradeLevel;
            }
        if (bag.requestBit == sandbox::AccessoryBag) keep(owned.accessories);
        if (bag.requestBit == sandbox::MaterialBag) keep(owned.materials);
        if (bag.requestBit == sandbox::CostumeBag) keep(owned.costumes);
        if (bag.requestBit == sandbox::CompanionBag) keep(owned.companions);
        if (bag.requestBit == sandbox::PotionBag)
            for (auto& potion : owned.potions) things[potion.kind].second.count += potion.count;
        if (bag.requestBit & sandbox::PieceBags)
            for (auto& piece : owned.pieces)
                if (auto* kind = sandbox::Catalogue::Find(sandbox::Catalogue::Pieces(), piece.kind);
                    kind && (kind->place == 1) == (bag.requestBit == sandbox::WeaponBag))
                    things[piece.id].second = {piece.count, piece.upgrade};
        for (auto& [thing, held] : things) {
            std::string name = Format("{0} of bag {1}", thing, bag.requestBit);
            compare(name, held.first.count, held.second.count);
            compare("upgrades of " + name, held.first.upgrade, held.second.upgrade);
        }
    }
}
