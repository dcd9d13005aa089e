// A stage from its preview to its reward. Players pay for a start; what was paid for can be cleared once.
#include <cmath>

#include "engine/core/ClassInfo.h"
#include "engine/core/Math.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/battle/Skills.h"
#include "sandbox/battle/stage/Loot.h"
#include "sandbox/battle/stage/PaidStage.h"
#include "sandbox/core/Tables.h"
#include "sandbox/flow/Money.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"
#include "sandbox/modes/Gate.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

constexpr int badRequest = -10, staminaLack = -45, stardustLack = -46;

RECORD(PaidStage, stage, before)
RECORD(WonStage, stage, before)

// --- Preview

static Json PrizeToJson(const Prize& prize) {
    Json row;
    auto tell = [&](std::string_view name, int grade, int level, std::string_view description = "") {
        row["inventory_Type_ID"] = int(prize.type);
        row["Equipment_Name"] = name;
        row["StarGrade_ID"] = grade;
        row["Required_Level"] = level;
        row["Equipment_Level"] = level;
        row["Description"] = description;
    };
    if (auto* kind = Catalogue::Find(Catalogue::Pieces(), prize.kind)) tell(kind->name, kind->grade, kind->level);
    if (auto* kind = Catalogue::Find(Catalogue::Companions(), prize.kind)) tell(kind->name, kind->grade, 1);
    if (auto* kind = Catalogue::Find(Catalogue::Potions(), prize.kind)) tell(kind->name, 1, 1);
    if (auto* kind = Catalogue::Find(Catalogue::Materials(), prize.kind)) tell(kind->name, 1, 1, kind->description);
    if (prize.type == Prize::Gold) tell("Gold", 1, 1);
    return row;
}
static Json PrizesToJson(int stage) {
    Json list;
    for (auto& prize : Loot::Of(stage)) list.Add(PrizeToJson(prize));
    return list;
}
static std::string Description(int map) {  // maps count from 0
    static const auto maps = ReadTopicTables("places")["MapInfo"];
    return maps[1 + map][1].AsText();
}

SCRIPT("Generate_Items/DropSystem/dropPreview_Multi", "dropPreview_Multi") {
    Players::RefuseUnlessSignedIn(call);
    int map = call.Number("map") - 1;
    if (map < 0 || map >= Progress::maps) call.Refuse(badRequest);
    Json& preview = call.answer["previewData"];
    int first = map * Progress::stagesPerMap;
    preview["MapDesc"] = Description(map);
    preview["Required_Sta"] = Progress::Stamina(first);
    for (int place = 0; place < Progress::stagesPerMap; place++) preview["StageList"].Add(PrizesToJson(first + place));
}

SCRIPT("Generate_Items/DropSystem/renew_DropPreview", "dropPreview") {
    Players::RefuseUnlessSignedIn(call);
    int stage = call.Number("stage") - 1;
    if (stage < 0 || stage >= Progress::stages) call.Refuse(badRequest);
    for (auto& prize : Loot::Of(stage)) {
        Json row = PrizeToJson(prize);
        row["Inventory_Type_ID"] = int(prize.type);
        row["Required_Sta"] = Progress::Stamina(stage);
        row["MapDesc"] = Description(stage / Progress::stagesPerMap);
        row["Required_Stardust"] = 0;
        call.answer["previewData"].Add(std::move(row));
    }
}

void Loot::AnswerWithDrops(ScriptCall& call, const Deal& deal, const std::vector<Find>& finds) {
    call.answer["dropCounterDisplay"] = int(finds.size());
    for (auto& [prize, upgrade, level] : finds) {
        Json told = PrizeToJson(prize), row;
        row["ItemName"] = told["Equipment_Name"];
        row["DropTypeItem"] = int(prize.type);
        row["ItemStarGradeID"] = told["StarGrade_ID"];
        row["EquipmentLevel"] = told["Equipment_Level"];
        row["ItemRequiredLevel"] = level ? Json(level) : told["Required_Level"];
        row["ItemCount"] = prize.count;
        row["goldDropCounter"] = prize.type == Prize::Gold ? prize.count : 0;
        call.answer["StringClientDisplay"].Add(std::move(row));
    }
    for (auto [key, bag] : {std::pair("WeaponOpenSlot", WeaponBag),
                            {"ArmorOpenSlot", ArmorBag},
                            {"CompanionOpenSlot", CompanionBag},
                            {"MaterialOpenSlot", MaterialBag},
                            {"ItemOpenSlot", PotionBag}})
        call.answer[key] = deal.Room(bag);
}

