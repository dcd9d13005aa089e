#include "game/core/reports/StaminaTimer.h"

#include <utility>

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Records.h"
#include "game/net/ServerFunction.h"

using namespace GameInformation;

FIELDS(StaminaTimer, Component)
FIELDS(StaminaTimerDisplay, Component, displayTimer)

static void RemoveTimers() {
    for (auto& old : Node::FindAllTagged("StaminaTimer")) old->DestroyNow();
}
void StaminaTimer::Restart() {
    RemoveTimers();
    Node::Create("StaminaTimer")->Add<StaminaTimer>();
}
static const bool timerResetRegistered =
    ResetOnCharacterChange(RemoveTimers);  // the next character gets a timer of his own

void StaminaTimer::OnCreated() {
    node->SetTag("StaminaTimer");
    node->KeepAcrossScenes();
    countedUntil = Time::RealSecondsSinceStart();
}

void StaminaTimer::Init() {
    CurrentStaminaTimer = std::abs(CurrentStaminaTimer);  // the server may send it negative
    if (MaxStaminaTimer > 0 && CurrentStaminaTimer >= MaxStaminaTimer)
        StartTask(ServerFunction::StartSavePlayerStamina(ToInt(CurrentStaminaTimer)));
}

void StaminaTimer::OnFrame() {
    UpdateStaminaTimer();
    UpdateChatCooldown();
}

void StaminaTimer::UpdateStaminaTimer() {
    // Real time, and not the sum of the frames: it also passes while a scene loads and while the phone sleeps.
    const double now = Time::RealSecondsSinceStart();
    const float passed = float(now - std::exchange(countedUntil, now));
    if (PlayerStamina >= PlayerMaxStamina || MaxStaminaTimer <= 0) return;
    if (CurrentStaminaTimer < MaxStaminaTimer)
        CurrentStaminaTimer += passed;
    else if (!askingForPoint.Running())
        askingForPoint = StartTask(AskForPoint());
}
// The display stays at 0:00 until the server has answered. Without an answer, the next point's time begins.
Task StaminaTimer::AskForPoint() {
    constexpr int onePoint = 1;
    const bool mayBeMore = CurrentStaminaTimer >= 2 * MaxStaminaTimer;  // the phone has slept
    co_await ServerFunction::StartSavePlayerStamina(mayBeMore ? ToInt(CurrentStaminaTimer) : onePoint);
    if (CurrentStaminaTimer >= MaxStaminaTimer) CurrentStaminaTimer = 0;
}

void StaminaTimer::UpdateChatCooldown() {
    if (isChat_RepPoints_Ready) return;
    if (chat_repPoints_timer < Chat_RepPoints_CurrentCooldown) {
        chat_repPoints_timer += Time::unscaledDelta;
        return;
    }
    isChat_RepPoints_Ready = true;
    Chat_RepPoints_CurrentCooldown = Chat_RepPoints_ConstCooldown;
    chat_repPoints_timer = 0;
}

void StaminaTimerDisplay::ShowTimer() {
    int left = ToInt(std::max(MaxStaminaTimer - CurrentStaminaTimer, 0.f));
    displayTimer->text = Format("{0}: {1:00}", left / 60, left % 60);
}
void StaminaTimerDisplay::OnFrame() {
    if (PlayerStamina < PlayerMaxStamina)
        ShowTimer();
    else
        displayTimer->text.clear();
}
