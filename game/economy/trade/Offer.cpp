#include "game/economy/trade/Offer.h"

#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/tables/Items.h"
#include "game/economy/trade/DirectTrade.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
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

static void StrengthToJson(JsonValue& json, const Thing& piece) {
    if (piece.weaponItemData) {
        json["attackMinValue"] = ToText(piece.weaponItemData->attackMinValue);
        json["attackMaxValue"] = ToText(piece.weaponItemData->attackMaxValue);
    } else
        json["defValue"] = ToText(piece.armorItemData->defValue);
}

static void OptionLinesToJson(JsonValue& json, const List<TierOption::Line>& lines) {
    for (int i = 0; i < lines.Count(); i++) {
        const std::string number = std::to_string(i);  // the names of its fields end with it
        json["tierName" + number] = lines[i].optionName;
        json["tierIndex" + number] = lines[i].index;
        json["tierLevel" + number] = lines[i].level;
        json["tierTypes" + number] = lines[i].type;
        json["tierAtt" + number] = lines[i].value;
        json["tierKind" + number] = int(lines[i].kind);
    }
    json["tierOptionCount"] = lines.Count();
}

// `word`: the socket's number as a word; the names of its fields end with it.
static void SocketToJson(JsonValue& json, const GemstoneSocket& socket, const std::string& word) {
    json["gemstoneID_" + word] = socket.gemstoneID;
    json["gemstoneUpgradeValue_" + word] = socket.gemstoneUpgradeValue;
    json["gemstoneAttrbID_" + word] = socket.gemstoneAttrbID;
    json["gemstoneAttrbStat_" + word] = socket.gemstoneAttrbStat;
    json["gemstoneStatus_" + word] = socket.gemstoneStatus;
    json["gemstoneUpgradeCount_" + word] = socket.gemstoneUpgradeCount;
    if (!socket.gemstoneName.empty()) json["gemstoneName_" + word] = socket.gemstoneName;
}

static void PieceToJson(JsonValue& json, const Thing& thing) {
    const EquipmentItem& piece = *thing.Piece();
    StrengthToJson(json, thing);
    OptionLinesToJson(json, OptionLines(thing));
    json["itemGrade"] = int(piece.itemGrade);
    json["itemUpgradeLevel"] = piece.itemUpgradeLevel;
    json["itemMaxUpgradeLevel"] = piece.itemMaxUpgradeLevel;
    json["maxGemstoneSlot"] = piece.maxGemstoneSlot;
    json["currentGemstoneSlot"] = piece.currentGemstoneSlot;
    const int openSockets = std::min(piece.currentGemstoneSlot, int(piece.sockets.size()));
    for (int i = 0; i < openSockets; i++) SocketToJson(json, piece.sockets[std::size_t(i)], GemstoneSocket::words[i]);
    json["requiredLevel"] = piece.requiredLevel;
    json["itemLevel"] = piece.itemLevel;
    json["displayType"] = piece.displayType;
    if (piece.itemLevel >= minTierItemLevel) {
        json["currentExp"] = piece.currentExp;
        json["requiredExp"] = piece.requiredExp;
    }
}

static int SlotIndexOf(const Thing& thing) {
    return thing.Piece()            ? thing.Piece()->slotIndex
           : thing.itemData         ? thing.itemData->slotIndex
           : thing.materialItemData ? thing.materialItemData->slotIndex
                                    : 0;
}

JsonValue Offer::ThingToJson(const Thing& thing, int count) {
    JsonValue json;
    json["inventoryType"] = TradeTypeOf(thing);
    json["SlotIndex"] = SlotIndexOf(thing);
    json["itemID"] = thing.Id();
    json["itemName"] = thing.Name();
    json["itemCount"] = count;
    if (thing.Piece())
        PieceToJson(json, thing);
    else
        json["ItemDescription"] =
            thing.itemData ? thing.itemData->itemDescription : thing.materialItemData->materialDescription;
    return json;
}

// --- Reading

static void ReadSocket(GemstoneSocket& socket, const JSONNode& json, const std::string& word) {
    socket.gemstoneID = json["gemstoneID_" + word].AsInt();
    socket.gemstoneName = json["gemstoneName_" + word].AsText();
    socket.gemstoneUpgradeValue = json["gemstoneUpgradeValue_" + word].AsInt();
    socket.gemstoneAttrbID = json["gemstoneAttrbID_" + word].AsInt();
    socket.gemstoneAttrbStat = json["gemstoneAttrbStat_" + word].AsFloat();
    socket.gemstoneStatus = json["gemstoneStatus_" + word].AsText();
    socket.gemstoneUpgradeCount = json["gemstoneUpgradeCount_" + word].AsInt();
}

