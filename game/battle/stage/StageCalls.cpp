#include "game/battle/stage/StageCalls.h"

#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/device/Device.h"
#include "engine/net/events/EventClient.h"
#include "game/battle/results/AchievementNotification.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/results/StageResult.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StageLoot.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/records/PartyState.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/reports/OutsideServices.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/stage/WorldMapDropPreviewManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/WWWUtility.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

constexpr int stagesPerMap = 15;

static bool IsStageScene() { return Scenes::Active() == "Forest" || Scenes::Active() == "CooperativeForest"; }

// --- Before a stage

static void ReadPartyStamina(const JSONNode& data, const renewForest::StaminaOfParty& action) {
    std::map<int, int> enough;
    std::map<int, std::string> names;
    bool lacks = false;
    for (int i = 0; i < data["resultValue"].Count(); i++) {
        int id = data["partyId"][i].AsInt();
        enough[id] = data["resultValue"][i].AsInt();
        names[id] = data["partyNames"][i].AsText();
        const bool hasEnough = enough[id] >= 1;
        if (!hasEnough) lacks = true;
    }
    action(lacks, enough, names);
}

Task renewForest::PartyStaminaCheck(int stage, std::string PartyName, StaminaOfParty action) {
    const bool isDailyDungeon = stage < 0;
    const int difficulty = isDailyDungeon ? DailyDungeonData::Instance().difficulty : -1;
    co_await Ask({.script = "Party/partyStaminaCheck",
                  .root = "partyStaminaCheck",
                  .form = {{"party", std::move(PartyName)},
                           {"stage", std::to_string(isDailyDungeon ? stage : stage + 1)},
                           {"difficulty", std::to_string(difficulty)}},
                  .quiet = true,
                  .take = [action](const JSONNode& data) { ReadPartyStamina(data, action); }});
}

Task renewForest::DropPreviewMap(int MapNumber, std::function<void()> action) {
    co_await WWWUtility::PostQueued("Generate_Items/DropSystem/dropPreview_Multi",
                                    {{"uuid", userUniqueID}, {"map", std::to_string(MapNumber)}},
                                    [MapNumber, action](const std::string& answer) {
                                        JSONNode data = WWWUtility::Open(answer, "dropPreview_Multi");
                                        WorldMapDropPreviewManager::Instance().SetData(MapNumber, data["previewData"]);
                                        if (action) action();
                                    });
}

static void ReadDropPreview(const std::string& answer) {
    JSONNode rows = WWWUtility::Open(answer, "dropPreview")["previewData"];
    PlayerRequiredStamina = rows[0]["Required_Sta"].AsInt();
    for (int i = 0; i < rows.Count(); i++) {
        StageLoot::itemLootName.Add(rows[i]["Equipment_Name"].AsText());
        StageLoot::starValue.Add(rows[i]["StarGrade_ID"].AsText());
        StageLoot::itemRewardCount.Add(rows[i]["Inventory_Type_ID"].AsText());
        StageLoot::itemReqLevel.Add(rows[i]["Required_Level"].AsText());
    }
}

Task renewForest::DropPreview(int stage) {
    co_await WWWUtility::Post("Generate_Items/DropSystem/renew_DropPreview",
                              {{"uuid", userUniqueID}, {"stage", std::to_string(stage + 1)}}, ReadDropPreview);
}

Task renewForest::SetRequiredStamina() {
    auto& maps = WorldMapDropPreviewManager::Instance();
    int map = StageAvailable / stagesPerMap + 1;
    if (!maps.Has(map)) co_await Connecting::CoverIfSlow(DropPreviewMap(map));
    PlayerRequiredStamina = maps.GetRequireStamina();
}

// --- After a stage

namespace {
// How many players have won the stage, and how many of them are new to the game.
void AddPartyFields(FormFields& form) {
    int members = PartyLink::memberCount ? PartyLink::memberCount() : 0;
    form.push_back({"partyCount", std::to_string(std::max(members, 1))});
    form.push_back({"newBieCount", std::to_string(members ? PartyLink::newbieCount() : int(AmINewbie))});
}

// Whether the answer cannot be read; if so, the server's owners get a report.
bool ReportIfUnreadable(const char* script, const Answer& answer) {
    if (answer.code != 0 || !answer.data.IsMissing()) return false;
    CoroutineHandler::Instance()->RunCoroutine(renewForest::textErrorPhp(script, ""));
    return true;
}

List<DropItem> ReadDrops(const JSONNode& data) {
    const bool hasDrops = data["dropCounterDisplay"].AsInt() > 0;
    if (!hasDrops) return {};
    List<DropItem> drops;
    const JSONNode rows = data["StringClientDisplay"];
    for (int i = 0; i < rows.Count(); i++) {
        const JSONNode row = rows[i];
        DropItem drop{row["ItemName"].AsText(), DropItem::Grade(row["ItemStarGradeID"].AsInt())};
        drop.assetType = row["DropTypeItem"].AsInt();
        drop.equipmentLevel = row["EquipmentLevel"].AsInt();
        if (drop.assetType == DropItem::EventItem) DropItem::onEventItemDropped();  // its bag will be loaded again
        if (drop.assetType <= DropItem::Companion)
            drop.requiredLevel = row["ItemRequiredLevel"].AsInt();
        else
            drop.itemCount = row[drop.assetType == DropItem::Currency ? "goldDropCounter" : "ItemCount"].AsLong();
        drops.Add(std::move(drop));
    }
    return drops;
}

}  // namespace

