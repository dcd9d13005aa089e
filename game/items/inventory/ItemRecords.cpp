#include "game/items/inventory/ItemRecords.h"

void EquipmentItem::OpenSockets() {
    for (int i = 0; i < std::min(currentGemstoneSlot, int(sockets.size())); i++) sockets[i].gemstoneStatus = "OPENED";
}

ItemGrade ItemString::Grade(std::string_view word) {
    auto found = std::find(std::begin(starGrade), std::end(starGrade), word);
    return ItemGrade(found == std::end(starGrade) ? -1 : found - starGrade);
}
