#include "game/battle/results/AchievementNotification.h"

#include "engine/net/events/EventClient.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/net/Ask.h"

using namespace GameInformation;

static void ApplyProgress(const JSONNode& data, int reported) {
    Tutorial_ID = data.HasKey("Tutorial_ID") ? data["Tutorial_ID"].AsInt() : reported;
    if (data.HasKey("Player_Level")) PlayerLevel = data["Player_Level"].AsInt();
    if (data.HasKey("Player_Exp")) Expirience = data["Player_Exp"].AsLong();
    if (data.HasKey("Player_Skill_Point"))
        SkillsDataHandler::Instance().playerAvailableSP = data["Player_Skill_Point"].AsInt();
}

static TaskOf<Answer> Report(int tutorial) {
    constexpr int firstFight = 1;
    co_return co_await Ask({.script = "Tutorial/renew_Update_TutorialDone",
                            .root = "updateTutorialDone",
                            .form = {{"tutorial_ID", std::to_string(tutorial)}, {"dropItems", ""}},
                            .bags = InventoryDataHandler::everything | InventoryDataHandler::companions,
                            .quiet = tutorial == firstFight,  // its results say that rewards are coming
                            .isResultCodeOptional = true,
                            .take = [=](const JSONNode& data) { ApplyProgress(data, tutorial); }});
}

TaskOf<JSONNode> AchievementNotification::DoneTutorial(int tutorial) {
    constexpr int noAnswer = INT_MIN;
    Answer answer = co_await Report(tutorial);
    while (answer.code == noAnswer) {
        co_await Seconds(1);
        answer = co_await Report(tutorial);
    }
    const bool isRefused = !answer;
    if (isRefused) co_return JSONNode();
    EventClient::Game().Emit("LEVELUP", "{\"level\":" + std::to_string(PlayerLevel) + "}");
    const bool hasGifts = answer.data.kind() == JSONNode::Kind::Object;
    co_return hasGifts ? answer.data : JSONNode::Parse("{}");  // a missing node would mean a refusal
}