// --- The start

// A player starts a stage alone, and pays stamina for it.
SCRIPT("UpdatePlayerData_SP/Player_Stamina/renew_Character_UseStamina", "CharacterUseStamina") {
    constexpr int stardust = 610;
    if (!call.Field("infinityMode").empty()) return PayGateEntry(call);  // only the castle gate sends this field
    Deal deal(call);
    int stage = call.Number("stage"), cost = Progress::Stamina(stage);
    if (stage < 0 || stage > deal.character.stage) call.Refuse(badRequest);
    RegenerateStamina(deal.character);
    int missing = std::max(0, cost - deal.character.stamina);
    bool paysWithStardust = call.Number("use");  // one for each missing point
    if (missing && !paysWithStardust) call.Refuse(staminaLack);
    if (missing > deal.OwnedCount(stardust)) call.Refuse(stardustLack);
    deal.Use(stardust, missing);
    deal.character.stamina -= cost - missing;
    call.store.Put(std::to_string(deal.character.number), PaidStage{stage});
    deal.SaveAndAnswer();
    call.answer["stamina"] = deal.character.stamina;
}

// --- The clear

struct PartyInfo {  // the party that has won the stage
    int members = 1, newcomers = 0;
    static PartyInfo Of(ScriptCall& call) {
        return {std::clamp(call.Number("partyCount"), 1, 5), std::clamp(call.Number("newBieCount"), 0, 5)};
    }
    double Adds(int buffType) const {  // how much the party adds to this effect, in percent
        // Buffs for a party of two, three... and for one newcomer, two... Without others, there is no buff with the id.
        constexpr int partyOfTwo = 501, oneNewcomer = 600;
        return Buffs::Effect(partyOfTwo + 2 * (members - 2), buffType) +
               Buffs::Effect(oneNewcomer + newcomers - 1, buffType);
    }
};
constexpr int goldBuffType = 301, experienceBuffType = 501;

// Returns the factor by which buffs, the party and the character's things raise a reward.
static double RewardFactor(ScriptCall& call, const Character& character, const PartyInfo& party, int buffType,
                           Gain gain) {
    return 1 + (Buffs::Value(call.store, character, buffType) + party.Adds(buffType)) / 100 +
           StatsOf(character).gains[std::size_t(gain)];
}
static std::int64_t StageGold(ScriptCall& call, const Character& character, const PartyInfo& party, int stage) {
    constexpr double maxFactor = 2;
    return std::llround(LevelCurve::Gold(Progress::MonsterLevel(stage)) *
                        std::min(RewardFactor(call, character, party, goldBuffType, Gain::Gold), maxFactor));
}

// The character has got the drops of a stage that it had paid for. Now its game can report the clear. In a party, two
// stages can be paid for and two can wait for their report, as the leader may begin the next one early.
static void MarkPaidStageAsWon(Store& store, const Character& character, const PaidStage& paid, int stage) {
    std::string key = std::to_string(character.number);
    if (stage == paid.before)
        store.Put(key, PaidStage{paid.stage});  // the next one is not won yet
    else
        store.Remove<PaidStage>(key);
    int wonBefore = store.Get<WonStage>(key).value_or(WonStage()).stage;
    store.Put(key, WonStage{stage, wonBefore});
}

// Gives the drops of a stage that the player has just won. His game reports the clear afterwards.
SCRIPT("Generate_Items/DropSystem/renew_DropZone", "DropZone") {
    Deal deal(call);
    PaidStage paid = call.store.Get<PaidStage>(std::to_string(deal.character.number)).value_or(PaidStage());
    int stage = call.Number("stage") - 1;
    if (stage < 0 || (stage != paid.stage && stage != paid.before)) call.Refuse(badRequest);
    // Up to which stage the character has had the drops of a first clear, even if no clear was reported.
    int& firstClears = deal.counters["first finds"];
    bool isFirstClear = stage >= std::max(firstClears, int(deal.character.stars.size()));
    if (isFirstClear) firstClears = stage + 1;
    Loot::Drops drops = Loot::RollDrops(deal, stage, isFirstClear);
    for (auto& [prize, upgrade, level] : drops.finds)  // shows the gold that the clear will bring
        if (prize.type == Prize::Gold)
            prize.count = int(std::min<std::int64_t>(StageGold(call, deal.character, PartyInfo::Of(call), stage), 2e9));
    MarkPaidStageAsWon(call.store, deal.character, paid, stage);
    deal.SaveAndAnswer();
    if (drops.fullBagCode) call.answer["retCode"] = drops.fullBagCode;  // the player keeps the drops that had room
    Loot::AnswerWithDrops(call, deal, drops.finds);
}

