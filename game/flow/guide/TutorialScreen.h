// What the guide says, letter by letter. A tap shows all of it, the next one goes on.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/ui/ActiveScreen.h"

class TutorialScreen : public ActiveScreen {
public:
    Ref<Text> guideNameText, guideMessageText;

    void Say(const std::string& words);  // keys, with "|" between them; "{0}" is the player's name
    void OnNextButtonClick();
    void OnSkipButtonClick();  // ends these words only
    void OnFrame() override;
    void OnBack() override {}  // the back key leaves nothing out

private:
    std::string message;
    std::size_t shown = 0;
    double begun = 0;
};
