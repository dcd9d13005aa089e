#include "game/items/gems/GemCosts.h"

#include "engine/data/Format.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/SmithSlots.h"

static InventoryDataHandler& Tables() { return InventoryDataHandler::Instance(); }

static int Cost(const List<std::string>& column, const EquipmentItem& piece, int socket) {
    std::string grade = std::to_string(int(piece.itemGrade));
    for (int row = 0; row < column.Count(); row++)
        if (Tables().unlockGemstoneStarGrade[row] == grade && Tables().unlockGemstoneEquipmentSlot[row] == socket + 1)
            return ToIntOr0(column[row]);
    return 0;
}
int GemCosts::Gold(const EquipmentItem& piece, int socket) {
    return Cost(Tables().unlockGemstoneGoldRequired, piece, socket);
}
int GemCosts::MoonStonesToOpen(const EquipmentItem& piece, int socket) {
    return Cost(Tables().unlockGemstoneMoonstoneRequired, piece, socket);
}
int GemCosts::SunStonesToOpen(const EquipmentItem& piece, int socket) {
    return Cost(Tables().unlockGemstoneSunstoneRequired, piece, socket);
}

int GemCosts::Fragments(int level) {
    auto& base = Tables().createAndinsertGemstoneFragRequired;
    return base.empty() ? 0 : int(std::nearbyint(float(ToDoubleOr0(base[0])))) + 4 * level;
}
int GemCosts::Hammers(int level) { return (level + 4) / 5; }

int GemCosts::MaxGemLevel(const EquipmentItem& piece) {
    bool isRaidPiece = piece.displayType >= 1 && piece.displayType <= 4;
    return isRaidPiece ? 2 * piece.itemLevel - 190 : 50;
}

float GemCosts::BonusPerLevel(std::string_view gem) {
    auto& names = Tables().availableGemStones;
    auto found = std::find(names.begin(), names.end(), gem);
    return found == names.end()
               ? 0
               : float(ToDoubleOr0(Tables().availableGemStoneUpgradeIncrement[int(found - names.begin())]));
}

std::string GemCosts::Bonus(int bonus) {
    constexpr int freezing = 7;  // its text on the smith's panels is longer
    return Localization::Localize(bonus == freezing ? "FREEZE CHANCE" : UpgradeSlot::GetStatAttribute(bonus));
}

int GemCosts::MaterialIdOf(std::string_view material) {
    for (auto& owned : Tables().materialInventorySlot)  // the server's list of all items may lack it
        if (owned->materialName == material) return owned->material_EquipmentID;
    for (auto& item : GameDictionary::equipmentInfoList)
        if (item.Equipment_Name == material) return item.Equipment_ID;
    return 0;
}
