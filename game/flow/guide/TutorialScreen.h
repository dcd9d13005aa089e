// The guide's speech, which appears letter by letter. A tap shows all of it, the next one closes it.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/ui/ActiveScreen.h"

class TutorialScreen : public ActiveScreen {
public:
    Ref<Text> guideNameText, guideMessageText, guideSkipText;

    // `words`: text keys with "|" between them; "{0}" is the player's name.
    void Say(const std::string& words, double secondsPerLetter);
    void OnNextButtonClick();
    void OnSkipButtonClick();
    // The player has tapped "Skip": the guide also leaves out the speeches that follow directly.
    static inline bool isSkipped = false;
    void OnFrame() override;
    void OnBack() override {}  // the back key does not close it

private:
    std::string message;
    bool isWhole = true;  // all letters are shown
    double startTime = 0, secondsPerLetter = 0;
};
