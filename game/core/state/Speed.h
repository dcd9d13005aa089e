// How fast a stage runs.
#pragma once
#include <array>
#include <cstdint>

#include "game/core/Game.h"
#include "game/core/runtime/PlayerSaveData.h"

namespace GameInformation {

inline float PartyTimescale = 0;  // the engine time scale received from the party master

inline SpeedType forestPartySpeedMultiplier = SpeedType::NONE;  // of the party's leader
inline std::function<double(std::string_view buff)> BuffValue = [](std::string_view) {
    return 0.0;
};  // of "FORESTSPEEDX3" and "MINESPEEDX2"

bool Forest2xSpeedOn();
bool Forest3xSpeedOn();
bool Mine2xSpeedOn();
SpeedType ForestSpeedMultiplier();
void SetForestSpeedMultiplier(SpeedType speed);
float TimeScaleRate();              // that is chosen for stages
void SetTimeScaleRate(float rate);  // as the leader tells it

}  // namespace GameInformation
