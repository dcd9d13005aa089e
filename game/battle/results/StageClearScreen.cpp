#include "game/battle/results/StageClearScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "engine/world/Shape.h"
#include "game/battle/bosses/BossClearScreen.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/results/StageResult.h"
#include "game/battle/rules/Ready.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/figure/Outfit.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Party.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/items/equipment/CombatPower.h"
#include "game/items/equipment/TierOption.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(StageClearScreen, ActiveScreen, stageClearButtonContainer, playerInformationContainer, arrowButton,
       monsterDetail, enemiesDefeatedLabel, bossDetail, clearTimeValue, maxComboValue, enemiesDefeatedValue,
       StageExpValue, BonusExpValue, TotalExpValue, goldLootValue, StageName, playerName, playerLevel, rankSS, rankS,
       rankA, rankB, rankC, rankD, stars, playerImage, playerSlider, levelUp, Coming)
CALLS(StageClearScreen, OnReplayButtonClick, OnClickReturnVillageButton, OnClickReturnWorldMapButton,
      OnClickNextStageButton, OnLeftArrowButtonClick, OnRightArrowButtonClick)

static std::string ShownName(const MonsterKind& kind) {
    constexpr int longNamesFrom = 375;
    std::string name = kind.name;
    if (StageAvailable < longNamesFrom)
        std::erase_if(name, [](unsigned char c) { return std::isdigit(c) || c == '-'; });
    return name;
}
// Only some servers' language files have words for names such as "Titan_45". Without them, it is a Titan.
static std::string NameInWords(const MonsterKind& kind) {
    const std::string name = ShownName(kind), words = Localization::Localize(name);
    const std::string plainName = EnemySpawn_Base::FindPattern(name);
    return words == name && !plainName.empty() ? Localization::Localize(plainName) : words;
}
static Sprite PictureOf(const MonsterKind& kind) { return Sprites::Find("monstericonbundle", ShownName(kind)); }

static const bool ready = Ready::Add([](Ready& ready) {
    for (const char* panel : {"StageClearPanel", "DropSystemPanel"}) ready.Panel(panel);
    for (auto& kind : monsterKinds) ready.Picture(PictureOf(kind));
    for (const char* sound : {"StageCleared", "EXPBar", "LevelUp", "TreasureBox", "CrowdCheer"}) ready.Sound(sound);
});

constexpr int rows = 4;
constexpr const char* singleBossScene = "ForestBoss";

static void Sound(std::string_view name) { MemoryPool_Sound::Instance()->NewItem(name); }
static void Show(const Ref<Text>& value, std::string text) {
    value->text = std::move(text);
    value->node->Parent()->SetActive(true);
}

// Returns the share of the level's experience that the player has.
static float LevelProgress(int level, std::int64_t experience) {
    double needed = level < RequiredExp.Count() ? RequiredExp[level] : 0;
    return needed > 0 ? float(std::min(double(experience) / needed, 1.)) : 0;
}

static void HideWhatCoversResults() {
    // the player may have died before poison killed the last monster
    UIScreenManager::Instance()->ForceHide("GameOverPanel");
    UIScreenManager::Instance()->ForceHide("ComboPanel");
    ForestGenerator::HidePhotonViewObj();
}

void StageClearScreen::Show() {
    ScrollingScript::DisableAreaTriggers();
    hidePowerDisplay();
    ActiveScreen::Show();
    if (SceneName == singleBossScene) StageResult::Keep();  // in this fight nothing else has kept the result
    stageClearButtonContainer->SetActive(false);            // these buttons come last
    HideWhatCoversResults();
    ShowPlayer();
    PlayFanfare();
    RememberStage();
    StartTask(Reveal());
}

// Shows the player as he was when he won: the experience of this stage is added later.
void StageClearScreen::ShowPlayer() {
    const StageResult& result = StageResult::Now();
    playerImage->sprite = Outfit::Own().Portrait();
    playerName->text = FinalUsername;
    playerLevel->text = Localization::Level(result.level);
    const int levelOfBar = std::min(result.level, GameManager::MAX_LEVEL - 1);  // the highest level has none
    playerSlider->SetValue(LevelProgress(levelOfBar, result.experience));
}

