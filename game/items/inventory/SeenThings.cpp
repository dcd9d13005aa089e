#include "game/items/inventory/SeenThings.h"

#include <set>

#include "game/core/runtime/StateResets.h"
#include "game/items/inventory/InventoryDataHandler.h"

static std::map<int, std::set<int>> known;  // ids of the things that the player has seen, by ItemSlot::Kind
static const bool ends = ResetOnCharacterChange(known);

void SeenThings::Begin(int kind) {
    if (!known.contains(kind)) All(kind);
}
bool SeenThings::IsNew(const Thing& thing) {
    auto bag = known.find(thing.Kind());
    return bag != known.end() && !bag->second.contains(thing.Id());
}
void SeenThings::All(int kind) {
    auto& ids = known[kind];
    ids.clear();
    for (auto& thing : InventoryDataHandler::Instance().Things(kind)) ids.insert(thing.Id());
}
