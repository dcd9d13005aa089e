// Every draw that decides something in a fight. What only looks different each time asks `Random`.
#pragma once
#include <initializer_list>

namespace Chance {

float Part(float low = 0, float high = 1);
int Whole(int lowest, int highest);  // both included
bool Critical(double rate);          // a share, against one draw of 10,000
// Tests say what comes: the values themselves, whatever is asked for. Those of `Critical` count from 0 to 9999.
void Next(std::initializer_list<double> draws);

}  // namespace Chance
