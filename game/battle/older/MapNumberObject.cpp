#include "game/battle/older/MapNumberObject.h"

#include "engine/world/Shape.h"

FIELDS(MapNumberObject, Component, MapNumberID, tagPlayer, tagPet)

void MapNumberObject::OnTriggerStay(Shape& other) {
    if (MapNumberID == 2 && onInside) onInside(*other.node, MapNumberID);
}
