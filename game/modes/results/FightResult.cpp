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

Task FightResult::AnimateClearTime(int seconds) {
    constexpr int anHour = 3600, aMinute = 60;
    const int parts[] = {seconds / anHour, seconds % anHour / aMinute, seconds % aMinute};
    const int hours = parts[0];
    int firstRolling = 0;  // the hours, if there are any
    while (firstRolling < 2 && !parts[firstRolling]) firstRolling++;
    ShowClearTime(hours, 0, 0);
    co_await Seconds(1);
    for (int stopsNext = firstRolling; stopsNext < 3; stopsNext++) {
        const float rollSeconds = stopsNext == firstRolling ? 1.2f : .2f;
        // The parts stop one after the other. Until then they show random numbers.
        auto roll = [&](int part, int lowest, int highest) {
            return part < stopsNext ? parts[part] : Random(lowest, highest);
        };
        for (float gone = 0; gone <= rollSeconds; gone += Time::delta) {
            int shownHours = 0;
            if (hours) shownHours = hours < 10 ? roll(0, 1, 9) : roll(0, 10, 99);
            ShowClearTime(shownHours, roll(1, 0, 99), roll(2, 0, 99));
            co_await NextFrame();
        }
    }
    ShowClearTime(hours, parts[1], parts[2]);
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
