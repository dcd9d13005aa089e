// What somebody earns. A full purse stays full: beyond the largest number it would begin again below zero.
#pragma once
#include <algorithm>
#include <cstdint>

namespace sandbox {

template <class Number>  // of gold or diamonds
constexpr Number maxMoney = sizeof(Number) > 4 ? Number(9'000'000'000'000'000'000) : Number(2'000'000'000);

template <class Number>
void AddMoney(Number& owned, std::int64_t amount) {
    owned += Number(std::min<std::int64_t>(amount, maxMoney<Number> - owned));
}

}  // namespace sandbox
