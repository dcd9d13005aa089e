// Random numbers of 64 bits, all equally likely. `max` is excluded unless `inclusiveUpperBound` is set.
#pragma once
#include <cstdint>
#include <random>

namespace ExtensionsLong {

template <class T>
T Next(auto& random, T min, T max, bool inclusiveUpperBound) {
    if (min >= max) return min;
    return std::uniform_int_distribution<T>(min, inclusiveUpperBound ? max : T(max - 1))(random);
}
std::uint64_t NextULong(auto& random, std::uint64_t min = 0, std::uint64_t max = UINT64_MAX,
                        bool inclusiveUpperBound = false) {
    return Next(random, min, max, inclusiveUpperBound);
}
std::int64_t NextLong(auto& random, std::int64_t min = INT64_MIN, std::int64_t max = INT64_MAX,
                      bool inclusiveUpperBound = false) {
    return Next(random, min, max, inclusiveUpperBound);
}

}  // namespace ExtensionsLong
