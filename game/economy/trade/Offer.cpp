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

static void StrengthToJson(JsonValue& told, const Thing& piece) {
    if (piece.weaponItemData) {
        told["attackMinValue"] = ToText(piece.weaponItemData->attackMinValue);
        told["attackMaxValue"] = ToText(piece.weaponItemData->attackMaxValue);
    } else
        told["defValue"] = ToText(piece.armorItemData->defValue);
}

static void OptionLinesToJson(JsonValue& told, const List<TierOption::Line>& lines) {
    for (int i = 0; i < lines.Count(); i++) {
        const std::string number = std::to_string(i);  // the names of its fields end with it
        told["tierName" + number] = lines[i].optionName;
        told["tierIndex" + number] = lines[i].index;
        told["tierLevel" + number] = lines[i].level;
        told["tierTypes" + number] = lines[i].type;
        told["tierAtt" + number] = lines[i].value;
        told["tierKind" + number] = int(lines[i].kind);
    }
    told["tierOptionCount"] = lines.Count();
}

// `word`: the socket's number as a word; the names of its fields end with it.
static void SocketToJson(JsonValue& told, const GemstoneSocket& socket, const std::string& word) {
    told["gemstoneID_" + word] = socket.gemstoneID;
    told["gemstoneUpgradeValue_" + word] = socket.gemstoneUpgradeValue;
    told["gemstoneAttrbID_" + word] = socket.gemstoneAttrbID;
    told["gemstoneAttrbStat_" + word] = socket.gemstoneAttrbStat;
    told["gemstoneStatus_" + word] = socket.gemstoneStatus;
    told["gemstoneUpgradeCount_" + word] = socket.gemstoneUpgradeCount;
    if (!socket.gemstoneName.empty()) told["gemstoneName_" + word] = socket.gemstoneName;
}

static void PieceToJson(JsonValue& told, const Thing& thing) {
    const EquipmentItem& piece = *thing.Piece();
    StrengthToJson(told, thing);
    OptionLinesToJson(told, OptionLines(thing));
    told["itemGrade"] = int(piece.itemGrade);
    told["itemUpgradeLevel"] = piece.itemUpgradeLevel;
    told["itemMaxUpgradeLevel"] = piece.itemMaxUpgradeLevel;
    told["maxGemstoneSlot"] = piece.maxGemstoneSlot;
    told["currentGemstoneSlot"] = piece.currentGemstoneSlot;
    const int openSockets = std::min(piece.currentGemstoneSlot, int(piece.sockets.size()));
    for (int i = 0; i < openSockets; i++) SocketToJson(told, piece.sockets[std::size_t(i)], GemstoneSocket::words[i]);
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

static void ReadSocket(GemstoneSocket& socket, const JSONNode& told, const std::string& word) {
    socket.gemstoneID = told["gemstoneID_" + word].AsInt();
    socket.gemstoneName = told["gemstoneName_" + word].AsText();
    socket.gemstoneUpgradeValue = told["gemstoneUpgradeValue_" + word].AsInt();
    socket.gemstoneAttrbID = told["gemstoneAttrbID_" + word].AsInt();
    socket.gemstoneAttrbStat = told["gemstoneAttrbStat_" + word].AsFloat();
    socket.gemstoneStatus = told["gemstoneStatus_" + word].AsText();
    socket.gemstoneUpgradeCount = told["gemstoneUpgradeCount_" + word].AsInt();
}

static List<TierOption::Line> ReadOptionLines(const JSONNode& told) {
    constexpr int maxLines = 16;
    List<TierOption::Line> lines;
    for (int i = 0; i < std::min(told["tierOptionCount"].AsInt(), maxLines); i++) {
        const std::string number = std::to_string(i);
        lines.Add({.index = told["tierIndex" + number].AsInt(),
                   .level = told["tierLevel" + number].AsInt(),
                   .value = told["tierAtt" + number].AsFloat(),
                   .type = told["tierTypes" + number].AsInt(),
                   .optionName = told["tierName" + number].AsText(),
                   .kind = TierOptionType(told["tierKind" + number].AsInt())});
    }
    return lines;
}

template <class Piece>
static Shared<Piece> ReadPiece(const JSONNode& told) {
    auto piece = Shared<Piece>::New();
    piece->itemName = told["itemName"].AsText();
    piece->itemGrade = ItemGrade(told["itemGrade"].AsInt());
    piece->itemUpgradeLevel = told["itemUpgradeLevel"].AsInt();
    piece->itemMaxUpgradeLevel = told["itemMaxUpgradeLevel"].AsInt();
    piece->maxGemstoneSlot = told["maxGemstoneSlot"].AsInt();
    piece->currentGemstoneSlot = std::clamp(told["currentGemstoneSlot"].AsInt(), 0, int(piece->sockets.size()));
    for (int i = 0; i < piece->currentGemstoneSlot; i++)
        ReadSocket(piece->sockets[std::size_t(i)], told, GemstoneSocket::words[i]);
    piece->requiredLevel = told["requiredLevel"].AsInt();
    piece->itemLevel = told["itemLevel"].AsInt();
    piece->displayType = told["displayType"].AsInt();
    if (piece->itemLevel >= minTierItemLevel) {
        piece->currentExp = told["currentExp"].AsInt();
        piece->requiredExp = told["requiredExp"].AsInt();
    }
    piece->lines = ReadOptionLines(told);
    return piece;
}

static Shared<WeaponItem> ReadWeapon(const JSONNode& told) {
    auto weapon = ReadPiece<WeaponItem>(told);
    weapon->attackMinValue = told["attackMinValue"].AsDouble();
    weapon->attackMaxValue = told["attackMaxValue"].AsDouble();
    return weapon;
}

static Shared<ArmorItem> ReadArmor(const JSONNode& told) {
    auto armor = ReadPiece<ArmorItem>(told);
    armor->defValue = told["defValue"].AsDouble();
    // The server's numbers for equipment begin with weapons, those of `ItemType` with armour.
    armor->itemType = ArmorItem::ItemType(std::max(told["equipmentType"].AsInt() - 1, 0));
    return armor;
}

static Shared<Item> ReadPotion(const JSONNode& told) {
    auto potion = Shared<Item>::New();
    potion->itemName = told["itemName"].AsText();
    potion->itemDescription = told["ItemDescription"].AsText();
    potion->itemCount = told["itemCount"].AsInt();
    return potion;
}

static Shared<MaterialItem> ReadMaterial(const JSONNode& told) {
    auto material = Shared<MaterialItem>::New();
    material->materialName = told["itemName"].AsText();
    material->materialDescription = told["ItemDescription"].AsText();
    material->materialCount = told["itemCount"].AsInt();
    return material;
}

// Makes a thing of the record, with its id and its place in the bag.
template <class Record>
static Thing Finish(Shared<Record> record, const JSONNode& told) {
    record->itemID = told["itemID"].AsInt();
    record->slotIndex = told["SlotIndex"].AsInt();
    return Thing::Of(record);
}

Thing Offer::Read(const JSONNode& told) {
    switch (told["inventoryType"].AsInt()) {
        case Weapon:
            return Finish(ReadWeapon(told), told);
        case Armor:
            return Finish(ReadArmor(told), told);
        case Potion:
            return Finish(ReadPotion(told), told);
        case Material:
            return Finish(ReadMaterial(told), told);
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
