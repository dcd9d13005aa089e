// Achievements, counted over a character's whole life, and their rewards. Older games have scripts of their own for
// them.
#include <array>

#include "sandbox/flow/Stats.h"
#include "sandbox/items/Deal.h"
#include "sandbox/social/Quests.h"

namespace sandbox {

constexpr int stages = 1, together = 12;  // tabs of the panel; they also decide where the button "Go" leads
struct Achievement {
    int id, place;
    const char *text, *counter;
    int times;
    double clears;  // the reward in gold: as much as so many stage clears bring
    int diamonds;
};
constexpr Achievement achievements[] = {{1, stages, "Clear 10 stages", "clears", 10, 2, 0},
                                        {2, stages, "Clear 100 stages", "clears", 100, 10, 10},
                                        {3, stages, "Clear 1,000 stages", "clears", 1000, 0, 100},
                                        {4, stages, "Earn 3 stars in 10 stages", "perfect", 10, 3, 0},
                                        {5, stages, "Earn 3 stars in 100 stages", "perfect", 100, 0, 30},
                                        {6, stages, "Clear a map's last stage", "maps", 1, 5, 0},
                                        {7, stages, "Clear the last stage of 10 maps", "maps", 10, 25, 50},
                                        {8, together, "Clear the temple 5 times", "temples", 5, 0, 10},
                                        {9, together, "Clear the temple 50 times", "temples", 50, 0, 30},
                                        {10, together, "Clear the temple 300 times", "temples", 300, 0, 100}};

static std::string ClaimedKey(const Achievement& achievement) {
    return "achievement/" + std::to_string(achievement.id);
}
static Parcel RewardOf(const Achievement& achievement) {
    Parcel prize;
    if (achievement.clears > 0) prize.amounts.push_back(Clears(achievement.clears));
    if (achievement.diamonds) prize.amounts.push_back({Gems, achievement.diamonds});
    return prize;
}

bool HasAchievementReward(Counters& counters) {
    for (auto& achievement : achievements)
        if (counters[achievement.counter] >= achievement.times && !counters[ClaimedKey(achievement)]) return true;
    return false;
}

static Json AchievementToJson(Deal& deal, const Achievement& achievement) {
    Json row;
    row["comment"] = achievement.text;
    row["achievementId"] = achievement.id;
    row["navigationId"] = achievement.place;
    row["count"] = std::min(deal.counters[achievement.counter], achievement.times);
    row["requiredCount"] = achievement.times;
    row["isCompleate"] = deal.counters[ClaimedKey(achievement)];
    for (auto& amount : RewardOf(achievement).amounts) {
        Json item;
        item["equipmentId"] = amount.ClientItemId();
        item["rewardCount"] = amount.For(deal.character).count;
        item["inventoryType"] = 0;
        item["equipmentName"] = amount.Name();
        row["itemList"].Add(std::move(item));
    }
    return row;
}
static void AnswerWithAchievements(ScriptCall& call, Deal& deal) {
    for (auto& achievement : achievements) call.answer["list"].Add(AchievementToJson(deal, achievement));
    call.answer["achieve"] = HasAchievementReward(deal.counters) ? 1 : 0;
}

static void Claim(ScriptCall& call, Deal& deal, int id) {
    constexpr int notYet = -144, unknown = -10;
    for (auto& achievement : achievements) {
        if (achievement.id != id) continue;
        if (deal.counters[achievement.counter] < achievement.times || deal.counters[ClaimedKey(achievement)])
            call.Refuse(notYet);
        deal.GiveAll(RewardOf(achievement));
        deal.counters[ClaimedKey(achievement)] = 1;
        return;
    }
    call.Refuse(unknown);
}

SCRIPT("Achievement/achievementList", "AchievementList") {
    Deal deal(call);
    AnswerWithAchievements(call, deal);
}

SCRIPT("Achievement/achievementReward", "AchievementReward") {
    Deal deal(call);
    Claim(call, deal, call.Number("achievementId"));
    AnswerWithAchievements(call, deal);
    deal.SaveAndAnswer();
    call.answer["stamina"] = deal.character.stamina;
    call.answer["gold"] = deal.character.gold;
    call.answer["dia"] = deal.character.gems;
}

// --- Older games

SCRIPT("Achievement/Version3/renew_Character_ClaimAchievement", "ClaimCharacterAchievement") {
    Deal deal(call);
    Claim(call, deal, call.Number("achievementid"));
    RegenerateStamina(deal.character);
    deal.SaveAndAnswer();
    call.answer["Gem"] = deal.character.gems;
    call.answer["Exp"] = deal.character.experience;
    call.answer["Sta"] = deal.character.stamina;
}

SCRIPT("Achievement/Update_Character_Achievement/renew_Update_Character_Achievement", "UpdateCharacterAchievement") {
    Deal deal(call);
    call.answer["PlayerGold"] = deal.character.gold;
}

// Answers with the texts of all achievements that can be claimed, separated by "+".
SCRIPT("Achievement/Achievement_Notification", "") {
    Deal deal(call);
    for (auto& achievement : achievements)
        if (deal.counters[achievement.counter] >= achievement.times && !deal.counters[ClaimedKey(achievement)])
            call.plain += (call.plain.empty() ? "" : "+") + std::string(achievement.text);
    if (call.plain.empty()) call.plain = "0";
}

enum Field { Id, Name, Description, Now, Most, State, Place, FirstReward, FieldCount = 22 };
using Fields = std::array<std::string, FieldCount>;

// Writes one of the three rewards that each achievement can have. `amount` null: there is none.
static void WriteReward(Fields& fields, std::size_t index, const Amount* amount) {
    enum RewardField { Currency, Item, Count, Stars, Level, RewardFieldCount };
    constexpr int gold = 1, gems = 2;
    const std::size_t first = FirstReward + index * RewardFieldCount;
    if (amount) {
        fields[first + Currency] = std::to_string(amount->kind == Gems ? gems : gold);
        fields[first + Count] = std::to_string(amount->count);
    }
    fields[first + Stars] = "0";
    fields[first + Level] = "0";
}

static Fields FieldsOf(Deal& deal, const Achievement& achievement) {
    constexpr int worldMap = 1;
    constexpr const char *open = "0", *claimed = "2";
    constexpr std::size_t maxRewards = 3;
    Fields fields;
    fields[Id] = std::to_string(achievement.id);
    fields[Name] = achievement.text;
    fields[Now] = std::to_string(deal.counters[achievement.counter]);
    fields[Most] = std::to_string(achievement.times);
    fields[State] = deal.counters[ClaimedKey(achievement)] ? claimed : open;
    fields[Place] = std::to_string(worldMap);
    std::vector<Amount> prizes = RewardOf(achievement).amounts;
    for (auto& prize : prizes) prize = prize.For(deal.character);
    for (std::size_t i = 0; i < maxRewards; i++) WriteReward(fields, i, i < prizes.size() ? &prizes[i] : nullptr);
    return fields;
}

// Answers with a list for each field, separated by "|". It has the values of all achievements, separated by ",".
SCRIPT("Achievement/Version3/Character_AchievementList", "") {
    Deal deal(call);
    Fields lists;
    for (auto& achievement : achievements) {
        Fields values = FieldsOf(deal, achievement);
        for (std::size_t field = 0; field < FieldCount; field++) {
            std::erase(values[field], ',');
            lists[field] += values[field] + ",";
        }
    }
    for (auto& list : lists) {
        list.pop_back();  // the comma after the last value
        call.plain += (call.plain.empty() ? "" : "|") + list;
    }
}

}  // namespace sandbox
