#include "game/flow/story/StoryGenerator.h"

#include "engine/core/ClassInfo.h"
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Scenes.h"
#include "game/flow/select/Character_Button.h"
#include "game/flow/story/Story.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/net/ServerFunction.h"

using namespace GameInformation;

RECORD(StoryLine, L_SpriteName, R_SpriteName, L_AnimKinds, R_AnimKinds, L_AnimValue, R_AnimValue, L_SizeX, L_SizeY,
       R_SizeX, R_SizeY, m_FoucsName, m_StoryString, m_Focus, m_BGMSound, m_SFXSound, m_BGMSoundpitch, m_SFXSoundpitch,
       m_SFX_URLNumber)

static const bool storyChoiceRegistered = [] {
    Character_Button::tasksBeforePlay.push_back(StoryGenerator::StoryChechk);
    WorldMapStage::onStageChosen = [](int area, int number) {
        StoryGenerator::Area = area;
        StoryGenerator::Number = number;
        StoryGenerator::Timing = 0;
    };
    return true;
}();

static bool ContainsChosenStory(const List<StoryPlaying>& all) {
    return std::any_of(all.begin(), all.end(), [](const StoryPlaying& story) {
        return story.area == StoryGenerator::Area && story.number == StoryGenerator::Number &&
               story.timing == StoryGenerator::Timing && story.classJob == CharacterPlayer;
    });
}

// Asks which stories there are for this character. Also forgets which ones the player has seen, so that they are shown
// again each time a character enters play.
Task StoryGenerator::StoryChechk() {
    PlayerSaveData::Load();
    PlayerSaveData::playerSaveData.isStoryPlaying.clear();
    PlayerSaveData::Save();  // because the loading screen reads this record again
    offered.clear();
    co_await ServerFunction::Story().AllStoryCheck(CharacterPlayer, [](const std::string& answer) {
        const JSONNode rows = JSONNode::Parse(answer)["Check_Story"]["Check_Story"];
        for (int i = 0; i < rows.Count(); i++)
            offered.Add({.area = rows[i]["m_StageArea"].AsInt(),
                         .number = rows[i]["m_StageNumber"].AsInt(),
                         .timing = rows[i]["m_StageTiming"].AsInt(),
                         .classJob = CharacterPlayer});
    });
}

bool StoryGenerator::HasUnseenStory() {
    return Area && Number && ContainsChosenStory(offered) &&
           !ContainsChosenStory(PlayerSaveData::playerSaveData.isStoryPlaying);
}
void StoryGenerator::MarkStorySeen() {
    PlayerSaveData::playerSaveData.isStoryPlaying.Add({Area, Number, Timing, CharacterPlayer});
    PlayerSaveData::Save();
}

static void InsertPlayerName(std::string& text) {
    constexpr std::string_view mark = "[플레이어 이름]";
    for (auto at = text.find(mark); at != text.npos; at = text.find(mark, at + FinalUsername.size()))
        text.replace(at, mark.size(), FinalUsername);
}

struct FetchedStory {
    List<StoryLine> lines;
    bool isRead = false;
};

static void Read(const std::string& answer, FetchedStory& story) {
    const JSONNode items = JSONNode::Parse(answer)["items"];
    story.lines.clear();
    for (int i = 0; i < items.Count(); i++) {
        StoryLine line;
        if (!FromJson(line, items[i].ToString_NoReplce())) return;
        InsertPlayerName(line.m_StoryString);
        InsertPlayerName(line.m_FoucsName);
        story.lines.Add(line);
    }
    story.isRead = !items.IsMissing();
}

static Task Fetch(std::shared_ptr<FetchedStory> story) {
    constexpr int tries = 3;
    for (int i = 0; i < tries && !story->isRead; i++) {
        if (i) co_await Seconds(2);
        co_await ServerFunction::Story().GetStoryLine(
            StoryGenerator::Area, StoryGenerator::Number, StoryGenerator::Timing, CharacterPlayer,
            [story](const std::string& answer) { Guard("a story", [&] { Read(answer, *story); }); });
    }
}

TaskOf<bool> StoryGenerator::StoryStart() {
    constexpr double patience = 8;  // seconds; then the fight begins without the story
    static TaskHandle fetch;
    fetch.Stop();  // that of an earlier story, whose answer no longer counts
    auto story = std::make_shared<FetchedStory>();
    fetch = CoroutineHandler::Instance()->RunCoroutine(Fetch(story));
    double until = Time::RealSecondsSinceStart() + patience;
    co_await Until([=] { return !fetch.Running() || Time::RealSecondsSinceStart() > until; });
    fetch.Stop();
    storyLines = story->isRead ? story->lines : List<StoryLine>();
    co_return !storyLines.empty();
}
