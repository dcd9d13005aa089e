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

static void AnswerWithExperienceTables(ScriptCall& call) {
    Json forLevels = Json::Array(), fromStages = Json::Array();
    for (int level = 0; level < Progress::levels; level++) forLevels.Add(Progress::ExperienceForNextLevel(level));
    for (int stage = 0; stage < Progress::stages; stage++) fromStages.Add(Progress::ExperienceOf(stage));
    call.answer["Required_Exps"] = std::move(forLevels);
    call.answer["Stage_Exps"] = std::move(fromStages);
}

SCRIPT("LoadPlayerData_SP/Game_StaticData/Game_Initial_Data", "") {
    call.answer["BuildVersion"] = 1;
    call.answer["ServerState"] = 0;
    call.answer["InspectionDetails"] = "";
    call.answer["ChannelReferencePoint"] = 30;
    call.answer["ChannelMaxCount"] = 5;
    AnswerWithBundles(call);
    AnswerWithExperienceTables(call);
    Json& effects = call.answer["Dmg"];  // seconds, and the share of its health that a poisoned monster loses at a time
    effects["Stun"] = 2;
    effects["Freeze"] = 3;
    effects["Poisin"] = 5;
    effects["Poison Dmg"] = 0.05;
    call.answer["Material_Gemstone"] = GemsToJson();
    for (const char* word : {"admin", "Admin", "GM", "fuck", "shit"}) call.answer["WordFilter"].Add(word);
}

SCRIPT("Error/GamePlayerErrorStatus", "") { engine::Log("a game reports: " + call.Field("ErrorString")); }

SCRIPT("Log/Play_Log", "") { engine::Log("a game reports: " + engine::ToCleanSingleLine(call.Field("logphp"), 240)); }

}  // namespace sandbox
