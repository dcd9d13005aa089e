// An area of the map. It reports the characters, companions and monsters that stand in it.
#pragma once
#include "game/core/Game.h"

class MapNumberObject : public Component {
public:
    int MapNumberID = 0;
    std::string tagPlayer = "Player", tagPet = "Pet";
    // called in each step for every object in area 2; `multiplayer/older/MapAreas.cpp` sets it
    static inline std::function<void(Node& who, int area)> onInsideArea;
    void OnFirstFrame() override;
    void OnTriggerStay(Shape& other) override;
};
