#include "game/social/quests/Quest.h"

#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/rewards/Reward.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

static const bool questsResetRegistered = ResetOnCharacterChange(Quest::missions, Quest::boxes, Quest::points);

static Quest::Box ReadBox(const JSONNode& row) {
    return {.rewardIndex = row["rewardIdx"].AsInt(),
            .needScore = row["needScore"].AsInt(),
            .isGet = row["isGet"].AsInt() == 1};
}
static Quest::Mission ReadMission(const JSONNode& row) {
    return {.index = row["idx"].AsInt(),
            .content = row["content"].AsText(),
            .score = row["score"].AsInt(),
            .currCount = row["complateCount"].AsInt(),
            .maxCount = row["tryCount"].AsInt(),
            .isGet = row["isGet"].AsInt() == 1,
            .isPossibility = row["possibility"].AsInt() == 1};
}

static void Read(const JSONNode& list) {
    Quest::missions.clear();
    Quest::boxes.clear();
    Quest::points = list["myScore"].AsInt();
    const JSONNode boxes = list["scoreReward"], missions = list["daily"];
    for (int i = 0; i < boxes.Count(); i++) Quest::boxes.Add(ReadBox(boxes[i]));
    const bool hasAllPoints = list["maxScoreCheck"].AsInt() == 1;
    if (hasAllPoints) return;  // the day's missions are over
    for (int i = 0; i < missions.Count(); i++) Quest::missions.Add(ReadMission(missions[i]));
}

TaskOf<Answer> Quest::GetQuests() {
    return Ask({.script = "Quest/GetQuestList", .root = "DailyQuestList", .isResultCodeOptional = true, .take = Read});
}

// Adds the mission's points only if the server agrees; otherwise the player reads why.
TaskOf<Answer> Quest::UpdateDailyScore(int mission) {
    constexpr int daily = 1;
    return Ask({.script = "Quest/ComplateQuest",
                .root = "ComplateQuest",
                .form = {{"questIdx", std::to_string(mission)}, {"questType", std::to_string(daily)}},
                .words = {{-10, "The information update time has passed."}},  // the mission was yesterday's
                .isResultCodeOptional = true,
                .take = [mission](const JSONNode&) {
                    for (auto& entry : missions) {
                        if (entry.index != mission || entry.isGet) continue;
                        entry.isGet = true;
                        points += entry.score;
                    }
                    if (points >= maxScore) missions.clear();
                }});
}

TaskOf<Answer> Quest::ClaimQuest(int box) {
    return Ask({.script = "Quest/GetQuestReward",
                .root = "GetQuestReward",
                .form = {{"rewardIdx", std::to_string(box)}},
                .bags = renewInventory::Materials | renewInventory::Consumables,
                .words = {{-914, "Rewards already received."}, {-912, "You don't have enough points."}},
                .take = [box](const JSONNode& opened) {
                    for (auto& entry : boxes)
                        if (entry.rewardIndex == box) entry.isGet = true;
                    List<Reward> gains;
                    const JSONNode all = opened["result"];
                    for (int i = 0; i < all.Count(); i++)
                        gains.Add(Reward::Of(Reward::AchievementNumbers, 0, all[i]["equipmentName"].AsText(),
                                             all[i]["itemCount"].AsLong()));
                    ShowRewards(std::move(gains));
                }});
}

Task Quest::CheckQuestAlarm() {
    using namespace GameInformation;
    co_await WWWUtility::Post("Quest/GetQuestList", {{"uuid", userUniqueID}, {"alram", "1"}},
                              [](const std::string& answer) {
                                  JSONNode list = WWWUtility::Open(answer, "DailyQuestList");
                                  ExistCompletedQuest = list["dailyCheck"].AsInt() == 1;
                                  LobbyBadges::InitAlarm();
                                  UIScreenManager::Instance()->CallScreen("MinePanel", "InitAlarm");
                              });
}
