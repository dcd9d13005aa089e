// How far a character is with dungeons, the tower and puzzles.
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"

namespace sandbox {

// The ids of a table's rows, which stand in the first column. The first row holds the columns' names.
static std::vector<int> IdsOf(const char* topic, const char* table) {
    engine::JSONNode rows = ReadTopicTables(topic)[table];
    std::vector<int> ids;
    for (int i = 1; i < rows.Count(); i++) ids.push_back(rows[i][0].AsInt());
    return ids;
}

static Json TempleEntriesToJson(Counters& counters) {
    static const auto dungeons = IdsOf("dungeons", "cooperativeMission");
    Json list = Json::Array();
    for (int id : dungeons) {
        Json row;
        row["idx"] = id;
        row["maxCount"] = templeEntriesPerDay;
        row["leftCount"] = templeEntriesPerDay - counters["today/dungeon/" + std::to_string(id)];
        list.Add(std::move(row));
    }
    return list;
}

static Json TowerToJson(Counters& counters) {
    static const auto floors = IdsOf("dungeons", "DespairTowerRewardList");
    Json tower;
    tower["stage"] = counters["tower"];
    tower["maxStage"] = int(floors.size());
    tower["freeCount"] = std::max(0, freeDungeonEntriesPerDay - counters["today/tower"]);
    tower["popupItemName"] = "";
    return tower;
}

static Json PuzzlesToJson(const Counters& counters) {
    static const auto puzzles = IdsOf("accessories", "puzzleData");
    Json list = Json::Array();
    for (int id : puzzles) {
        Json row, pieces = Json::Array();
        std::string start = "puzzle/" + std::to_string(id) + "/";  // then the piece's number follows
        for (auto& counter : counters.all) {
            if (!counter.name.starts_with(start)) continue;
            Json piece;
            piece["pieceNum"] = std::atoi(counter.name.c_str() + start.size());
            piece["pieceCount"] = counter.count;
            pieces.Add(std::move(piece));
        }
        row["id"] = id;
        row["pieceList"] = std::move(pieces);
        list.Add(std::move(row));
    }
    return list;
}

ENTRY_PART {
    constexpr int newcomerUpTo = 10;
    Counters counters = Counters::Of(call.store, character);
    call.answer["cooperativeMissionUserInfo"] = TempleEntriesToJson(counters);
    call.answer["DespairTowerCurStage"].Add(TowerToJson(counters));
    call.answer["puzzleUserState"] = PuzzlesToJson(counters);
    call.answer["newBieCheck"] = character.level <= newcomerUpTo ? 1 : 0;
    call.answer["CooperativePopup"] = false;
}

}  // namespace sandbox
