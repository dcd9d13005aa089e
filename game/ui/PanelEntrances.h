// The doors of the village: what its buttons, people, hints, badges and events open. A panel without a row simply
// opens; one that needs more says so beside its class:
//
//   static const bool door = Doors::Add({.panels = {"MailPanel"}, .badge = &ExistMail, .load = LoadMails});
//
// A button of the village needs nothing but its template: btn Lanterns >Press(LanternsPanel)
#pragma once
#include "game/core/Game.h"

struct PanelEntrance {
    std::vector<std::string> panels;   // opened in this order; the first one names the door
    std::function<bool()> mayEnter{};  // has told why not
    bool* badge = nullptr;             // goes out
    std::function<Task()> load{};      // ends before anything opens
    std::function<void()> told{};      // what the panels hear once they are open
    const char* sound = "ButtonTap";
};

struct PanelEntrances {
    static bool Add(PanelEntrance door);
    // False if it stays closed; the player knows why. `then` runs once its panels are open.
    static bool Press(const std::string& panel, std::function<void()> then = {});
    static bool Enter(const PanelEntrance& door, std::function<void()> then = {});
    static Task Visit(std::string panel);                      // from elsewhere, such as a won stage
    static bool RequireLevel(int level, const char* refusal);  // for `mayEnter`

    static inline std::function<void()> onEntered;  // the village folds its buttons away
};
