// The panel that shows whether a thing could be improved: first a light, then the outcome, then buttons that lead on. A
// tap ends the animation.
#pragma once
#include "game/items/Thing.h"
#include "game/ui/ActiveScreen.h"

struct Result {
    bool success = true;
    Thing before, after;
    std::string beforeText, afterText;  // empty: the thing's attack or defence
    List<std::string> next;             // panels that the thing can go on to; their buttons have these names
    std::string loss;                   // said instead of the name if `before` did not become `after`; else empty
    bool moreResultsFollow = false;     // the caller shows another one next, so there are no buttons yet
    bool pointsAtNextWork = false;      // a marker points at the button that leads on
    std::string_view sound{};           // played for a success; empty: the usual one
    std::string_view workSound{};       // played together with the light; empty: the usual one
    bool skipsLightAnimation = false;   // the light was already shown before the answer came
    float progress = -1;                // share of the way to the next level, 0 to 1; below 0: not shown
};
Task ShowResult(const char* panel, Result result);  // ends once the outcome is shown; the panel stays open

class UpgradeSlot;
class BlackSmithTutorial;

class ResultScreen : public ActiveScreen {
public:
    Ref<UpgradeSlot> before, after;
    Ref<Text> beforeText, afterText, nameText, PercentText;
    Ref<Image> PercentRate;
    Ref<Node> level;
    Ref<Node> light, outcome, failed, succeeded;  // `failed` and `succeeded` are parts of `outcome`
    Ref<Node> arrow, close, shine, Board;
    List<Ref<Node>> nextButtons;
    Ref<BlackSmithTutorial> tutorialPanel;
    std::function<void()> closeAction;
    // When the last result was closed, in real time. For a moment after that the smith's start button does nothing, so
    // that a second tap on "OK" cannot start the next work.
    static inline double lastCloseTime = -1;

    Task Play(Result result);
    void Skip() { skipped = true; }
    void GoTo(std::string panel);  // opens the panel for the thing that came out
    void OnBack() override;

private:
    void Fill(const Result& result);
    void WriteName(const std::string& loss);
    void ShowProgress(float share);
    void ArrangeSingleThing(const Result& result);
    Task PlayLight(std::string_view sound);
    Task PlayOutcome(const Result& result);
    void ShowButtons(const List<std::string>& nextPanels);
    void PointAtNextWork();
    Task Run(Node& part, const char* clip);
    bool skipped = false, ended = false;
    Thing resultingThing;
};