void renewForest::ShowDrops(const JSONNode& data) {
    if (!IsStageScene()) return;
    auto manager = UIScreenManager::Instance();
    manager->Show("DropSystemPanel");
    auto screen = manager->Open<DropSystemScreen>("DropSystemPanel");
    if (!screen) return;
    screen->AddDropItems(ReadDrops(data));
    screen->weaponInventorySlotLeft = data["WeaponOpenSlot"].AsInt();
    screen->armorInventorySlotLeft = data["ArmorOpenSlot"].AsInt();
    screen->companionInventorySlotLeft = data["CompanionOpenSlot"].AsInt();
    screen->materialInventorySlotLeft = data["MaterialOpenSlot"].AsInt();
    screen->itemInventorySlotLeft = data["ItemOpenSlot"].AsInt();
    screen->InitializeDrop();
}

Task renewForest::TellDropsInNextScene() {
    Ref<ForestGenerator> last = GeneratorParent::forestGenerator;  // null once its scene has closed
    co_await Until([last] {
        auto next = GeneratorParent::forestGenerator;
        const bool isLoading = last || (next && !next->entranceComplete);
        return !isLoading && TopNotificationManager::HasInstance() && !StageResult::Now().asking.Running();
    });
    std::string words;
    for (auto& drop : ReadDrops(StageResult::Now().drops)) {
        words += (words.empty() ? ": " : ", ") + Localization::Localize(drop.dropName);
        if (drop.itemCount > 1) words += " x" + GameFormulas::DamageViewTypeNotColor(double(drop.itemCount));
    }
    if (!words.empty()) TopNotificationManager::ShowText(Localization::Localize("What you have won") + words);
}

// Winning the tutorial's fight also clears the first stage.
static Task ReportFirstFight() {
    constexpr int firstStage = 0;
    StageResult::Now().drops = co_await AchievementNotification::DoneFirstFight();
    renewForest::UnlockNextStage(firstStage);
}

// If a bag is full, the player still gets the other drops, and the stage still counts as won.
Task renewForest::DropZone() {
    if (!TutorialDone()) co_return co_await ReportFirstFight();
    constexpr const char* script = "Generate_Items/DropSystem/renew_DropZone";
    const List<int> fullBags{-42, -41, -40, -39, -38, -21};
    // a copy, because a party may win the next stage before the answer comes
    const StageResult result = StageResult::Now();
    FormFields form{{"stage", std::to_string(result.stage + 1)}};
    AddPartyFields(form);
    // So the skills are loaded again. It is reset before the request, not after it: by then the panel "Skills" may be
    // open, which saves nothing while this is false.
    SkillsDataHandler::Instance().isFirstLoadSkillsInventory = false;
    Answer drops = co_await Ask(
        {.script = script, .root = "DropZone", .form = std::move(form), .quiet = true, .failedAttemptCodes = fullBags});
    if (ReportIfUnreadable(script, drops))
        DynamicErrorScreen::Say("The connection to the server is unstable. You'll be moved to the lobby.", BackToLobby);
    const bool isRefused = !drops && !fullBags.Contains(drops.code);
    if (isRefused) co_return;
    StageResult::Now().drops = drops.data;
    co_await StageClear(result);
}

static void ApplyLevelUp(const JSONNode& data) {
    BaseStrength = data["LevelUp_STR"].AsInt();
    BaseIntelligence = data["LevelUp_INT"].AsInt();
    BaseVitality = data["LevelUp_VIT"].AsInt();
    BaseDexterity = data["LevelUp_DEX"].AsInt();
    BaseAgility = float(data["LevelUp_AGI"].AsDouble());
    BaseCriticalDamage = float(data["LevelUp_CRITDMG"].AsDouble());
    constexpr int pointsWithNewSkill = 5;
    const bool opensSkill = data["LevelUp_SKILLPOINTS"].AsInt() == pointsWithNewSkill;
    auto driver = GeneratorParent::forestGenerator;
    if (driver && opensSkill) driver->isNewSkill = true;
}

void renewForest::UnlockNextStage(int clearedStage) {
    int next = std::min(clearedStage + 1, GameManager::MAX_STAGENUM - 1);
    ChangeStageAvail = std::max(ChangeStageAvail, next);
    if (MaxStageAvailableMyValue() < next) SetMaxStageAvailable(next);
}