static List<TierOption::Line> ReadOptionLines(const JSONNode& json) {
    constexpr int maxLines = 16;
    List<TierOption::Line> lines;
    for (int i = 0; i < std::min(json["tierOptionCount"].AsInt(), maxLines); i++) {
        const std::string number = std::to_string(i);
        lines.Add({.index = json["tierIndex" + number].AsInt(),
                   .level = json["tierLevel" + number].AsInt(),
                   .value = json["tierAtt" + number].AsFloat(),
                   .type = json["tierTypes" + number].AsInt(),
                   .optionName = json["tierName" + number].AsText(),
                   .kind = TierOptionType(json["tierKind" + number].AsInt())});
    }
    return lines;
}

template <class Piece>
static Shared<Piece> ReadPiece(const JSONNode& json) {
    auto piece = Shared<Piece>::New();
    piece->itemName = json["itemName"].AsText();
    piece->itemGrade = ItemGrade(json["itemGrade"].AsInt());
    piece->itemUpgradeLevel = json["itemUpgradeLevel"].AsInt();
    piece->itemMaxUpgradeLevel = json["itemMaxUpgradeLevel"].AsInt();
    piece->maxGemstoneSlot = json["maxGemstoneSlot"].AsInt();
    piece->currentGemstoneSlot = std::clamp(json["currentGemstoneSlot"].AsInt(), 0, int(piece->sockets.size()));
    for (int i = 0; i < piece->currentGemstoneSlot; i++)
        ReadSocket(piece->sockets[std::size_t(i)], json, GemstoneSocket::words[i]);
    piece->requiredLevel = json["requiredLevel"].AsInt();
    piece->itemLevel = json["itemLevel"].AsInt();
    piece->displayType = json["displayType"].AsInt();
    if (piece->itemLevel >= minTierItemLevel) {
        piece->currentExp = json["currentExp"].AsInt();
        piece->requiredExp = json["requiredExp"].AsInt();
    }
    piece->lines = ReadOptionLines(json);
    return piece;
}

static Shared<WeaponItem> ReadWeapon(const JSONNode& json) {
    auto weapon = ReadPiece<WeaponItem>(json);
    weapon->attackMinValue = json["attackMinValue"].AsDouble();
    weapon->attackMaxValue = json["attackMaxValue"].AsDouble();
    return weapon;
}

static Shared<ArmorItem> ReadArmor(const JSONNode& json) {
    auto armor = ReadPiece<ArmorItem>(json);
    armor->defValue = json["defValue"].AsDouble();
    // The table's numbers for equipment begin with weapons, those of `ItemType` with armour.
    if (auto* kind = GameDictionary::FindEquipment(armor->itemName))
        armor->itemType = ArmorItem::ItemType(std::max(kind->Equipment_Type_ID - 1, 0));
    return armor;
}

static Shared<Item> ReadPotion(const JSONNode& json) {
    auto potion = Shared<Item>::New();
    potion->itemName = json["itemName"].AsText();
    potion->itemDescription = json["ItemDescription"].AsText();
    potion->itemCount = json["itemCount"].AsInt();
    return potion;
}

static Shared<MaterialItem> ReadMaterial(const JSONNode& json) {
    auto material = Shared<MaterialItem>::New();
    material->materialName = json["itemName"].AsText();
    material->materialDescription = json["ItemDescription"].AsText();
    material->materialCount = json["itemCount"].AsInt();
    return material;
}

template <class Record>
static Thing WithIdAndBagSlot(Shared<Record> record, const JSONNode& json) {
    record->itemID = json["itemID"].AsInt();
    record->slotIndex = json["SlotIndex"].AsInt();
    return Thing::Of(record);
}

Thing Offer::Read(const JSONNode& json) {
    switch (json["inventoryType"].AsInt()) {
        case Weapon:
            return WithIdAndBagSlot(ReadWeapon(json), json);
        case Armor:
            return WithIdAndBagSlot(ReadArmor(json), json);
        case Potion:
            return WithIdAndBagSlot(ReadPotion(json), json);
        case Material:
            return WithIdAndBagSlot(ReadMaterial(json), json);
    }
    return {};
}

// --- What cannot be traded

static bool IsLastWeapon() {  // weapons that the player offers in a direct trade do not count
    if (EquipmentDataHandlerVer2::Instance().weaponSlot.Worn()) return false;  // some servers' bags lack it
    auto& offered = DirectTrade::own.things;
    auto gone =
        std::count_if(offered.begin(), offered.end(), [](const Thing& thing) { return bool(thing.weaponItemData); });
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
