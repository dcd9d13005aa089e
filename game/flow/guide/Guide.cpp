#include "game/flow/guide/Guide.h"

#include "engine/core/Time.h"
#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/flow/guide/HandTutorialScreen.h"
#include "game/flow/guide/TutorialScreen.h"
#include "game/items/inventory/InventoryBundleSellScreen.h"
#include "game/items/rewards/Reward.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/BackKey.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }

static int runningLessonCount = 0;
static bool mustLessonsEnd = false;
static const bool leaveRegistered = ResetOnCharacterChange(Guide::Leave);

void Guide::Leave() { mustLessonsEnd = runningLessonCount > 0; }

// Each scene has its own hand, which lies over all panels.
static Ref<HandTutorialScreen> Hand() {
    static Ref<HandTutorialScreen> hand;
    if (!hand && UIScreenManager::isInstance() && Scenes::Active() != "LoadingScreen") {
        constexpr const char* panel = "HandTutorialPanel";
        hand = Templates::Find(panel)->Copy(Screens().node)->Get<HandTutorialScreen>();
        hand->node->name = panel;
        Localization::Translate(*hand->node);
    }
    return hand;
}

static const bool backKeyRegistered = [] {
    BackKey::isHandShown = [] { return runningLessonCount > 0 && Hand() && Hand()->PointsAtAny(); };
    return true;
}();

bool Guide::WantsFreeView() {
    auto hand = runningLessonCount ? Hand() : Ref<HandTutorialScreen>();
    if (!hand) return false;
    const bool speaksAlone = IsOpen("TutorialPanel") && !hand->shade->IsActiveIgnoringParents();
    const bool showsHowToWalk = hand->PointsAt("JoystickArea");
    // Between two sentences there is a frame without either. The view stays free in it.
    static std::int64_t lastFreeFrame = -2;
    if (speaksAlone || showsHowToWalk) lastFreeFrame = Time::frame;
    return Time::frame <= lastFreeFrame + 1;
}

// --- Finding a step's target

static Ref<Node> ButtonWithText(const std::string& panel, const std::string& words) {
    if (!Guide::IsOpen(panel.c_str())) return {};
    for (auto& label : Screens().GetActiveScreen(panel)->node->GetAllInChildren<Text>())
        if (label->text == words && label->node->Active() && label->node->Parent()->Get<Button>())
            return label->node->Parent();
    return {};
}
Ref<Node> Guide::Find(const std::string& panel, const std::string& widget) {
    if (panel.empty()) return Node::FindActive(widget);
    if (widget.starts_with('=')) return ButtonWithText(panel, Localization::Localize(widget.substr(1)));
    return IsOpen(panel.c_str()) ? Node::FindActive(panel + "/" + widget) : Ref<Node>();
}
Ref<Node> Guide::Cell(const char* panel, const Thing& thing) {
    if (!thing || !IsOpen(panel)) return {};
    Ref<Node> open = Screens().GetActiveScreen(panel)->node;
    const bool wouldSellIt = bool(open->GetInChildren<InventoryBundleSellScreen>());
    if (wouldSellIt) return {};
    for (auto& cell : open->GetAllInChildren<ItemSlot>())
        if (cell->node->Active() && cell->thing == thing) return cell->node;
    return {};
}

bool Guide::IsOpen(const char* panel) { return UIScreenManager::isInstance() && Screens().IsVisible(panel); }
bool Guide::IsVillageInFront() {
    return Scenes::Active() == "Lobby" && IsOpen("LobbyHUDPanel") && Screens().GetActiveScreenList().Count() == 1;
}
Ref<Node> Guide::FindBackButton() {
    if (!UIScreenManager::isInstance() || !Hand()) return {};
    if (IsOpen("DynamicYesNoConfirmationPanel")) return {};  // the hand must not suggest an answer to a question
    for (auto& screen : Screens().TappableScreens())
        for (auto& button : screen->node->GetAllInChildren<Button>())
            if (button->isWayBack && button->node->Active() && Hand()->IsTouchable(*button->node)) return button->node;
    return {};
}

static bool IsSpeechStep(const GuideStep& step) { return !step.pick && !*step.target; }
static bool HasSpeech(const GuideStep& step) { return IsSpeechStep(step) && (*step.hint || step.lentThings); }
static Ref<Node> TargetOf(const GuideStep& step) {
    if (step.pick) return *step.panel && !Guide::IsOpen(step.panel) ? Ref<Node>() : step.pick();
    return *step.target ? Guide::Find(step.panel, step.target) : Ref<Node>();
}
static bool IsTargetTouchable(const GuideStep& step) {
    Ref<Node> target = TargetOf(step);
    return target && Hand() && Hand()->IsTouchable(*target);
}

