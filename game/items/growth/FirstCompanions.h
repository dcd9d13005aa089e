// The guide's lessons about companions: one is strengthened, two become one, and that one goes along. The hand shows
// each step. What comes of them is the same for everybody and costs nothing; the server hears of it once the guide is
// over.
#pragma once
#include "game/items/Thing.h"

namespace FirstCompanions {

void Point(bool isTaught, const char* step);  // the hand comes for it, if there is one and the lesson is still to learn
void PointAtChosen();                         // at what can be done with the one whose details are shown
bool Holds();                                 // the hand leads, and there is no way back yet
void Learn(bool& lesson, const char* next);   // that one is over; the hand goes, and comes for the next
Task Strengthen(Shared<PetItem> pet, int material);
Shared<PetItem> Evolve(int main, int other);  // one of two stars, in the first free place

}  // namespace FirstCompanions