static bool IsInTime(int stage, double seconds) { return seconds <= std::min(60 + 10 * stage, 150); }

// Returns the gold that the clear screen promises for time and health. Only the party's bonus is added to it.
static int RankBonusGold(int stage, double seconds, double health) {
    constexpr int unhurt = 250, unhurtButLate = 85;
    constexpr struct {
        double health;  // the rank is for those who have more
        int gold, late;
    } ranks[] = {{.94, 100, 85}, {.84, 85, 70}, {.69, 70, 55}, {.54, 55, 0}};
    bool isInTime = IsInTime(stage, seconds);
    if (health >= 1) return isInTime ? unhurt : unhurtButLate;
    for (auto& rank : ranks)
        if (health > rank.health) return isInTime ? rank.gold : rank.late;
    return 0;
}

struct StageClear {
    int stage, stars = 0, seconds = 0;  // stars: the player's record in this stage
    double health = 0;                  // the share of health that was left
    PartyInfo partyInfo;
    // Returns whether this fight was perfect, whatever the player's record is.
    bool IsPerfect() const { return health > .94 && IsInTime(stage, seconds); }
};

// The clear of this stage is reported. Another won stage may still wait for its report.
static void RemoveWonStage(Store& store, const Character& character, int stage) {
    std::string key = std::to_string(character.number);
    WonStage won = store.Get<WonStage>(key).value_or(WonStage());
    int waitingStage = stage == won.before ? won.stage : won.before;
    if (waitingStage < 0)
        store.Remove<WonStage>(key);
    else
        store.Put(key, WonStage{waitingStage});
}

// Counts the clear for achievements and daily missions.
static void CountClear(Counters& counters, const StageClear& clear, bool isFirst) {
    auto count = [&](const std::string& what) {
        counters[what]++;
        counters["today/" + what]++;
    };
    count("clears");
    if (clear.IsPerfect()) count("perfect");
    bool isLastOfMap = clear.stage % Progress::stagesPerMap == Progress::stagesPerMap - 1;
    if (!isLastOfMap) return;
    counters["today/maps"]++;
    if (isFirst) counters["maps"]++;  // counts each map once
}

// Notes the player's best result in this stage, and opens the next stage.
static void RaiseRecords(Character& character, const StageClear& clear) {
    bool isFirst = clear.stage >= int(character.stars.size());
    if (isFirst) character.stars.resize(std::size_t(clear.stage) + 1);
    int& stars = character.stars[std::size_t(clear.stage)];
    stars = std::max(stars, clear.stars);
    character.stage = std::clamp(clear.stage + 1, character.stage, Progress::stages - 1);
}
static std::int64_t GoldFor(ScriptCall& call, const Character& character, const StageClear& clear) {
    double rankGold = RankBonusGold(clear.stage, clear.seconds, clear.health);
    double partyBonus = PartyInfo{clear.partyInfo.members}.Adds(goldBuffType) / 100;  // newcomers add nothing here
    return StageGold(call, character, clear.partyInfo, clear.stage) + engine::RoundToInt(rankGold * (1 + partyBonus));
}
static std::int64_t ExperienceFor(ScriptCall& call, const Character& character, const StageClear& clear) {
    double factor = RewardFactor(call, character, clear.partyInfo, experienceBuffType, Gain::Experience) +
                    StatsOf(character).gains[std::size_t(Gain::StageExperience)];
    return std::llround(double(Progress::ExperienceOf(clear.stage)) * factor);
}

