// The game's tables, as they stand in content/tables, and the items of this world.
#include <filesystem>

#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "sandbox/flow/Players.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

// A list that begins with the names of its columns becomes a list of objects.
static Json Spread(const engine::JSONNode& node) {
    using Kind = engine::JSONNode::Kind;
    if (node.kind() == Kind::Object) {
        Json object = Json::Object();
        for (int i = 0; i < node.Count(); i++) object[node.Key(i)] = Spread(node[i]);
        return object;
    }
    if (node.kind() != Kind::Array) return Json::Raw(node.ToString_NoReplce());
    Json list = Json::Array();
    engine::JSONNode columns = node[0];
    bool isTable = columns.kind() == Kind::Array && columns[0].kind() == Kind::Text;
    for (int i = isTable; i < node.Count(); i++) {
        Json row = isTable ? Json::Object() : Spread(node[i]);
        if (isTable)
            for (int column = 0; column < columns.Count(); column++)
                row[columns[column].Value()] = Spread(node[i][column]);
        list.Add(std::move(row));
    }
    return list;
}

SCRIPT("LoadPlayerData_SP/Game_StaticData/renew_GetGameCompDictionary", "getGameCompDictionary") {
    Players::Of(call);
    Json& tables = call.answer["gameData"] = Json::Object();
    for (auto& file : std::filesystem::directory_iterator(engine::Files::ContentFolder() + "/tables")) {
        auto topic = engine::JSONNode::Parse(engine::Files::Read(file.path()).value());
        for (int i = 0; i < topic.Count(); i++) tables[topic.Key(i)] = Spread(topic[i]);
    }
}

}  // namespace sandbox
