#include "game/economy/trade/Offer.h"

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/tables/Items.h"
#include "game/economy/trade/DirectTrade.h"
#include "game/items/equipment/TierOption.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"

constexpr int minTierItemLevel = 75;  // from this level on equipment has experience points of its own

int Offer::TradeTypeOf(const Thing& thing) {
    return thing.weaponItemData              ? Weapon
           : thing.Kind() == ItemSlot::Armor ? Armor
           : thing.itemData                  ? Potion
           : thing.materialItemData          ? Material
                                             : 0;
}

static List<TierOption::Line> OptionLines(const Thing& piece) {
    int table = piece.weaponItemData ? 1 : int(piece.armorItemData->itemType) + 1;
    auto options = TierOptionDataHandler::Instance().GetOption(table, piece.Id());
    return options ? options->lines : List<TierOption::Line>();
}
Thing Offer::Whole(const Thing& thing) {
    if (!thing.Piece() || !thing.Piece()->lines.empty()) return thing;
    Thing whole = thing.Copy();
    whole.Piece()->lines = OptionLines(thing);
    return whole;
}

// --- Writing

static void PieceToJson(JsonValue& told, const Thing& thing) {
    const EquipmentItem& piece = *thing.Piece();
    if (thing.weaponItemData) {
        told["attackMinValue"] = ToText(thing.weaponItemData->attackMinValue);
        told["attackMaxValue"] = ToText(thing.weaponItemData->attackMaxValue);
    } else
        told["defValue"] = ToText(thing.armorItemData->defValue);
    int count = 0;
    for (auto& line : OptionLines(thing)) {
        std::string n = std::to_string(count);
        told["tierName" + n] = line.optionName;
        told["tierIndex" + n] = line.index;
        told["tierLevel" + n] = line.level;
        told["tierTypes" + n] = line.type;
        told["tierAtt" + n] = line.value;
        told["tierKind" + n] = int(line.kind);
        count++;
    }
    told["tierOptionCount"] = count;
    told["itemGrade"] = int(piece.itemGrade);
    told["itemUpgradeLevel"] = piece.itemUpgradeLevel;
    told["itemMaxUpgradeLevel"] = piece.itemMaxUpgradeLevel;
    told["maxGemstoneSlot"] = piece.maxGemstoneSlot;
    told["currentGemstoneSlot"] = piece.currentGemstoneSlot;
    for (int i = 0; i < std::min(piece.currentGemstoneSlot, int(piece.sockets.size())); i++) {
        const GemstoneSocket& gem = piece.sockets[std::size_t(i)];
        std::string word = GemstoneSocket::words[i];
        told["gemstoneID_" + word] = gem.gemstoneID;
        told["gemstoneUpgradeValue_" + word] = gem.gemstoneUpgradeValue;
        told["gemstoneAttrbID_" + word] = gem.gemstoneAttrbID;
        told["gemstoneAttrbStat_" + word] = gem.gemstoneAttrbStat;
        told["gemstoneStatus_" + word] = gem.gemstoneStatus;
        told["gemstoneUpgradeCount_" + word] = gem.gemstoneUpgradeCount;
        if (!gem.gemstoneName.empty()) told["gemstoneName_" + word] = gem.gemstoneName;
    }
    told["requiredLevel"] = piece.requiredLevel;
    told["itemLevel"] = piece.itemLevel;
    told["displayType"] = piece.displayType;
    if (piece.itemLevel >= minTierItemLevel) {
        told["currentExp"] = piece.currentExp;
        told["requiredExp"] = piece.requiredExp;
    }
}

static int SlotIndexOf(const Thing& thing) {
    return thing.Piece()            ? thing.Piece()->slotIndex
           : thing.itemData         ? thing.itemData->slotIndex
           : thing.materialItemData ? thing.materialItemData->slotIndex
                                    : 0;
}

JsonValue Offer::ThingToJson(const Thing& thing, int count) {
    JsonValue told;
    told["inventoryType"] = TradeTypeOf(thing);
    told["SlotIndex"] = SlotIndexOf(thing);
    told["itemID"] = thing.Id();
    told["itemName"] = thing.Name();
    told["itemCount"] = count;
    if (thing.Piece())
        PieceToJson(told, thing);
    else
        told["ItemDescription"] =
            thing.itemData ? thing.itemData->itemDescription : thing.materialItemData->materialDescription;
    return told;
}

// --- Reading

