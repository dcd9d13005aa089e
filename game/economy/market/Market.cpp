#include "game/economy/market/Market.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/WWWUtility.h"

static const bool requestsRegistered = ServerFunction::RegisterArea<Market_Instance, Market_Instance>();

constexpr int market = 1;  // id of the only market
static const std::map<int, std::string> words = {
    {Market_Instance::levelTooLowCode, "Only players level 20 and above can use this feature."},
    {-72, "It is a material that can not enter the market."},
    {-73, "The item is missing or invalid."},
    {Market_Instance::alreadySoldCode, "This item has already been sold."}};

static std::pair<std::string, std::string> TagField(std::int64_t sum) {
    return {"encodeClient", std::to_string(CEncryption::createEncode(int(sum)))};
}

// --- The list

std::string MarketListing::Title() const {
    bool isPiece = type >= Weapon && type <= Shoes;
    std::string title = isPiece ? Localization::LocalizeItemName(name) : Localization::Localize(name);
    if (upgrade > 0) title += " +" + std::to_string(upgrade);
    return count > 1 ? title + " (" + std::to_string(count) + ")" : title;
}

static MarketListing ReadListing(const JSONNode& row) {
    MarketListing listing;
    listing.id = row["Market_ID"].AsInt();
    listing.name = row["Equipment_Name"].AsText();
    listing.type = listing.name == "Key" ? int(MarketListing::Fragment) : row["Item_Type"].AsInt();
    listing.stars = row["Star_GradeID"].AsInt();
    listing.upgrade = row["Upgrade_Level"].AsInt();
    if (auto* kind = GameDictionary::FindEquipment(listing.name)) listing.level = kind->Required_Level;
    listing.family = row["itemType"].AsInt();
    listing.gold = row["Gold_Price"].AsLong();
    listing.diamonds = row["Diamond_Price"].AsInt();
    listing.count = std::max(1, row["Much"].AsInt());
    listing.isOwn = row["isOwn"].AsText() == "1";
    listing.until = Time::RealSecondsSinceStart() + row["Expiration"].AsDouble();
    return listing;
}

List<MarketListing> MarketListing::Of(const Answer& answer) {
    List<MarketListing> all;
    JSONNode rows = answer.data["item_list"];
    for (int i = 0; i < rows.Count(); i++) all.Add(ReadListing(rows[i]));
    return all;
}

static void ReadListingCount(const JSONNode& data) { GameInformation::TradeMarketCount = data["AddCount"].AsInt(); }

TaskOf<Answer> Market_Instance::Item_List() {
    return Ask({.script = "Market/renew_Item_List",
                .root = "itemList",
                .form = {{"market_type", std::to_string(market)}, {"inventory_type", "0"}},
                .quiet = true,
                .words = words,
                .take = ReadListingCount});
}

// --- Buying and selling

int Market_Instance::ListingTypeOf(const Thing& thing) {
    constexpr int companion = 3, accessory = 7, keys = 8;
    if (thing.petItemData) return companion;
    if (thing.accessoryData) return accessory;
    return thing.materialItemData && thing.Name() == "Key" ? keys : thing.Kind();
}

TaskOf<Answer> Market_Instance::Add_Item(Thing thing, std::int64_t gold, int duration, int count) {
    int type = ListingTypeOf(thing);
    return Ask({.script = "Market/renew_Add_Item",
                .root = "addItem",
                .form = {{"market", std::to_string(market)},
                         {"inventoryID", std::to_string(thing.Id())},
                         {"inventoryType", std::to_string(type)},
                         {"priceG", std::to_string(gold)},
                         {"priceD", "0"},
                         {"count", std::to_string(count)},
                         {"dur_type", std::to_string(duration)},
                         TagField(market + thing.Id() + type)},
                .bags = InventoryDataHandler::Instance().BagForKind(thing.Kind()).requestBit,
                .words = words,
                .take = ReadListingCount});
}

TaskOf<Answer> Market_Instance::Buy_Item(int marketID, Currency currency, int count) {
    return Ask({.script = "Market/renew_Buy_Item",
                .root = "buyItem",
                .form = {{"market_id", std::to_string(marketID)},
                         {"currency", std::to_string(currency)},
                         {"count", std::to_string(count)},
                         TagField(marketID + currency)},
                .words = words,
                .failedAttemptCodes = {alreadySoldCode}});
}

TaskOf<Answer> Market_Instance::Edit_Price(int marketID, Currency currency, std::int64_t amount) {
    return Ask({.script = "Market/renew_Edit_Price",
                .root = "editPrice",
                .form = {{"market_id", std::to_string(marketID)},
                         {"currency", std::to_string(currency)},
                         {"amount", std::to_string(amount)},
                         TagField(marketID + currency + amount)},
                .words = words});
}

// --- Reading one thing with all its details

