// What ends with a place, with a character, or with the account, says so in one line beside it, and nothing of one is
// left for the next:
//
//   inline const bool offersResetRegistered = EndsWithCharacter(adLevelPopUpList, buyCount);     // back to what they
//   began with static const bool bagsEnd = EndsWithCharacter([] { InventoryDataHandler::Instance().Clear(); });
#pragma once
#include <concepts>
#include <functional>
#include <tuple>

struct StateResets {
    enum When {
        Place,
        Character,
        CharacterLeaves,
        Account
    };  // known: before the character's data come, as its channel
    static bool Add(When when, std::function<void()> forget);

    static void RunForPlace();  // on every way out of it, while its room still hears
    static void RunForCharacter(
        bool characterLeaves);  // also first thing when the next one enters play: but for what is known
    static void RunForAccount();

    template <class... T>
    static bool Add(When when, T&... values) {
        return Add(when, [&values..., first = std::tuple<T...>(values...)] { std::tie(values...) = first; });
    }
};

template <std::invocable Forget>
bool ResetWithPlace(Forget forget) {
    return StateResets::Add(StateResets::Place, std::function<void()>(std::move(forget)));
}
template <std::invocable Forget>
bool ResetWithCharacter(Forget forget) {
    return StateResets::Add(StateResets::Character, std::function<void()>(std::move(forget)));
}
template <class... T>
bool ResetWithCharacter(T&... values) {
    return StateResets::Add(StateResets::Character, values...);
}
template <class... T>
bool ResetWhenCharacterLeaves(T&... values) {
    return StateResets::Add(StateResets::CharacterLeaves, values...);
}
template <class... T>
bool ResetWithAccount(T&... values) {
    return StateResets::Add(StateResets::Account, values...);
}
