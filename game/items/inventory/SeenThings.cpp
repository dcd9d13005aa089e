#include "game/items/inventory/SeenThings.h"

#include <set>

#include "game/core/runtime/StateResets.h"
#include "game/items/inventory/InventoryDataHandler.h"

static std::map<int, std::set<int>> known;  // ids of the things that the player has seen, by ItemSlot::Kind
static const bool seenThingsResetRegistered = ResetOnCharacterChange(known);

void SeenThings::OnBagLoaded(int kind) {
    if (!known.contains(kind)) MarkAllSeen(kind);
}
bool SeenThings::IsNew(const Thing& thing) {
    auto bag = known.find(thing.Kind());
    return bag != known.end() && !bag->second.contains(thing.Id());
}
void SeenThings::MarkAllSeen(int kind) {
    auto& ids = known[kind];
    ids.clear();
    for (auto& thing : InventoryDataHandler::Instance().Things(kind)) ids.insert(thing.Id());
}
