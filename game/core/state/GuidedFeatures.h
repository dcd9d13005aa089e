// The guides that lead through single features, as far as other screens ask about them.
#pragma once

struct ContentsTutorialStaticData {
    static inline bool Tutorialing = false;  // one is running
    static inline bool isCompleteChReinforceTutorialAll = false;
};
