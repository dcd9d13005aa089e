// The first upgrade of all: the guide's hand shows each step, it costs nothing and always succeeds. Without the hand it
// is one like any other.
#pragma once
#include "game/items/Thing.h"

namespace FirstUpgrade {

bool IsLed();                   // by the hand, right now
void Point(const char* step);   // the hand goes on, if it leads
void Return(const char* step);  // it comes back for the next step
void Leave();                   // it goes, and the guide tells what comes after the upgrade
Task Play(Thing weapon, int material);

}  // namespace FirstUpgrade
