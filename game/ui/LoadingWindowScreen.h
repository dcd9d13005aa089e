// Covers the screen while the game waits, above every other panel.
#pragma once
#include "game/ui/ActiveScreen.h"

class LoadingWindowScreen : public ActiveScreen {
public:
    void Show() override;
    void OnFrame() override;
    bool IsTakingLong() const;  // true after three seconds: the back key then works again

private:
    double shownSince = 0;
};