namespace {
struct GemLists {  // the answer has a list for each value, with one entry for each of the piece's sockets
    explicit GemLists(const JSONNode& answer)
        : names(Split(answer["gem_name"].AsText(), '+')),
          bonuses(Split(answer["gem_desc"].AsText(), '+')),
          values(Split(answer["gem_val"].AsText(), '+')),
          sockets(Split(answer["gem_Slot"].AsText(), '+')),
          levels(Split(answer["gem_level"].AsText(), '+')) {}
    List<std::string> names, bonuses, values, sockets, levels;
};
}  // namespace

static void ReadGem(GemstoneSocket& gem, const GemLists& lists, int entry) {
    gem.gemstoneName = lists.names[entry];
    gem.gemstoneAttrbID = ParseInt(lists.bonuses[entry]);
    gem.gemstoneAttrbStat = float(ParseDouble(lists.values[entry]));
    gem.gemstoneUpgradeValue = ParseInt(lists.levels[entry]);
}

static void ReadGems(EquipmentItem& piece, const JSONNode& answer, bool isWeapon) {
    if (answer["gem_name"].AsText().empty() || (isWeapon && piece.maxGemstoneSlot < 1)) return;
    const int sockets = int(piece.sockets.size());
    const GemLists lists(answer);
    for (int entry = 0; entry < lists.names.Count(); entry++) {
        const int socket = ParseInt(lists.sockets[entry]) - 1;
        if (socket < 0 || socket >= sockets) continue;
        GemstoneSocket& gem = piece.sockets[std::size_t(socket)];
        ReadGem(gem, lists, entry);
        const bool isOpen = socket < piece.currentGemstoneSlot && piece.currentGemstoneSlot <= sockets;
        const bool hasGem = gem.gemstoneName != " ";  // which stands for an empty socket
        if (isOpen && (isWeapon || !gem.gemstoneName.empty()))
            gem.gemstoneStatus = hasGem ? ServerFunction::fullSlot : ServerFunction::openSlot;
    }
}

static void ReadOptionLines(EquipmentItem& piece, const JSONNode& rows) {
    for (int i = 0; i < rows.Count(); i++) {
        const JSONNode row = rows[i];
        piece.lines.Add({.index = row["Option_No"].AsInt(),
                         .level = row["Option_Level"].AsInt(),
                         .value = row["Option_Amount"].AsFloat(),
                         .type = row["Option_Type"].AsInt(),
                         .optionName = row["Option_Name"].AsText(),
                         .kind = TierOptionType(row["Option_Kind"].AsInt())});
    }
}

template <class Piece>
static Shared<Piece> ReadPiece(const JSONNode& answer) {
    auto piece = Shared<Piece>::New();
    piece->itemID = answer["item_id"].AsInt();
    piece->itemName = answer["name"].AsText();
    piece->itemGrade = ItemGrade(answer["grade"].AsInt());
    piece->displayType = answer["itemType"].AsInt();
    piece->itemUpgradeLevel = answer["up_level"].AsInt();
    piece->itemMaxUpgradeLevel = answer["max_up_level"].AsInt();
    piece->requiredLevel = answer["req_Level"].AsInt();
    piece->itemLevel = answer["Equipment_Level"].AsInt();
    piece->maxGemstoneSlot = answer["max_Count"].AsInt();
    piece->currentGemstoneSlot = answer["cur_SlotCount"].AsInt();
    piece->requiredExp = answer["required_exp"].AsInt();
    piece->currentExp = answer["current_exp"].AsInt();
    ReadGems(*piece, answer, std::is_same_v<Piece, WeaponItem>);
    ReadOptionLines(*piece, answer["optionData"]);
    return piece;
}

static Thing ReadWeapon(const JSONNode& answer) {
    auto weapon = ReadPiece<WeaponItem>(answer);
    weapon->attackMinValue = answer["atk_min"].AsDouble();
    weapon->attackMaxValue = answer["atk_max"].AsDouble();
    return Thing::Of(weapon);
}

static Thing ReadArmor(const JSONNode& answer) {
    auto armor = ReadPiece<ArmorItem>(answer);
    armor->defValue = answer["def"].AsDouble();
    armor->attackValue = answer["atk"].AsDouble();
    armor->itemType = ArmorItem::ItemType(answer["equipment_Type_ID"].AsInt() - 1);
    return Thing::Of(armor);
}

static Thing ReadCompanion(const JSONNode& answer) {
    auto pet = Shared<PetItem>::New();
    pet->petName = answer["name"].AsText();
    pet->petSkillName = answer["skill"].AsText();
    pet->petStrengthenLevel = answer["str_level"].AsInt();
    pet->petMaxStrengthenLevel = answer["max_str_level"].AsInt();
    pet->petGrade = PetItem::PetGrade(answer["grade"].AsInt());
    pet->petMaxHP = answer["hp"].AsDouble();
    pet->petDefense = answer["def"].AsDouble();
    pet->petCritRate = answer["crit"].AsFloat();
    pet->petAttackMin = answer["atk_min"].AsDouble();
    pet->petAttackMax = answer["atk_max"].AsDouble();
    return Thing::Of(pet);
}

