#include <random>

#include "sandbox/economy/Benefits.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Reinforcement.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Belongings.h"

namespace sandbox {

constexpr int statCount = int(Reinforced::Size), gradeCount = 3, secondGrade = 2, maxFailures = 5, unlockPrice = 20000;
constexpr const char* statKeys[] = {"attack", "defense", "hp", "mp", "critDamage", "bossDamage"};

// Each stat can be raised in three grades. Each grade has levels of its own, whose bonuses add up.
struct Grade {
    int highest;                      // the highest level that a stat can reach in this grade
    int percentPerLevel, hpPerLevel;  // the bonus; whole numbers, because the panel shows no fractions
    int gold, diamonds;               // for the first level; the second costs twice as much, and so on
    int material, materialCount;      // what is paid instead, the same for each level; `material` 0: nothing
};
constexpr Grade gradeInfos[gradeCount] = {
    {25, 1, 40, 4000, 20, 0, 0}, {20, 1, 60, 0, 50, 0, 0}, {15, 1, 80, 0, 0, 610, 4}};

// `grade` and `statId` count from 1
static std::size_t IndexOfStat(int grade, int statId) { return std::size_t((grade - 1) * statCount + statId - 1); }
static int LevelOfStat(const Character& character, int grade, int statId) {
    auto& levels = character.reinforced;  // empty before the first attempt
    return IndexOfStat(grade, statId) < levels.size() ? levels[IndexOfStat(grade, statId)] : 0;
}
static void RaiseLevel(Character& character, int grade, int statId) {
    character.reinforced.resize(gradeCount * statCount);
    character.reinforced[IndexOfStat(grade, statId)]++;
}
static bool IsOpen(const Character& character, int grade) {
    return grade != secondGrade || character.secondReinforcement;
}

static int MaxLevelFor(const Character& character, int grade) {
    constexpr int levelsForEach = 3;
    return std::min(gradeInfos[grade - 1].highest, character.level / levelsForEach);
}

static double BonusAt(int grade, int statId, int level) {
    const Grade& info = gradeInfos[grade - 1];
    return std::min(level, info.highest) *
           (Reinforced(statId - 1) == Reinforced::Hp ? info.hpPerLevel : info.percentPerLevel);
}

double Reinforcement::Bonus(const Character& character, Reinforced stat) {
    double all = 0;
    int statId = int(stat) + 1;
    for (int grade = 1; grade <= gradeCount; grade++)
        all += BonusAt(grade, statId, LevelOfStat(character, grade, statId));
    return all;
}

static int LevelToTell(int grade, int level) {  // the game reads -1 as "the highest"
    return level < gradeInfos[grade - 1].highest ? level : -1;
}

struct Price {
    std::int64_t gold;
    int diamonds;
    int material, materialCount;  // what is paid instead; `material` 0: nothing
};
static Price PriceOf(int grade, int level) {
    const Grade& info = gradeInfos[grade - 1];
    return {std::int64_t(info.gold) * (level + 1), info.diamonds * (level + 1), info.material, info.materialCount};
}

bool Reinforcement::CanReinforce(const Character& character) {
    for (int grade = 1; grade <= gradeCount; grade++)
        for (int statId = 1; statId <= statCount; statId++) {
            const Grade& info = gradeInfos[grade - 1];
            int level = LevelOfStat(character, grade, statId);
            bool costsMoney = !info.material;  // only such levels count here
            if (!costsMoney || !IsOpen(character, grade) || level >= MaxLevelFor(character, grade)) continue;
            Price price = PriceOf(grade, level);
            if ((price.gold && character.gold >= price.gold) || character.gems >= price.diamonds) return true;
        }
    return false;
}

static Json StatToJson(const Character& character, int grade, int statId) {
    const int level = LevelOfStat(character, grade, statId);
    const Price price = PriceOf(grade, level);
    Json row;
    row["id"] = statId;
    row["grade"] = grade;
    row["comment"] = statKeys[statId - 1];
    row["level"] = LevelToTell(grade, level);
    row["now"] = BonusAt(grade, statId, level);
    row["next"] = BonusAt(grade, statId, level + 1);
    row["need_gold"] = std::to_string(price.gold);
    row["need_dia"] = price.diamonds;
    row["need_Item"] = price.material;
    row["need_ItemCount"] = price.materialCount;
    row["isOpen"] = IsOpen(character, grade) ? 1 : 0;
    return row;
}

ENTRY_PART {
    Json all;
    for (int grade = 1; grade <= gradeCount; grade++)
        for (int statId = 1; statId <= statCount; statId++) all["info"].Add(StatToJson(character, grade, statId));
    all["curCount"] = character.reinforceFailures;
    all["maxCount"] = maxFailures;
    call.answer["getCharacterUpgrade"] = std::move(all);
}

static bool Succeeds() {
    static std::mt19937 luck{std::random_device{}()};
    return std::uniform_int_distribution(0, 99)(luck) < Reinforcement::chance;
}

enum Currency { Material, Gold, Diamonds };

// Takes the price in this currency, or refuses. Saves all that it changes, except the character.
static void Pay(ScriptCall& call, Character& character, Counters& counters, int currency, const Price& price) {
    constexpr int goldLack = -16, gemLack = -17, materialLack = -22;
    if (currency == Gold) {
        if (character.gold < price.gold) call.Refuse(goldLack);
        character.gold -= price.gold;
    } else if (currency == Diamonds) {
        if (character.gems < price.diamonds) call.Refuse(gemLack);
        character.gems -= price.diamonds;
        counters["gems used"] += price.diamonds;
        counters.Save(call.store, character);
    } else {
        Belongings belongings = Belongings::Of(call.store, character);
        if (!Belongings::Take(belongings.materials, price.material, price.materialCount)) call.Refuse(materialLack);
        belongings.Save(call.store, character);
    }
}

static void RefuseUnlessPossible(ScriptCall& call, const Character& character, int grade, int statId, int currency) {
    constexpr int badRequest = -10, tooEarly = -671;
    if (grade < 1 || grade > gradeCount || statId < 1 || statId > statCount) call.Refuse(badRequest);
    const int level = LevelOfStat(character, grade, statId);
    const bool isHighest = level >= gradeInfos[grade - 1].highest;
    if (isHighest || !IsOpen(character, grade)) call.Refuse(badRequest);
    if (level >= MaxLevelFor(character, grade)) call.Refuse(tooEarly);
    if (currency < Material || currency > Diamonds) call.Refuse(badRequest);
    const Price price = PriceOf(grade, level);
    const bool costsMaterial = price.material;
    if (costsMaterial != (currency == Material)) call.Refuse(badRequest);
    if (currency == Gold && !price.gold) call.Refuse(badRequest);
}

// Returns whether the level was raised. Only the second grade can fail, and not again after so many failures in a row.
static bool TryToRaiseLevel(Character& character, int grade, int statId) {
    const bool canFail = grade == secondGrade && character.reinforceFailures < maxFailures;
    const bool hasFailed = canFail && !Succeeds();
    if (grade == secondGrade) character.reinforceFailures = hasFailed ? character.reinforceFailures + 1 : 0;
    if (!hasFailed) RaiseLevel(character, grade, statId);
    return !hasFailed;
}

static void AnswerWithLevel(Json& answer, int grade, int statId, int level) {
    const Price next = PriceOf(grade, level);
    answer["level"] = LevelToTell(grade, level);
    answer["value"] = BonusAt(grade, statId, level);
    answer["next_value"] = BonusAt(grade, statId, level + 1);
    answer["need_gold"] = next.gold;
    answer["need_dia"] = next.diamonds;
}

// Raises a stat by one level for gold, diamonds or a material. Each stat has levels in three grades, which add up.
SCRIPT("LoadPlayerData_SP/Player_Basic/Character_UpgradeStat", "characterUpgrade") {
    constexpr int attemptFailed = -670;
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    const int grade = call.Number("grade");  // 1 to 3: in which of its three grades the stat gets the level
    const int statId = call.Number("id"), currency = call.Number("currencyType");
    RefuseUnlessPossible(call, character, grade, statId, currency);

    Counters counters = Counters::Of(call.store, character);
    const Price price = PriceOf(grade, LevelOfStat(character, grade, statId));
    Pay(call, character, counters, currency, price);  // also saves the counters if it changes them
    const bool hasSucceeded = TryToRaiseLevel(character, grade, statId);
    Players::Save(call.store, account, character);

    call.answer["curCount"] = character.reinforceFailures;
    call.answer["gold"] = character.gold;
    call.answer["dia"] = character.gems;
    if (!hasSucceeded) {
        call.answer["retCode"] = attemptFailed;
        return;
    }
    AnswerWithLevel(call.answer, grade, statId, LevelOfStat(character, grade, statId));
    call.answer["CharacterStat"] = StatsToJson(StatsOf(character));
    call.answer["pointCheck"] = ClaimableGiftsToJson(counters, character);
}

// Opens the second grade.
SCRIPT("LoadPlayerData_SP/Player_Basic/Character_Upgrade_gradeUnlock", "Upgrade_gradeUnlock") {
    constexpr int badRequest = -10, gemLack = -17;
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    if (call.Number("grade") != secondGrade || character.secondReinforcement) call.Refuse(badRequest);
    if (character.gems < unlockPrice) call.Refuse(gemLack);
    Counters counters = Counters::Of(call.store, character);
    character.gems -= unlockPrice;
    character.secondReinforcement = true;
    counters["gems used"] += unlockPrice;
    counters.Save(call.store, character);
    Players::Save(call.store, account, character);
    call.answer["dia"] = character.gems;
    call.answer["pointCheck"] = ClaimableGiftsToJson(counters, character);
}

}  // namespace sandbox
