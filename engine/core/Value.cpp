#include "engine/core/Value.h"

namespace engine {

static constexpr const char* kinds[] = {"nothing", "a bool",  "a byte", "a whole number", "a number", "a number",
                                        "a text",  "a point", "a turn", "bytes",          "numbers",  "numbers",
                                        "numbers", "texts",   "points", "an object",      "a player", "players"};

template <class T>
static constexpr bool plain = std::is_arithmetic_v<T>;

Value::Value() noexcept = default;
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;
Value::Value(bool thing) : ValueVariant(thing) {}
Value::Value(std::uint8_t thing) : ValueVariant(thing) {}
Value::Value(int thing) : ValueVariant(thing) {}
Value::Value(float thing) : ValueVariant(thing) {}
Value::Value(double thing) : ValueVariant(thing) {}
Value::Value(const char* thing) : ValueVariant(std::string(thing)) {}
Value::Value(std::string thing) : ValueVariant(std::move(thing)) {}
Value::Value(Vec3 thing) : ValueVariant(thing) {}
Value::Value(Ref<Node> thing) : ValueVariant(std::move(thing)) {}

bool HoldsNumber(const Value& value) {
    return std::visit([](auto& held) { return plain<std::decay_t<decltype(held)>>; }, value);
}

double AsNumber(const Value& value) {
    return std::visit(
        [](auto& held) -> double {
            if constexpr (plain<std::decay_t<decltype(held)>>)
                return double(held);
            else
                return 0;
        },
        value);
}

void FailConversion(const Value& value) {
    Fail(std::string("an argument is ") + kinds[value.index()] + ", which does not fit");
}

}  // namespace engine
