#include "game/modes/results/FightResult.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/ScrollingScript.h"
#include "game/core/sound/SoundManager.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/PartyOrders.h"

FIELDS(FightResult, BenchScreen, clearTimeText, tiles)
CALLS(FightResult, OnClickLobbyButton, OnClickReplayButton, PartyReturnLobby)

void FightResult::Show() {
    ActiveScreen::Show();
    ScrollingScript::DisableAreaTriggers();
    SoundManager::StopBGM();
    SoundManager::PlayBGM("DailyDungeonClear");
    auto player = PlayerController::playerController();
    if (player && player->m_pCameraManager && player->m_pCameraManager->m_pCamera)
        player->m_pCameraManager->m_pCamera->isClear = true;  // it moves ahead
}

// --- The time: its digits roll, and stop from left to right

// The clock of a fight runs twice as fast as real time.
void FightResult::SetClearTime(float seconds) { StartTask(AnimateClearTime(int(seconds / 2))); }

void FightResult::ShowClearTime(int hours, int minutes, int seconds) {
    auto two = [](int number) { return (number < 10 ? "0" : "") + std::to_string(number); };
    clearTimeText->text = (hours > 0 ? std::to_string(hours) + " : " : "") + two(minutes) + " : " + two(seconds);
}

static int RandomWithAsManyDigits(int hours) { return hours < 10 ? Random(1, 9) : Random(10, 99); }

// Calls `showRandomDigits` in each frame.
static Task Roll(float rollSeconds, std::function<void()> showRandomDigits) {
    for (float gone = 0; gone <= rollSeconds; gone += Time::delta) {
        showRandomDigits();
        co_await NextFrame();
    }
}

Task FightResult::AnimateClearTime(int allSeconds) {
    const int hours = allSeconds / 3600, minutes = allSeconds / 60 % 60, seconds = allSeconds % 60;
    auto rollAll = [this, hours] { ShowClearTime(RandomWithAsManyDigits(hours), Random(0, 99), Random(0, 99)); };
    auto rollMinutesAndSeconds = [this, hours] { ShowClearTime(hours, Random(0, 99), Random(0, 99)); };
    auto rollSeconds = [this, hours, minutes] { ShowClearTime(hours, minutes, Random(0, 99)); };
    constexpr float longRoll = 1.2f, shortRoll = .2f;
    ShowClearTime(hours, 0, 0);
    co_await Seconds(1);
    if (hours > 0) {
        co_await Roll(longRoll, rollAll);
        co_await Roll(shortRoll, rollMinutesAndSeconds);
        co_await Roll(shortRoll, rollSeconds);
    } else if (minutes > 0) {
        co_await Roll(longRoll, rollMinutesAndSeconds);
        co_await Roll(shortRoll, rollSeconds);
    } else
        co_await Roll(longRoll, rollSeconds);
    ShowClearTime(hours, minutes, seconds);
}

// --- Rewards

void ShowRewardTiles(Ref<Node> row, const List<Reward>& rewards) {
    constexpr int patterns = 1;  // the first child is only copied
    while (row->ChildCount() < patterns + rewards.Count()) row->Child(0)->Copy(row);
    for (int i = 0; patterns + i < row->ChildCount(); i++) {
        Ref<Node> tile = row->Child(patterns + i);
        const bool isUsed = i < rewards.Count();
        tile->SetActive(isUsed);
        if (!isUsed) continue;
        rewards[i].Show(*tile->GetInChildren<ItemSlot>(true));
        tile->Find("Name")->Get<Text>()->text = rewards[i].Words();
    }
}

void FightResult::SetRewards(const List<Reward>& rewards) {
    if (tiles) ShowRewardTiles(tiles, rewards);
    if (isBagFull) {
        isBagFull = false;
        constexpr int layerAboveResults = 6;
        DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Other, "NO_SPACE_MARTERIAL_INVENTORY", layerAboveResults);
    }
}

// --- Buttons

void FightResult::OnClickLobbyButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    buttonPressTask.Stop();
    if (!LeaveStage::LeaveWithParty(PartyOrders::HomeFromDaily)) PartyReturnLobby();
}
void FightResult::PartyReturnLobby() { LeaveStage::Now(); }

void FightResult::OnClickReplayButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    const bool isWithOthers = !Here::IsSolo();
    if (isWithOthers && !PartyOrders::MayChooseDestination()) return;
    buttonPressTask.Stop();
    StartTask(Work(Again()));
}

static Task PressAfter(FightResult& panel, float seconds, void (FightResult::*button)()) {
    co_await RealSeconds(seconds);
    (panel.*button)();
}
void FightResult::PressButtonAfter(float seconds, void (FightResult::*button)()) {
    buttonPressTask = StartTask(PressAfter(*this, seconds, button));
}
