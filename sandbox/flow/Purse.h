// What somebody earns. A full purse stays full: beyond the largest number it would begin again below zero.
#pragma once
#include <algorithm>
#include <cstdint>

namespace sandbox {

template <class Number>  // of gold or diamonds
void Earn(Number& owned, std::int64_t more) {
    constexpr std::int64_t most = sizeof(Number) > 4 ? 9'000'000'000'000'000'000 : 2'000'000'000;
    owned += Number(std::min<std::int64_t>(more, most - owned));
}

}  // namespace sandbox