// If the player can already tap the target of a later step, and the steps before it only need taps, goes on to that
// step: the player has got there in another way. Returns false if there is no such step.
static bool SkipTappedSteps(Lesson& lesson) {
    for (int next = lesson.at + 1; next < int(lesson.steps.size()); next++) {
        if (lesson.steps[next - 1].done || IsSpeechStep(lesson.steps[next])) return false;
        if (IsTargetTouchable(lesson.steps[next])) {
            lesson.at = next;
            return true;
        }
    }
    return false;
}
// Goes back to the nearest step whose target can be tapped, but not past a step whose `done` holds. If such a step
// comes first, the lesson stays at the current step, or skips it if it only needs a tap: its target, such as a button
// that closes a result, is gone already.
static void GoBack(Lesson& lesson) {
    for (int before = lesson.at - 1; before >= 0; before--) {
        const GuideStep& step = lesson.steps[before];
        if (step.done && step.done()) {
            if (!lesson.steps[lesson.at].done) lesson.at++;
            return;
        }
        if (IsTargetTouchable(step)) {
            lesson.at = before;
            return;
        }
    }
    const bool opensMenu = lesson.steps[0].begins;
    if (Guide::IsVillageInFront() && opensMenu) lesson.at = 0;  // the player has closed the menu
}

// Goes on behind the current speech and those that follow directly; in a fight also behind the taps between them.
static void SkipSpokenSteps(Lesson& lesson) {
    const bool inFight = Scenes::Active() == "Forest";
    lesson.at++;
    for (int next = lesson.at; next < int(lesson.steps.size()); next++) {
        const GuideStep& step = lesson.steps[next];
        const bool canBeSkipped = !step.done && !step.lentThings && (IsSpeechStep(step) || inFight);
        if (!canBeSkipped) return;
        if (IsSpeechStep(step)) lesson.at = next + 1;
    }
}

// --- Running a lesson

class FightPause {  // a fight pauses while the guide speaks
public:
    ~FightPause() { End(); }
    void Begin() {
        if (pausedStage || Scenes::Active() != "Forest") return;
        pausedStage = GeneratorParent::forestGenerator;
        if (pausedStage) pausedStage->SetPaused(true);
    }
    void End() {
        if (pausedStage) pausedStage->SetPaused(false);
        pausedStage = {};
    }

private:
    Ref<ForestGenerator> pausedStage;
};

// While it exists, a lesson counts as running. At the end the hand hides.
struct RunningLesson {
    RunningLesson() {
        runningLessonCount++;
        mustLessonsEnd = false;
    }
    ~RunningLesson() {
        runningLessonCount--;
        if (auto hand = Hand()) hand->Hide();
    }
};

static bool IsOver(const GuideStep& step) {
    if (step.isPossible && !step.isPossible()) return true;
    if (step.done) return step.done();
    const bool isAboutFight = Scenes::Active() == "Forest" && !*step.panel;
    const bool hasFightEnded = Guide::IsOpen("StageClearPanel") || Guide::IsOpen("GameOverPanel");
    return isAboutFight && hasFightEnded;
}
static bool IsPlayerAsked() { return Guide::IsOpen("DynamicYesNoConfirmationPanel"); }
static bool IsPlayerAskedToLeave() {  // the game or the guide
    auto question = Screens().Open<DynamicYesNoConfirmationScreen>("DynamicYesNoConfirmationPanel");
    return question && question->interrupts;
}

// Shows the player a lesson's current step. All functions but `Speak` do the work of one frame.
class StepGuide {
public:
    explicit StepGuide(Lesson& lesson) : lesson(lesson) {}
    Ref<HandTutorialScreen> hand;

    void BeginIfNew(const GuideStep& step) {
        if (begun == lesson.at) return;
        begun = lesson.at;
        secondsWithoutTarget = secondsSeen = 0;
        timesGoneBack = 0;
        hand->ConsumeTap();  // discards a tap on the last step's target
        if (step.begins) step.begins();
    }

    bool MustWait(const GuideStep& step) {
        if (Guide::IsOpen("ForestStartPanel")) return true;  // the hint would lie on "START", which is gone in a moment
        if (IsPlayerAskedToLeave()) return true;             // the hand must not point at "Yes"
        if (!IsSpeechStep(step) || secondsSeen >= step.after) return false;
        // While the player is asked whether to skip the guide, the fight pauses, and the time does not count.
        if (!IsPlayerAsked()) secondsSeen += Time::unscaledDelta;
        return true;
    }

    Task Speak(const GuideStep& step) {
        const bool hasWords = *step.hint;
        if (hasWords)
            fightPause.Begin();
        else
            fightPause.End();
        hand->Hide();
        if (auto about = *step.about ? Guide::Find("", step.about) : Ref<Node>()) hand->ShowNote(*about, step.note);
        const bool isSkipped = hasWords && co_await Guide::Say(step.hint, step.each);
        if (step.lentThings && !mustLessonsEnd)
            co_await ShowRewards(step.lentThings(), "TutorialRewardPanel",
                                 Localization::Localize("Just for practice."));
        if (isSkipped)
            SkipSpokenSteps(lesson);
        else
            lesson.at++;
    }