void StageClearScreen::PlayFanfare() {
    SoundManager::StopBGM();
    Sound("StageCleared");
    StartTask(Cheer());
}

void StageClearScreen::RememberStage() {
    stageCount = StageResult::Now().stage;
    Settings::SetInt("currentStage", stageCount);
}

Task StageClearScreen::Cheer() {
    constexpr bool isEffect = true, repeats = true;
    co_await RealSeconds(16);
    MemoryPool_Sound::Instance()->NewItem("ClearRewardEnd", isEffect, repeats);
}

// --- The values appear one after another

Task StageClearScreen::Reveal() {
    co_await Seconds(1.55);
    // `Guard` only logs an error in one value, so that the others still appear
    Guard("the clear's time", [this] { ShowStageAndTime(); });
    Guard("the clear's monsters", [this] { ShowMonstersOrDamage(); });
    Guard("the clear's numbers", [this] { ShowComboAndExperience(); });
    Guard("the clear's stars", [this] { ShowStars(); });
    co_await Seconds(.2);
    Guard("the clear's rank", [this] { ShowRank(); });
    co_await Seconds(.1);
    Guard("the clear's gold", [this] { ShowGold(); });
    co_await Seconds(.5);
    playerSlider->node->SetActive(true);  // the bar of experience
    co_await Seconds(.31);
    Sound("EXPBar");
    StartTask(WaitUntilRead());  // the drops wait for this, as they cover the values
    co_await ShowNewLevelAndDrops();
    const bool haveDropsAppeared = UIScreenManager::Instance()->IsVisible("DropSystemPanel");
    if (!haveDropsAppeared) ShowButtonsToGoOn();  // the drops come with such buttons of their own
}

void StageClearScreen::ShowStageAndTime() {
    const bool isSingleBoss = SceneName == singleBossScene;
    StageName->text = isSingleBoss ? map : GeneratorParent::forestGenerator->stageName;
    StageName->node->SetActive(true);
    playerInformationContainer->SetActive(true);
    Coming->SetActive(!isSingleBoss);  // this boss leaves no drops
    ::Show(clearTimeValue, "00:00:00");
    StartCountingTime();
}

// From now on, `OnFrame` counts up to the time that the stage has taken, faster if it is long.
void StageClearScreen::StartCountingTime() {
    const int halfMinutes = StageResult::Now().seconds / 30;
    countSpeed = halfMinutes < 1 ? 24 : RoundToInt(halfMinutes * 24.5);
    isClearTime = true;
}

void StageClearScreen::ShowMonstersOrDamage() {
    if (SceneName == singleBossScene)
        ShowDamageShares();
    else
        ShowDefeatedMonsters();
}

void StageClearScreen::ShowStars() {
    const int won = StageResult::Now().stars;
    for (int i = 0; i < stars.Count(); i++) stars[i]->SetActive(i < won);
}

void StageClearScreen::ShowGold() { ::Show(goldLootValue, std::to_string(StageResult::Now().gold)); }

void StageClearScreen::ShowButtonsToGoOn() {
    stageClearButtonContainer->SetActive(true);
    Coming->SetActive(false);
}

Task StageClearScreen::WaitUntilRead() {
    co_await Until([this] { return !isClearTime; });
    co_await Seconds(1.2);
    isRead = true;
}

void StageClearScreen::OnFrame() {
    if (!isClearTime) return;
    float fullTime = float(StageResult::Now().seconds);
    time = std::min(time + Time::delta * float(countSpeed), fullTime);
    isClearTime = time < fullTime;
    double passed = std::ceil(time / 2);  // the stage's clock runs twice as fast
    clearTimeValue->text = TimeSpan::FromSeconds(passed).ToString("hh\\:mm\\:ss");
}

// --- The defeated monsters

