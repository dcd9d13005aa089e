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

static void ItemsToJson(Json& list) {
    auto tell = [&](int id, std::string_view name, Bag bag, int price, int type, int level = 1) {
        Json row;
        row["Equipment_ID"] = id;
        row["Equipment_Name"] = name;
        row["Inventory_Type_ID"] = int(bag);
        row["Sell_Price"] = price;
        row["Character_ID"] = 0;
        row["Equipment_Type_ID"] = type;
        row["Required_Level"] = level;
        list.Add(std::move(row));
    };
    for (auto& kind : Catalogue::Pieces())
        tell(kind.id, kind.name, kind.IsWeapon() ? weapons : armor, kind.Price(), kind.place, kind.level);
    for (auto& kind : Catalogue::Accessories())
        tell(kind.id, kind.name, accessories, kind.Price(), kind.type, kind.Level());
    for (auto& kind : Catalogue::Potions()) tell(kind.id, kind.name, potions, kind.price, 0);
    for (auto& kind : Catalogue::Materials()) tell(kind.id, kind.name, materials, kind.price, kind.type);
    for (auto& kind : Catalogue::Costumes()) tell(kind.id, kind.name, costumes, kind.Price(), 0);
    for (auto& kind : Catalogue::Companions()) tell(kind.id, kind.name, companions, kind.Price(), 0);
}

static void CompanionsToJson(Json& tables) {
    constexpr std::string_view types[] = {"Assassin", "Tanker", "Archer",       "SupportBuff",
                                          "Fighter",  "Mage",   "SupportDeBuff"};  // counted from 1
    constexpr int fromEvents = 10, ordinaryKind = 1, eventKind = 2;
    std::set<int> eventCompanions;
    auto sources = ReadTopicTables("companions")["Companion_NavigationData"];
    for (int i = 1; i < sources.Count(); i++)  // the first row names the columns
        if (sources[i][1].AsInt() == fromEvents) eventCompanions.insert(sources[i][0].AsInt());
    for (auto& kind : Catalogue::Companions()) {
        auto known = std::ranges::find(types, kind.type);
        if (known == std::end(types))
            engine::Fail(engine::Format("{0} is of no type that companions have: \"{1}\"", kind.name, kind.type));
        int type = 1 + int(known - types);
        constexpr int maxUpgrades = Belongings::maxCompanionUpgrades, highestLevel = 115;
        OwnedCompanion weakest, strongest;
        weakest.kind = strongest.kind = kind.id;
        strongest.upgrade = maxUpgrades;
        strongest.level = highestLevel;
        CompanionPower least = Belongings::PowerOf(weakest), most = Belongings::PowerOf(strongest);
        Json book, stat, typeData, detail;
        book["Equipment_CompanionID"] = kind.id;
        book["StarGrade_ID"] = kind.grade;
        stat["Companion_ID"] = kind.id;
        stat["Companion_Grade_ID"] = kind.grade;
        stat["Companion_Type_ID"] = type;
        stat["Attack_Min_Min"] = least.attackMin;
        stat["Attack_Min_Max"] = most.attackMin;
        stat["HP_Min"] = least.hp;
        stat["HP_Max"] = most.hp;
        stat["DEF_Min"] = least.defense;
        stat["DEF_Max"] = most.defense;
        stat["CRIT_Rate_Min"] = least.critical;
        stat["CRIT_Rate_Max"] = most.critical;
        stat["MaxStrengthen_UpgradeLevel"] = maxUpgrades;
        typeData["Companion_EquipmentID"] = kind.id;
        typeData["Companion_TypeID"] = type;
        typeData["Companion_KindID"] = eventCompanions.contains(kind.id) ? eventKind : ordinaryKind;
        detail["Companion_ID"] = kind.id;
        detail["Companion_Skill_ID"] = kind.id;
        tables["Companion_Collection"].Add(book);
        tables["Comapnion_Stat"].Add(stat);
        tables["Companion_TypeData"].Add(typeData);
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
