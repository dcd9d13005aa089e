#include "game/items/results/Result.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/blacksmith/SmithBench.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ResultScreen, ActiveScreen, before, after, beforeText, afterText, nameText, PercentText, PercentRate, level,
       light, outcome, failed, succeeded, arrow, close, shine, Board, nextButtons, tutorialPanel)
CALLS(ResultScreen, Skip, GoTo)

Task ShowResult(const char* panel, Result result) {
    auto screens = UIScreenManager::Instance();
    screens->ForceHide(panel);  // the result of the last try may still be open
    auto screen = screens->Show(panel).As<ResultScreen>();
    if (screen) co_await screen->Play(std::move(result));
}

static void ShowThing(Ref<UpgradeSlot> cell, Ref<Text> label, const Thing& thing, const std::string& text) {
    cell->SetActive(bool(thing));
    cell->Show(thing);
    constexpr bool withGems = true;
    label->text = text.empty() ? UpgradeSlot::Strength(thing, withGems) : text;
}

static bool IsThingUnchanged(const Result& result) {  // a failed try can also cost upgrade levels
    auto was = result.before.Piece(), is = result.after.Piece();
    return !result.success && was && is && was->itemUpgradeLevel == is->itemUpgradeLevel;
}
static void RemoveThingBefore(Result& result) {
    result.before = {};
    result.beforeText = "";
}

// Says what came out or, if nothing did, what was lost.
void ResultScreen::WriteName(const std::string& loss) {
    nameText->text =
        loss.empty() ? Localization::LocalizeItemName(resultingThing.Name()) : Localization::Localize(loss);
    bool isAlreadySaid = afterText->text.starts_with(nameText->text);
    nameText->node->SetActive(!isAlreadySaid);
}

void ResultScreen::ShowProgress(float share) {
    bool isKnown = share >= 0;
    level->SetActive(isKnown);
    PercentRate->fillAmount = share;
    PercentText->text = Format("{0:0}%", 100 * share);
}

// Moves the row for two things so far that the only one stands in the middle.
void ResultScreen::ArrangeSingleThing(const Result& result) {
    Ref<Node> things = arrow->Parent(), single = result.after ? after->node : before->node;
    things->SetAnchoredPosition({-single->AnchoredPosition().x, things->AnchoredPosition().y});
    constexpr float narrow = 680;
    bool hasFewWords = !result.success && result.loss.empty();
    if (hasFewWords) Board->SetSize({narrow, Board->Size().y});
}

void ResultScreen::Fill(const Result& result) {
    ShowThing(before, beforeText, result.before, result.beforeText);
    ShowThing(after, afterText, result.after, result.afterText);
    WriteName(result.loss);
    ShowProgress(result.progress);

    bool isSingle = !result.before || !result.after;
    if (isSingle) ArrangeSingleThing(result);
    bool hasOneBecomeTheOther = !isSingle && result.loss.empty();
    arrow->SetActive(hasOneBecomeTheOther);

    succeeded->SetActive(result.success);
    failed->SetActive(!result.success);
    shine->SetActive(result.success && result.after);
    if (!result.success) afterText->color = White;  // no colour, because nothing was gained
}

Task ResultScreen::PlayLight(std::string_view sound) {
    SoundManager::PlaySFX(sound.empty() ? AudioNames::UPGRADING_SFX : sound);
    return Run(*light, "ResultLight");
}

Task ResultScreen::PlayOutcome(const Result& result) {
    SoundManager::PlaySFX(!result.success        ? AudioNames::UPGRADE_FAIL_SFX
                          : result.sound.empty() ? AudioNames::UPGRADE_SUCCESS_SFX
                                                 : result.sound);
    return Run(*outcome, result.success ? "ResultSuccess" : "ResultFailure");
}

void ResultScreen::ShowButtons(const List<std::string>& nextPanels) {
    close->SetActive(true);
    for (auto& button : nextButtons) button->SetActive(nextPanels.Contains(button->name));
}

Task ResultScreen::Play(Result result) {
    if (IsThingUnchanged(result)) RemoveThingBefore(result);  // else an arrow would lead from the thing to itself
    resultingThing = result.after ? result.after : result.before;
    Fill(result);

    Ref<ResultScreen> self(this);  // the panel may be closed meanwhile; then the task ends
    if (!result.skipsLightAnimation) {
        co_await PlayLight(result.workSound);
        if (!self) co_return;
        light->SetActive(false);
    }
    skipped = false;  // a tap skips only one of the two clips
    co_await PlayOutcome(result);
    if (!self || result.moreResultsFollow) co_return;  // the caller shows the next one

    ended = true;
    ShowButtons(result.next);
    if (!result.pointsAtNextWork) co_return;
    co_await NextFrame();  // only then the buttons have their places
    if (self) PointAtNextWork();
}

void ResultScreen::PointAtNextWork() {
    static const std::set<std::string> upwards{"BlacksmithAdvancePanel",
                                               "BlacksmithAscensionPanel",
                                               "BlacksmithReforgePanel",
                                               "BlacksmithAccessoryEvolution",
                                               "ToReinforce",
                                               "ToUltimate"};
    for (auto& button : nextButtons)
        if (button->IsActiveIgnoringParents() && upwards.contains(button->name)) tutorialPanel->PointAt(button);
}

Task ResultScreen::Run(Node& part, const char* clip) {
    part.SetActive(true);
    auto player = part.Get<ClipPlayer>();
    if (!player->HasClip(clip)) player->AddClip(clip, Clips::Find(clip));
    player->Play(clip);
    co_await Until([this, player] { return !player || skipped || !player->IsPlaying(); });
    if (player) player->SetTime(player->Length(clip));
}

static const bool lastCloseTimeResetRegistered = ResetOnCharacterChange(ResultScreen::lastCloseTime);

void ResultScreen::OnBack() {
    if (!ended) return Skip();
    lastCloseTime = Time::RealSecondsSinceStart();
    SoundManager::PlayButtonTapSFX();
    auto action = closeAction;
    UIScreenManager::Instance()->ForceHide(ScreenName());
    if (action) action();
}

void ResultScreen::GoTo(std::string panel) {
    Thing thing = Thing::Find(resultingThing.Kind(), resultingThing.Id());
    OnBack();
    auto screens = UIScreenManager::Instance();
    for (auto& open : List<Ref<ActiveScreen>>(screens->GetActiveScreenList()))  // closes the panels that made the thing
        if (auto bench = open.As<BenchScreen>(); bench && !bench->StaysOpenForNextPanel())
            screens->ForceHide(bench->ScreenName());
    BenchScreen::OpenWith(panel, thing);
}
