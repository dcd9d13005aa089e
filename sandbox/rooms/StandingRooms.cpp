#include "sandbox/rooms/StandingRooms.h"

#include <ctime>

#include "engine/core/Base.h"
#include "engine/data/Files.h"
#include "engine/data/Json.h"

namespace sandbox {

using namespace engine;

static std::string InHours(int hours) {
    std::time_t end = std::time(nullptr) + hours * 3600;
    char text[32];
    std::strftime(text, sizeof text, "%Y-%m-%d %H:%M:%S", std::localtime(&end));
    return text;
}

void AddStandingRooms(RoomServerCore& core) {
    auto root = std::filesystem::path(Files::ContentFolder()).parent_path();
    auto text = Files::Read((root / "sandbox/rooms/standing_rooms.json").string());
    if (!text) return LogError("The list of standing rooms is missing.");
    JSONNode list = JSONNode::Parse(*text);
    for (int i = 0; i < list.Count(); i++) {
        JSONNode row = list[i];
        core.AddStandingRoom(row["name"].AsText(), [row] {
            RoomOptions options{.limit = row["limit"].AsInt(), .props = {{"Type", row["Type"].AsText()}}};
            if (row.HasKey("RankType")) options.props.emplace_back("RankType", row["RankType"].AsInt());
            if (row.HasKey("hours")) options.props.emplace_back("EndTime", InHours(row["hours"].AsInt()));
            return options;
        });
    }
}

}  // namespace sandbox
