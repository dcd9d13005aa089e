// What can be done with a thing. Each kind of work has a row: the text of its button in the item window, the panel that
// does it, and the reason why it cannot be done now.
#pragma once
#include "game/items/Thing.h"

struct ThingWork {
    const char *name, *panel;
    bool (*appliesTo)(const Thing& thing);
    const char* (*whyRefused)(const Thing& thing);  // nullptr: it can be done now
    // If `needsWarning` returns true, the player must first agree to the question `warning`.
    const char* warning = nullptr;
    bool (*needsWarning)(const Thing& thing) = nullptr;

    static List<const ThingWork*> For(const Thing& thing);
    static List<std::string> PanelsForNextWork(const Thing& thing);  // the panels for the work that is possible now
    void Begin(const Thing& thing) const;  // opens the panel in place of the item window, or says why not

    // Sets up a button for each kind of work that suits the thing, and hides the other buttons. After a stage things
    // can only be taken apart, to make room in the bag.
    static void Offer(const List<Ref<Button>>& buttons, const Thing& thing, bool isAfterStage = false);
};
