#include "game/battle/older/MapNumberObject.h"

#include "engine/world/Shape.h"
#include "game/battle/stage/ScrollingScript.h"

FIELDS(MapNumberObject, Component, MapNumberID, tagPlayer, tagPet)

void MapNumberObject::OnFirstFrame() {
    if (auto ground = ScrollingScript::Instance()) ground->layer.DetectLayerNumber.Add({node, MapNumberID});
}
void MapNumberObject::OnTriggerStay(Shape& other) {
    if (MapNumberID == 2 && onInsideArea) onInsideArea(*other.node, MapNumberID);
}
