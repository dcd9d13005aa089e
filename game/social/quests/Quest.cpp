#include "game/social/quests/Quest.h"

#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

Task Quest::GetQuests(std::function<void(int, const QuestListContainer&)> action,
                      std::function<void(int, const QuestReward&)> reward, std::function<void(int, bool)> score) {
    constexpr int window = 3;
    struct Loading {
        Loading() { UIScreenManager::Instance()->ShowLoadingScreen(window); }
        ~Loading() { UIScreenManager::Instance()->BackLoadingScreen(window); }
    } shown;
    co_await WWWUtility::Post("Quest/GetQuestList", {{"uuid", userUniqueID}}, [=](const std::string& answer) {
        JSONNode list = WWWUtility::Open(answer, "DailyQuestList");
        bool allDone = list["maxScoreCheck"].AsInt() == 1;
        score(list["myScore"].AsInt(), allDone);
        const JSONNode boxes = list["scoreReward"], missions = list["daily"];
        for (int i = 0; i < boxes.Count(); i++)
            reward(i, {boxes[i]["rewardIdx"].AsInt(), boxes[i]["needScore"].AsInt(), boxes[i]["isGet"].AsInt() == 1});
        for (int i = 0; i < missions.Count() && !allDone; i++) {
            const JSONNode row = missions[i];
            action(i, {row["idx"].AsInt(), row["content"].AsText(), row["score"].AsInt(), row["complateCount"].AsInt(),
                       row["tryCount"].AsInt(), row["isGet"].AsInt() == 1, row["possibility"].AsInt() == 1});
        }
    });
}

// Points that nobody gave are not counted: a refusal says why.
Task Quest::UpdateDailyScore(int index, std::function<void()> action) {
    constexpr int daily = 1;
    Answer done = co_await Ask({.script = "Quest/ComplateQuest",
                                .root = "ComplateQuest",
                                .form = {{"questIdx", std::to_string(index)}, {"questType", std::to_string(daily)}},
                                .codeless = true});
    if (done && action) action();
}

static QuestGain ReadGain(const JSONNode& row) {
    constexpr std::pair<const char*, int> types[] = {{"Gold", QuestGain::Gold},
                                                     {"Diamond", QuestGain::Diamond},
                                                     {"Event Coin2", QuestGain::EventCoin},
                                                     {"Key", QuestGain::Key},
                                                     {"Item_Box1", QuestGain::ItemBox}};
    QuestGain gain{QuestGain::Other, row["equipmentName"].AsText(), row["itemCount"].AsText()};
    for (auto& [name, type] : types)
        if (gain.name == name) gain.type = type;
    return gain;
}

Task Quest::ClaimQuest(int QuestID, std::function<void()> action) {
    Answer opened =
        co_await Ask({.script = "Quest/GetQuestReward",
                      .root = "GetQuestReward",
                      .form = {{"rewardIdx", std::to_string(QuestID)}},
                      .bags = renewInventory::Materials,
                      .words = {{-914, "Rewards already received."}, {-912, "You don't have enough points."}}});
    if (!opened) co_return;
    PlayerStamina = opened.data["stamina"].AsInt();
    SetPlayerGold(opened.data["gold"].AsLong()), SetPlayerGem(opened.data["gem"].AsInt());
    List<QuestGain> gains;
    for (int i = 0; i < opened.data["result"].Count(); i++) gains.Add(ReadGain(opened.data["result"][i]));
    if (onObtained) onObtained(gains);
    if (action) action();
}

Task Quest::CheckQuestAlarm() {
    co_await WWWUtility::Post("Quest/GetQuestList", {{"uuid", userUniqueID}, {"alram", "1"}},
                              [](const std::string& answer) {
                                  JSONNode list = WWWUtility::Open(answer, "DailyQuestList");
                                  ExistCompletedQuest = list["dailyCheck"].AsInt() == 1;
                                  LobbyBadges::InitAlarm();
                                  UIScreenManager::Instance()->Tell("MinePanel", "InitAlarm");
                              });
}
