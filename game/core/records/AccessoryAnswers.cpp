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

void AccessoryItem::Read(const JSONNode& node, bool worn) {
    slotState = SlotState::FULL;
    ReadFields(*this, node, fields);
    ReadFields(*this, node, worn ? wornAccessoryFields : bagAccessoryFields);
    Deal = node["Deal"].AsInt() != 0;
    unlimitOptionGrade = UnlimitOptionGrade(node["highGrade"].AsInt());
    SetGrade(AccessoryGrade(node["Rank"].AsInt() + 1));
    if (Grade == AccessoryGrade::Unique || Grade == AccessoryGrade::Legendary)
        PossibleEvolution = worn || node["monthTryCheck"].AsInt() == 1;  // the server says it only of those in the bag

    // The same holds for the type.
    if (worn && !AccessoryType) AccessoryType = TypeOfWornAccessory(node);
    MainOption = Option(node["Default_Type"].AsInt(), node["Default_Amount"].AsDouble(), AccessoryType, Option::Main);
    SubOptions.clear();
    for (int k = 1; k <= std::min(node["SubOption_Count"].AsInt(), maxOptions); k++) {
        JSONNode type = node[Format("Option{0}_Type", k)], amount = node[Format("Option{0}_Amount", k)];
        SubOptions.Add(type.IsMissing() || amount.IsMissing()
                           ? Option()
                           : Option(type.AsInt(), amount.AsDouble(), AccessoryType, Option::Sub));
    }
    UnlimitedOptions.clear();
    if (Grade < AccessoryGrade::Myth) return;
    JSONNode imprints = node["highOption"];
    for (int j = 0; j < imprints.Count(); j++)
        UnlimitedOptions.Add(Option(imprints[j]["optionType"].AsInt(), imprints[j]["optionValue"].AsDouble(),
                                    AccessoryType, Option::Unlimited, imprints[j]["openLevel"].AsInt(),
                                    imprints[j]["isOpen"].AsInt() == 1));
    UnlimitedOptions.resize(maxOptions);
}
