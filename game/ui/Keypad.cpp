#include "game/ui/Keypad.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"

FIELDS(Keypad, Component, display)
CALLS(Keypad, Digit, DeleteDigit, EnterNumber, LeaveKeypad, CloseKeypad)

void Keypad::Set(std::int64_t typed) {
    number = std::min(typed, most);
    display->text = Format("{0:n0}", number);
}
void Keypad::Ask(std::int64_t max, std::function<void(std::int64_t)> onEntered) {
    most = max;
    onNumberEntered = std::move(onEntered);
    Set(0);
    node->SetActive(true);
    node->MakeLastSibling();
}
void Keypad::Digit(int digit) {
    SoundManager::PlayButtonTapSFX();
    bool isTooLarge = number > most / 10;  // with one more digit
    Set(isTooLarge ? most : number * 10 + std::clamp(digit, 0, 9));
}
void Keypad::DeleteDigit() {
    SoundManager::PlayButtonTapSFX();
    Set(number / 10);
}
void Keypad::EnterNumber() {
    SoundManager::PlayButtonTapSFX();
    CloseKeypad();
    if (onNumberEntered) onNumberEntered(number);
}
