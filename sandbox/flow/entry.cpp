// A character enters play: what the loading scene asks, step by step.
#include "sandbox/flow/Entry.h"

#include <algorithm>
#include <cmath>

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/battle/stage/PaidStage.h"
#include "sandbox/events/Running.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/ServerTime.h"
#include "sandbox/flow/Stats.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/modes/Opponents.h"
#include "sandbox/social/Daily.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

SCRIPT("InsertNewData/renew_LoadPlayerCharacterStatus", "loadCharacter") {
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    if (call.Number("intro") == 1 && !character.intro) {  // the player has seen the opening story
        character.intro = 1;
        Players::Save(call.store, account, character);
    }
    call.answer["charstat"] = character.made ? 1 : 0;
    Guilds::AnswerWithGuildStatus(call, character);
}

void Begin(Store& store, Character& character, bool isGuided) {
    character.made = true;
    character.gold = 1000;
    character.gems = 10;
    character.stamina = maxStamina;
    character.staminaAt = ServerTime();
    Belongings belongings = Belongings::First(store);
    if (isGuided) StartNewcomerGuide(store, character, belongings);
    belongings.Dress(character);
    belongings.Save(store, character);
}

SCRIPT("InsertNewData/Insert_New_Player_Character/renew_Add_New_Player_Character", "addNewPlayerCharacter") {
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    if (character.made) return;
    Begin(call.store, character, newcomerGuideEnabled);
    Players::Save(call.store, account, character);
}

// Returns whether the guide still has to teach this lesson.
static bool IsLessonDue(int lesson, const Character& character, Counters& counters) {
    constexpr int forBeginners[] = {0, 6, 8, 9, 10, 11}, experiencedLevel = 30;
    constexpr int aboutLaterFeatures[] = {13, 14, 17}, strengthening = 14;
    constexpr int firstSmithLesson = 1, lastSmithLesson = 5;  // about what the smith can do
    auto isOneOf = [&](auto& lessons) { return std::ranges::find(lessons, lesson) != std::end(lessons); };
    if (counters["guide/" + std::to_string(lesson)]) return false;
    if (isOneOf(forBeginners)) return character.level < experiencedLevel;
    if (isOneOf(aboutLaterFeatures)) {
        bool hasStrengthened = std::ranges::any_of(character.reinforced, [](int level) { return level; });
        if (lesson == strengthening && hasStrengthened) return false;
        return newcomerGuideEnabled || counters["guide/offered"];
    }
    return lesson >= firstSmithLesson && lesson <= lastSmithLesson;
}

// Counts today as a day of attendance, unless it was counted before. Returns whether it was counted now.
static bool CountAttendance(Character& character) {
    const std::string today = Today();
    // While the clock is wrong, `today` can jump ahead and back again. No day counts twice.
    const bool isNewDay = today > character.seenDay && today != character.lastDay;
    character.seenDay = today;
    if (!isNewDay) return false;
    character.lastDay = today;
    character.days++;
    return true;
}

// Counts the day of attendance and gives its gift. Also says which lessons the guide still has to teach.
SCRIPT("Login/renew_ProcessAttendanceComp", "ProcessAttendance") {
    constexpr int alreadyHere = -57, lessons = 18;
    call.answer["now"] = engine::DateTime::Now().ToString();
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    const bool isNewDay = CountAttendance(character);
    Players::Save(call.store, account, character);
    if (isNewDay)
        GiveDailyGift(call, character.days);
    else
        call.answer["retCode"] = alreadyHere;
    Counters counters = Counters::Of(call.store, character);
    call.answer["event"] = HasStorePageVisitGift(counters, character) ? 1 : 0;
    call.answer["Tutorial_ID"] = CompletedGuideSteps(call.store, character);
    for (int lesson = 0; lesson < lessons; lesson++) {
        Json row;
        row["isDone"] = IsLessonDue(lesson, character, counters) ? 0 : 1;
        call.answer["TutorialGuide"].Add(std::move(row));
    }
}

