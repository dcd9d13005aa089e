// Panels that open by themselves when the player comes to the village: gifts, offers, news.
#pragma once

struct Greetings {
    static inline bool isEnabled = true;   // tests switch it off
    static inline bool isRunning = false;  // meanwhile greetings open in turn, and no other code opens one
    static void ShowSpecialEventScreen();  // opens the panel with the gift for a visit
};
