// Functions of the game's state that do more than set a value.
#include <numeric>

#include "engine/core/Time.h"
#include "engine/data/Json.h"
#include "engine/data/Settings.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Look.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Party.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Properties.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"

namespace GameInformation {

// --- Account, money, looks

void ReadGiftAlarms(const JSONNode& pointCheck) {
    ExistGiftForFirstCharged = pointCheck["first"].AsInt() == 1;
    ExistGiftForCharged = pointCheck["iap"].AsInt() == 1;
    ExistGiftForUsedDia = pointCheck["dia"].AsInt() == 1;
    ExistGiftForLevel = pointCheck["level"].AsInt() == 1;
}

void SetPlayerGold(std::int64_t gold) {
    if (gold != std::numeric_limits<std::int64_t>::max()) playerGold = gold;
    if (GoldRenewal) GoldRenewal();
}
void SetPlayerGem(int gem) {
    playerGem = gem;
    if (GoldRenewal) GoldRenewal();
}

std::string SwordAtlasName() { return CostumeSwordAtlasName.empty() ? swordAtlasName : CostumeSwordAtlasName; }

std::string HubRoomName() { return toCooperativeLobby ? "All:CooperationChannel1" : ChannelRoomName(); }

// --- Stages and their speed

int MaxStageAvailable() {
    return PartyLink::partyState == PartyState::NONE || !PartyLink::maxStage ? maxStageAvailable
                                                                             : PartyLink::maxStage();
}
void SetMaxStageAvailable(int stage) {
    if (stage != maxStageAvailable && PartyLink::partyState != PartyState::NONE && PartyLink::EmitChangeMaxStage)
        PartyLink::EmitChangeMaxStage(stage);
    maxStageAvailable = stage;
}

void SetTargetTime(const List<int>& times) {
    targetTime.resize(times.size());  // the times themselves don't count
    for (int i = 0; i < targetTime.Count(); i++) targetTime[i] = std::min(60 + 10 * i, 150);
}

bool isAutoPlay() { return PlayerSaveData::AutoPlay(); }
void SetisAutoPlay(bool on) { PlayerSaveData::SetAutoPlay(on); }

bool Forest2xSpeedOn() { return PlayerLevel > 19; }
bool Forest3xSpeedOn() { return BuffValue("FORESTSPEEDX3") > 0; }
bool Mine2xSpeedOn() { return BuffValue("MINESPEEDX2") > 0; }

SpeedType ForestSpeedMultiplier() {
    if (PartyLink::partyState == PartyState::MEMBER) return forestPartySpeedMultiplier;
    SpeedType chosen = PlayerSaveData::playerSaveData.ForestSpeedType;
    if (chosen == SpeedType::X1) return SpeedType::X1;
    bool wantsFastest = chosen != SpeedType::X2;  // also if the player has chosen nothing yet
    if (wantsFastest && Forest3xSpeedOn()) return SpeedType::X3;
    return Forest2xSpeedOn() ? SpeedType::X2 : SpeedType::X1;
}
void SetForestSpeedMultiplier(SpeedType speed) {
    PlayerSaveData::playerSaveData.ForestSpeedType = speed;
    PlayerSaveData::Save();
}

float TimeScaleRate() {
    if (PartyLink::partyState == PartyState::MEMBER) return PartyTimescale;
    SpeedType speed = ForestSpeedMultiplier();
    if (speed == SpeedType::X3) return 2.7f;
    return speed == SpeedType::X2 ? 1.7f : 1;
}
void SetTimeScaleRate(float rate) {
    PartyTimescale = rate;
    forestPartySpeedMultiplier = SpeedType::X1;
    // A little below what `TimeScaleRate` returns for each.
    if (rate > 1.6f) forestPartySpeedMultiplier = SpeedType::X2;
    if (rate > 2.6f) forestPartySpeedMultiplier = SpeedType::X3;
}

std::string MapFullName() {
    if (forestType == ForestType::CHAOSGATE) return Localization::Localize("Chaos gate");
    if (forestType == ForestType::DAILYDUNGEON) return Localization::Localize("Daily Dungeon");
    if (forestType == ForestType::EQUIPMENT) return Localization::Localize("Equipment Dungeon");
    if (forestType == ForestType::DESPAIRTOWER) return Localization::Localize("Despair Top");
    constexpr int stagesPerMap = GameManager::MAX_STAGE;
    return Format("{0} ({1}-{2})", mapName, StageAvailable / stagesPerMap + 1, StageAvailable % stagesPerMap + 1);
}

// --- Monsters of a stage

int CountMonstersFromWave(int wave) {
    int all = 0;
    for (; wave < monsterCountsByWave.Count(); wave++)
        all += std::accumulate(monsterCountsByWave[wave].begin(), monsterCountsByWave[wave].end(), 0);
    return all;
}

void InitMonsterInfoList() {
    monsterKinds.clear();
    monsterCountsByWave.clear();
    monsterNeedTokill = 0;
}

// --- Raid team, channels, limited product

static std::string Join(const List<std::string>& texts, const char* between) {
    std::string all;
    for (auto& text : texts) {
        if (&text != &texts.front()) all += between;
        all += text;
    }
    return all;
}

static std::string DescribeTeam(int bossType) {
    List<std::string> names;
    for (auto& member : teamMembers) names.Add(member.name);
    const std::string boss = bossType == 0 ? Localization::Localize("Argus") : "";
    return Format("{0},{1},{2},{3}", BossTeamData->TitleName, boss, teamMembers.Count(), Join(names, "-"));
}

// Makes a text such as "Hunters,Argus,2,Ann-Bob/Ann+35+", which the player's companions follow with "@" between them.
void SetBossString(int bossType) {
    if (BossTeamData && !teamMembers.empty()) BossTeamString = DescribeTeam(bossType);
    BossTeamString += "/" + FinalUsername + "+" + std::to_string(PlayerLevel) + "+";
    const List<std::string> companions = DescribeCompanions ? DescribeCompanions() : List<std::string>();
    for (int slot = 0; slot < companions.Count(); slot++) {
        const bool isSlotFree = companions[slot].empty(), isLastSlot = slot + 1 == companions.Count();
        if (!isSlotFree) BossTeamString += companions[slot] + (isLastSlot ? "" : "@");
    }
}

ChannelState GetChannelState(int players) {
    return players < ChannelPlayerCount[0]   ? ChannelState::Smooth
           : players < ChannelPlayerCount[1] ? ChannelState::Complex
                                             : ChannelState::Full;
}

void SetLimitedProduct(const JSONNode& data) {
    // Values that the message lacks stay as they were.
    auto read = [&](const char* key, int& value) {
        if (data.HasKey(key)) value = ToInt(data[key].AsDouble());
    };
    read("equipmentId", curLimitedProductItemId);
    if (data.HasKey("maxCount") && data.HasKey("curCount"))
        remainLimitedProductCount = std::max(0, ToInt(data["maxCount"].AsDouble() - data["curCount"].AsDouble()));
    read("percent", curLimitedProductPercent);
    read("bonusItemCount", limitedProductRewardCount);
    if (onLimitedProductChanged) onLimitedProductChanged();
}

// --- Play time and resets

static double playTimeReportedUntil = -1e9;  // the server knows all play time until then (Time::RealSecondsSinceStart)

void MarkPlayTimeReported(double until) {
    playTimeReportedUntil = until;
    Player_PlayTime = 0;
    if (SavePlayTime) Guard("play time", SavePlayTime);
}

static const bool playTimeResetRegistered =
    StateResets::Add(StateResets::Account, [] { MarkPlayTimeReported(Time::RealSecondsSinceStart()); });

void UpdateCharacter_Playtime(bool fromLobby) {
    constexpr double longAgo = -1e9;
    bool wasClockSetBack = playTimeReportedUntil > Time::RealSecondsSinceStart();
    if (wasClockSetBack) playTimeReportedUntil = longAgo;
    Player_PlayTime = ToInt(Time::RealSecondsSinceStart()) -
                      std::max(fromLobby ? ToInt(lobbyEnterTime) : 0, ToInt(playTimeReportedUntil));
    if (SavePlayTime) Guard("play time", SavePlayTime);
}

void ResetPetBuff() {
    for (float* bonus :
         {&PetAdditionalHpRegenToPlayer, &PetAdditionalMpRegenToPlayer, &PetAdditionalAttackDamageToPlayer,
          &PetAdditionalAttackSpeedToPlayer, &PetAdditionalCritDamageToPlayer, &PetAdditionalCritRateToPlayer,
          &PetAdditionalSkillBonusDamageToPlayer, &PetAdditionalHitRateToPlayer, &PetAdditionalDefToPlayer,
          &PetAdditionalDodgeRateToPlayer, &PetAdditionalArmorPointsToPlayer, &PetAdditionalReturnDamageToPlayer,
          &PetAdditionalPoisonToPlayer, &PetAdditionalStunToPlayer, &PetAdditionalFreezeToPlayer})
        *bonus = 0;
}

void ResetStatBonus() {
    skillDamageBonus = 0;
    stunBonus = 0;
    freezeBonus = 0;
    poisonBonus = 0;
    Dodge = 0;
    GoldDropBonus = 0;
    ExpBonus = 0;
    returnDamage = 0;
    hitRate = 0;
    SkillAdditionalAttack = 0;
    SkillAdditionalHPRegen = 0;
    SkillAdditionalHP = 0;
    SkillAdditionalDefense = 0;
    AccessoryATK = 0;
    power = 0;
    powerRank = 0;
    CostumeSwordAtlasName.clear();
}

void InitializeGameState() {
    CharSelHp = CharSelAtk = CharSelDef = {};
    CharSelMp = {};
    CharSelCrit = {};
    partyMembers.clear();
    partyMyNumberCheck.clear();
    otherPlayerListing.clear();
    otherPlayerListingName.clear();
    BackgroundMusic = Settings::GetFloat("GameInformation.BackgroundMusic", 1);
    SoundEffects = Settings::GetFloat("GameInformation.SoundEffects", 1);
    MaxCombo = ClearTime = List<int>(MAX_STAGENUM);
    SetTargetTime(List<int>(MAX_STAGENUM));
    PurchaseGoldPrice = {25, 40, 80};
    PurchaseGoldTotal = {250000, 500000, 1000000};
    PurchaseGemPrice = {35, 90, 200};
    PurchaseGemTotal = {35, 80, 180};
    cntSklGenStart++;  // the title begins once more
    InitMonsterInfoList();
}

}  // namespace GameInformation
