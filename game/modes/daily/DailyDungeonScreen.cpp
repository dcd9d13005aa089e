// The panels before and after the daily dungeon.
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Records.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/items/buying/Need.h"
#include "game/modes/daily/DailyDungeon.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(DailyDungeonScreen, BenchScreen, dayButtonImages, difficultyButtons, rewards, rewardCountTexts, rewardNames,
       dungeonNameText, startButtonText, leftFreeStartCountText, ticketCountText, dungeonMainMosterImage,
       innerBackgroundImage)
CALLS(DailyDungeonScreen, OnClickDayButton, OnClickDifficultyButton, OnClickGradeButton, OnClickStartButton,
      OnClickTicketBuyButton, OnClickMaterialProcessing, SetLeftStartText)
FIELDS(DailyDungeonClearScreen, FightResult)
CALLS(DailyDungeonClearScreen, PartyReplay)

static DailyDungeonData& Chosen() { return DailyDungeonData::Instance(); }

// At first this chooses the hardest monsters that are not above the player's level. Later his last choice stays.
static bool hasSuggestedDifficulty = false;
static const bool suggestionResetRegistered = ResetOnCharacterChange(hasSuggestedDifficulty);
static void SuggestDifficulty() {
    if (hasSuggestedDifficulty) return;
    hasSuggestedDifficulty = true;
    Chosen().difficulty = 0;
    auto& levels = Chosen().monsterLevelByDifficulty;
    for (int i = 0; i < int(std::size(levels)); i++)
        if (levels[std::size_t(i)] > 0 && levels[std::size_t(i)] <= PlayerLevel) Chosen().difficulty = i;
}

void DailyDungeonScreen::Show() {
    SuggestDifficulty();
    BenchScreen::Show();
    UIScreenManager::Instance()->ForceHide("DungeonSelectPanel");
    PlayMusic("BGM1DailyDungeonLobby");
    StartTask(Work(DailyDungeon::LoadEntryCounts()));
}

Task DailyDungeonScreen::Reload() {
    co_await DailyDungeon::Load();
    co_await DailyDungeon::LoadEntryCounts();
    UIScreenManager::Redraw();
}

// --- Drawing the panel

static std::string PictureOfChosenDungeon() {
    constexpr int hardest = 2;  // which has a picture of its own
    return "Daily " + std::to_string(Chosen().selectDay) + (Chosen().difficulty == hardest ? "-2" : "");
}

void DailyDungeonScreen::Redraw() {
    ShowTabs();
    SetLeftStartText();
    auto* dungeon = GameDictionary::GetDailyDungeonInfo(Chosen().selectDay, Chosen().grade, Chosen().difficulty);
    if (!dungeon) return;
    dungeonNameText->text = Localization::Localize(dungeon->dungeonName);
    dungeonMainMosterImage->sprite = Sprites::Find("dailydungeonbundle", dungeon->monsterName);
    innerBackgroundImage->sprite = Sprites::Find("dailydungeonbundle", PictureOfChosenDungeon());
    for (int i = 0; i < rewards.Count(); i++) {
        const bool isUsed = i < dungeon->rewards.Count();
        rewards[i]->node->Parent()->SetActive(isUsed);
        if (isUsed) ShowReward(i, dungeon->rewards[i]);
    }
}

void DailyDungeonScreen::ShowTabs() {
    constexpr Color gray{.5f, .5f, .5f, 1};
    const bool isSunday = !Chosen().day;  // then all are open
    for (int i = 0; i < dayButtonImages.Count(); i++) {
        const int day = i + 1;
        const bool isOpen = isSunday || day == Chosen().day;
        dayButtonImages[i]->color = isOpen ? White : gray;
    }
    MarkChosenTab(dayButtonImages, Chosen().selectDay - 1);
    MarkChosenTab(difficultyButtons, Chosen().difficulty);
}

void DailyDungeonScreen::ShowReward(int cell, const DailyDungeonInfo::RewardInfo& reward) {
    const Reward shown{.kind = ItemSlot::Material, .name = reward.equipmentName};
    shown.Show(*rewards[cell]);
    rewards[cell]->itemCountText->text = "";
    rewardCountTexts[cell]->text = Format("{0} ~ {1}", reward.minQuantity, reward.maxQuantity);
    rewardNames[cell]->text = shown.Words();
}

void DailyDungeonScreen::SetLeftStartText() {
    bool free = DailyFreeCount > 0;
    startButtonText->text = Localization::Localize(free ? "Free admission" : "Admission");
    leftFreeStartCountText->text = std::to_string(DailyFreeCount);
    leftFreeStartCountText->node->SetActive(free);
    ticketCountText->text = DailyTicketCount < 0 ? "" : std::to_string(DailyTicketCount);
}

// --- Buttons

void DailyDungeonScreen::OnClickDayButton(int day) {
    const bool isSunday = !Chosen().day;  // on other days, only one dungeon is open
    if (busy || !isSunday || day == Chosen().selectDay) return;
    SoundManager::PlayButtonTapSFX();
    Chosen().selectDay = day;
    Redraw();
}
void DailyDungeonScreen::OnClickDifficultyButton(int difficulty) {
    if (busy || difficulty == Chosen().difficulty) return;
    SoundManager::PlayButtonTapSFX();
    Chosen().difficulty = difficulty;
    Redraw();
}
void DailyDungeonScreen::OnClickGradeButton(int grade) {
    SoundManager::PlayButtonTapSFX();
    Chosen().grade = grade;
    Redraw();
}

void DailyDungeonScreen::OnClickStartButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(DailyDungeon::Enter()));
}
void DailyDungeonScreen::OnClickTicketBuyButton() {
    constexpr int ticket = 731;
    if (!busy)
        OfferMissingMaterials({{ticket, 1}}, [self = Ref(this)] {
            if (self) self->StartTask(self->Work(DailyDungeon::LoadEntryCounts()));
        });
}
void DailyDungeonScreen::OnClickMaterialProcessing() {
    SoundManager::PlayButtonTapSFX();
    PanelEntrances::Press("MaterialProcessingPanel");
}

// --- The result panel

void DailyDungeonClearScreen::PartyReplay() { StartTask(Work(DailyDungeon::EnterWithStamina())); }
