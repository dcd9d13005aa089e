// What ends with a place, with a character, or with the account, says so in one line beside it, and nothing of one is
// left for the next:
//
//   inline const bool offersEnd = EndsWithCharacter(adLevelPopUpList, buyCount);     // back to what they began with
//   static const bool bagsEnd = EndsWithCharacter([] { InventoryDataHandler::Instance().Clear(); });
#pragma once
#include <concepts>
#include <functional>
#include <tuple>

struct Endings {
    enum When { Place, Character, Known, Account };  // known: before the character's data come, as its channel
    static bool Add(When when, std::function<void()> forget);

    static void OfPlace();                 // on every way out of it, while its room still hears
    static void OfCharacter(bool characterLeaves);  // also first thing when the next one enters play: but for what is known
    static void OfAccount();

    template <class... T>
    static bool Add(When when, T&... values) {
        return Add(when, [&values..., first = std::tuple<T...>(values...)] { std::tie(values...) = first; });
    }
};

template <std::invocable Forget>
bool EndsWithPlace(Forget forget) {
    return Endings::Add(Endings::Place, std::function<void()>(std::move(forget)));
}
template <std::invocable Forget>
bool EndsWithCharacter(Forget forget) {
    return Endings::Add(Endings::Character, std::function<void()>(std::move(forget)));
}
template <class... T>
bool EndsWithCharacter(T&... values) {
    return Endings::Add(Endings::Character, values...);
}
template <class... T>
bool EndsOnTheWayOut(T&... values) {
    return Endings::Add(Endings::Known, values...);
}
template <class... T>
bool EndsWithAccount(T&... values) {
    return Endings::Add(Endings::Account, values...);
}