    void ShowTarget(const GuideStep& step) {
        fightPause.End();
        // After going back twice in vain, the hand leads out of the open panels.
        const bool isLost = timesGoneBack > 1 && !IsSpeechStep(step);
        const bool wasTapped = hand->ConsumeTap();
        const bool needsOnlyTap = !step.done && !isLost && !isAside;
        if (wasTapped && needsOnlyTap) {
            lesson.at++;
            hand->BlockAllTouches();
            return;
        }
        if (GameManager::g_fClickCoolTime != 0) {  // bags ignore taps for a moment, but the hand would count them
            hand->shade->SetActive(false);         // not Hide(): a tap may still be under way
            return;
        }
        Ref<Node> target = TargetOf(step);
        isAside = false;
        if (LetPlayerSee(target, step)) return;
        if (PointAt(target, step)) {
            secondsWithoutTarget = 0;
            timesGoneBack = 0;
        } else {
            LookForTarget(step, isLost);
        }
    }

private:
    // The player sees the target for `step.after` seconds before the hand comes. Returns false once the hand may come.
    bool LetPlayerSee(Ref<Node> target, const GuideStep& step) {
        if (secondsSeen >= step.after) return false;
        const bool hasTappedOn = secondsSeen > 0 && (!target || target != watched);
        if (hasTappedOn) {  // who does so before the hand comes has seen enough
            secondsSeen = step.after;
            if (!step.done) lesson.at++;
            return true;
        }
        if (!target || !hand->IsTouchable(*target)) return false;
        watched = target;
        secondsSeen += Time::unscaledDelta;
        secondsWithoutTarget = 0;
        timesGoneBack = 0;
        hand->Hide();
        return true;
    }

    bool PointAt(Ref<Node> target, const GuideStep& step) {
        const bool isInScene = !*step.panel && !step.pick;
        if (target && hand->PointAt(*target, step.hint, isInScene)) return true;
        if (IsSpeechStep(step)) return false;  // it only waits, so a message is not in its way
        Ref<Node> okay = Guide::Find("DynamicErrorPanel", "OkayButton");
        isAside = okay && hand->PointAt(*okay, "", inPanel);
        return isAside;
    }

    // Goes on to a later step that the player has reached in another way or, after a while, back to an earlier one.
    void LookForTarget(const GuideStep& step, bool isLost) {
        constexpr double patience = 2.5;  // the smith's effects must end earlier
        Ref<Node> back = isLost ? Guide::FindBackButton() : Ref<Node>();
        if (!back || !hand->PointAt(*back, "Tap to return to lobby", inPanel)) hand->Hide();
        // A step must not be given up because the player thinks about a question.
        if (SkipTappedSteps(lesson) || IsPlayerAsked()) return;
        secondsWithoutTarget += Time::unscaledDelta;
        if (secondsWithoutTarget < patience) return;
        if (lesson.isPossible && !lesson.isPossible()) {
            lesson.at = int(lesson.steps.size());
            return;
        }
        secondsWithoutTarget = 0;
        timesGoneBack++;
        GoBack(lesson);
        // Begins the step again, because its panel may not have been ready the first time.
        if (step.begins && begun == lesson.at && !IsSpeechStep(step)) step.begins();
    }

    static constexpr bool inPanel = false;  // for HandTutorialScreen::PointAt: the target is not in the scene
    Lesson& lesson;
    FightPause fightPause;
    int begun = -1;         // the step that was begun last
    int timesGoneBack = 0;  // because the step had no target
    double secondsWithoutTarget = 0;
    double secondsSeen = 0;  // those of `GuideStep::after` that have passed
    Ref<Node> watched;       // the target that the player sees before the hand comes
    bool isAside = false;    // the hand points at the OK button of a message over the target
};

TaskOf<bool> Guide::Lead(Lesson& lesson) {
    RunningLesson countsAsRunning;  // until this function ends; then the hand hides, too
    StepGuide guide(lesson);
    while (lesson.at < int(lesson.steps.size())) {
        co_await NextFrame();
        if (mustLessonsEnd) co_return false;
        guide.hand = Hand();
        if (!guide.hand) continue;
        const GuideStep& step = lesson.steps[lesson.at];
        guide.BeginIfNew(step);
        if (IsOver(step))
            lesson.at++;
        else if (guide.MustWait(step))
            guide.hand->Hide();
        else if (HasSpeech(step))
            co_await guide.Speak(step);
        else
            guide.ShowTarget(step);  // without a target: the hand hides, and the step waits until it is over
    }
    co_return !mustLessonsEnd;
}

TaskOf<bool> Guide::Say(std::string words, double secondsPerLetter) {
    constexpr const char* panel = "TutorialPanel";
    auto screen = Screens().Show(panel).As<TutorialScreen>();
    if (!screen) co_return false;
    screen->Say(words, secondsPerLetter);
    // The speech panel's own hand is hidden while the other one is shown.
    screen->node->FindInTree("Next")->SetActive(!Hand() || !Hand()->shade->IsActiveIgnoringParents());
    while (screen && !mustLessonsEnd) co_await NextFrame();
    if (screen) Screens().ForceHide(panel);
    co_return TutorialScreen::isSkipped;
}

void Guide::ReloadVillage() {
    using namespace GameInformation;
    Ways::To("Lobby");
    g_eAccountLoading = EBitAccountLoading::LOAD;  // the loading scene also loads the character anew
}
