// The day's missions, counted by what a character did; a hundred points fill the bar. And what it did in all its life.
#include "sandbox/social/Quests.h"

#include "sandbox/flow/Stats.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

struct Mission {
    int id;
    const char *text, *counter;
    int times, points;
};
constexpr Mission missions[] = {{1, "Clear a stage", "today/clears", 1, 10},
                                {2, "Clear 5 stages", "today/clears", 5, 20},
                                {3, "Clear 10 stages", "today/clears", 10, 30},
                                {4, "Win 3 stars in a stage", "today/perfect", 1, 20},
                                {5, "Clear a map's last stage", "today/maps", 1, 20}};
struct Box {
    int id, points, stamina, gold, diamonds;
};
constexpr Box boxes[] = {{1, 30, 5, 500, 0}, {2, 60, 10, 1500, 0}, {3, 100, 0, 3000, 10}};

static std::string Taken(const char* what, int id) { return std::string("today/") + what + "/" + std::to_string(id); }

bool MissionWaits(Counters& counters) {
    for (auto& mission : missions)
        if (counters[mission.counter] >= mission.times && !counters[Taken("mission", mission.id)]) return true;
    for (auto& box : boxes)
        if (counters["today/points"] >= box.points && !counters[Taken("box", box.id)]) return true;
    return false;
}

SCRIPT("Quest/GetQuestList", "DailyQuestList") {
    Deal deal(call);
    Counters& counters = deal.counters;
    int points = counters["today/points"];
    call.answer["myScore"] = points, call.answer["maxScoreCheck"] = points >= 100 ? 1 : 0;
    call.answer["dailyCheck"] = MissionWaits(counters) ? 1 : 0;
    for (auto& box : boxes) {
        Json row;
        row["rewardIdx"] = box.id, row["needScore"] = box.points, row["isGet"] = counters[Taken("box", box.id)];
        call.answer["scoreReward"].Add(std::move(row));
    }
    for (auto& mission : missions) {
        int done = std::min(counters[mission.counter], mission.times), taken = counters[Taken("mission", mission.id)];
        Json row;
        row["idx"] = mission.id, row["content"] = mission.text, row["score"] = mission.points;
        row["complateCount"] = done, row["tryCount"] = mission.times, row["isGet"] = taken;
        row["possibility"] = done == mission.times && !taken ? 1 : 0;
        call.answer["daily"].Add(std::move(row));
    }
}

SCRIPT("Quest/ComplateQuest", "ComplateQuest") {
    constexpr int notDone = -10;
    Deal deal(call);
    for (auto& mission : missions) {
        int& taken = deal.counters[Taken("mission", mission.id)];
        if (mission.id != call.Number("questIdx") || taken) continue;
        if (deal.counters[mission.counter] < mission.times) break;
        deal.counters[Taken("mission", mission.id)] = 1;
        deal.counters["today/points"] += mission.points;
        call.answer["dailyCheck"] = MissionWaits(deal.counters) ? 1 : 0;
        return deal.Tell();
    }
    call.Refuse(notDone);
}

SCRIPT("Quest/GetQuestReward", "GetQuestReward") {
    constexpr int tooFewPoints = -912, taken = -914, unknown = -10;
    Deal deal(call);
    for (auto& box : boxes) {
        if (box.id != call.Number("rewardIdx")) continue;
        if (deal.counters[Taken("box", box.id)]) call.Refuse(taken);
        if (deal.counters["today/points"] < box.points) call.Refuse(tooFewPoints);
        deal.counters[Taken("box", box.id)] = 1;
        RefillStamina(deal.character);
        deal.character.stamina += box.stamina, deal.character.gold += box.gold, deal.character.gems += box.diamonds;
        for (auto [name, count] : {std::pair("Key", box.stamina), {"Gold", box.gold}, {"Diamond", box.diamonds}}) {
            if (!count) continue;
            Json row;
            row["equipmentName"] = name, row["itemCount"] = std::to_string(count);
            call.answer["result"].Add(std::move(row));
        }
        call.answer["stamina"] = deal.character.stamina, call.answer["gold"] = deal.character.gold;
        call.answer["gem"] = deal.character.gems, call.answer["dailyCheck"] = MissionWaits(deal.counters) ? 1 : 0;
        return deal.Tell();
    }
    call.Refuse(unknown);
}

// --- Achievements

struct Achievement {
    int id;
    const char* counter;
    int times, gold, diamonds;
};
constexpr Achievement achievements[] = {
    {1, "clears", 10, 1000, 0}, {2, "clears", 100, 10000, 10}, {3, "clears", 1000, 0, 100}, {4, "perfect", 10, 1500, 0},
    {5, "perfect", 100, 0, 30}, {6, "maps", 1, 3000, 0},       {7, "maps", 10, 30000, 50}};

static std::string Claimed(const Achievement& one) { return "achievement/" + std::to_string(one.id); }

bool AchievementWaits(Counters& counters) {
    for (auto& one : achievements)
        if (counters[one.counter] >= one.times && !counters[Claimed(one)]) return true;
    return false;
}

static const Achievement* Wanted(ScriptCall& call) {
    for (auto& one : achievements)
        if (one.id == call.Number("achievementid")) return &one;
    call.Refuse(-10);
}

SCRIPT("Achievement/Version3/renew_Character_ClaimAchievement", "ClaimCharacterAchievement") {
    constexpr int notYet = -144;
    Deal deal(call);
    auto* wanted = Wanted(call);
    std::string taken = Claimed(*wanted);
    if (deal.counters[wanted->counter] < wanted->times || deal.counters[taken]) call.Refuse(notYet);
    deal.counters[taken] = 1;
    deal.character.gold += wanted->gold, deal.character.gems += wanted->diamonds;
    RefillStamina(deal.character);
    deal.Tell();
    call.answer["Gem"] = deal.character.gems, call.answer["Exp"] = deal.character.experience;
    call.answer["Sta"] = deal.character.stamina;
}

SCRIPT("Achievement/Update_Character_Achievement/renew_Update_Character_Achievement", "UpdateCharacterAchievement") {
    Deal deal(call);
    Wanted(call);
    call.answer["PlayerGold"] = deal.character.gold;
}

}  // namespace sandbox
