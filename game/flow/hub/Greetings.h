// What greets whoever comes to the village: gifts, offers, what is on.
#pragma once

struct Greetings {
    static inline bool isEnabled = true;   // not by whoever plays by themselves, as tests do
    static inline bool isRunning = false;  // each comes in its turn: none brings the next one itself
    static void ShowSpecialEventScreen();  // a gift for a visit
};
