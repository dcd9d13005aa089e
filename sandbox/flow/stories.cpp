// Stories around stages: what is told before the first one, and after the first land is free.
#include "sandbox/flow/Entry.h"

namespace sandbox {

struct Saying {
    bool own;  // the player speaks, on the left
    const char* words;
};
struct Story {
    int area, number, timing;  // from 1; 0 before the stage, 1 after it
    const char *other, *name;  // on the right: a figure, and what it is called
    std::vector<Saying> lines;
};
static const std::vector<Story>& Stories() {
    static const std::vector<Story> all = {
        {1,
         1,
         0,
         "NpcGuide",
         "Maya",
         {{false,
           "There you are, [플레이어 이름]! Behind these trees the <color=#F2BC3D>Forbidden Forest</color> begins."},
          {true, "It does not look forbidden. It looks quiet."},
          {false, "That is what worries me. A month ago you could hear the spirits sing from here."},
          {true, "And now?"},
          {false, "Now they hunt whoever sets foot on the path. Something has turned them against us."},
          {true, "Then I will go and ask them what it is."}}},
        {1,
         15,
         1,
         "NpcGuide",
         "Maya",
         {{false, "I heard the forest sing last night. That was you, was it not?"},
          {true, "Their leader fell, and the others just stood there, as if they had slept."},
          {false, "So they were called. By whom?"},
          {true, "It wore a shard of <color=#D24B43>red glass</color> around its neck. It was warm."},
          {false, "I have seen such glass before, far behind the hills. Keep it away from the village."},
          {true, "I will take it back to where it comes from."}}}};
    return all;
}

SCRIPT("StoryBoard/renew_Check_Story", "Check_Story") {  // asked before anybody has signed in, too
    Json& all = call.answer["Check_Story"] = Json::Array();
    if (!newcomersAreLed) return;
    for (auto& story : Stories()) {
        Json row;
        row["m_StageArea"] = story.area, row["m_StageNumber"] = story.number, row["m_StageTiming"] = story.timing;
        all.Add(std::move(row));
    }
}

SCRIPT("StoryBoard/Load_Orvane_Story", "") {
    Json& items = call.answer["items"] = Json::Array();
    const char* player = call.Number("class") ? "CharacterSwordsmanFemale" : "CharacterSwordsmanMale";
    for (auto& story : Stories()) {
        if (story.area != call.Number("Area") || story.number != call.Number("Number") ||
            story.timing != call.Number("timing"))
            continue;
        for (auto& [own, words] : story.lines) {
            bool first = &words == &story.lines[0].words;
            constexpr int comesIn = 1;
            Json line;
            line["L_SpriteName"] = player, line["R_SpriteName"] = story.other;
            line["L_AnimKinds"] = line["R_AnimKinds"] = first ? comesIn : 0;
            line["L_AnimValue"] = line["R_AnimValue"] = .5;
            if (first) line["m_BGMSound"] = "BGMGuildLobby", line["m_BGMSoundpitch"] = 1;
            line["L_SizeX"] = line["R_SizeX"] = 190, line["L_SizeY"] = line["R_SizeY"] = 254;
            line["m_FoucsName"] = own ? "[플레이어 이름]" : story.name;
            line["m_StoryString"] = words, line["m_Focus"] = own ? 0 : 1;
            items.Add(std::move(line));
        }
    }
}

}  // namespace sandbox
