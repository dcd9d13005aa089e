// All option lines of weapons and armour, as a text for the log. Nothing writes it there any more.
#include "engine/data/Format.h"
#include "game/items/equipment/TierOption.h"

static std::string Written(const TierOption& piece) {
    std::string text = Format("InventoryType : {0}, InventoryId : {1}, AddOptionCount : {2}", piece.inventoryType,
                              piece.inventoryId, piece.addOptionCount);
    for (auto& line : piece.lines)
        text += Format("\nindex : {0}, kind : {1}, type : {2}, name : {3}, level : {4}, value : {5}", line.index,
                       int(line.kind), line.type, line.optionName, line.level, line.value);
    return text;
}

std::string TierOptionDataHandler::ToString() const {
    if (options.empty()) return "";
    std::string text = "All Option";
    for (auto& [type, pieces] : options)
        for (auto& [id, piece] : pieces) text += "\n\n" + Written(*piece);
    if (!activeOption.empty()) text += "\n\nactive Option";
    for (auto& [of, sum] : activeOption)
        text += Format("\n\nKind : {0}, Type : {1}, Value : {2}", int(of.first), of.second, sum);
    return text;
}
