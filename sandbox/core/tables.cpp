// The answer with all tables of the game: those in sandbox/tables as they are, and those that are made from the
// catalogue.
#include "sandbox/core/Tables.h"

#include <set>

#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/data/Json.h"
#include "sandbox/core/Month.h"
#include "sandbox/flow/Players.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

using engine::JSONNode;
using Kind = JSONNode::Kind;

std::filesystem::path TablesFolder() {
    return std::filesystem::path(engine::Files::ContentFolder()).parent_path() / "sandbox/tables";
}
JSONNode ReadTopicTables(const std::string& topic) { return ReadTable(TablesFolder() / (topic + ".json")); }
JSONNode ReadTable(const std::string& path) {
    try {
        return JSONNode::Parse(engine::Files::Read(path).value());
    } catch (const std::exception& failure) {
        engine::Fail(path + ": " + failure.what());
    }
}

// Returns the node's children, without the first `skipped` ones.
static std::vector<JSONNode> ChildrenOf(const JSONNode& node, int skipped = 0) {
    std::vector<JSONNode> children;
    for (int i = skipped; i < node.Count(); i++) children.push_back(node[i]);
    return children;
}

// If a column holds lists, its name is followed by the names of their columns: ["rewardList", "equipmentId",
// "itemCount"].
static Json RowsToJson(const std::vector<JSONNode>& rows, const std::vector<JSONNode>& columns,
                       const std::string& where) {
    Json list = Json::Array();
    for (std::size_t i = 0; i < rows.size(); i++) {
        if (std::size_t(rows[i].Count()) != columns.size())
            engine::Fail(engine::Format("{0}, row {1} has {2} values for {3} columns: {4}", where, i + 1,
                                        rows[i].Count(), columns.size(), rows[i].ToString_NoReplce()));
        Json row = Json::Object();
        for (std::size_t k = 0; k < columns.size(); k++) {
            JSONNode column = columns[k], cell = rows[i][int(k)];
            if (column.kind() == Kind::Array) {
                std::string name = column[0].Value();
                row[name] = RowsToJson(ChildrenOf(cell), ChildrenOf(column, 1), where + "/" + name);
            } else
                row[column.Value()] = Json::Raw(cell.ToString_NoReplce());
        }
        list.Add(std::move(row));
    }
    return list;
}

// Lists that begin with the names of their columns become lists of objects; everything else stays.
static Json RowsToObjects(const JSONNode& node, const std::string& where) {
    if (node.kind() == Kind::Object) {
        Json object = Json::Object();
        for (int i = 0; i < node.Count(); i++)
            object[node.Key(i)] = RowsToObjects(node[i], where + "/" + std::string(node.Key(i)));
        return object;
    }
    if (node.kind() != Kind::Array) return Json::Raw(node.ToString_NoReplce());
    bool beginsWithColumns = node[0].kind() == Kind::Array && node[0][0].kind() == Kind::Text;
    if (beginsWithColumns) return RowsToJson(ChildrenOf(node, 1), ChildrenOf(node[0]), where);
    Json list = Json::Array();
    for (int i = 0; i < node.Count(); i++) list.Add(RowsToObjects(node[i], where));
    return list;
}

static void ForEachTable(const std::function<void(std::string_view name, Json table)>& onChosen) {
    for (auto& file : std::filesystem::directory_iterator(TablesFolder())) {
        auto topic = ReadTopicTables(file.path().stem());
        for (int i = 0; i < topic.Count(); i++)
            onChosen(topic.Key(i), RowsToObjects(topic[i], "sandbox/tables/" + file.path().filename().string() + ": " +
                                                               std::string(topic.Key(i))));
    }
}
void CheckTables() {
    ForEachTable([](auto, auto) {});
}

enum Bag { weapons = 1, armor, companions, potions, materials, accessories, costumes = 8 };

struct ItemTableRow {
    int id;
    std::string_view name;
    Bag bag;
    int price;
    int type = 0;   // of pieces, accessories and materials
    int level = 1;  // that a character needs to wear it
};
static void AddRow(Json& list, const ItemTableRow& item) {
    Json row;
    row["Equipment_ID"] = item.id;
    row["Equipment_Name"] = item.name;
    row["Inventory_Type_ID"] = int(item.bag);
    row["Sell_Price"] = item.price;
    row["Character_ID"] = 0;
    row["Equipment_Type_ID"] = item.type;
    row["Required_Level"] = item.level;
    list.Add(std::move(row));
}
static void ItemsToJson(Json& list) {
    for (auto& kind : Catalogue::Pieces()) {
        Bag bag = kind.IsWeapon() ? weapons : armor;
        AddRow(list, {kind.id, kind.name, bag, kind.Price(), kind.place, kind.level});
    }
    for (auto& kind : Catalogue::Accessories())
        AddRow(list, {kind.id, kind.name, accessories, kind.Price(), kind.type, kind.Level()});
    for (auto& kind : Catalogue::Potions()) AddRow(list, {kind.id, kind.name, potions, kind.price});
    for (auto& kind : Catalogue::Materials()) AddRow(list, {kind.id, kind.name, materials, kind.price, kind.type});
    for (auto& kind : Catalogue::Costumes()) AddRow(list, {kind.id, kind.name, costumes, kind.Price()});
    for (auto& kind : Catalogue::Companions()) AddRow(list, {kind.id, kind.name, companions, kind.Price()});
}