void StageClearScreen::ShowDefeatedMonsters() {
    arrowButton->SetActive(monsterKinds.Count() > rows);
    enemiesDefeatedLabel->SetActive(true);
    for (int row = 0; row < std::min(rows, monsterKinds.Count()); row++) ShowMonsterRow(row, row);
}

void StageClearScreen::ShowMonsterRow(int row, int kindIndex) {
    int count = 0;
    for (auto& wave : monsterCountsByWave) count += wave[kindIndex];
    const MonsterKind& kind = monsterKinds[kindIndex];
    Ref<Node> line = monsterDetail->Child(row);
    auto text = [&](int child, std::string words) { line->Child(child)->Get<Text>()->text = std::move(words); };
    line->Child(0)->Get<Image>()->sprite = PictureOf(kind);
    text(1, std::to_string(count));
    text(2, NameInWords(kind));
    int points = count * kind.points;
    text(3, points ? "+" + WithUnit(points, "Pts") : "");
    double experience = double(count) * kind.experience;
    text(4, experience > 0 ? GameFormulas::DetailWindowDamageViewType(experience) + " EXP" : "");
    line->SetActive(true);
}

// Shows each player's share of the damage after the fight against the single boss.
void StageClearScreen::ShowDamageShares() {
    const List<double>& dealt = BossClearScreen::damageDealt;
    // such as "7:Marigold+9:Hazelnut": the names follow the colons
    List<std::string> members = Split(currentRoom, '+');
    int most = std::min({dealt.Count(), members.Count(), bossDetail->ChildCount()});
    for (int i = 0; i < most; i++) {
        Ref<Node> row = bossDetail->Child(i);
        row->Child(0)->Get<Text>()->text = Split(members[i], ':')[1];
        row->Child(1)->Get<Text>()->text =
            std::to_string(RoundToInt(dealt[i] / std::max(BossClearScreen::TotalMonsterBossHP, 1.) * 100)) + "%";
        row->SetActive(true);
    }
    bossDetail->SetActive(true);
    monsterDetail->SetActive(false);
    enemiesDefeatedLabel->SetActive(true);
    enemiesDefeatedLabel->Get<Text>()->text = Localization::Localize("Damage dealt:");
}

void StageClearScreen::Turn(int by) {
    int next = slotCounter + by;
    if (next < 0 || next + rows > monsterKinds.Count()) return;
    slotCounter = next;
    for (int row = 0; row < rows; row++) ShowMonsterRow(row, slotCounter + row);
}

// --- Combo and experience. They are only shown here: the server has given the experience.

// Returns which share of a stage's experience the player gets in addition.
static double BonusShare() {
    constexpr double percent = .01;
    constexpr int moreExperience = 52;  // the type of this option of gear
    const double buffs = BuffManager::Instance().GetValueOfBuffType(BuffType::EXPUP) * percent;
    const double gear = TierOptionDataHandler::Instance().GetActiveOption(TierOptionType::COMMON, moreExperience);
    const int members = StageResult::Now().partySize;
    const double party = members < PartyBonusExperience.Count() ? double(PartyBonusExperience[members]) * percent : 0;
    return ExpBonus + buffs + gear + party;
}

void StageClearScreen::ShowComboAndExperience() {
    auto stage = GeneratorParent::forestGenerator;
    int& best = MaxCombo[stageCount];
    best = std::max(best, stage ? stage->maxCombo : 0);
    ::Show(maxComboValue, std::to_string(best));
    constexpr int firstWave = 0;
    ::Show(enemiesDefeatedValue, std::to_string(CountMonstersFromWave(firstWave)));
    const double won = stageCount < ExperienceAdditional.Count() ? std::round(ExperienceAdditional[stageCount]) : 0;
    const double bonus = BonusShare();
    // all three values are rounded to this unit, so that they add up
    const double unit = GameFormulas::DetailWindowRoundingUnit(won * (1 + bonus));
    const double shownBonus = std::round(won * bonus / unit) * unit;
    const double shownWon = std::round(won / unit) * unit;
    ::Show(StageExpValue, GameFormulas::DetailWindowDamageViewType(shownWon));
    ::Show(BonusExpValue, GameFormulas::DetailWindowDamageViewType(shownBonus));
    ::Show(TotalExpValue, GameFormulas::DetailWindowDamageViewType(shownWon + shownBonus));
}