template <class Piece>
static Shared<Piece> ReadPiece(const JSONNode& told) {
    auto piece = std::make_shared<Piece>();
    piece->itemName = told["itemName"].AsText();
    piece->itemGrade = ItemGrade(told["itemGrade"].AsInt());
    piece->itemUpgradeLevel = told["itemUpgradeLevel"].AsInt();
    piece->itemMaxUpgradeLevel = told["itemMaxUpgradeLevel"].AsInt();
    piece->maxGemstoneSlot = told["maxGemstoneSlot"].AsInt();
    piece->currentGemstoneSlot = std::clamp(told["currentGemstoneSlot"].AsInt(), 0, int(piece->sockets.size()));
    for (int i = 0; i < piece->currentGemstoneSlot; i++) {
        GemstoneSocket& gem = piece->sockets[std::size_t(i)];
        std::string word = GemstoneSocket::words[i];
        gem.gemstoneID = told["gemstoneID_" + word].AsInt();
        gem.gemstoneName = told["gemstoneName_" + word].AsText();
        gem.gemstoneUpgradeValue = told["gemstoneUpgradeValue_" + word].AsInt();
        gem.gemstoneAttrbID = told["gemstoneAttrbID_" + word].AsInt();
        gem.gemstoneAttrbStat = told["gemstoneAttrbStat_" + word].AsFloat();
        gem.gemstoneStatus = told["gemstoneStatus_" + word].AsText();
        gem.gemstoneUpgradeCount = told["gemstoneUpgradeCount_" + word].AsInt();
    }
    piece->requiredLevel = told["requiredLevel"].AsInt();
    piece->itemLevel = told["itemLevel"].AsInt();
    piece->displayType = told["displayType"].AsInt();
    if (piece->itemLevel >= minTierItemLevel) {
        piece->currentExp = told["currentExp"].AsInt();
        piece->requiredExp = told["requiredExp"].AsInt();
    }
    constexpr int maxLines = 16;
    for (int i = 0; i < std::min(told["tierOptionCount"].AsInt(), maxLines); i++) {
        std::string n = std::to_string(i);
        piece->lines.Add({told["tierIndex" + n].AsInt(), told["tierLevel" + n].AsInt(), told["tierAtt" + n].AsFloat(),
                          told["tierTypes" + n].AsInt(), told["tierName" + n].AsText(),
                          TierOptionType(told["tierKind" + n].AsInt())});
    }
    return piece;
}

Thing Offer::Read(const JSONNode& told) {
    auto finish = [&](auto record) {
        record->itemID = told["itemID"].AsInt();
        record->slotIndex = told["SlotIndex"].AsInt();
        return Thing::Of(record);
    };
    std::string name = told["itemName"].AsText(), description = told["ItemDescription"].AsText();
    int count = told["itemCount"].AsInt();
    switch (told["inventoryType"].AsInt()) {
        case Weapon: {
            auto weapon = ReadPiece<WeaponItem>(told);
            weapon->attackMinValue = told["attackMinValue"].AsDouble();
            weapon->attackMaxValue = told["attackMaxValue"].AsDouble();
            return finish(weapon);
        }
        case Armor: {
            auto armor = ReadPiece<ArmorItem>(told);
            armor->defValue = told["defValue"].AsDouble();
            // The server's numbers for equipment begin with weapons, those of `ItemType` with armour.
            armor->itemType = ArmorItem::ItemType(std::max(told["equipmentType"].AsInt() - 1, 0));
            return finish(armor);
        }
        case Potion: {
            auto potion = std::make_shared<Item>();
            potion->itemName = name;
            potion->itemDescription = description;
            potion->itemCount = count;
            return finish(Shared<Item>(potion));
        }
        case Material: {
            auto material = std::make_shared<MaterialItem>();
            material->materialName = name;
            material->materialDescription = description;
            material->materialCount = count;
            return finish(Shared<MaterialItem>(material));
        }
    }
    return {};
}

// --- What cannot be traded

static bool IsLastWeapon() {  // weapons that the player offers in a direct trade do not count
    auto& offered = DirectTrade::own.things;
    auto gone = std::count_if(offered.begin(), offered.end(), [](auto& one) { return bool(one.weaponItemData); });
    return InventoryDataHandler::Instance().Things(ItemSlot::Weapon).Count() <= gone + 1;
}

constexpr int unsellableKeyCount = 500;
static bool IsKey(const Thing& thing) { return thing.materialItemData && thing.Name() == "Key"; }
int Offer::MaxCount(const Thing& thing) { return thing.Count() - (IsKey(thing) ? unsellableKeyCount : 0); }

static std::string WhyNotTradableCompanion(const PetItem& pet, bool isWorn) {
    if (isWorn) return "Cannot trade equipped companion";
    if (pet.petGrade > PetItem::PetGrade::FOURSTAR) return "Companions above Platinum are not allowed to register.";
    if (pet.AmuletData || pet.Ring1Data || pet.Ring2Data) return "The companion who wore the item can not register.";
    return "";
}

std::string Offer::WhyNotTradable(const Thing& thing, Way way) {
    using namespace GameInformation;
    bool onMarket = way == OnMarket;
    const std::string& name = thing.Name();
    if (GameDictionary::noTradeList.Find(name) || (!onMarket && !TradeTypeOf(thing)))
        return onMarket ? "This item cannot be registered on the exchange." : "This item cannot be traded.";
    if (thing.materialItemData && name == "Stardust")
        return onMarket ? "Stardust cannot be listed." : "Stardust cannot be traded.";
    if (IsKey(thing) && MaxCount(thing) < 1) return "Only more than 500 keys can be registered.";
    if (thing.petItemData) return WhyNotTradableCompanion(*thing.petItemData, thing.IsWorn());
    if (thing.IsWorn()) return "Cannot trade equipped item";
    if (thing.weaponItemData && IsLastWeapon()) return "You can't trade your last weapon";
    if (!onMarket && thing.armorItemData && otherTraderGender != InviteGender)
        return "You can not trade armor with a character with a different gender";
    return "";
}
