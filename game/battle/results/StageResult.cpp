#include "game/battle/results/StageResult.h"

#include <cmath>

#include "game/battle/buffs/BuffManager.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/records/PartyState.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Party.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;

StageResult& StageResult::Now() {
    static auto& result = *new StageResult;
    return result;
}

static int StarsOf(const StageResult& result, bool inTime) {
    constexpr struct {
        double health;
        int starsInTime, late;
    } table[] = {{.94, 3, 2}, {.84, 2, 2}, {.69, 2, 1}, {.54, 1, 0}};
    for (auto& row : table)
        if (result.health > result.maxHealth * row.health) return inTime ? row.starsInTime : row.late;
    return 0;
}

// A stage keeps the best number of stars that was ever reached.
static void SaveStars(int stage, int won) {
    constexpr const char* names[] = {"0star", "1star", "2stars", "3stars"};
    while (StageStarCtr.Count() <= stage) StageStarCtr.Add("");
    std::string& record = StageStarCtr[stage];
    int before = record.empty() ? 0 : record[0] - '0';
    if (record.empty() || won > before) record = names[won];
    StageStarAcount += std::max(won - before, 0);
}

struct RankRow {
    const char* name;
    double health;
    int gold;
};
static const RankRow& RankOf(const StageResult& result, bool inTime) {
    static constexpr RankRow ranks[] = {{"SS", 1, 250}, {"S", .94, 100}, {"A", .84, 85},
                                        {"B", .69, 70}, {"C", .54, 55},  {"D", -1, 0}};
    const bool isUnhurt = std::floor(result.health) == std::floor(result.maxHealth);
    if (inTime && isUnhurt) return ranks[0];
    constexpr std::size_t last = std::size(ranks) - 1;
    std::size_t rank = 1;
    while (rank < last && result.health <= result.maxHealth * ranks[rank].health) rank++;
    return ranks[inTime ? rank : std::min(rank + 1, last)];  // who is late loses a rank
}

static float PartyGoldBonus() {
    const int members = PartyLink::memberCount ? PartyLink::memberCount() : 0;
    if (members < 2) return 0;
    const int buffOfParty = 497 + 2 * members;  // 501 for two members, 503 for three...
    float bonus = 0;
    for (auto& effect : BuffManager::Instance().GetBuff(buffOfParty).effects)
        if (effect.type == BuffType::GOLDUP) bonus = effect.value / 100;
    return bonus;
}

void StageResult::Keep() {
    StageResult& now = Now() = {};
    now.stage = StageAvailable;
    const bool isTutorial = GameManager::IsTutorial();  // this fight always counts as perfect, and pays the same
    now.health = isTutorial ? MaxHp : CurHp;
    now.maxHealth = MaxHp;
    now.seconds = now.stage < ClearTime.Count() ? ClearTime[now.stage] : 0;
    now.level = PlayerLevel;
    now.experience = Expirience;
    now.partySize = PartyTotalPlayerAfterFinishStage;
    const bool hasTimeLimit = now.stage < targetTime.Count();
    const bool inTime = isTutorial || !hasTimeLimit || now.seconds <= targetTime[now.stage];
    now.stars = StarsOf(now, inTime);
    SaveStars(now.stage, now.stars);
    const RankRow& rank = RankOf(now, inTime);
    now.rank = rank.name;
    constexpr int tutorialGold = 325;
    now.gold = isTutorial ? tutorialGold : RoundToInt(float(rank.gold) * (1 + PartyGoldBonus()));
    auto stage = GeneratorParent::forestGenerator;
    if (stage && !isTutorial) now.gold += stage->tempGold;  // what the player has picked up
}
