// How far one came at the gate, and what that has brought.
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/DailyDungeonData.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/modes/Ways.h"
#include "game/modes/chaosgate/ChaosGate.h"
#include "game/modes/chaosgate/ChaosGateData.h"
#include "game/net/ServerFunction.h"

using namespace GameInformation;

FIELDS(ChaosGateClearScreen, FightResult, counters, grade, ReapetCheckPanel)
CALLS(ChaosGateClearScreen, OnStopReapetButtonClick)

const char* ChaosGateClearScreen::GetScore(int waves) {
    constexpr const char* grades[] = {"F", "E", "D", "C", "B", "A", "S", "SS", "SSS"};
    return grades[std::clamp(waves / 10, 0, int(std::size(grades)) - 1)];
}

void ChaosGateClearScreen::Show() {
    FightResult::Show();
    ReapetCheckPanel->SetActive(false);
    StartTask(ShowRun());
}

Task ChaosGateClearScreen::ShowRun() {
    constexpr float toRead = 5;
    ChaosGateData& run = ChaosGateData::Instance();
    auto gold = PlayerGold();
    TaskHandle reported = CoroutineHandler::Instance()->RunCoroutine(ServerFunction::ChaosGate().ChaosGateClear());
    grade->text = GetScore(run.m_nCurChaosKill / 5);
    co_await Until([&] { return !reported.Running(); });
    const std::string told[] = {TimeSpan::FromSeconds(run.m_fTime).ToString("hh\\:mm\\:ss"),
                                std::to_string(run.m_nCurChaosKill), std::to_string(run.m_nReachWave),
                                std::to_string(run.m_nChaosGatePoint), std::to_string(PlayerGold() - gold)};
    for (int i = 0; i < std::min(counters.Count(), int(std::size(told))); i++) {
        counters[i]->text = told[i];
        counters[i]->node->Parent()->SetActive(true);
        co_await Seconds(.3);
    }
    List<Reward> rewards;
    for (auto& reward : run.m_listRewards)
        rewards.Add(Reward::Of(Reward::OfBags, ItemSlot::Material, reward.strName, reward.nNum));
    SetRewards(rewards);
    if (!chaosAutoPlayOn) co_return;
    ReapetCheckPanel->SetActive(true);
    Soon(toRead, &FightResult::OnClickReplayButton);
}

void ChaosGateClearScreen::OnStopReapetButtonClick() {
    soon.Stop();
    chaosAutoPlayOn = false;
    ReapetCheckPanel->SetActive(false);
}

// What was paid for as a run without end begins again without another entry.
Task ChaosGateClearScreen::Again() {
    if (!chaosAutoPlayOn) co_return co_await ChaosGate::Enter(false);
    SetisAutoPlay(true);
    Ways::Into(ChaosGate::Choose);
}
