// What the game asks before anybody has signed in.
#include <filesystem>

#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

// Answers with the versions of all bundles that the list "Bundles" names, and the sizes of the large ones.
static void AnswerWithBundles(ScriptCall& call) {
    constexpr int minSizeToAsk = 1 << 20;  // the game asks before it downloads a bundle whose size is listed
    ContentServer& content = call.world.content;
    content.Pack();  // a game that starts gets the content as it is now
    Json versions = Json::Object(), sizes = Json::Object();
    for (auto& line : engine::Split(engine::Files::ReadResource("Bundles").value_or(""), '\n')) {
        if (line.empty() || line[0] == '#') continue;
        auto words = engine::Split(line, ' ');
        if (words[0] == "later") words.RemoveAt(0);  // matters only to the game, which then loads it later
        const std::string &bundle = words[0], &versionKey = words[1];
        versions[versionKey] = content.Version(bundle);
        std::int64_t size = content.Size(bundle);
        if (size > minSizeToAsk) sizes[bundle] = size;
    }
    call.answer["bundle_Information"] = std::move(versions);
    call.answer["bundle_Information_size"] = std::move(sizes);
}

static Json GemsToJson() {
    Json list;
    for (auto& gem : Catalogue::Gems()) {
        Json row;
        row["Equipment_Name"] = Catalogue::Find(Catalogue::Materials(), gem.kind)->name;
        row["Gemstone_Equiment_ID"] = gem.kind;
        row["Gemstone_Description"] = gem.gain;
        row["Navigation_ID"] = 1;
        row["EquipmentSlot_ID"] = gem.fits;
        row["InitStat_Value"] = GemKind::first;
        row["Upgrade_ValueAdditional"] = GemKind::each;
        list.Add(std::move(row));
    }
    return list;
}

SCRIPT("LoadPlayerData_SP/Game_StaticData/Game_Initial_Data", "") {
    Json& answer = call.answer;
    answer["BuildVersion"] = 1;
    answer["ServerState"] = 0;
    answer["InspectionDetails"] = "";
    answer["ChannelReferencePoint"] = 30;
    answer["ChannelMaxCount"] = 5;
    AnswerWithBundles(call);
    Json needed = Json::Array(), won = Json::Array();
    for (int level = 0; level < Progress::levels; level++) needed.Add(Progress::ExperienceForNextLevel(level));
    for (int stage = 0; stage < Progress::stages; stage++) won.Add(Progress::ExperienceOf(stage));
    answer["Required_Exps"] = std::move(needed);
    answer["Stage_Exps"] = std::move(won);
    Json& effects = answer["Dmg"];  // seconds, and the share of its health that a poisoned monster loses at a time
    effects["Stun"] = 2;
    effects["Freeze"] = 3;
    effects["Poisin"] = 5;
    effects["Poison Dmg"] = 0.05;
    answer["Material_Gemstone"] = GemsToJson();
    for (const char* word : {"admin", "Admin", "GM", "fuck", "shit"}) answer["WordFilter"].Add(word);
}

SCRIPT("Error/GamePlayerErrorStatus", "") { engine::Log("a game reports: " + call.Field("ErrorString")); }

SCRIPT("Log/Play_Log", "") { engine::Log("a game reports: " + engine::ToCleanSingleLine(call.Field("logphp"), 240)); }

}  // namespace sandbox
