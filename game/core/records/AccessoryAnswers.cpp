// Reads accessories from the server's answers. Those in the bag, those that the character wears and those that
// companions wear differ in a few keys.
#include "engine/data/Format.h"
#include "game/core/records/AccessoryItem.h"
#include "game/core/records/AnswerFields.h"

using Option = AccessoryItem::AccessoryOption;

constexpr AnswerField<AccessoryItem> fields[] = {{"Accessory_Type", &AccessoryItem::AccessoryType},
                                                 {"UpgradeLevel", &AccessoryItem::ItemUpgradeLevel},
                                                 {"Current_EXP", &AccessoryItem::ItemUpgradeExp},
                                                 {"Option_Count", &AccessoryItem::UpgradeTryCount},
                                                 {"highOption_Count", &AccessoryItem::UnlimitedOptionTryCount}};
constexpr AnswerField<AccessoryItem> wornAccessoryFields[] = {
    {"InventoryAccessoryID", &AccessoryItem::InventoryID},
    {"Equipment_ID", &AccessoryItem::itemID},
    {"AccessoryName", &AccessoryItem::ItemName},
    {"Accessory_SellPrice", &AccessoryItem::Sell_Price},
    {"Required_Accessory_Level", &AccessoryItem::RequiredLevel}};
constexpr AnswerField<AccessoryItem> bagAccessoryFields[] = {
    {"Inventory_Accessory_ItemID", &AccessoryItem::InventoryID},
    {"Equipment_AccessoryID", &AccessoryItem::itemID},
    {"Equipment_Name", &AccessoryItem::ItemName},
    {"Price", &AccessoryItem::Sell_Price},
    {"Required_Level", &AccessoryItem::RequiredLevel}};
constexpr int maxOptions = 3;

static int TypeOfWornAccessory(const JSONNode& node) {
    enum { Ring = 1, Necklace, CompanionRing, CompanionAmulet };
    bool isInFirstPlace = node["InventoryAccessoryNum"].AsInt() == 1;
    // The two for companions are swapped: their first place has the amulet. It only matters here that both are theirs.
    if (node["CompanionID"].AsInt()) return isInFirstPlace ? CompanionRing : CompanionAmulet;
    return isInFirstPlace ? Necklace : Ring;
}

static Option ReadSubOption(const JSONNode& node, int number, int accessoryType) {
    JSONNode type = node[Format("Option{0}_Type", number)], amount = node[Format("Option{0}_Amount", number)];
    if (type.IsMissing() || amount.IsMissing()) return Option();
    return Option(type.AsInt(), amount.AsDouble(), accessoryType, Option::Sub);
}
static Option ReadImprint(const JSONNode& imprint, int accessoryType) {
    return Option(imprint["optionType"].AsInt(), imprint["optionValue"].AsDouble(), accessoryType, Option::Unlimited,
                  imprint["openLevel"].AsInt(), imprint["isOpen"].AsInt() == 1);
}

void AccessoryItem::Read(const JSONNode& node, bool worn) {
    slotState = SlotState::FULL;
    if (worn) {  // most answers about worn ones lack some of these fields
        ReadFields<allowMissing>(*this, node, fields);
        ReadFields<allowMissing>(*this, node, wornAccessoryFields);
    } else {
        ReadFields(*this, node, fields);
        ReadFields(*this, node, bagAccessoryFields);
    }
    Deal = node["Deal"].AsInt() != 0;
    unlimitOptionGrade = UnlimitOptionGrade(node["highGrade"].AsInt());
    SetGrade(AccessoryGrade(node["Rank"].AsInt() + 1));
    // Only for accessories in the bag, the server says whether they can still evolve this month. Worn ones are offered
    // for evolution in any case; then the server refuses it.
    const bool canEvolveThisMonth = worn || node["monthTryCheck"].AsInt() == 1;
    if (Grade == AccessoryGrade::Unique || Grade == AccessoryGrade::Legendary) PossibleEvolution = canEvolveThisMonth;
    const bool isTypeMissing = worn && !AccessoryType;
    if (isTypeMissing) AccessoryType = TypeOfWornAccessory(node);

    MainOption = Option(node["Default_Type"].AsInt(), node["Default_Amount"].AsDouble(), AccessoryType, Option::Main);
    SubOptions.clear();
    const int subOptions = std::min(node["SubOption_Count"].AsInt(), maxOptions);
    for (int number = 1; number <= subOptions; number++) SubOptions.Add(ReadSubOption(node, number, AccessoryType));
    // Imprints, as players call them, are the `UnlimitedOptions` here and "highOption" in the server's answers.
    UnlimitedOptions.clear();
    if (Grade < AccessoryGrade::Myth) return;  // lower grades can't be imprinted
    JSONNode imprints = node["highOption"];
    for (int i = 0; i < imprints.Count(); i++) UnlimitedOptions.Add(ReadImprint(imprints[i], AccessoryType));
    UnlimitedOptions.resize(maxOptions);  // the rest can still be imprinted
}
