#include "game/battle/results/AchievementNotification.h"

#include "engine/net/events/EventClient.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/Ask.h"

using namespace GameInformation;

constexpr int firstFight = 1;  // the tutorial's part that is done with it

static bool IsMale() { return CharacterPlayer == 0; }

// The game's own servers give the player what the game tells them, as "kind,id,stars,count" with "+" between the
// things, and answer nothing. The local ones choose the gifts and answer with them.
static std::string FirstFightThings() {  // two swords, so that one can strengthen the other, a shirt and gold
    const std::string shirt = IsMale() ? "113" : "136";
    return "1,2,1,1+1,2,1,1+2," + shirt + ",1,1+6,309,1,325";
}
// In place of a missing answer: the same things, the new level, and how much room the bags have.
static JSONNode FirstFightAnswer() {
    const std::string shirt = IsMale() ? "Novice Shirt" : "Rookie Shirt";
    return JSONNode::Parse(R"({
        "Player_Level": 2, "Player_Exp": 49, "Player_Skill_Point": 1, "dropCounterDisplay": 4,
        "StringClientDisplay": [
            {"DropTypeItem": 6, "ItemName": "Gold", "ItemStarGradeID": 1, "goldDropCounter": 325},
            {"DropTypeItem": 1, "ItemName": "Iron Sword", "ItemStarGradeID": 1, "ItemRequiredLevel": 2},
            {"DropTypeItem": 1, "ItemName": "Iron Sword", "ItemStarGradeID": 1, "ItemRequiredLevel": 2},
            {"DropTypeItem": 2, "ItemName": ")" +
                           shirt + R"(", "ItemStarGradeID": 1, "ItemRequiredLevel": 2}],
        "WeaponOpenSlot": 30, "ArmorOpenSlot": 28, "CompanionOpenSlot": 18, "ItemOpenSlot": 31, "MaterialOpenSlot": 30
    })");
}

static TaskOf<Answer> Report(int tutorial, std::string things) {
    co_return co_await Ask({.script = "Tutorial/renew_Update_TutorialDone",
                            .form = {{"tutorial_ID", std::to_string(tutorial)}, {"dropItems", things}},
                            .bags = InventoryDataHandler::everything | InventoryDataHandler::companions,
                            .quiet = tutorial == firstFight,  // its results say that rewards are coming
                            .isResultCodeOptional = true,
                            .failedAttemptCodes = {Request::anyOtherErrorCode}});
}

// Whatever the server answers, the step is done.
static TaskOf<JSONNode> ReportUntilAnswered(int tutorial, std::string things) {
    constexpr int noAnswer = INT_MIN;
    Answer answer = co_await Report(tutorial, things);
    while (answer.code == noAnswer) {
        co_await Seconds(1);
        answer = co_await Report(tutorial, things);
    }
    Tutorial_ID = tutorial;
    co_return answer.data;
}

static void ApplyProgress(const JSONNode& data) {
    if (data.HasKey("Player_Level")) PlayerLevel = data["Player_Level"].AsInt();
    if (data.HasKey("Player_Exp")) Expirience = data["Player_Exp"].AsLong();
    if (data.HasKey("Player_Skill_Point"))
        SkillsDataHandler::Instance().playerAvailableSP = data["Player_Skill_Point"].AsInt();
    EventClient::Game().Emit("LEVELUP", "{\"level\":" + std::to_string(PlayerLevel) + "}");
}

TaskOf<JSONNode> AchievementNotification::DoneFirstFight() {
    JSONNode data = co_await ReportUntilAnswered(firstFight, FirstFightThings());
    if (!data.HasKey("StringClientDisplay")) data = FirstFightAnswer();
    ApplyProgress(data);
    co_return data;
}

Task AchievementNotification::DoneTutorial(std::string things) {
    ApplyProgress(co_await ReportUntilAnswered(completedTutorialId, std::move(things)));
}
