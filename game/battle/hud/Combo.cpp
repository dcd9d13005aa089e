// The combo counter, and the banners of critical hits.
#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/battle/hud/ComboScreen.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ComboScreen, ActiveScreen, comboBackground, combo)

constexpr const char* panel = "ComboPanel";
constexpr float lasts = 1.5f;

void ForestGenerator::CountComboHit() {
    AttackComboTimer = lasts;
    AttackCombo++;
    TotalAttackCombo();
}

void ForestGenerator::TotalAttackCombo() {
    constexpr int milestone = 50;  // not 20, as the counter's name says
    if (AttackCombo % milestone == 0) combo20Counter++;
    maxCombo = std::max(maxCombo, AttackCombo);
    auto manager = UIScreenManager::Instance();
    if (manager->HasPanelInFront()) return;  // the counter would cover what the player reads
    manager->Show(panel);
    auto screen = manager->Open<ComboScreen>(panel);
    if (!screen) return;
    constexpr float belowChart = -118;
    screen->node->SetAnchoredPosition({0, manager->IsVisible("DamageGraphPanel") ? belowChart : 0});
    screen->combo->text = std::to_string(AttackCombo);
    if (auto clips = screen->combo->node->Get<ClipPlayer>()) clips->Play("ComboPop");
    for (auto& part : screen->node->GetAllInChildren<Graphic>()) {
        part->CrossFadeAlpha(1, 0);
        part->CrossFadeAlpha(0, lasts);
    }
}

void ForestGenerator::UpdateAttackCombo() {
    if (AttackComboTimer <= 0) return;
    AttackComboTimer -= Time::delta;
    if (AttackComboTimer > 0) return;
    AttackComboTimer = 0;
    AttackCombo = 0;
    UIScreenManager::Instance()->ForceHide(panel);
}

// --- The banner of a critical hit slides in; the banner before it moves up and fades

void ForestGenerator::CriticalAnimation() {
    if (!criticalHitCanvas || !criticalHit || isPause) return;  // a banner would cover the question whether to leave
    auto& banners = criticalHitCanvas->Children();
    const Ref<Node> oldest = banners.empty() ? Ref<Node>() : Ref<Node>(banners.front());
    const Ref<Node> last = banners.empty() ? Ref<Node>() : Ref<Node>(banners.back());
    const bool isOldestFree = oldest && !oldest->Active();
    Ref<Node> banner = isOldestFree ? oldest : criticalHit->Copy(criticalHitCanvas);
    constexpr float below = -254, belowChart = -334;
    bool chart = UIScreenManager::Instance()->IsVisible("DamageGraphPanel");
    criticalHitCanvas->SetAnchoredPosition({criticalHitCanvas->AnchoredPosition().x, chart ? belowChart : below});
    banner->SetActive(true);
    banner->Get<CriticalHit>()->CallingCritSlideRight();
    if (last && last != banner && last->Active()) last->Get<CriticalHit>()->CallingCritSlideUp();
    banner->MakeLastSibling();
}

FIELDS(CriticalHit, Component)

static void FadeTo(Node& banner, float alpha, float seconds) {
    for (auto& part : banner.GetAllInChildren<Graphic>()) part->CrossFadeAlpha(alpha, seconds);
}

void CriticalHit::CallingCritSlideRight() {
    StopAllTasks();
    FadeTo(*node, 1, 0);
    StartTask(SlideRight());
}
void CriticalHit::CallingCritSlideUp() {
    auto clips = node->Get<ClipPlayer>();
    if (clips->IsPlaying("criticalHitSlideToUp")) return;
    StopAllTasks();
    StartTask(SlideUp());
}

Task CriticalHit::SlideRight() {
    auto clips = node->Get<ClipPlayer>();
    const char* slide = Mode::Now().criticalHitClip;
    clips->Play(slide);
    co_await Seconds(clips->Length(slide));
    co_await SlideUp();
}
Task CriticalHit::SlideUp() {
    node->Get<ClipPlayer>()->Play("criticalHitSlideToUp");
    co_await Seconds(.2);
    FadeTo(*node, .6f, .15f);
    co_await Seconds(.15);
    FadeTo(*node, 0, .15f);
    co_await Seconds(.2);
    node->SetActive(false);
}
