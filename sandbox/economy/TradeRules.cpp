#include "sandbox/economy/TradeRules.h"

#include <algorithm>

#include "sandbox/core/Tables.h"

namespace sandbox {

bool TradeRules::IsUntradable(int kind) {
    static const auto rows = ReadTopicTables("shop")["banEquipmentItem"];
    for (int i = 1; i < rows.Count(); i++)  // the first row names the columns
        if (rows[i][0].AsInt() == kind) return true;
    return false;
}

template <class T>
static int KindOf(const std::vector<T>& bag, int id) {
    auto thing = std::ranges::find(bag, id, &T::id);
    return thing == bag.end() ? 0 : thing->kind;
}

int TradeRules::Take(Parcel& parcel, Belongings& from, BagBit bag, int id, int count) {
    constexpr int lastWeapon = -194;
    int kind = bag & PieceBags       ? KindOf(from.pieces, id)
               : bag == AccessoryBag ? KindOf(from.accessories, id)
               : bag == CompanionBag ? KindOf(from.companions, id)
               : bag == MaterialBag  ? KindOf(from.materials, id)
                                     : id;  // potions are named by their kind
    if (IsUntradable(kind)) return banned;
    if (bag == WeaponBag && from.Filled(WeaponBag) < 2) return lastWeapon;
    return parcel.Take(from, bag, id, count);
}

void TradeRules::AddSellableKeys(const Character& character, Belongings& own) {
    if (int count = character.stamina - Belongings::unsellableKeyCount; count > 0)
        own.materials.push_back({.id = Belongings::keyItemId, .kind = Stamina, .count = count});
}
void TradeRules::RemoveSellableKeys(Character& character, Belongings& own, Parcel& taken) {
    auto isKeys = [](const Owned& stack) { return stack.kind == Stamina; };  // players trade stamina as "keys"
    for (auto& stack : taken.things.materials)
        if (isKeys(stack)) {
            character.stamina -= stack.count;
            taken.amounts.push_back({Stamina, stack.count});
        }
    std::erase_if(taken.things.materials, isKeys);
    std::erase_if(own.materials, isKeys);
}

}  // namespace sandbox