using AccessoryOption = AccessoryItem::AccessoryOption;

// An accessory has one more of these options with each grade, but three at most.
static void ReadSubOptions(AccessoryItem& accessory, const JSONNode& answer, int maxOptions) {
    for (int number = 1; number <= answer["SubOption_Count"].AsInt(); number++) {
        if (number > maxOptions) Fail("a jewel was told with too many options");  // throws: the accessory is not shown
        int kind = answer[Format("Option{0}_Type", number)].AsInt();
        double amount = answer[Format("Option{0}_Amount", number)].AsDouble();
        accessory.SubOptions.Add(AccessoryOption(kind, amount, accessory.AccessoryType, AccessoryOption::Sub));
    }
}

static void ReadImprints(AccessoryItem& accessory, const JSONNode& imprints) {
    const bool canHaveImprints = accessory.Grade >= AccessoryItem::AccessoryGrade::Myth;
    if (!canHaveImprints) return;
    for (int i = 0; i < imprints.Count(); i++) {
        const JSONNode imprint = imprints[i];
        const bool isOpen = imprint["isOpen"].AsInt() == 1;
        accessory.UnlimitedOptions.Add(AccessoryOption(imprint["optionType"].AsInt(), imprint["optionValue"].AsDouble(),
                                                       accessory.AccessoryType, AccessoryOption::Unlimited,
                                                       imprint["openLevel"].AsInt(), isOpen));
    }
}

static Thing ReadAccessory(const JSONNode& answer) {
    constexpr int grades = 7, mostSubOptions = 3;
    auto accessory = Shared<AccessoryItem>::New();
    accessory->ItemName = answer["name"].AsText();
    accessory->AccessoryType = answer["type"].AsInt();
    const int grade = answer["rank"].AsInt() + 1;
    const bool isGradeKnown = grade >= 1 && grade <= grades;
    if (isGradeKnown) accessory->SetGrade(AccessoryItem::AccessoryGrade(grade));
    accessory->ItemUpgradeLevel = answer["upgradeLevel"].AsInt();
    accessory->RequiredLevel = answer["Required_Level"].AsInt();
    accessory->unlimitOptionGrade = AccessoryItem::UnlimitOptionGrade(answer["highGrade"].AsInt());
    accessory->MainOption = AccessoryOption(answer["default_type"].AsInt(), answer["default_Amount"].AsInt(),
                                            accessory->AccessoryType, AccessoryOption::Main);
    ReadSubOptions(*accessory, answer, isGradeKnown ? std::min(grade, mostSubOptions) : 0);
    ReadImprints(*accessory, answer["highOption"]);
    return Thing::Of(accessory);
}

static Thing ReadPotion(const JSONNode& answer) {
    auto potion = Shared<Item>::New();
    potion->itemName = answer["name"].AsText();
    potion->itemDescription = answer["desc"].AsText();
    potion->itemCount = answer["Item_Count"].AsInt();
    return Thing::Of(potion);
}

static Thing ReadMaterial(const JSONNode& answer) {
    auto material = Shared<MaterialItem>::New();
    material->materialName = answer["name"].AsText();
    material->materialDescription = answer["desc"].AsText();
    material->materialCount = answer["Item_Count"].AsInt();
    return Thing::Of(material);
}

static Thing ReadThing(const JSONNode& answer) {
    enum { Weapon = 1, Armor, Companion, Potion, Material, Accessory = 7 };
    switch (answer["inventory_type"].AsInt()) {
        case Weapon:
            return ReadWeapon(answer);
        case Armor:
            return ReadArmor(answer);
        case Companion:
            return ReadCompanion(answer);
        case Potion:
            return ReadPotion(answer);
        case Material:
            return ReadMaterial(answer);
        case Accessory:
            return ReadAccessory(answer);
    }
    return {};
}

TaskOf<Thing> Market_Instance::Item_View(int marketID) {
    Answer answer = co_await Ask({.script = "Market/renew_Item_View",
                                  .root = "itemList",
                                  .form = {{"market_id", std::to_string(marketID)}},
                                  .words = words});
    co_return answer ? ReadThing(answer.data) : Thing();
}
TaskOf<Thing> Market_Instance::CheckCompanion(int companionID) {
    constexpr int companion = 3;
    Answer answer =
        co_await Ask({.script = "Trade/renew_View_TradeItem",
                      .root = "view_tradeItem",
                      .form = {{"itemID", std::to_string(companionID)}, {"itemType", std::to_string(companion)}}});
    co_return answer ? ReadThing(answer.data) : Thing();
}
