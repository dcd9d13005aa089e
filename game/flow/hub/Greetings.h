// Panels that open by themselves when the player comes to the village: gifts, offers, news.
#pragma once

struct Greetings {
    static inline bool isEnabled = true;  // tests switch it off
    // True while greetings open one after the other. No other code opens a greeting then.
    static inline bool isRunning = false;
    static void ShowSpecialEventScreen();  // opens the panel with the gift for a visit
};