// Gives the reward for a stage that was won, and returns how many levels the character has gained.
static int GiveClearReward(ScriptCall& call, Deal& deal, const StageClear& clear) {
    Character& character = deal.character;
    bool isFirst = clear.stage >= int(character.stars.size());
    RemoveWonStage(call.store, character, clear.stage);
    RaiseRecords(character, clear);
    CountClear(deal.counters, clear, isFirst);
    AddMoney(character.gold, GoldFor(call, character, clear));
    int gainedLevels = AddExperience(character, ExperienceFor(call, character, clear));
    for (auto& companion : deal.own.companions) {
        bool isInTeam = companion.place;
        if (isInTeam) companion.level = std::clamp(companion.level + 1, 1, character.level);
    }
    return gainedLevels;
}

void FinishInterruptedStageClear(ScriptCall& call) {
    std::string key = std::to_string(Players::CharacterInPlay(call, Players::Of(call)).number);
    while (auto won = call.store.Get<WonStage>(key)) {  // `GiveClearReward` removes one stage from it
        Deal deal(call);
        int earlier = won->before < 0 ? won->stage : won->before;
        GiveClearReward(call, deal, {.stage = earlier});
        deal.Save();
        Guilds::Count(call.store, deal.character, Guilds::Stages);
    }
}

static StageClear ReadClear(ScriptCall& call, int stage) {
    double maxHealth = std::max(1., std::atof(call.Field("maxHP").c_str()));
    return {.stage = stage,
            .stars = std::clamp(call.Number("stageStar"), 0, 3),  // the game sends a text such as "3stars"
            .seconds = call.Number("clearTime"),
            .health = std::atof(call.Field("CurrentHP").c_str()) / maxHealth,
            .partyInfo = PartyInfo::Of(call)};
}
static void StatsAfterClearToJson(Json& answer, const Character& character) {
    Stats stats = StatsOf(character);
    answer["LevelUp_STR"] = stats.strength;
    answer["LevelUp_INT"] = stats.intelligence;
    answer["LevelUp_VIT"] = stats.vitality;
    answer["LevelUp_DEX"] = stats.dexterity;
    answer["LevelUp_AGI"] = stats.agility;
    answer["LevelUp_CRITDMG"] = stats.criticalDamage;
}

// Returns whether the player has won this stage and its clear is not reported yet. Two stages can wait for their
// report, because a party's leader may begin the next one early.
static bool IsClearExpected(Store& store, const Character& character, int stage) {
    WonStage won = store.Get<WonStage>(std::to_string(character.number)).value_or(WonStage());
    bool isLastWon = stage == won.stage, isWonBefore = stage == won.before;
    return stage >= 0 && (isLastWon || isWonBefore);
}

// The game reports that its player has cleared a stage, and gets the reward.
SCRIPT("Achievement/Part2/renew_StageClear_Achievements", "StageClear") {
    constexpr int skillUnlockedCode = 5;
    Deal deal(call);
    Character& character = deal.character;
    int stage = call.Number("stagenum") - 1;
    if (!IsClearExpected(call.store, character, stage)) call.Refuse(badRequest);  // ends the script
    bool isFirstClear = stage >= int(character.stars.size());  // asked now, as the reward adds the stage's stars
    int gainedLevels = GiveClearReward(call, deal, ReadClear(call, stage));
    deal.SaveAndAnswer();
    Guilds::Count(call.store, character, Guilds::Stages);

    Json& answer = call.answer;
    answer["levelup"] = gainedLevels ? 1 : 0;
    answer["Player_Level"] = character.level;
    answer["Player_Exp"] = character.experience;
    answer["Result_Gold"] = character.gold;
    answer["IsFirstClear"] = isFirstClear ? 1 : 0;
    answer["Player_Skill_Point"] = character.skillPoints;
    StatsAfterClearToJson(answer, character);
    bool unlocksSkill = UnlocksSkill(character.level - gainedLevels, character.level);
    answer["LevelUp_SKILLPOINTS"] = unlocksSkill ? skillUnlockedCode : 0;
}

SCRIPT("Revive/renew_Revive", "Revive") {
    constexpr int diamonds = 5;  // the price that the panel shows
    Deal deal(call);
    deal.PayDiamonds(diamonds);
    deal.SaveAndAnswer();
}

SCRIPT("Test/errorReport", "errorReport") { engine::Log("a game reports: " + call.Field("errorText")); }

}  // namespace sandbox
