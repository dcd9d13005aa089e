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
        player->m_pCameraManager->m_pCamera->isClear = true;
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
    int parts[] = {seconds / anHour, seconds % anHour / aMinute, seconds % aMinute};
    int first = 0;  // the part that rolls first: the hours, if there are any
    while (first < 2 && !parts[first]) first++;
    ShowClearTime(parts[0], 0, 0);
    co_await Seconds(1);
    float lasts = 1.2f;
    for (int part = first; part < 3; part++, lasts = .2f)
        for (float gone = 0; gone <= lasts; gone += Time::delta) {
            auto shown = [&](int i, int least, int most) { return i < part ? parts[i] : Random(least, most); };
            int hours = 0;
            if (parts[0]) hours = parts[0] < 10 ? shown(0, 1, 9) : shown(0, 10, 99);
            ShowClearTime(hours, shown(1, 0, 99), shown(2, 0, 99));
            co_await NextFrame();
        }
    ShowClearTime(parts[0], parts[1], parts[2]);
}

// --- Rewards

void ShowRewardTiles(Ref<Node> row, const List<Reward>& rewards) {
    while (row->ChildCount() <= rewards.Count()) row->Child(0)->Copy(row);
    for (int i = 1; i < row->ChildCount(); i++) {
        Ref<Node> tile = row->Child(i);
        tile->SetActive(i <= rewards.Count());
        if (i > rewards.Count()) continue;
        rewards[i - 1].Show(*tile->GetInChildren<ItemSlot>(true));
        tile->Find("Name")->Get<Text>()->text = rewards[i - 1].Words();
    }
}

void FightResult::SetRewards(const List<Reward>& rewards) {
    if (tiles) ShowRewardTiles(tiles, rewards);
    if (isBagFull) {
        isBagFull = false;
        constexpr int other = 3, above = 6;
        DynamicYesPopUpScreen::Open(other, "NO_SPACE_MARTERIAL_INVENTORY", above);
    }
}

// --- Buttons

void FightResult::OnClickLobbyButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    soon.Stop();
    if (!LeaveStage::LeaveWithParty(PartyOrders::HomeFromDaily)) PartyReturnLobby();
}
void FightResult::PartyReturnLobby() { LeaveStage::Now(); }

void FightResult::OnClickReplayButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (!Here::IsSolo() && !PartyOrders::MayChooseDestination()) return;
    soon.Stop();
    StartTask(Work(Again()));
}

static Task Press(FightResult& panel, float seconds, void (FightResult::*press)()) {
    co_await RealSeconds(seconds);
    (panel.*press)();
}
void FightResult::PressButtonAfter(float seconds, void (FightResult::*press)()) {
    soon = StartTask(Press(*this, seconds, press));
}
