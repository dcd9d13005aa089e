// How fast a stage runs.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/runtime/PlayerSaveData.h"

namespace GameInformation {

inline float PartyTimescale = 0;  // the engine's time scale as the party's leader sends it

inline SpeedType forestPartySpeedMultiplier = SpeedType::NONE;  // the speed that the party's leader has chosen
inline std::function<double(std::string_view buff)> BuffValue = [](std::string_view) {
    return 0.0;
};  // the value of an active buff, as "FORESTSPEEDX3" or "MINESPEEDX2"; 0: it is not active

bool Forest2xSpeedOn();
bool Forest3xSpeedOn();
bool Mine2xSpeedOn();
SpeedType ForestSpeedMultiplier();
void SetForestSpeedMultiplier(SpeedType speed);
float TimeScaleRate();              // the time scale of stages at the chosen speed
void SetTimeScaleRate(float rate);  // stores the time scale that the party's leader sends

}  // namespace GameInformation
