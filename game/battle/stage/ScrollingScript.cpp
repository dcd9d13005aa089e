#include "game/battle/stage/ScrollingScript.h"

FIELDS(MapNumberObject, Component, MapNumberID, tagPlayer, tagPet)
FIELDS(ScrollingScript, Component, value)

void MapNumberObject::OnTriggerStay(Shape& other) {
    if (MapNumberID == 2 && onInside) onInside(*node, MapNumberID);
}

void ScrollingScript::OnCreated() { instance = this; }
void ScrollingScript::OnFrame() {}
