// Says that gold, diamonds, stamina or room in a bag ran short, and leads on to what the shop has for that.
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicYesPopUpScreen : public ActiveScreen {
public:
    enum Type { Gold, Diamond, Stamina, Other };

    Ref<Text> messageLabel;
    int type = Gold;

    // `message` counts for the type `Other` only. `layer`: the lowest layer that the popup may have.
    static void Open(int type, std::string_view message = {}, std::optional<int> layer = {});
    void SetType(int value) { type = value; }
    void InitializeMessage(std::string_view message);
    void InitializeRichMessage(std::string_view message);
    void onPopUpButtonAction();
    void Show() override;
};