void StageClearScreen::ShowRank() {
    StageRank = StageResult::Now().rank;
    const std::pair<const char*, Ref<Node>> letters[] = {{"SS", rankSS}, {"S", rankS}, {"A", rankA},
                                                         {"B", rankB},   {"C", rankC}, {"D", rankD}};
    for (auto& [name, letter] : letters) letter->SetActive(StageRank == name);
}

// --- The reward

// Shows the new level, then the drops. After the fight against the single boss there are none: he goes home.
Task StageClearScreen::ShowNewLevelAndDrops() {
    if (SceneName == singleBossScene) {
        hasShownNewLevel = true;  // there is none to wait for
        co_await Seconds(5);
        co_return LeaveStage::Now();
    }
    if (auto stage = GeneratorParent::forestGenerator)
        for (auto& button : {stage->autoPlayButtonOff, stage->autoPlayButtonOn})
            if (button) button->SetActive(false);
    co_await Until([] { return !StageResult::Now().asking.Running(); });
    const bool isRefused = StageResult::Now().drops.IsMissing();  // the player was told why
    hasShownNewLevel = isRefused;                                 // then there is none
    if (isRefused) co_return;
    co_await CheckLeveUP(StageResult::Now().level);
    co_await Until([this] { return isRead; });
    hasShownNewLevel = true;
    renewForest::ShowDrops(StageResult::Now().drops);
}

// Fills the bar once for each new level, then up to the present experience.
Task StageClearScreen::CheckLeveUP(int pastLevel) {
    constexpr float inEachFrame = .015f;
    Ref<StageClearScreen> self = this;
    const float reached = LevelProgress(GameManager::GetPlayerLevel(), Expirience);
    int levelsToShow = PlayerLevel - pastLevel;
    while (levelsToShow > 0) {
        if (!self) co_return;
        playerSlider->SetValue(playerSlider->value + inEachFrame);
        const bool isBarFull = playerSlider->value >= 1;
        if (isBarFull) {
            playerSlider->SetValue(0);
            CelebrateNewLevel();
            levelsToShow--;
        }
        co_await NextFrame();
    }
    while (self && playerSlider->value < reached) {
        playerSlider->SetValue(std::min(playerSlider->value + inEachFrame, reached));
        co_await NextFrame();
    }
    if (PlayerLevel > pastLevel) co_await Seconds(1);  // time to enjoy the new level
}

void StageClearScreen::CelebrateNewLevel() {
    playerLvEvent = true;    // in the village, the player will be congratulated
    LevelEventExit = false;  // and sees the offer for his new level
    Sound("LevelUp");
    StartTask(LevelUpAnimation());
}

Task StageClearScreen::LevelUpAnimation() {
    levelUp->node->SetActive(true);
    levelUp->SetAnimationName("animation");
    playerLevel->text = Localization::Level(PlayerLevel);
    co_await Seconds(.7);
    levelUp->SetAnimationName("");
    levelUp->node->SetActive(false);
    BuffManager::CallPower();
}

// --- The buttons to go on

static ForestGenerator& Stage() {
    SoundManager::PlayButtonTapSFX();
    return *GeneratorParent::forestGenerator;
}
void StageClearScreen::OnReplayButtonClick() { Stage().OnReplayAction(); }
void StageClearScreen::OnClickReturnVillageButton() { Stage().OnClickReturnVillageAction(0); }
void StageClearScreen::OnClickReturnWorldMapButton() { Stage().OnClickReturnWorldMapAction(); }
void StageClearScreen::OnClickNextStageButton() { Stage().OnClickNextStageAction(); }
