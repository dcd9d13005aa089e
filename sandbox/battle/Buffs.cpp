#include "sandbox/battle/Buffs.h"

#include <algorithm>
#include <ctime>

#include "engine/core/ClassInfo.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Entry.h"

namespace sandbox {

RECORD(TimedBuff, id, seconds)
RECORD(Buffs, all, countedAt)

static Buffs Of(Store& store, const Character& character) {
    return store.Get<Buffs>(std::to_string(character.number)).value_or(Buffs());
}
static void Save(Store& store, const Character& character, const Buffs& buffs) {
    store.Put(std::to_string(character.number), buffs);
}

void Buffs::Give(Store& store, const Character& character, int id, double seconds) {
    Buffs buffs = Of(store, character);
    std::erase_if(buffs.all, [&](const TimedBuff& buff) { return buff.id == id; });
    buffs.all.push_back({id, seconds});
    Save(store, character, buffs);
}

// The game reports every half minute while it counts; a longer silence was no play.
SCRIPT("Buff/UpdateBuffRemainTime", "updateBuffRemainTime") {
    constexpr std::int64_t longest = 40;
    Character character = Players::Playing(call, Players::Of(call));
    Buffs buffs = Of(call.store, character);
    std::int64_t now = std::time(nullptr), passed = std::min(now - buffs.countedAt, longest);
    for (auto& buff : buffs.all) buff.seconds -= double(passed);
    std::erase_if(buffs.all, [](const TimedBuff& buff) { return buff.seconds <= 0; });
    buffs.countedAt = now;
    Save(call.store, character, buffs);
}

ENTRY_PART {
    static const auto table = ReadTopic("buffs");
    engine::JSONNode kinds = table["BuffData"]["BuffInfo"], effects = table["BuffData"]["BuffDataInfo"];
    Buffs buffs = Of(call.store, character);
    buffs.countedAt = std::time(nullptr);
    Save(call.store, character, buffs);
    Json list = Json::Array();
    // Rows of both tables begin with their ids; the first row names the columns.
    for (auto& buff : buffs.all)
        for (int i = 1; i < kinds.Count(); i++)
            for (int j = 1; kinds[i][0].AsInt() == buff.id && j < effects.Count(); j++) {
                if (effects[j][0].AsInt() != kinds[i][1].AsInt()) continue;
                Json row;
                row["buffDataId"] = effects[j][0].AsInt(), row["buffType"] = effects[j][1].AsInt();
                row["buffValue"] = effects[j][2].AsDouble(), row["buffId"] = buff.id;
                row["buffDescription"] = kinds[i][2].AsText(), row["remainSecond"] = buff.seconds;
                list.Add(std::move(row));
            }
    call.answer["Buff"] = std::move(list);
}

}  // namespace sandbox