static int TypeNumberOf(const CompanionKind& kind) {
    constexpr std::string_view types[] = {"Assassin", "Tanker", "Archer",       "SupportBuff",
                                          "Fighter",  "Mage",   "SupportDeBuff"};  // counted from 1
    auto known = std::ranges::find(types, kind.type);
    if (known == std::end(types))
        engine::Fail(engine::Format("{0} is of no type that companions have: \"{1}\"", kind.name, kind.type));
    return 1 + int(known - types);
}
// Returns the kinds of companions that only events give.
static std::set<int> EventCompanions() {
    enum Column { CompanionKindId, Source };
    constexpr int fromEvents = 10;
    std::set<int> kinds;
    auto rows = ReadTopicTables("companions")["Companion_NavigationData"];
    for (int i = 1; i < rows.Count(); i++)  // the first row names the columns
        if (rows[i][Source].AsInt() == fromEvents) kinds.insert(rows[i][CompanionKindId].AsInt());
    return kinds;
}
// Returns how strong a companion of this kind is at first, and how strong it can become.
static Json StrengthRangeToJson(const CompanionKind& kind) {
    constexpr int highestLevel = 115;
    OwnedCompanion weakest, strongest;
    weakest.kind = strongest.kind = kind.id;
    strongest.upgrade = Belongings::maxCompanionUpgrades;
    strongest.level = highestLevel;
    CompanionPower minPower = Belongings::PowerOf(weakest), maxPower = Belongings::PowerOf(strongest);
    Json row;
    row["Companion_ID"] = kind.id;
    row["Companion_Grade_ID"] = kind.grade;
    row["Companion_Type_ID"] = TypeNumberOf(kind);
    row["Attack_Min_Min"] = minPower.attackMin;
    row["Attack_Min_Max"] = maxPower.attackMin;
    row["HP_Min"] = minPower.hp;
    row["HP_Max"] = maxPower.hp;
    row["DEF_Min"] = minPower.defense;
    row["DEF_Max"] = maxPower.defense;
    row["CRIT_Rate_Min"] = minPower.critical;
    row["CRIT_Rate_Max"] = maxPower.critical;
    row["MaxStrengthen_UpgradeLevel"] = strongest.upgrade;
    return row;
}

static void CompanionsToJson(Json& tables) {
    constexpr int ordinaryKind = 1, eventKind = 2;
    std::set<int> eventCompanions = EventCompanions();
    for (auto& kind : Catalogue::Companions()) {
        Json book, type, detail;
        book["Equipment_CompanionID"] = kind.id;
        book["StarGrade_ID"] = kind.grade;
        type["Companion_EquipmentID"] = kind.id;
        type["Companion_TypeID"] = TypeNumberOf(kind);
        type["Companion_KindID"] = eventCompanions.contains(kind.id) ? eventKind : ordinaryKind;
        detail["Companion_ID"] = kind.id;
        detail["Companion_Skill_ID"] = kind.id;
        tables["Companion_Collection"].Add(book);
        tables["Comapnion_Stat"].Add(StrengthRangeToJson(kind));
        tables["Companion_TypeData"].Add(type);
        tables["Companion_Detail"].Add(detail);
    }
}

SCRIPT("LoadPlayerData_SP/Game_StaticData/renew_GetGameCompDictionary", "getGameCompDictionary") {
    Players::RefuseUnlessSignedIn(call);
    Json tables = Json::Object();
    ForEachTable([&](std::string_view name, Json table) {
        Json& parent = name == "BuffData" ? call.answer : tables;  // the game reads the buffs beside "gameData"
        parent[name] = std::move(table);
    });
    Month month = Month::Now();
    tables["itemExchangeLimitedShopList"]["startDate"] = month.start.ToString();
    tables["itemExchangeLimitedShopList"]["endDate"] = month.end.ToString();
    ItemsToJson(tables["EquipmentItem"]);
    CompanionsToJson(tables);
    call.answer["gameData"] = std::move(tables);
}

}  // namespace sandbox
