#include "game/economy/market/Market.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/WWWUtility.h"

static const bool here = ServerFunction::RegisterArea<Market_Instance, Market_Instance>();

constexpr int market = 1;  // id of the only market
static const std::map<int, std::string> words = {
    {-37, "Only players level 20 and above can use this feature."},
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

List<MarketListing> MarketListing::Of(const Answer& answer) {
    List<MarketListing> all;
    JSONNode rows = answer.data["item_list"];
    for (int i = 0; i < rows.Count(); i++) {
        JSONNode row = rows[i];
        MarketListing& one = all.emplace_back();
        one.id = row["Market_ID"].AsInt();
        one.name = row["Equipment_Name"].AsText();
        one.stars = row["Star_GradeID"].AsInt();
        one.upgrade = row["Upgrade_Level"].AsInt();
        one.level = row["Equipment_Level"].AsInt();
        one.family = row["itemType"].AsInt();
        one.gold = row["Gold_Price"].AsLong();
        one.diamonds = row["Diamond_Price"].AsInt();
        one.count = std::max(1, row["Much"].AsInt());
        one.isOwn = row["isOwn"].AsText() == "1";
        one.until = Time::RealSecondsSinceStart() + row["Expiration"].AsDouble();
        one.type = one.name == "Key" ? int(Fragment) : row["Item_Type"].AsInt();
    }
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

static void ReadGems(EquipmentItem& piece, const JSONNode& told, bool isWeapon) {
    if (told["gem_name"].AsText().empty() || (isWeapon && piece.maxGemstoneSlot < 1)) return;
    auto list = [&](const char* key) {
        List<std::string> parts;
        std::string joined = told[key].AsText();  // must outlive the parts that are split from it
        for (auto part : Split(joined, '+')) parts.Add(std::string(part));
        return parts;
    };
    auto names = list("gem_name");
    auto bonuses = list("gem_desc");
    auto values = list("gem_val");
    auto sockets = list("gem_Slot");
    auto levels = list("gem_level");
    for (int i = 0; i < names.Count(); i++) {
        int socket = ParseInt(sockets[i]) - 1;
        if (socket < 0 || socket >= int(piece.sockets.size())) continue;
        GemstoneSocket& gem = piece.sockets[std::size_t(socket)];
        gem.gemstoneName = names[i];
        gem.gemstoneAttrbID = ParseInt(bonuses[i]);
        gem.gemstoneAttrbStat = float(ParseDouble(values[i]));
        gem.gemstoneUpgradeValue = ParseInt(levels[i]);
        bool hasGem = names[i] != " ";  // which stands for an empty socket
        bool isOpen = socket < piece.currentGemstoneSlot && piece.currentGemstoneSlot <= int(piece.sockets.size());
        if (isOpen && (isWeapon || !names[i].empty()))
            gem.gemstoneStatus = hasGem ? ServerFunction::fullSlot : ServerFunction::openSlot;
    }
}

template <class Piece>
static Shared<Piece> ReadPiece(const JSONNode& told) {
    auto piece = Shared<Piece>::New();
    piece->itemID = told["item_id"].AsInt();
    piece->itemName = told["name"].AsText();
    piece->itemGrade = ItemGrade(told["grade"].AsInt());
    piece->displayType = told["itemType"].AsInt();
    piece->itemUpgradeLevel = told["up_level"].AsInt();
    piece->itemMaxUpgradeLevel = told["max_up_level"].AsInt();
    piece->requiredLevel = told["req_Level"].AsInt();
    piece->itemLevel = told["Equipment_Level"].AsInt();
    piece->maxGemstoneSlot = told["max_Count"].AsInt();
    piece->currentGemstoneSlot = told["cur_SlotCount"].AsInt();
    piece->requiredExp = told["required_exp"].AsInt();
    piece->currentExp = told["current_exp"].AsInt();
    ReadGems(*piece, told, std::is_same_v<Piece, WeaponItem>);
    JSONNode options = told["optionData"];
    for (int i = 0; i < options.Count(); i++)
        piece->lines.Add({options[i]["Option_No"].AsInt(), options[i]["Option_Level"].AsInt(),
                          options[i]["Option_Amount"].AsFloat(), options[i]["Option_Type"].AsInt(),
                          options[i]["Option_Name"].AsText(), TierOptionType(options[i]["Option_Kind"].AsInt())});
    return piece;
}

static Thing ReadCompanion(const JSONNode& told) {
    auto pet = Shared<PetItem>::New();
    pet->petName = told["name"].AsText();
    pet->petSkillName = told["skill"].AsText();
    pet->petStrengthenLevel = told["str_level"].AsInt();
    pet->petMaxStrengthenLevel = told["max_str_level"].AsInt();
    pet->petGrade = PetItem::PetGrade(told["grade"].AsInt());
    pet->petMaxHP = told["hp"].AsDouble();
    pet->petDefense = told["def"].AsDouble();
    pet->petCritRate = told["crit"].AsFloat();
    pet->petAttackMin = told["atk_min"].AsDouble();
    pet->petAttackMax = told["atk_max"].AsDouble();
    return Thing::Of(pet);
}

static Thing ReadAccessory(const JSONNode& told) {
    using Option = AccessoryItem::AccessoryOption;
    constexpr int maxGrade = 6;
    auto accessory = Shared<AccessoryItem>::New();
    int rank = told["rank"].AsInt(), type = told["type"].AsInt();  // `rank`: the grade, from 0
    accessory->ItemName = told["name"].AsText();
    accessory->AccessoryType = type;
    if (rank >= 0 && rank <= maxGrade) accessory->SetGrade(AccessoryItem::AccessoryGrade(rank + 1));
    accessory->ItemUpgradeLevel = told["upgradeLevel"].AsInt();
    accessory->RequiredLevel = told["Required_Level"].AsInt();
    accessory->unlimitOptionGrade = AccessoryItem::UnlimitOptionGrade(told["highGrade"].AsInt());
    accessory->MainOption = Option(told["default_type"].AsInt(), told["default_Amount"].AsInt(), type, Option::Main);
    constexpr int mostOptions = 3;
    int maxOptions = rank < 0 || rank > maxGrade ? 0 : std::min(rank + 1, mostOptions);
    for (int k = 1; k <= told["SubOption_Count"].AsInt(); k++) {
        if (k > maxOptions) Fail("a jewel was told with too many options");
        accessory->SubOptions.Add(Option(told[Format("Option{0}_Type", k)].AsInt(),
                                         told[Format("Option{0}_Amount", k)].AsDouble(), type, Option::Sub));
    }
    JSONNode imprints = told["highOption"];
    int imprintCount = accessory->Grade >= AccessoryItem::AccessoryGrade::Myth ? imprints.Count() : 0;
    for (int i = 0; i < imprintCount; i++)
        accessory->UnlimitedOptions.Add(Option(imprints[i]["optionType"].AsInt(), imprints[i]["optionValue"].AsDouble(),
                                               type, Option::Unlimited, imprints[i]["openLevel"].AsInt(),
                                               imprints[i]["isOpen"].AsInt() == 1));
    return Thing::Of(accessory);
}

static Thing ReadThing(const JSONNode& told) {
    enum { Weapon = 1, Armor, Companion, Potion, Material, Accessory = 7 };
    switch (told["inventory_type"].AsInt()) {
        case Weapon: {
            auto weapon = ReadPiece<WeaponItem>(told);
            weapon->attackMinValue = told["atk_min"].AsDouble();
            weapon->attackMaxValue = told["atk_max"].AsDouble();
            return Thing::Of(weapon);
        }
        case Armor: {
            auto armor = ReadPiece<ArmorItem>(told);
            armor->defValue = told["def"].AsDouble();
            armor->attackValue = told["atk"].AsDouble();
            armor->itemType = ArmorItem::ItemType(told["equipment_Type_ID"].AsInt() - 1);
            return Thing::Of(armor);
        }
        case Companion:
            return ReadCompanion(told);
        case Potion: {
            auto potion = Shared<Item>::New();
            potion->itemName = told["name"].AsText();
            potion->itemDescription = told["desc"].AsText();
            potion->itemCount = told["Item_Count"].AsInt();
            return Thing::Of(potion);
        }
        case Material: {
            auto material = Shared<MaterialItem>::New();
            material->materialName = told["name"].AsText();
            material->materialDescription = told["desc"].AsText();
            material->materialCount = told["Item_Count"].AsInt();
            return Thing::Of(material);
        }
        case Accessory:
            return ReadAccessory(told);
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
