// Leads by the hand: each step shows one widget that the player taps, all else is dark. Panels know nothing of it.
//
//   static const GuideStep steps[] = {{.target = "Bag", .hint = "Tap to open inventory"},
//                                     {.panel = "ItemDetailWindowPanel", .target = "equipButton", .done = IsWorn}};
//   Lesson lesson{steps};
//   if (co_await Guide::Lead(lesson)) ...
#pragma once
#include <span>

#include "game/core/Game.h"

struct Reward;
struct Thing;

struct GuideStep {
    // A widget of that panel, or of the scene; "=Make": that panel's button which says so. None: the guide says the
    // hint.
    const char *panel = "", *target = "";
    const char* hint = "";     // neither: it waits until `done` holds
    bool (*done)() = nullptr;  // holds now, may end again; none: once it has been tapped
    void (*begins)() = nullptr;
    Ref<Node> (*pick)() = nullptr;           // a target that has no name of its own
    List<Reward> (*lentThings)() = nullptr;  // to practise with: it is shown, then the lesson goes on
    const char *about = "", *note = "";      // while she says the hint, the hand lies on this widget, with these words
    double each = .01;                       // seconds for a letter of what she says
    double after = 0;  // seconds in which one sees what is there before the hand or her words come
};
struct Lesson {
    std::span<const GuideStep> steps;
    int at = 0;
};

struct Guide {
    // Through all scenes. Out of reach, the hand hides, and goes back to the nearest step that can be tapped, never
    // past one that holds. False: the player has left it.
    static TaskOf<bool> Lead(Lesson& lesson);
    static void Leave();
    static void OfferToSkip(std::string_view question = "Do you wish to end this tutorial?",
                            std::string_view cost = "If you quit, you will not receive the tutorial compensation.");

    static void ReloadVillage();      // anew, now with all others
    static void Teach(int lessonId);  // a later one, from the village on, also if nobody is offered it

    // By the guide herself; ends when the player goes on. True: all that she has to say there is skipped.
    static TaskOf<bool> Say(std::string words, double secondsPerLetter);
    static Ref<Node> Find(const std::string& panel, const std::string& widget);  // that can be seen
    static Ref<Node> FindBackButton();                             // the button that closes the newest panel
    static Ref<Node> Cell(const char* panel, const Thing& thing);  // that shows it there
    static bool IsOpen(const char* panel);
    static bool VillageIsInFront();  // and no panel is open
};
