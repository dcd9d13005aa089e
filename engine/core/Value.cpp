#include "engine/core/Value.h"

namespace engine {

static constexpr const char* kinds[] = {"nothing", "a bool",  "a byte", "a whole number", "a number", "a number",
                                        "a text",  "a point", "a turn", "bytes",          "numbers",  "numbers",
                                        "numbers", "texts",   "points", "an object", "a player", "players"};

template <class T>
static constexpr bool plain = std::is_arithmetic_v<T>;

bool HoldsNumber(const Value& value) {
    return std::visit([](auto& held) { return plain<std::decay_t<decltype(held)>>; }, value);
}

double NumberOf(const Value& value) {
    return std::visit(
        [](auto& held) -> double {
            if constexpr (plain<std::decay_t<decltype(held)>>)
                return double(held);
            else
                return 0;
        },
        value);
}

void FailConvert(const Value& value) {
    Fail(std::string("an argument is ") + kinds[value.index()] + ", which does not fit");
}

}  // namespace engine
