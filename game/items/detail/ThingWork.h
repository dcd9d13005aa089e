// What can be done with a thing, one row each: its button in the item window, the panel that does it, and why not now.
#pragma once
#include "game/items/Thing.h"

struct ThingWork {
    const char *name, *panel;
    bool (*appliesTo)(const Thing& thing);
    const char* (*whyRefused)(const Thing& thing);       // none: it can be done now
    const char* warning = nullptr;                       // to agree to first...
    bool (*needsWarning)(const Thing& thing) = nullptr;  // ...if this holds

    static List<const ThingWork*> For(const Thing& thing);
    static List<std::string> NextPanels(const Thing& thing);  // the panels that can make something of it now
    void Begin(const Thing& thing) const;  // opens the panel with it in the window's place, or says why not

    // A button for each of its works; others are hidden. After a stage pieces can only be taken apart, to make room.
    static void Offer(const List<Ref<Button>>& buttons, const Thing& thing, bool isAfterStage = false);
};
