// How fast a stage runs: the speed that the player has chosen, times all that slows it for a while. Between entering
// and leaving a stage nothing else writes `Time::scale`.
#pragma once

namespace StageTime {

enum SlowReason { Pause, CoveredByPanel, LastKill, UnlimitedBlades, SlowReasonCount };
float Chosen();                              // by the player, where the way to fight lets him
void Slow(SlowReason reason, float factor);  // all that hold multiply the chosen speed; 1 ends one
void Refresh();                              // the driver's, once a frame: the speed may have been chosen anew
void Leave();                                // the driver's, when it is destroyed, on whatever way out

}  // namespace StageTime
