// Lessons for the player: a hand points at one widget after the other, and all else is dark and ignores taps. Panels
// need no code for it.
//
//   static const GuideStep steps[] = {{.target = "Bag", .hint = "Tap to open inventory"},
//                                     {.panel = "ItemDetailWindowPanel", .target = "equipButton", .done = IsWorn}};
//   Lesson lesson{steps};
//   if (co_await Guide::Lead(lesson)) ...
#pragma once
#include <functional>
#include <span>

#include "game/core/Game.h"

struct Reward;
struct Thing;

struct GuideStep {
    // The widget to tap, in this panel or (without a panel) in the scene. "=Make" is the panel's button with the text
    // "Make". Without `target` and `pick` the guide says the hint.
    const char *panel = "", *target = "";
    // The words beside the hand, or the speech. Without words and target the step only waits for `done`.
    const char* hint = "";
    bool (*done)() = nullptr;        // the step is over once this returns true; without `done`, after one tap
    bool (*isPossible)() = nullptr;  // the step is left out if this returns false
    void (*begins)() = nullptr;
    Ref<Node> (*pick)() = nullptr;           // finds a target that has no fixed name
    List<Reward> (*lentThings)() = nullptr;  // things for this lesson only, which are shown before it goes on
    const char *about = "", *note = "";      // while the guide speaks, the hand lies on this widget, with these words
    double each = .01;                       // seconds for each letter of the speech
    double after = 0;  // seconds that the player sees the target, or the scene, before the hand or the speech comes
};
struct Lesson {
    std::span<const GuideStep> steps;
    int at = 0;
    std::function<bool()> isPossible{};  // asked when a target is missing; false: what is needed is gone, so it ends
};

struct Guide {
    // Leads through all steps, from scene to scene. While a target is out of reach, the hand hides; then the lesson
    // goes back to the nearest step that can be tapped, but never past a step whose `done` holds. Returns false if
    // the lesson was ended by Leave().
    static TaskOf<bool> Lead(Lesson& lesson);
    static void Leave();
    static void OfferToSkip(std::string_view question = "Do you wish to end this tutorial?",
                            std::string_view cost = "If you quit, you will not receive the tutorial compensation.");

    static void ReloadVillage();            // loads the village again, now with the other players
    static void StartLesson(int lessonId);  // starts a later lesson in the village, also one that is never offered

    // The guide says the words; ends when the player goes on. True: the player has skipped the speech.
    static TaskOf<bool> Say(std::string words, double secondsPerLetter);
    static Ref<Node> Find(const std::string& panel, const std::string& widget);  // null if it can't be seen
    static Ref<Node> FindBackButton();                             // the button that closes the newest panel, or null
    static Ref<Node> Cell(const char* panel, const Thing& thing);  // the panel's cell that shows the thing, or null
    static bool IsOpen(const char* panel);
    // The guide speaks in the village, or shows how to walk: the village's buttons would only distract.
    static bool WantsFreeView();
    static bool IsVillageInFront();  // the village is shown, and no panel is open over it
};
