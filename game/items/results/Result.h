// What came of working on a thing: first a light, then the outcome, then the buttons that lead on. A tap ends the
// light.
#pragma once
#include "game/items/Thing.h"
#include "game/ui/ActiveScreen.h"

struct Result {
    bool success = true;
    Thing before, after;
    std::string beforeText, afterText;  // none: attack or defence
    List<std::string> next;             // panels that may receive it; their buttons are named so
    bool more = false;                  // another follows: no buttons yet
    bool isFirstTime = false;           // points at the way on
    std::string_view sound{};           // of a success, if not the usual one
    std::string_view workSound{};       // with the light
    bool skipsLightAnimation = false;   // the light was there before the answer
    float progress = -1;                // towards the next level; below 0: not shown
};
Task ShowResult(const char* panel, Result result);  // ends with the outcome; the panel stays

class UpgradeSlot;
class BlackSmithTutorial;

class ResultScreen : public ActiveScreen {
public:
    Ref<UpgradeSlot> before, after;
    Ref<Text> beforeText, afterText, nameText, PercentText;
    Ref<Image> PercentRate;
    Ref<Node> level;
    Ref<Node> light, outcome, failed, succeeded;  // the latter two are of the outcome
    Ref<Node> arrow, close;
    List<Ref<Node>> nextButtons;
    Ref<BlackSmithTutorial> tutorialPanel;
    std::function<void()> closeAction;
    static inline double closedAt = -1;  // in real time: a second tap on "OK" was not meant for what lies below

    Task Play(Result result);
    void Skip() { skipped = true; }
    void GoTo(std::string panel);  // with the thing that came out
    void OnBack() override;

private:
    Task Run(Node& part, const char* clip);
    bool skipped = false, ended = false;
    Thing made;
};
