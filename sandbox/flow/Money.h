// Adds gold or diamonds up to a limit, because a sum that is too large would become negative.
#pragma once
#include <algorithm>
#include <cstdint>

namespace sandbox {

template <class Number>  // gold has 64 bits, diamonds have 32
constexpr Number maxMoney = sizeof(Number) > 4 ? Number(9'000'000'000'000'000'000) : Number(2'000'000'000);

template <class Number>
void AddMoney(Number& owned, std::int64_t amount) {
    owned += Number(std::min<std::int64_t>(amount, maxMoney<Number> - owned));
}

}  // namespace sandbox
