// What the guide says, letter by letter. A tap shows all of it, the next one goes on.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/ui/ActiveScreen.h"

class TutorialScreen : public ActiveScreen {
public:
    Ref<Text> guideNameText, guideMessageText, guideSkipText;

    // Keys, with "|" between them; "{0}" is the player's name. So many seconds for each letter.
    void Say(const std::string& words, double secondsPerLetter);
    void OnNextButtonClick();
    void OnSkipButtonClick();
    static inline bool isSkipped = false;  // the last words, and with them what would follow there
    void OnFrame() override;
    void OnBack() override {}  // the back key leaves nothing out

private:
    std::string message;
    std::size_t shown = 0;
    double startTime = 0, each = 0;
};
