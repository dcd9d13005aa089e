// Keys to type a number with, such as a count or a price. A panel's .ui template includes them with `use Keypad`, and
// the panel's class reaches them with a field `Ref<Keypad> keypad`.
#pragma once
#include "game/core/Game.h"

class Keypad : public Component {
public:
    Ref<Text> display;
    // `max`: the largest number that can be typed
    void Ask(std::int64_t max, std::function<void(std::int64_t)> onEntered);
    void Digit(int digit);
    void DeleteDigit();
    void EnterNumber();
    // After a tap outside the keypad, the number typed so far counts.
    void LeaveKeypad() {
        if (number)
            EnterNumber();
        else
            CloseKeypad();
    }
    void CloseKeypad() { node->SetActive(false); }

private:
    void Set(std::int64_t typed);
    std::int64_t number = 0, most = 0;
    std::function<void(std::int64_t)> onNumberEntered;
};