static Json BasicStatsToJson(const Character& character, const Belongings& own) {
    Json stat;
    stat["Char_ID"] = character.number;
    Stats stats = StatsOf(character);
    stat["Char_STR"] = stats.strength;
    stat["Char_INT"] = stats.intelligence;
    stat["Char_VIT"] = stats.vitality;
    stat["Char_DEX"] = stats.dexterity;
    stat["Char_AGI"] = stats.agility;
    stat["Char_CRITDMG"] = stats.criticalDamage;
    stat["Char_LEVEL"] = character.level;
    stat["Char_PVPCLASS"] = "Bronze";
    stat["Char_GOLD"] = character.gold;
    stat["Char_GEM"] = character.gems;
    stat["Char_SKILLPOINTS"] = character.skillPoints;
    stat["Char_EXP"] = character.experience;
    stat["Char_CurSta"] = character.stamina;
    stat["Char_MaxSta"] = maxStamina;
    stat["Char_TimeSta"] = int(ServerTime() - character.staminaAt) % secondsPerStamina;
    stat["Char_CooldownSta"] = secondsPerStamina;
    for (auto [name, bag] : {std::pair("Weapon", WeaponBag),
                             {"Armor", ArmorBag},
                             {"Items", PotionBag},
                             {"Material", MaterialBag},
                             {"Pet", CompanionBag},
                             {"Accessory", AccessoryBag},
                             {"Costume", CostumeBag}})
        stat[engine::Format("Char_{0}_Inventory", name)] = own.Places(bag);
    stat["isEventMessage"] = 0;
    stat["Party_ID"] = "";
    stat["Movement_Speed"] = own.RunSpeed();
    stat["Movement_Speed_Scale"] = 1;
    stat["Attack_Speed_Scale"] = 1;
    stat["Chat_RepPointsCooldown"] = 0;
    stat["Total_ReputationEvent_Points"] = 60;
    return stat;
}

static Json StarsToJson(const Character& character) {
    Json list, first;
    first["unlockStage"] = character.stage;  // in the first row, the highest open stage
    list.Add(std::move(first));
    for (std::size_t i = 0; i < character.stars.size(); i++) {
        int stars = character.stars[i];
        Json cleared;
        cleared["unlockStage"] = int(i) + 1;
        cleared["starGrade"] = std::to_string(stars) + (stars > 1 ? "stars" : "star");
        list.Add(std::move(cleared));
    }
    return list;
}

static Json StyleToJson(const Character& character) {
    Json style;
    style["Hair_Style"] = character.hair;
    style["Face_Style"] = character.face;
    return style;
}

static void AnswerWithOwnCharacter(ScriptCall& call, Account& account) {
    Character character = Players::CharacterInPlay(call, account);
    RegenerateStamina(character);
    Belongings own = Belongings::Of(call.store, character);
    character.guildBuffs = Guilds::BuffsOf(call.store, character);
    own.Dress(character);  // its things may be stronger or weaker after an update
    Players::Save(call.store, account, character);
    call.answer["IAPLevelPopupList"] = Json::Array();
    call.answer["Character_Basic_Stat"] = BasicStatsToJson(character, own);
    call.answer["CharacterStat"] = StatsToJson(StatsOf(character));
    call.answer["EquippedCharacter_Style"] = StyleToJson(character);
    call.answer["Stage_Clear_Stars"] = StarsToJson(character);
    own.EntryDataToJson(call.answer, character);
    for (auto addFeaturesPart : EntryAnswerParts::All()) addFeaturesPart(call, character);
}

// Answers with everything about the player's own character, or with another one as an opponent.
SCRIPT("LoadPlayerData_SP/Player_Basic/renew_Character_Basic_Info", "Character_Basic_Info") {
    Account& account = Players::Of(call);
    const bool isAboutOther = call.Field("isMine") == "0" && !call.Field("name").empty();
    if (isAboutOther)
        return AnswerWithOpponent(call, Players::CharacterInPlay(call, account),
                                  Players::RequestedCharacter(call, "chargen"));
    FinishInterruptedStageClear(call);  // first, so that the answer has its reward
    AnswerWithOwnCharacter(call, account);
}

SCRIPT("LoadPlayerData_SP/Player_Basic/Character_Stat", "Character_Stat") {
    Account& account = Players::Of(call);
    call.answer = StatsToJson(StatsOf(Players::CharacterInPlay(call, account)));
}

SCRIPT("UpdatePlayerData_SP/Player_Stamina/renew_update_character_stamina", "characterUpdateStamina") {
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    RegenerateStamina(character);
    Players::Save(call.store, account, character);
    call.answer["stamina"] = character.stamina;
    call.answer["stamina_time"] = int(ServerTime() - character.staminaAt);
    call.answer["Char_CooldownSta"] = secondsPerStamina;
}

SCRIPT("Login/renew_Initial_Characters_Data", "Initial_Tutorial") {
    call.answer["Tutorial_ID"] = CompletedGuideSteps(call.store, Players::CharacterInPlay(call, Players::Of(call)));
}

SCRIPT("UpdatePlayerStatus/renew_PlayerStatus_Online_TimeIn", "statusOnlineTimeln") {
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    character.location = "Lobby";
    Players::Save(call.store, account, character);
}

}  // namespace sandbox
