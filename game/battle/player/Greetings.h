// What greets whoever comes to the village: gifts, offers, what is on.
#pragma once

struct Greetings {
    static inline bool wanted = true;  // not by whoever plays by themselves, as tests do
};
