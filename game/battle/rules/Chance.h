// Random numbers that decide something in a fight. What only looks different each time uses `Random`.
#pragma once
#include <initializer_list>

namespace Chance {

float RandomFloat(float lowest = 0, float highest = 1);
int RandomInt(int lowest, int highest);               // both included
inline float Roll() { return RandomFloat(.01f, 1); }  // something happens if this is not above its chance
bool Critical(double rate);                           // whether a hit is critical; `rate` 1: always
// For tests: the results of the next draws. Those for `Critical` are from 0 to 9999.
void Next(std::initializer_list<double> draws);

}  // namespace Chance
