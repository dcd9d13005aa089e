// A value whose kind is known only while running: arguments of operations called by name, messages between players.
#pragma once
#include <concepts>
#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "engine/core/Math.h"
#include "engine/core/Ref.h"

namespace engine {

class Node;

struct PlayerId {  // a player in the same room
    int actor = 0;
    bool operator==(const PlayerId&) const = default;
};

using ValueVariant =
    std::variant<std::monostate, bool, std::uint8_t, int, float, double, std::string, Vec3, Quat,
                 std::vector<std::uint8_t>, std::vector<int>, std::vector<float>, std::vector<double>,
                 std::vector<std::string>, std::vector<Vec3>, Ref<Node>, PlayerId, std::vector<PlayerId>>;

// Nearly every file passes values. The constructors of this class are compiled only in Value.cpp, which halves the time
// that each of those files takes to compile.
struct Value : ValueVariant {
    Value() noexcept;
    Value(const Value&);
    Value(Value&&) noexcept;
    Value& operator=(const Value&);
    Value& operator=(Value&&) noexcept;
    ~Value();

    Value(bool);
    Value(std::uint8_t);
    Value(int);
    Value(float);
    Value(double);
    Value(const char*);
    Value(std::string);
    Value(Vec3);
    Value(Ref<Node>);
    template <class T>
    requires(!std::same_as<std::remove_cvref_t<T>, Value> && std::constructible_from<ValueVariant, T>) Value(T&& thing)
        : ValueVariant(std::forward<T>(thing)) {}
};

template <class T>
concept Number = std::is_arithmetic_v<T> || std::is_enum_v<T>;

bool HoldsNumber(const Value& value);
double AsNumber(const Value& value);  // the number that the value holds, a bool as 0 or 1; 0 for all other kinds
[[noreturn]] void FailConversion(const Value& value);

template <class T>
struct RefTarget {
    using Type = void;
};
template <class T>
struct RefTarget<Ref<T>> {
    using Type = T;
};

// Returns the value as a T. Numbers, bools and enums convert into each other, and a node into its component of the
// wanted class. Throws if the value does not fit.
template <class T>
T Convert(const Value& value) {
    if constexpr (std::same_as<T, Value>)
        return value;
    else if constexpr (Number<T>) {
        if (!HoldsNumber(value)) FailConversion(value);
        if constexpr (std::same_as<T, bool>)
            return AsNumber(value) != 0;
        else if constexpr (std::is_enum_v<T>)
            return T(ToInt(AsNumber(value)));
        else if constexpr (std::integral<T>)
            return T(ToLong(AsNumber(value)));
        else
            return T(AsNumber(value));
    } else {
        if constexpr (std::same_as<T, std::string>)
            if (value.index() == 0) return {};  // an empty value is read as ""
        using Target = typename RefTarget<T>::Type;
        if constexpr (std::same_as<Target, void> || std::same_as<Target, Node>) {
            if (auto* held = std::get_if<T>(&value)) return *held;
        } else if (auto* held = std::get_if<Ref<Node>>(&value)) {
            // Gets the node's component of that class.
            return [](auto& node) { return node->template Get<Target>(); }(*held);
        }
        FailConversion(value);
    }
}

}  // namespace engine
