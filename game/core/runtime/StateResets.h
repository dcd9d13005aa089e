// Resets values when the player leaves a place, a character or the account, so that the next one begins without them.
// Registering a value takes one line beside it. The reset gives it back what it was at the start of the game, or calls
// a function that clears it:
//
// inline const bool offersResetRegistered = ResetOnCharacterChange(adLevelPopUpList, buyCount);
// static const bool bagsResetRegistered = ResetOnCharacterChange([] { InventoryDataHandler::Instance().Clear(); });
#pragma once
#include <concepts>
#include <functional>
#include <tuple>

struct StateResets {
    enum When {
        Place,
        Character,  // as a character leaves play, and again before the next one's data are loaded
        // Only as a character leaves play: for values that are set for the next one before his data are loaded, such as
        // the chosen channel.
        CharacterLeaves,
        Account
    };
    static bool Add(When when, std::function<void()> forget);

    static void RunPlaceResets();  // called on every way out of a place, while the player is still in its room
    // characterLeaves: true as a character leaves play, false before the next one's data are loaded
    static void RunCharacterResets(bool characterLeaves);
    static void RunAccountResets();

    template <class... T>
    static bool Add(When when, T&... values) {
        return Add(when, [&values..., first = std::tuple<T...>(values...)] { std::tie(values...) = first; });
    }
};

template <std::invocable Forget>
bool ResetOnPlaceChange(Forget forget) {
    return StateResets::Add(StateResets::Place, std::function<void()>(std::move(forget)));
}
template <std::invocable Forget>
bool ResetOnCharacterChange(Forget forget) {
    return StateResets::Add(StateResets::Character, std::function<void()>(std::move(forget)));
}
template <class... T>
bool ResetOnCharacterChange(T&... values) {
    return StateResets::Add(StateResets::Character, values...);
}
template <class... T>
bool ResetWhenCharacterLeaves(T&... values) {
    return StateResets::Add(StateResets::CharacterLeaves, values...);
}
template <class... T>
bool ResetOnAccountChange(T&... values) {
    return StateResets::Add(StateResets::Account, values...);
}
