// How panels open from the village: by its buttons, people, hints, badges and events. Most panels simply open. One that
// needs more adds an entrance beside its class:
//
//   static const bool added = PanelEntrances::Add({.panels = {"MailPanel"}, .badge = &ExistMail, .load = LoadMails});
//
// A button of the village needs only a line in the .ui template: btn Lanterns >Press(LanternsPanel)
#pragma once
#include "game/core/Game.h"

struct PanelEntrance {
    std::vector<std::string> panels;   // opened in this order; the first one names the entrance
    std::function<bool()> mayEnter{};  // if not, it shows the player why and returns false
    bool* badge = nullptr;             // cleared when the player enters
    std::function<Task()> load{};      // loads what the panels show, before they open
    std::function<void()> told{};      // runs once the panels are open
    const char* sound = "ButtonTap";
};

struct PanelEntrances {
    static bool Add(PanelEntrance door);
    // Opens the panel as its button in the village does. If it stays closed, shows the player why and returns false.
    // `then` runs once its panels are open.
    static bool Press(const std::string& panel, std::function<void()> then = {});
    static bool Enter(const PanelEntrance& door, std::function<void()> then = {});
    static Task Visit(std::string panel);  // opens the panel outside the village, such as after a won stage
    // For `mayEnter`: if the player is below this level, shows `refusal` and returns false.
    static bool RequireLevel(int level, const char* refusal);

    static inline std::function<void()> onPanelEntered;  // called when a panel opens: the village hides its buttons
};
