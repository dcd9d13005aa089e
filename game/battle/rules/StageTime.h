// How fast a stage runs: the speed that the player has chosen, times the factors of all that slows it for a while.
// During a stage nothing else sets `Time::scale`.
#pragma once

namespace StageTime {

enum SlowReason { Pause, CoveredByPanel, LastKill, UnlimitedBlades, SlowReasonCount };
float Chosen();                              // the speed that the player has chosen; 1 in modes without a choice
void Slow(SlowReason reason, float factor);  // the factors of all reasons multiply the chosen speed; 1 ends a reason
void Refresh();                              // call it once a frame, as the player may choose another speed
void Leave();                                // call it when the stage is destroyed

}  // namespace StageTime
