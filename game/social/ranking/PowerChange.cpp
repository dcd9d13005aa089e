#include "game/social/ranking/PowerChange.h"

#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/battle/results/DropSystemScreen.h"
#include "game/battle/results/StageClearScreen.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/items/equipment/CombatPower.h"
#include "game/items/results/Result.h"
#include "game/items/rewards/Reward.h"
#include "game/multiplayer/RemoteCopies.h"
#include "game/multiplayer/village/HubMarks.h"
#include "game/ui/UIScreenManager.h"

using GameFormulas::DamageViewTypeNotColor;

// --- The pop-up

static bool IsResultOpen() {
    if (!UIScreenManager::isInstance()) return false;
    return std::ranges::any_of(UIScreenManager::Instance()->GetActiveScreenList(), [](auto& screen) {
        // These two stay open once they have told the outcome.
        if (auto clear = screen.template As<StageClearScreen>()) return !clear->hasShownNewLevel;
        if (auto chest = screen.template As<DropSystemScreen>()) return !chest->buttonContainer->Active();
        return screen.template As<ResultScreen>() || screen.template As<ObtainScreen>();
    });
}

class PowerChangeUI : public Component {
public:
    Ref<Node> uiObject;
    Ref<Text> changeValue, updownText;
    Ref<Image> updownImage;
    static inline Ref<PowerChangeUI> shown;

    void Run(double before, double after) {
        StopAllTasks();
        uiObject->SetActive(false);
        if (!powerBeforeChange) powerBeforeChange = before;
        StartTask(Count(after));
    }
    void OnFrame() override {
        if (uiObject->IsActiveIgnoringParents() && IsResultOpen()) uiObject->SetActive(false);
    }

private:
    Task Count(double after);
    void ShowDifference(double difference);
    Task RunNumber(double before, double after);
    std::optional<double> powerBeforeChange;  // the power before the first change that was not shown yet
};
FIELDS(PowerChangeUI, Component, uiObject, changeValue, updownText, updownImage)

Task PowerChangeUI::Count(double after) {
    // Waits until results are closed. Otherwise the pop-up would cover them, and tell the outcome too early.
    co_await Until([] { return !UIScreenManager::working && !IsResultOpen(); });
    const double before = *powerBeforeChange;
    powerBeforeChange.reset();
    if (before == after) co_return;
    ShowDifference(after - before);
    co_await RunNumber(before, after);
    co_await RealSeconds(1.5);
    uiObject->SetActive(false);
}

void PowerChangeUI::ShowDifference(double difference) {
    uiObject->SetActive(true);
    uiObject->Get<ClipPlayer>()->Play("PowerRise");
    updownImage->sprite = Sprites::Find("renewuiresource", difference > 0 ? "icon_UpArrow" : "icon_DownArrow");
    updownText->text = DamageViewTypeNotColor(std::abs(difference));
    SoundManager::PlaySFX("PowerChangeSound");
}

// The number runs from `before` towards `after`, faster and faster. If the way is long, it jumps in the end.
Task PowerChangeUI::RunNumber(double before, double after) {
    constexpr double growth = 1.01, longest = 1.2, pause = .01;  // the last two in seconds
    const bool rises = after > before;
    double current = before, step = (before + after) * .5 * pause * (rises ? 1 : -1);
    for (double passed = 0; passed < longest; passed += pause) {
        const bool hasArrived = rises ? current >= after : current <= after;
        if (hasArrived) break;
        co_await Seconds(float(pause));
        changeValue->text = DamageViewTypeNotColor(current);
        current += step;
        step *= growth;
    }
    changeValue->text = DamageViewTypeNotColor(after);
}

void PowerManager::PowerChangeAnimation(double before, double after) {
    const std::string& scene = Scenes::Active();
    if (before == 0 || before == after || scene == "LoadingScreen" || scene == "ArenaField") return;
    if (!PowerChangeUI::shown)
        if (Ref<Node> pattern = Templates::Find("PowerChangeUI")) {
            PowerChangeUI::shown = pattern->Copy(Node::Create("Power"))->Get<PowerChangeUI>();
            Localization::Translate(*PowerChangeUI::shown->node);
        }
    if (PowerChangeUI::shown) PowerChangeUI::shown->Run(before, after);
}

// --- The display

class PowerUI : public Component {
public:
    Ref<Text> powerValueLabel, rankText;
    Ref<Image> rankImage, updownImage;
    static inline Ref<PowerUI> shown;

    void OnCreated() override { shown = this; }
    void OnFrame() override {
        using namespace GameInformation;
        if (power == drawn && powerRank == rank) return;
        drawn = power;
        rank = powerRank;
        powerValueLabel->text = DamageViewTypeNotColor(power);
        rankText->text = rank ? RemoteCopies::RankText(rank) : "";
        std::string badge = HubMarks::GetRankSpriteName(rank);
        rankImage->node->SetActive(!badge.empty());
        if (!badge.empty()) rankImage->sprite = Sprites::Find("renewuiresource", badge);
    }

    void ShowRankChange(int lastRank) {
        StopAllTasks();
        updownImage->node->SetActive(false);
        int now = GameInformation::powerRank;
        if (!lastRank || !now || lastRank == now) return;
        updownImage->sprite = Sprites::Find("renewuiresource", now < lastRank ? "icon_UpArrow" : "icon_DownArrow");
        StartTask(BlinkArrow());
    }

private:
    Task BlinkArrow() {
        constexpr int times = 30;
        for (int i = 0; i < times; i++) {
            updownImage->node->SetActive(i % 2 == 0);
            co_await RealSeconds(.5);
        }
        updownImage->node->SetActive(false);
    }
    double drawn = -1;
    int rank = 0;
};
FIELDS(PowerUI, Component, powerValueLabel, rankText, rankImage, updownImage)

static const bool powerHandlersRegistered = [] {
    onPowerChange = [](PowerChange change) {
        PowerManager::PowerChangeAnimation(change.before, change.after);
        if (PowerUI::shown && change.hasRankInfo) PowerUI::shown->ShowRankChange(change.lastRank);
    };
    hidePowerDisplay = PowerManager::HidePowerUI;
    return true;
}();

void PowerManager::HidePowerUI() {
    if (PowerUI::shown) PowerUI::shown->node->SetActive(false);
}
