// How panels open from the village: by its buttons, people, hints, badges and events. Most panels simply open. One that
// needs more adds an entrance beside its class:
//
//   static const bool added = PanelEntrances::Add({.panels = {"MailPanel"}, .badge = &ExistMail, .load = LoadMails});
//
// A button of the village needs nothing but its template: btn Lanterns >Press(LanternsPanel)
#pragma once
#include "game/core/Game.h"

struct PanelEntrance {
    std::vector<std::string> panels;   // opened in this order; the first one names the entrance
    std::function<bool()> mayEnter{};  // false: it has told the player why
    bool* badge = nullptr;             // cleared when the player enters
    std::function<Task()> load{};      // ends before the panels open
    std::function<void()> told{};      // runs once the panels are open
    const char* sound = "ButtonTap";
};

struct PanelEntrances {
    static bool Add(PanelEntrance door);
    // False if it stays closed; the player knows why. `then` runs once its panels are open.
    static bool Press(const std::string& panel, std::function<void()> then = {});
    static bool Enter(const PanelEntrance& door, std::function<void()> then = {});
    static Task Visit(std::string panel);                      // outside the village, such as after a won stage
    static bool RequireLevel(int level, const char* refusal);  // for `mayEnter`

    static inline std::function<void()> onPanelEntered;  // the village hides its buttons then
};
