// The stories told before and after stages, from stories.json.
#include "engine/data/Files.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Entry.h"

namespace sandbox {

static engine::JSONNode Stories() {
    static const std::string text = engine::Files::Read(TablesFolder() / "../flow/stories.json").value();
    static const auto all = engine::JSONNode::Parse(text);
    return all["stories"];
}

// Returns the text for the country with this number, or the one without a number if the country has none of its own.
static std::string Words(const engine::JSONNode& texts, const std::string& country) {
    constexpr const char *vietnam = "39", *alsoVietnam = "43";
    std::string own = country == alsoVietnam ? vietnam : country;
    return texts[texts.HasKey(own) ? own : ""].AsText();
}

SCRIPT("StoryBoard/renew_Check_Story", "Check_Story") {  // asked before anybody has signed in, too
    Json& all = call.answer["Check_Story"] = Json::Array();
    if (!newcomerGuideEnabled) return;
    engine::JSONNode stories = Stories();
    for (int i = 0; i < stories.Count(); i++) {
        Json row;
        row["m_StageArea"] = stories[i]["area"].AsInt();
        row["m_StageNumber"] = stories[i]["number"].AsInt();
        row["m_StageTiming"] = stories[i]["timing"].AsInt();  // 0 before the stage, 1 after it
        all.Add(std::move(row));
    }
}

// One line of a story: who stands on which side, and what one of the two says. The player stands on the left.
static Json LineToJson(const engine::JSONNode& story, int number, ScriptCall& call) {
    constexpr int comesIn = 1, stays = 0, leftSide = 0, rightSide = 1;
    constexpr const char* playerNamePlaceholder = "[플레이어 이름]";  // the game puts the player's name in its place
    const engine::JSONNode words = story["lines"][number];
    const std::string country = call.Field("cCode");
    const bool isFirst = number == 0, isPlayerSpeaking = words["own"].AsInt();
    Json line;
    line["L_SpriteName"] = call.Number("class") ? "CharacterSwordsmanFemale" : "CharacterSwordsmanMale";
    line["R_SpriteName"] = story["other"].AsText();
    line["L_AnimKinds"] = line["R_AnimKinds"] = isFirst ? comesIn : stays;
    line["L_AnimValue"] = line["R_AnimValue"] = .5;
    if (isFirst) {
        line["m_BGMSound"] = "BGMGuildLobby";
        line["m_BGMSoundpitch"] = 1;
    }
    line["L_SizeX"] = line["R_SizeX"] = 190;
    line["L_SizeY"] = line["R_SizeY"] = 254;
    line["m_FoucsName"] = isPlayerSpeaking ? playerNamePlaceholder : Words(story["name"], country);
    line["m_StoryString"] = Words(words, country);
    line["m_Focus"] = isPlayerSpeaking ? leftSide : rightSide;
    return line;
}

SCRIPT("StoryBoard/Load_Orvane_Story", "") {
    Json& items = call.answer["items"] = Json::Array();
    engine::JSONNode stories = Stories();
    for (int i = 0; i < stories.Count(); i++) {
        const engine::JSONNode story = stories[i];
        const bool isWanted = story["area"].AsInt() == call.Number("Area") &&
                              story["number"].AsInt() == call.Number("Number") &&
                              story["timing"].AsInt() == call.Number("timing");
        if (!isWanted) continue;
        for (int line = 0; line < story["lines"].Count(); line++) items.Add(LineToJson(story, line, call));
    }
}

}  // namespace sandbox
