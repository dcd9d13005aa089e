// The daily missions. Each brings points, and boxes open at 30, 60 and 100 points.
#include "sandbox/social/Quests.h"

#include "sandbox/items/Deal.h"

namespace sandbox {

struct Mission {
    // From the id, the game also knows where to send the player for this mission.
    int id;
    const char *text, *counter;
    int times, points;
};
constexpr Mission missions[] = {{2, "Clear a stage", "today/clears", 1, 10},
                                {8, "Clear 5 stages", "today/clears", 5, 20},
                                {9, "Clear 10 stages", "today/clears", 10, 30},
                                {11, "Earn 3 stars in a stage", "today/perfect", 1, 20},
                                {12, "Clear a map's last stage", "today/maps", 1, 20},
                                {3, "Upgrade a piece", "today/upgraded", 1, 20},
                                {4, "Strengthen a companion", "today/strengthened", 1, 20},
                                {5, "Play the Daily Dungeon", "today/daily", 1, 10},
                                {6, "Defend the castle", "today/gate", 1, 10},
                                {10, "Find 5 items in the mine", "today/mined", 5, 10},
                                {20, "Buy something in the shop", "today/mall", 1, 10}};
namespace {
struct Box {
    int id, points;
    Parcel parcel;
};
}  // namespace
static const std::vector<Box>& Boxes() {
    // Entry tickets for these dungeons.
    constexpr int dailyDungeon = 731;
    constexpr int temple = 732;
    constexpr int armoury = 733;
    constexpr int tower = 734;
    static const std::vector<Box> boxes{
        {1, 30, {{Clears(1), {Stamina, 5}}}},
        {2, 60, {{Clears(2), {Stamina, 10}}}},
        {3, 100, {{Clears(3), {Gems, 40}, {dailyDungeon}, {temple}, {armoury}, {tower}}}}};
    return boxes;
}

static std::string TakenKey(const char* what, int id) {
    return std::string("today/") + what + "/" + std::to_string(id);
}
// With 100 points, all boxes can be opened, so the missions are finished for today.
static bool HasAllPoints(Counters& counters) { return counters["today/points"] >= 100; }

bool HasMissionReward(Counters& counters) {
    for (auto& mission : missions)
        if (!HasAllPoints(counters) && counters[mission.counter] >= mission.times &&
            !counters[TakenKey("mission", mission.id)])
            return true;
    for (auto& box : Boxes())
        if (counters["today/points"] >= box.points && !counters[TakenKey("box", box.id)]) return true;
    return false;
}

static Json BoxToJson(Counters& counters, const Box& box) {
    Json row;
    row["rewardIdx"] = box.id;
    row["needScore"] = box.points;
    row["isGet"] = counters[TakenKey("box", box.id)];
    return row;
}
static Json MissionToJson(Counters& counters, const Mission& mission) {
    const int done = std::min(counters[mission.counter], mission.times);
    const int taken = counters[TakenKey("mission", mission.id)];
    const bool canBeClaimed = done == mission.times && !taken;
    Json row;
    row["idx"] = mission.id;
    row["content"] = mission.text;
    row["score"] = mission.points;
    row["complateCount"] = done;
    row["tryCount"] = mission.times;
    row["isGet"] = taken;
    row["possibility"] = canBeClaimed ? 1 : 0;
    return row;
}

SCRIPT("Quest/GetQuestList", "DailyQuestList") {
    Deal deal(call);
    call.answer["myScore"] = deal.counters["today/points"];
    call.answer["maxScoreCheck"] = HasAllPoints(deal.counters) ? 1 : 0;
    call.answer["dailyCheck"] = HasMissionReward(deal.counters) ? 1 : 0;
    for (auto& box : Boxes()) call.answer["scoreReward"].Add(BoxToJson(deal.counters, box));
    for (auto& mission : missions) call.answer["daily"].Add(MissionToJson(deal.counters, mission));
}

SCRIPT("Quest/ComplateQuest", "ComplateQuest") {
    constexpr int notDone = -10;
    Deal deal(call);
    for (auto& mission : missions) {
        if (mission.id != call.Number("questIdx")) continue;
        const std::string taken = TakenKey("mission", mission.id);
        if (deal.counters[taken] || deal.counters[mission.counter] < mission.times) break;
        deal.counters[taken] = 1;
        deal.counters["today/points"] += mission.points;
        return deal.SaveAndAnswer();
    }
    call.Refuse(notDone);
}

SCRIPT("Quest/GetQuestReward", "GetQuestReward") {
    constexpr int tooFewPoints = -912, alreadyTaken = -914, unknown = -10;
    Deal deal(call);
    auto box = std::ranges::find(Boxes(), call.Number("rewardIdx"), &Box::id);
    if (box == Boxes().end()) call.Refuse(unknown);  // ends the script
    const std::string taken = TakenKey("box", box->id);
    if (deal.counters[taken]) call.Refuse(alreadyTaken);
    if (deal.counters["today/points"] < box->points) call.Refuse(tooFewPoints);
    deal.GiveAll(box->parcel);
    deal.counters[taken] = 1;
    for (auto& amount : box->parcel.amounts) {
        Json row;
        row["equipmentName"] = amount.Name();
        row["itemCount"] = std::to_string(amount.For(deal.character).count);
        call.answer["result"].Add(std::move(row));
    }
    call.answer["stamina"] = deal.character.stamina;
    call.answer["gold"] = deal.character.gold;
    call.answer["gem"] = deal.character.gems;
    deal.SaveAndAnswer();
}

}  // namespace sandbox