static void ApplyStageClear(const JSONNode& data, int stage) {
    renewForest::UnlockNextStage(stage);
    PlayerLevel = data["Player_Level"].AsInt();
    Expirience = data["Player_Exp"].AsLong();
    SetPlayerGold(data["Result_Gold"].AsLong());
    FirebaseAnalyticsManager::StageClear(PlayerLevel, stage + 1, data["IsFirstClear"].AsInt());
    renewForest::ResetAchievementValue();
    SkillsDataHandler::Instance().playerAvailableSP = data["Player_Skill_Point"].AsInt();
    const bool hasNewLevel = data["levelup"].AsInt() == 1;
    if (!hasNewLevel) return;
    ApplyLevelUp(data);
    GameInfoProperties::SetProperties();  // shows the other players the new level
    FirebaseAnalyticsManager::LevelUp(PlayerLevel);
    if (PlayerLevel == 10) FirebaseAnalyticsManager::Level10();
    if (PlayerLevel == 15) AdBrix::Level15Achieved();
    if (PlayerLevel == 20) FirebaseAnalyticsManager::Level20();
    EventClient::Game().Emit("LEVELUP", "{\"level\":" + std::to_string(PlayerLevel) + "}");
}

static FormFields ClearReport(const StageResult& result) {
    auto driver = GeneratorParent::forestGenerator;
    FormFields form{
        {"stagenum", std::to_string(result.stage + 1)},
        {"stageStar", result.stage < StageStarCtr.Count() ? StageStarCtr[result.stage] : "0star"},  // best grade
        {"stageAvail", std::to_string(std::max(ChangeStageAvail, result.stage + 1))},
        {"totalUsedSkill", std::to_string(driver ? driver->skillKills : 0)}};
    AddPartyFields(form);
    form.push_back({"clearTime", std::to_string(result.seconds)});
    form.push_back({"CurrentHP", ToText(std::floor(result.health))});
    form.push_back({"maxHP", ToText(std::floor(result.maxHealth))});
    return form;
}

Task renewForest::StageClear(StageResult result) {
    constexpr const char* script = "Achievement/Part2/renew_StageClear_Achievements";
    PartyTotalPlayerAfterFinishStage++;  // one more player has finished the stage
    // The next fight loads the companions with their new strength, and the answer brings the bags with the drops.
    PetInventoryDataHandler::Instance().isFirstEquipLoadPetInventory = false;
    Answer clear =
        co_await Ask({.script = script,
                      .root = "StageClear",
                      .form = ClearReport(result),
                      .bags = InventoryDataHandler::everything | InventoryDataHandler::companions,
                      .quiet = true,
                      .take = [stage = result.stage](const JSONNode& data) { ApplyStageClear(data, stage); }});
    if (ReportIfUnreadable(script, clear)) ResetAchievementValue();
    const int noAnswer = Answer().code;  // as when the player changed to another character meanwhile
    if (clear.code != noAnswer && !clear) LogError("the clear of a stage was refused");
}

static void ReportNewLevel(int levelBefore) {
    JsonValue news;
    news["beforelevel"] = std::to_string(levelBefore);
    news["afterlevel"] = std::to_string(PlayerLevel);
    news["charname"] = FinalUsername;
    news["class"] = PlayerClassRank;
    EventClient::Game().Emit("LEVELUP", news.Text());
}

Task renewForest::PlayerLevelUP(int charLevelholder) {
    FormFields form{{"curlevel", std::to_string(PlayerLevel)}};
    auto driver = GeneratorParent::forestGenerator;
    const bool isInStage = driver && (SceneName == "Forest" || SceneName == "CooperativeForest");
    if (isInStage) form.push_back({"stage", driver->stageName});
    form.push_back({"cursp", std::to_string(SkillsDataHandler::Instance().playerAvailableSP)});
    Answer newLevel = co_await Ask({.script = "UpdatePlayerData_SP/Player_BasicInfo/renew_Player_Levelup",
                                    .root = "Levelup_Stats",
                                    .form = std::move(form),
                                    .take = [](const JSONNode& data) {
                                        ApplyLevelUp(data);
                                        SkillsDataHandler::Instance().playerAvailableSP =
                                            data["LevelUp_SKILLPOINTS"].AsInt();
                                    }});
    if (newLevel) ReportNewLevel(charLevelholder);
}

TaskOf<Answer> renewForest::Revive() {
    constexpr int revival = 200;  // its number among the things that are sold for diamonds
    const int before = playerGem;
    Answer paid = co_await Ask({.script = "Revive/renew_Revive", .root = "Revive"});
    if (paid) FirebaseAnalyticsManager::SpendDia(revival, before - playerGem);
    co_return paid;
}

void renewForest::ResetAchievementValue() {
    if (auto driver = GeneratorParent::forestGenerator)
        driver->isCritX5Counter = driver->isMissX5Counter = driver->passMonsDiedwithSkills = 0;
}

void renewForest::BackToLobby() {
    if (PartyLink::partyState == PartyState::MEMBER && PartyLink::ShowCheckPartyLeave)
        return PartyLink::ShowCheckPartyLeave(BackToLobby);
    PartyOrders::Send(PartyOrders::ToVillage);
    if (!Device::Online()) return;
    SoundManager::PlayButtonTapSFX();
    LeaveStage::StopAutoRepeat();
    Ways::To("Lobby");
}

Task renewForest::textErrorPhp(std::string phpName, std::string json) {
    co_await WWWUtility::Post("Test/errorReport", {{"uuid", userUniqueID}, {"errorText", phpName + " : " + json}});
}
