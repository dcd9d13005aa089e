// An area of the map that tells who is in it.
#pragma once
#include "game/core/Game.h"

class MapNumberObject : public Component {
public:
    int MapNumberID = 0;
    std::string tagPlayer = "Player", tagPet = "Pet";
    static inline std::function<void(Node& who, int area)> onInsideArea;  // who travels knows the area
    void OnFirstFrame() override;
    void OnTriggerStay(Shape& other) override;
};
